// Highlights, shapes and moving stills can't be made by FFmpeg: the window draws their frames before an export.

import { isDrawnClip, motionOf } from '#shared/compose/clipPicture';
import { type SeenClip, seenClips } from '#shared/compose/seenAndHeard';
import { highlightPattern } from '#shared/export/highlightPlan';
import { ClipIndex } from '#shared/project/clipIndex';
import type { HighlightFramesJob } from '#shared/types/exportJob';
import type { Box } from '#shared/types/exportPlan';
import type { Project } from '#shared/types/project';
import { FrameDrawers } from '../../drawn/frames/frameDrawers';
import type { FramePlan, FrameRead } from '../../drawn/frames/messages';
import { loadMotionImage } from '../../motion/motionImages';
import { ports } from '../../state/ports';

/** Frames for each hand-over to the main process. */
const BATCH = 12;

/**
 * A clip whose plan has a box. Copying the box out of the plan lets the code below rely on it
 * without asking again.
 */
interface PlannedClip extends SeenClip {
  readonly plan: FramePlan;
  readonly box: Box;
}

/** Answers where the frames lie, or nothing when there are none to draw. Whoever exports removes them. */
export async function prepareHighlightFrames(
  project: Project,
  signal: AbortSignal,
  onFrame: (done: number, total: number) => void,
): Promise<HighlightFramesJob | undefined> {
  const clips = seenClips(new ClipIndex(project)).filter(({ clip, asset }) => isDrawnClip(clip, asset));
  if (clips.length === 0) return undefined;
  const drawers = new FrameDrawers(project);
  // An abort ends the drawers at once, without waiting for the next check of the signal. The
  // finally block ends them again, so ending twice has to stay harmless.
  const stop = () => drawers.end();
  signal.addEventListener('abort', stop);
  try {
    const planned: PlannedClip[] = [];
    for (const seen of clips) {
      const plan = await drawers.plan(seen.clip.id);
      // A clip without a box is left out here, before clips are numbered. The index used for files
      // and patterns later counts only the clips that remain.
      if (plan.box) planned.push({ ...seen, plan, box: plan.box });
    }
    signal.throwIfAborted();
    return planned.length > 0 ? await drawAll(drawers, planned, signal, onFrame) : undefined;
  } finally {
    signal.removeEventListener('abort', stop);
    drawers.end();
  }
}

async function drawAll(
  drawers: FrameDrawers,
  clips: readonly PlannedClip[],
  signal: AbortSignal,
  onFrame: (done: number, total: number) => void,
): Promise<HighlightFramesJob> {
  const { main } = ports;
  // Counts every frame to hand over, also those that look alike, because progress counts
  // hand-overs and not drawings.
  const total = clips.reduce((sum, { plan }) => sum + plan.reads.length, 0);
  onFrame(0, total);
  // The size is estimated for all clips before the folder is asked for, since the main process is
  // told the needed bytes when it makes it.
  let neededBytes = 0;
  for (const planned of clips) neededBytes += await expectedBytes(drawers, planned);
  signal.throwIfAborted();
  const dir = await main.makeHighlightDir(neededBytes);
  try {
    let before = 0;
    // This index names the clip's files when they are written and its pattern in the layers below.
    // Both must come from the same array in the same order.
    for (const [index, planned] of clips.entries()) {
      await takeImage(drawers, planned);
      await drawClip(drawers, planned, signal, async (first, pngs) => {
        await main.writeHighlightFrames(dir, index, first, pngs);
        // With 30 frames in earlier clips, a batch that starts at 12 and holds 12 frames reports
        // 54.
        onFrame(before + first + pngs.length, total);
      });
      before += planned.plan.reads.length;
    }
    const layers = clips.map(({ clip, box, plan }, index) => {
      const { reads, loops } = plan;
      return {
        clipId: clip.id,
        frames: { pattern: highlightPattern(index), count: reads.length, loops: [...loops], ...box },
      };
    });
    return { dir, layers };
  } catch (error) {
    // The caller learns of the folder only through the returned job, so after a failure or an
    // abort it has to be removed here.
    await main.removeHighlightFrames(dir);
    throw error;
  }
}

/** As many as if all its frames were as large as the one in the middle. */
async function expectedBytes(drawers: FrameDrawers, planned: PlannedClip): Promise<number> {
  const { clip, box, plan } = planned;
  await takeImage(drawers, planned);
  // Of 5 reads this takes the one at index 2. Without reads there is no middle one, and the clip
  // counts as 0 bytes.
  const middle = plan.reads[plan.reads.length >> 1];
  return middle ? (await drawers.draw(clip.id, middle.frame, box)).size * plan.reads.length : 0;
}

async function takeImage(drawers: FrameDrawers, { clip, asset }: PlannedClip): Promise<void> {
  if (motionOf(clip, asset)) drawers.takeImage(await loadMotionImage(asset));
}

/** While one batch is handed over, the next one is drawn. Frames that look the same are drawn once. */
async function drawClip(
  drawers: FrameDrawers,
  { clip, box, plan }: PlannedClip,
  signal: AbortSignal,
  write: (first: number, pngs: Uint8Array[]) => Promise<void>,
): Promise<void> {
  const { reads } = plan;
  // A later entry replaces an earlier one in the map, so each look ends up with its last position:
  // looks a, b, a give a = 2 and b = 1.
  const lastUse = new Map(reads.map(({ look }, at) => [look, at]));
  const drawn = new Map<string, Promise<Blob>>();
  const draw = async ({ look, frame }: FrameRead, at: number) => {
    // The promise is kept, not the finished picture, so two equal looks in one batch share a
    // drawing that is still under way.
    const picture = drawn.get(look) ?? drawers.draw(clip.id, frame, box);
    drawn.set(look, picture);
    // Everything up to here runs before the first await, so reads pass in order. After its last
    // use a look is dropped, which keeps long clips from holding all their pictures.
    if (lastUse.get(look) === at) drawn.delete(look);
    return new Uint8Array(await (await picture).arrayBuffer());
  };
  const drawBatch = (first: number) =>
    Promise.all(reads.slice(first, first + BATCH).map((read, offset) => draw(read, first + offset)));

  let ahead = drawBatch(0);
  for (let first = 0; first < reads.length; first += BATCH) {
    // Past the end the slice is empty and this resolves to an empty list. With 30 reads the
    // batches start at 0, 12 and 24, and the last holds 6.
    const next = drawBatch(first + BATCH);
    // Heard when its turn comes.
    next.catch(() => {});
    const pngs = await ahead;
    // Checked after the wait and before the write, so a batch finished after an abort is not
    // handed over.
    signal.throwIfAborted();
    await write(first, pngs);
    ahead = next;
  }
}
