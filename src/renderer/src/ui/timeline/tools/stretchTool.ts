/*
 * Lets a Ctrl press on a clip's right end change the clip's speed instead of cutting it. The
 * starter hands the press to one of three tools: a trim for a still, a tool that only tells why
 * the stretch is refused, or the real stretch. The real one fixes its range, snap points and
 * pointer offset at the press. Each move then snaps the wanted end, holds it within the range and
 * edits the project through the store's gesture, while the overlay shows the speed and length
 * until the drag ends.
 */
import { findClip } from '#shared/project/clips';
import { frameSec } from '#shared/project/time';
import { clipDurationSec } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';
import { shortNumber } from '#shared/words';
import { bump, status } from '../../../faywick/fw';
import { ctrlKey } from '../../../state/keyText';
import { withLinked } from '../../../state/ops/clips/links';
import {
  type StretchRange,
  stretchBlocker,
  stretchRange,
  stretchToEnd,
} from '../../../state/ops/drag/stretch';
import { timeUnder } from '../layout';
import { toggleClip } from './marqueeTool';
import { collectSnapPoints, type SnapPoint, snapEdge } from './snapping';
import type { Press, TimelineContext, TimelineTool, ToolStarter } from './tool';
import { PAST_STOP_PX, trimOf } from './trimTool';
import { valueLabelAt } from './valueLabel';

/** With Ctrl on the right end of a clip. Stills have no speed to change: they are trimmed. */
export const startStretch: ToolStarter = (press) => {
  const { hit, timeline, event, ctrl } = press;
  if (!ctrl || hit.zone !== 'rightEdge' || hit.track.locked) return null;
  const { store } = timeline;
  const { clip } = hit;
  const isStill = store.getAsset(clip.assetId)?.kind === 'image';
  const tool = isStill ? trimOf(press, clip, 'right') : stretchOf(press, clip);
  // A trim that cannot begin gives null here. The press still counts as taken, so no later tool in
  // the lists picks it up.
  if (!tool) return 'done';
  // Kept before Object.assign puts the new onStart on the same object; looked up later, it would
  // find the wrapper and call itself. Assigning onto the tool also keeps its prototype methods and
  // private fields working, which a spread copy would lose.
  const start = tool.onStart?.bind(tool);
  return Object.assign(tool, {
    onStart() {
      store.selectClip(clip.id, event.shiftKey);
      start?.();
    },
    // Without a drag Ctrl means the same as anywhere else on the clip.
    onClick: () => toggleClip(press, clip.id),
  });
};

function stretchOf({ timeline, sec }: Press, clip: Clip): TimelineTool {
  const { project } = timeline.store;
  const clipIds = withLinked(project, clip).map(({ id }) => id);
  const blocker = stretchBlocker(project, clipIds);
  // Both ways to be refused end in the same shape, so one test on `refused` covers a blocker and a
  // range that cannot be had.
  const range = blocker
    ? { refused: blocker }
    : stretchRange(project, clip, clipIds, frameSec(project.canvas.fps));
  if (!('refused' in range)) return new StretchTool(timeline, clip, clipIds, range, sec);
  const refused = range.refused.replace('Ctrl', ctrlKey());
  // The reason waits for onStart, so a press that ends as a plain click toggles the clip without a
  // refusal.
  return { threshold: 'x', onStart: () => bump(refused), onMove() {} };
}

/** Changes the speed of a clip and its partners so that it ends at the pointer. */
class StretchTool implements TimelineTool {
  readonly edits = true;
  readonly threshold = 'x';
  readonly #timeline: TimelineContext;
  readonly #clipId: string;
  readonly #clipIds: readonly string[];
  readonly #range: StretchRange;
  /** How much later than the press the end was. */
  readonly #fromPointerSec: number;
  readonly #snapPoints: readonly SnapPoint[];
  #speed: number;
  #hasTold = false;

  constructor(
    timeline: TimelineContext,
    clip: Clip,
    clipIds: readonly string[],
    range: StretchRange,
    pressSec: number,
  ) {
    const { store } = timeline;
    this.#timeline = timeline;
    this.#clipId = clip.id;
    this.#clipIds = clipIds;
    this.#range = range;
    // Keeps the end from jumping to the pointer. A clip that ends at 10 s and is pressed at 9.9 s
    // gives 0.1, so a pointer at 12 s asks for an end at 12.1 s.
    this.#fromPointerSec = store.index().endSec(clip) - pressSec;
    this.#snapPoints = collectSnapPoints(store, clipIds);
    this.#speed = clip.speed;
  }

  onMove(x: number, y: number): void {
    const { store, viewport, overlay, edgeScroll } = this.#timeline;
    edgeScroll.follow({ x });
    const { minEnd, maxEnd } = this.#range;
    const edgeSec = timeUnder(x, viewport) + this.#fromPointerSec;
    const wantedSec = snapEdge(this.#timeline, edgeSec, this.#snapPoints);
    // Needs the end before it is held in the range, since afterwards nothing would be left to
    // measure past the stop.
    this.#tellStop(wantedSec);
    // With a range of 4 to 9 s, a wanted 9.5 becomes 9. The end then no longer sits on the snap
    // point, so its line is taken away.
    const endSec = Math.min(maxEnd, Math.max(minEnd, wantedSec));
    if (endSec !== wantedSec) overlay.snapLineSec = null;
    store.gesture.edit('stretch clips', () => {
      const speed = stretchToEnd(store.project, this.#clipId, this.#clipIds, endSec);
      // Looked up after the stretch, so the length in the label is the one at the new speed.
      // Leaving early keeps the last speed and label.
      const clip = findClip(store.project, this.#clipId);
      if (speed === null || !clip) return false;
      this.#speed = speed;
      overlay.trimDrag = { clipIds: this.#clipIds, edge: 'right', atFileEdge: false };
      const length = clipDurationSec(clip).toFixed(2);
      overlay.lineLabel = valueLabelAt(x, y, `${shortNumber(speed)}x | ${length} s`);
      return true;
    });
  }

  onUp(): void {
    status(`Stretched: speed ${shortNumber(this.#speed)}x.`);
  }

  onEnd(): void {
    Object.assign(this.#timeline.overlay, { snapLineSec: null, trimDrag: null, lineLabel: null });
  }

  #tellStop(wantedSec: number): void {
    const { minEnd, maxEnd, minWhy, maxWhy } = this.#range;
    // Slack is fixed in pixels, so it feels the same at each zoom: at 100 pixels per second, 6
    // pixels are 0.06 s. The reason is told once per drag, even if the pointer comes back and goes
    // past again.
    const slackSec = PAST_STOP_PX / this.#timeline.viewport.pixelsPerSecond;
    const isPast = wantedSec > maxEnd + slackSec || wantedSec < minEnd - slackSec;
    if (this.#hasTold || !isPast) return;
    this.#hasTold = true;
    bump(wantedSec > maxEnd ? maxWhy : minWhy);
  }
}
