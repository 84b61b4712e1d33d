// "Speed up quiet": whatever holds no sound for a while plays faster.

import { findClips } from '#shared/project/clips';
import type { WaveformPeaks } from '#shared/types/media';
import type { Clip } from '#shared/types/project';
import { formatDuration, plural, shortNumber } from '#shared/words';
import type { OpenProject } from '../../documentStore';
import type { PlaybackControls } from '../../editContext';
import { keyText } from '../../keyText';
import { type Control, ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { expandLinked } from '../../selection';
import { waveformReady } from '../../waveforms';
import { editTime } from '../time/editTime';
import { audibleClips, DEFAULT_QUIET, findQuietParts, type QuietOptions } from './quietParts';
import { type SpeedUps, speedUpRanges } from './speedUp';

export const QUIET_SPEED = 5;

/**
 * Both lengths are those of the whole timeline, before and after the edit, not of the quiet parts.
 */
export interface QuietSpeedUp extends SpeedUps {
  oldLengthSec: number;
  newLengthSec: number;
}

/** The open project that a press is listening to, if any. */
let listeningTo: OpenProject | null = null;

/**
 * Answers, as often as it is asked, which clips a press listens to: the selected ones with sound, muted or not, and the
 * pieces that cuts have made of them since; when there are none, every clip that can be heard.
 */
function clipsToListen(store: ProjectStore): () => Clip[] {
  const picked = findClips(store.project, expandLinked(store.project, store.selectedClipIds))
    .filter(({ assetId }) => store.getAsset(assetId)?.hasAudio)
    // As they are now: a cut shortens them.
    .map((clip) => ({ ...clip }));
  if (picked.length === 0) return () => audibleClips(store.project);
  // The ids at the time of the press tell later pieces from clips that were already there. An
  // unselected clip of the same file is therefore not taken for a piece, even where its source
  // range overlaps a selected one.
  const idsBefore = new Set(store.project.clips.map(({ id }) => id));
  const isPicked = (clip: Clip) =>
    picked.some((one) => one.id === clip.id || (!idsBefore.has(clip.id) && isPieceOf(one, clip)));
  return () => store.project.clips.filter(isPicked);
}

/**
 * The source ranges must truly overlap; touching is not enough. For a whole of 10 to 20 s, a clip
 * of 15 to 20 s is a piece, and one of 20 to 25 s is not.
 */
function isPieceOf(whole: Clip, { assetId, trackId, sourceInSec, sourceOutSec }: Clip): boolean {
  const isSameFile = assetId === whole.assetId && trackId === whole.trackId;
  return isSameFile && sourceInSec < whole.sourceOutSec && sourceOutSec > whole.sourceInSec;
}

/** One undo step. Answers what it did, or why it did nothing. */
function speedUpQuietParts(
  store: ProjectStore,
  clips: readonly Clip[],
  waveforms: ReadonlyMap<string, WaveformPeaks>,
  factor: number,
  options: QuietOptions = DEFAULT_QUIET,
): QuietSpeedUp | string {
  const { project } = store;
  // Snapping can bring both ends of a short range onto the same frame, so ranges left without
  // length are dropped before the edit.
  const ranges = findQuietParts(clips, waveforms, options)
    .map(({ startSec, endSec }) => ({
      startSec: store.snapToFrame(startSec),
      endSec: store.snapToFrame(endSec),
    }))
    .filter(({ startSec, endSec }) => endSec > startSec);
  if (ranges.length === 0) {
    return `no quiet stretch of ${shortNumber(options.minQuietSec)} s or more was found.`;
  }
  // Read before the edit, because the same call answers the new length afterwards.
  const oldLengthSec = store.timelineDurationSec();
  const done = editTime(
    store,
    () => speedUpRanges(project, ranges, factor),
    (speedUps) => speedUps.ranges > 0,
  );
  if (done.ranges === 0) return 'the quiet stretches are only on locked tracks.';
  return { ...done, oldLengthSec, newLengthSec: store.timelineDurationSec() };
}

/**
 * Refuses at once when there is nothing to listen to; otherwise it waits for the waveforms and
 * then makes the edit on the clips as they are by then.
 */
export async function speedUpQuietAction(
  store: ProjectStore,
  clock: PlaybackControls | null,
  control: Control | null,
): Promise<void> {
  const { feedback } = ports;
  const refuse = (why: string) => feedback.refuse(control, `Speed up quiet: ${why}`);
  const { opened } = store;
  // Compared by project, so a press still listening in one project does not block a press in
  // another.
  if (listeningTo === opened) {
    refuse('still listening to the last press.');
    return;
  }
  clock?.pause();
  const clipsNow = clipsToListen(store);
  if (clipsNow().length === 0) {
    refuse('there is no clip with sound to listen to.');
    return;
  }
  // Set before the first await, so that a second press during the wait is refused. The refusals
  // above return earlier and have nothing to reset.
  listeningTo = opened;
  try {
    feedback.status('Speed up quiet: listening...');
    const heard = await listenTo(store, clipsNow);
    if (!heard) return;
    // Refused only when not one waveform came. With some missing, the search goes on with the
    // clips whose waveform is there.
    if (heard.waveforms.size === 0) {
      refuse('the sound of those clips could not be read.');
      return;
    }
    const result = speedUpQuietParts(store, heard.clips, heard.waveforms, QUIET_SPEED);
    if (typeof result === 'string') refuse(result);
    else reportSpeedUp(result, control);
  } finally {
    // Runs after a refusal, a closed project or an error as well. A press in another project may
    // have put its own project here meanwhile, and that mark must stay.
    if (listeningTo === opened) listeningTo = null;
  }
}

/** The answer may come late, and null when another project is open by then. The edit may have changed, too. */
async function listenTo(
  store: ProjectStore,
  clipsNow: () => readonly Clip[],
): Promise<{ clips: readonly Clip[]; waveforms: Map<string, WaveformPeaks> } | null> {
  // Kept from before the wait, as the store may hold another project afterwards.
  const { opened } = store;
  // Repeats until the files listened to cover the current clips. If only file A was heard and a
  // clip of file B joined during the wait, a second round listens to the clips of both.
  for (let listened = clipsNow(); ; ) {
    const waveforms = await waveformsOf(store, listened);
    if (opened.isClosed) return null;
    const clips = clipsNow();
    // Files are compared, not clips: a waveform belongs to the file, so cutting or moving clips
    // meanwhile needs no further round.
    if (clips.every(({ assetId }) => listened.some((clip) => clip.assetId === assetId))) {
      return { clips, waveforms };
    }
    listened = clips;
  }
}

/** By asset. */
async function waveformsOf(store: ProjectStore, clips: readonly Clip[]): Promise<Map<string, WaveformPeaks>> {
  const waveforms = new Map<string, WaveformPeaks>();
  // Many clips of one file ask for its waveform once, and ids that the store no longer knows drop
  // out.
  const assets = [...new Set(clips.map(({ assetId }) => assetId))].flatMap((id) => store.getAsset(id) ?? []);
  for (const { id, path } of assets) {
    const waveform = await waveformReady(path);
    // A file without a waveform gets no entry, which is how the callers tell that it was not
    // heard.
    if (waveform) waveforms.set(id, waveform);
  }
  return waveforms;
}

function reportSpeedUp({ ranges, oldLengthSec, newLengthSec }: QuietSpeedUp, control: Control | null): void {
  // Rounded to whole seconds first, so a small saving can show the same length twice: 90.4 s and
  // 89.6 s both count as 90.
  const [oldLength, newLength] = [oldLengthSec, newLengthSec].map((sec) => formatDuration(Math.round(sec)));
  ports.feedback.complete(control, control && 'fw-flash', 'settle');
  ports.feedback.status(
    `Speed up quiet: ${plural(ranges, 'quiet part')} now ${ranges === 1 ? 'plays' : 'play'} ${QUIET_SPEED}x. ` +
      `${oldLength} -> ${newLength}. ${keyText('edit.undo')} undoes it.`,
  );
}
