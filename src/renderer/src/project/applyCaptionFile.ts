import { languageInName } from '#shared/captions/fileNames';
import type { TimeRange } from '#shared/project/time';
import type { CaptionCue, CaptionFile } from '#shared/types/captions';
import type { Project } from '#shared/types/project';
import { plural, sentences } from '#shared/words';
import { applyEditCaptions } from '../state/ops/captions/lines';
import {
  type FileUnderLines,
  filesUnder,
  heardFiles,
  SPEAKING_SHARE,
  type SpeechShares,
} from '../state/ops/captions/places';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { ask } from './ask';

/** Puts the lines of a caption file in place of the edit's captions; asks first when there are any. */
export async function requestApplyCaptionFile(store: ProjectStore, fileId: string): Promise<void> {
  const file = store.project.captionFiles.find(({ id }) => id === fileId);
  if (!file) return;
  const shownCount = store.captions().length;
  if (shownCount === 0) return applyCaptionFile(store, fileId);
  const lines = (count: number) => plural(count, 'line');
  const answer = await ask({
    question: 'Replace the captions\nof this edit?',
    info:
      `The ${lines(file.cues.length)} of ${file.name} ${file.cues.length === 1 ? 'takes' : 'take'} the place of the ` +
      `${lines(shownCount)} on the timeline. Undo puts the old ones back.`,
    destructiveLabel: 'Replace',
  });
  if (answer === 'destructive') await applyCaptionFile(store, fileId);
}

/** The file whose voice is being looked for: the newest one that was asked for. */
let awaited: CaptionFile | null = null;

export async function applyCaptionFile(store: ProjectStore, fileId: string): Promise<void> {
  const { feedback } = ports;
  const { opened } = store;
  const file = store.project.captionFiles.find(({ id }) => id === fileId);
  if (!file || file === awaited) return;
  awaited = file;
  const { name, cues } = file;
  feedback.progress(`Captions from ${name}: listening for the voice.`);
  const speech = await speechUnder(store.project, cues);
  if (opened.isClosed || file !== awaited) return;
  awaited = null;
  const { placed, unspoken, dropped } = applyEditCaptions(store, cues, speech, languageInName(name));
  const bin = feedback.uiEl('mediaBin');
  if (placed === 0) {
    feedback.refuse(
      bin,
      `Captions from ${name}: every line begins after the end of the edit, so nothing changed.`,
    );
    return;
  }
  feedback.complete(bin, null, 'confirm');
  const lines = (count: number, one: string, many: string) =>
    count > 0 ? `${plural(count, 'line')} ${count === 1 ? one : many}.` : '';
  feedback.status(
    sentences(
      `Captions from ${name}: ${plural(placed, 'line')} on the timeline.`,
      lines(
        unspoken,
        'has no voice under it and stays at its time',
        'have no voice under them and stay at their times',
      ),
      lines(
        dropped,
        'begins after the end of the edit and was left out',
        'begin after the end of the edit and were left out',
      ),
    ),
  );
}

/** A line or two of each file tell whether it speaks. */
const LISTENED_LINES = 5;
const LISTENED_LINE_SEC = 5;
/** Whoever speaks this clearly needs nobody beside them for the same lines. */
const CLEAR_SHARE = 0.8;

const LISTENED_AT_ONCE = 4;

/** Listens to what is heard under the lines until each of them has a voice. */
async function speechUnder(project: Project, cues: readonly CaptionCue[]): Promise<SpeechShares> {
  const speech = new Map<string, number>();
  const unspoken = new Set(cues);
  const listen = async ({ asset, cues: held, ranges }: FileUnderLines) => {
    // Whatever has captions speaks, also where singing or music over the voice would not pass for speech. Where nobody
    // can listen, any sound may be the voice.
    const share = asset.captions?.length
      ? 1
      : await ports.main.speechShare(asset.path, samplesOf(ranges)).catch(() => SPEAKING_SHARE);
    speech.set(asset.id, share);
    if (share >= CLEAR_SHARE) for (const cue of held) unspoken.delete(cue);
  };
  let files = filesUnder(cues, heardFiles(project));
  while (files.length > 0) {
    await Promise.all(files.slice(0, LISTENED_AT_ONCE).map(listen));
    files = files
      .slice(LISTENED_AT_ONCE)
      .filter(({ asset, cues: held }) => asset.captions?.length || held.some((cue) => unspoken.has(cue)));
  }
  return speech;
}

function samplesOf(ranges: readonly TimeRange[]): TimeRange[] {
  const step = Math.ceil(ranges.length / LISTENED_LINES);
  return ranges
    .filter((_, at) => at % step === 0)
    .map(({ startSec, endSec }) => ({ startSec, endSec: Math.min(endSec, startSec + LISTENED_LINE_SEC) }));
}
