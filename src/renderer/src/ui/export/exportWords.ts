/*
 * Words what the export page says: what would be written, how far the writing is, and how loud the
 * result will be. The functions work from the plan or progress they are given and keep nothing
 * between calls; the two about loudness read the app's setting each time, so a changed setting
 * shows at the next call.
 */
import { fileNameOf } from '#shared/paths';
import type { ExportPhase, ExportProgress } from '#shared/types/exportJob';
import type { PlannedLayer } from '#shared/types/exportLayer';
import type { ExportPlan } from '#shared/types/exportPlan';
import { formatDuration, percent, plural, sentences } from '#shared/words';
import { appChoice } from '../../state/appSettingsStore';

/** "10.0 s", from a minute on "1:05"; there are no hours. */
export function formatLength(sec: number): string {
  return sec < 60 ? `${sec.toFixed(1)} s` : formatDuration(sec);
}

/**
 * A shorter stretch without a picture at the end isn't worth a sentence.
 */
const MIN_BLACK_SEC = 0.5;

/** What an export will write, in a sentence or two. */
export function describeExport(
  { width, height, fps, durationSec, pictures, sounds }: ExportPlan,
  destination: string | null,
  captionCount = 0,
  burned = false,
): string {
  // Leaves before the rest, so an empty timeline gets no talk of size, captions or a missing
  // picture.
  if (durationSec <= 0) return 'Nothing to write: the timeline is empty.';
  const start =
    destination === null ? 'Asks where to save, then writes' : `Writes ${fileNameOf(destination)}:`;
  const what = `one ${width} x ${height} MP4 at ${fps} fps, ${formatLength(durationSec)} long`;
  const from = `${plural(pictures.length, 'picture clip')} and ${plural(sounds.length, 'sound clip')}`;
  const hasCaptions = captionCount > 0;
  // The verbs follow the count: one line "is" burned in and "goes" beside the video, several "are"
  // and "go".
  const [are, go] = captionCount === 1 ? ['is', 'goes'] : ['are', 'go'];
  const lines = plural(captionCount, 'caption line') + (burned ? ` ${are} burned into the picture and` : '');
  return sentences(
    hasCaptions && !burned ? "The captions won't be in the picture: Settings can burn them in." : '',
    `${start} ${what}, from ${from}.`,
    hasCaptions ? `Its ${lines} ${go} beside it as an .srt.` : '',
    blackEnd(pictures, durationSec),
  );
}

/** Music or a title that is longer than the film is easily overlooked. */
function blackEnd(pictures: readonly PlannedLayer[], durationSec: number): string {
  // Overlays don't count as picture here, so a title that runs on past the last clip still gets
  // the hint. With clips ending at 20 s and a length of 25 s, 5 > 0.5 gives "No picture after 20.0
  // s."
  const ends = pictures
    .filter(({ isOverlay }) => !isOverlay)
    .map(({ startSec, durSec }) => startSec + durSec);
  // Without clips this is -Infinity; the length check below keeps that out of the sentence.
  const lastSec = Math.max(...ends);
  const isLong = ends.length > 0 && durationSec - lastSec > MIN_BLACK_SEC;
  return isLong ? `No picture after ${formatLength(lastSec)}.` : '';
}

/** The loudness that exports are brought to, in LUFS; null keeps the mix as it is. */
export function exportLoudnessLufs(): number | null {
  const choice = appChoice('exportLoudness');
  // Each choice but "off" has to be the text of a number, or NaN would come out.
  return choice === 'off' ? null : Number(choice);
}

export function loudnessWords(): string {
  const target = exportLoudnessLufs();
  return target === null ? 'Loudness as mixed (Settings).' : `Loudness ${target} LUFS (Settings).`;
}

/**
 * The Record type makes the compiler ask for a verb when a phase is added.
 */
const VERBS: Record<ExportPhase, string> = {
  noise: 'Reducing noise for',
  effects: 'Rendering plug-in effects for',
  loudness: 'Measuring loudness for',
  write: 'Writing',
};

/** "Writing Movie.mp4: 62%." */
export function progressSentence({ phase, fraction }: ExportProgress, path: string): string {
  return `${VERBS[phase]} ${fileNameOf(path)}: ${percent(fraction)}.`;
}

/** `leftSec` is null while nobody can tell. */
export function progressDetail(progress: ExportProgress, leftSec: number | null): string {
  const { phase, fraction, outSec, totalSec } = progress;
  // Noise and effects are told as a share alone, without seconds or time left. The other phases
  // give both: 30 of 50 seconds with 12 left reads "30.0 s of 50.0 s written, about 12.0 s left".
  if (phase === 'noise') return `Noise reduction: ${percent(fraction)} cleaned`;
  if (phase === 'effects') return `Plug-in effects: ${percent(fraction)} rendered`;
  const done = phase === 'loudness' ? 'measured for loudness' : 'written';
  const soFar = `${formatLength(outSec)} of ${formatLength(totalSec)} ${done}`;
  return leftSec === null ? soFar : `${soFar}, about ${formatLength(leftSec)} left`;
}
