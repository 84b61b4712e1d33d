/*
 * Has the main process write down the speech of one file at a time, and stores the lines with that
 * asset. The state in captionJob is both the lock against a second job and what the window shows:
 * makeCaptions sets it, progress renews it, and the result clears it. Stopping only asks the main
 * process to cancel; the waiting makeCaptions then cleans up and tells the outcome.
 */
import {
  type CaptionsPhase,
  type CaptionsReadiness,
  type CaptionsResult,
  type FillerMark,
  whisperModel,
} from '#shared/types/captions';
import { plural } from '#shared/words';
import { appChoice } from '../state/appSettingsStore';
import { type CaptionJobState, captionJob, setCaptionJob } from '../state/captionJob';
import { resetOnLoad } from '../state/loadResets';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { ask } from './ask';
import { askBeforeLeaving } from './unfinishedWork';

const PHASE_WORDS: Readonly<Record<CaptionsPhase, string>> = {
  engine: 'getting the caption engine (once)',
  model: 'getting the speech model (once)',
  audio: 'reading the sound',
  listening: 'listening',
};

const ENGINE_MB = 3;

// The file's row goes with its project, and with it the way to stop.
resetOnLoad(() => {
  // The job's state stays until makeCaptions has its result, so a new job is refused until then.
  if (captionJob()) stopCaptions();
});

/** Writes down what is said in a file and stores it there. */
export async function makeCaptions(store: ProjectStore, assetId: string): Promise<void> {
  const { main, feedback } = ports;
  // Taken before the wait, so that the check afterwards asks about the project in which the job
  // began.
  const { opened } = store;
  const asset = store.getAsset(assetId);
  if (!asset) return;
  const { name, path, hasAudio } = asset;
  // Nothing is awaited between this check and the first show, so two quick calls cannot both get
  // past it.
  if (captionJob()) {
    refuse('captions are already being made for another file. Wait, or stop that one first.');
    return;
  }
  if (!hasAudio) {
    refuse(`${name} has no sound to listen to.`);
    return;
  }
  const model = whisperModel(appChoice('captionModel'));
  const show = (job: CaptionJobState | null) => {
    setCaptionJob(job);
    store.notifyWindow();
  };
  let lastLine = '';
  const stopListening = main.onCaptionsProgress((progress) => {
    const line = `Captions for ${name}: ${PHASE_WORDS[progress.phase]}, ${percent(progress.fraction)}.`;
    // Fractions 0.421 and 0.424 both read 42%, so the second one changes neither the message nor
    // the window.
    if (line === lastLine) return;
    lastLine = line;
    feedback.progress(line);
    show({ assetId, ...progress });
  });
  show({ assetId, phase: 'audio', fraction: 0 });
  const stopAsking = askBeforeLeaving(() => mayStop(name));
  // A rejected call becomes a failed result, so the three steps of cleaning up below run in that
  // case too.
  const result = await main
    .captionsMake(path, model.id)
    .catch((error: Error): CaptionsResult => ({ status: 'failed', message: error.message }));
  stopAsking();
  stopListening();
  show(null);

  if (result.status === 'canceled') {
    feedback.status(`Stopped making captions for ${name}. Nothing changed.`);
  } else if (result.status === 'failed') {
    refuse(result.message || 'it failed without saying why.');
  } else if (opened.isClosed || !store.getAsset(assetId)) {
    // The project may have been closed, or the file taken out of it, while the job ran.
    refuse(`${name} is not in the project any more, so nothing was stored.`);
  } else {
    const { cues, fillers, language } = result;
    store.setAssetCaptions(assetId, cues, fillers, language);
    feedback.complete(feedback.uiEl('mediaBin'), null, 'confirm');
    const found = `${plural(cues.length, 'line')}, ${fillerWords(fillers)} (${model.name} model).`;
    feedback.status(`Captions for ${name}: ${cues.length > 0 ? found : 'no speech was heard.'}`);
  }
}

/** Asks first: the captions of a long talk may be many minutes of work. */
async function mayStop(name: string): Promise<boolean> {
  const answer = await ask({
    icon: 'captions-stop',
    question: `Stop making captions\nfor ${name}?`,
    info: 'They need their project open. What has been heard so far would be lost.',
    destructiveLabel: 'Stop And Leave',
    cancelLabel: 'Keep Listening',
  });
  // A yes stops nothing by itself: the job is canceled by the reset hook above, when it runs.
  return answer === 'destructive';
}

/** Whoever makes them hears of it and says so. */
export function stopCaptions(): void {
  // A lost main process ends the job by itself.
  ports.main.captionsCancel().catch(() => {});
}

/** How far a job is, short enough for a row of the media bin. */
export function captionRowWords({ phase, fraction }: CaptionJobState): string {
  // Told without a percentage. Returning here also leaves just the three phases that the table
  // below has words for.
  if (phase === 'audio') return 'Reading sound';
  const words = { engine: 'Getting engine', model: 'Getting model', listening: 'Listening' };
  return `${words[phase]} ${percent(fraction)}`;
}

/** What making captions would download first, as the end of a label. */
export async function downloadNote(): Promise<string> {
  const { id, sizeMb } = whisperModel(appChoice('captionModel'));
  const allThere: CaptionsReadiness = { engine: true, model: true };
  // When the question fails, everything counts as there, and the label gets no note.
  const { engine, model } = await ports.main.captionsReadiness(id).catch(() => allThere);
  // With the engine missing and a model of 1500 MB this gives 1503, shown as 1.5 GB; with the
  // model there, it gives 3 MB.
  const mb = (engine ? 0 : ENGINE_MB) + (model ? 0 : sizeMb);
  if (mb === 0) return '';
  return ` (downloads ${mb >= 1000 ? `${(mb / 1000).toFixed(1)} GB` : `${mb} MB`} once)`;
}

/** "3 fillers (2 heard, 1 likely)". */
export function fillerWords(fillers: readonly FillerMark[]): string {
  if (fillers.length === 0) return 'no fillers';
  const heard = fillers.filter(({ kind }) => kind === 'heard').length;
  return `${plural(fillers.length, 'filler')} (${heard} heard, ${fillers.length - heard} likely)`;
}

function percent(fraction: number): string {
  return `${Math.round(fraction * 100)}%`;
}

function refuse(why: string): void {
  const { feedback } = ports;
  feedback.refuse(feedback.uiEl('mediaBin'), `Make Captions: ${why}`);
}
