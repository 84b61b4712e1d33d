/*
 * Takes a recording from the press of Record to clips on the timeline. A press stops the take that
 * runs, or else gets the assist and devices ready, starts the recorder and then sets `take`.
 * Stopping clears `take` at once, and the saving goes on by itself: the recorder finishes, and its
 * parts are saved, imported, laid and reported. A new take may start meanwhile, so `isStarting`
 * turns away a second start, `devicesFree` makes the new take wait for the devices, and `saving`
 * holds what must be done before the project is left.
 */
import { timeStamp } from '#shared/timeStamp';
import { type CaptureKind, SOURCE_NAME } from '#shared/types/capture';
import { formatDuration, withoutFullStop } from '#shared/words';
import { listDevices, rememberedDevice } from '../../capture/devices';
import { sourcesOn } from '../../capture/recordSettings';
import { type CapturePartResult, type CapturePick, TakeRecorder } from '../../capture/takeRecorder';
import { clearStatus, complete, refuse, status, tick } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import { audioContext } from '../../playback/audioChain';
import type { PlaybackClock } from '../../playback/playbackClock';
import { autosaveNow } from '../../project/autosave';
import { importMediaFile } from '../../project/importFiles';
import { askBeforeLeaving } from '../../project/unfinishedWork';
import type { OpenProject } from '../../state/documentStore';
import { logError } from '../../state/log';
import { layTake } from '../../state/ops/lay/take';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { pickCapture } from './capturePicker';
import { hideRecordingDot, showRecordingDot } from './recordingDot';
import { prepareAssist, type TakeAssist } from './takeAssist';
import { type Kept, reportTake } from './takeReport';

const STATUS_MS = 500;

/**
 * All that saving needs is noted when the take starts, because by then `take` is cleared and may
 * already hold the next one.
 */
interface Take {
  readonly store: ProjectStore;
  readonly clock: PlaybackClock;
  readonly recorder: TakeRecorder;
  readonly assist: TakeAssist;
  readonly kinds: readonly CaptureKind[];
  /** Where its clips go, and in which project. */
  readonly startSec: number;
  /**
   * Kept from the start, so that saving can tell whether this very project has been closed since.
   */
  readonly opened: OpenProject;
  /** In the names of all its files. */
  readonly stamp: string;
  readonly timer: number;
  readonly allowLeaving: () => void;
}

let take: Take | null = null;
/**
 * Covers the time from the press until `take` is set, while a dialog may be open. Presses in
 * between are dropped.
 */
let isStarting = false;
/** Settled when the last take has let its devices go. */
let devicesFree: Promise<unknown> = Promise.resolve();
/** Takes that have stopped and are not yet on the timeline. */
const saving = new Set<Promise<void>>();

export function isRecording(): boolean {
  return take !== null;
}

/** Starts a take, or stops the one that runs. `askAgain` shows the devices also when they are known. */
export async function toggleRecord(
  store: ProjectStore,
  clock: PlaybackClock,
  askAgain = false,
): Promise<void> {
  if (take) return stopTake();
  if (isStarting) return;
  isStarting = true;
  try {
    await startTake(store, clock, askAgain);
  } finally {
    isStarting = false;
    store.notifyWindow();
  }
}

/** A running take stops, and all that was recorded comes into the project before that is left. */
async function finishTakes(): Promise<boolean> {
  // Needs no await: by the time this returns, the saving is in the set, so the wait below covers
  // it along with earlier takes.
  void stopTake();
  // One failed saving does not end the wait for the others, and leaving is allowed either way.
  await Promise.allSettled(saving);
  return true;
}

async function startTake(store: ProjectStore, clock: PlaybackClock, askAgain: boolean): Promise<void> {
  const refuseTake = (why: string) => refuse(uiEl('recordGo'), `Record: ${why}`);
  const kinds = sourcesOn();
  if (kinds.length === 0) return refuseTake('nothing is on. Turn on Screen, Camera or Voice first.');
  clock.pause();
  const assist = await prepareAssist(store, clock);
  // A string in place of an assist is the reason why it cannot run.
  if (typeof assist === 'string') return refuseTake(assist);
  await devicesFree;
  const pick = await pickDevices(kinds, askAgain);
  // The picker has already told the user of a refusal and had the screens closed, so nothing is
  // left to do.
  if (!pick) return;
  // The picked screen may have gone while the dialog was open. This also tells the main process
  // which one to record.
  if (kinds.includes('screen') && !(await isScreenThere(pick.screenId))) {
    void ports.main.captureCloseScreens();
    return refuseTake('that screen is no longer there. Pick again.');
  }

  const recorder = new TakeRecorder();
  const stamp = timeStamp();
  try {
    await recorder.start(kinds, pick, stamp);
  } catch (error) {
    await recorder.abandon();
    void ports.main.captureCloseScreens();
    return refuseTake(`could not start (${withoutFullStop((error as Error).message || `${error}`)}).`);
  }
  clearStatus();
  const sources = kinds.map((kind) => SOURCE_NAME[kind]).join(' + ');
  const timer = window.setInterval(() => {
    // The time comes from the recorder and is not counted in ticks, so a late interval does not
    // make it wrong.
    const time = formatDuration(recorder.elapsedSec);
    tick(`Recording ${sources}: ${time}.${assist.say} Press Record again to stop.`);
  }, STATUS_MS);
  take = {
    store,
    clock,
    recorder,
    assist,
    kinds,
    stamp,
    timer,
    startSec: store.playheadSec,
    opened: store.opened,
    // A check of its own: the take before may still be taking back its one.
    allowLeaving: askBeforeLeaving(() => finishTakes()),
  };
  recorder.onLost = () => {
    // It may hear late of one whose take has stopped.
    if (take?.recorder === recorder) void stopTake();
  };
  // Has to come after `take` has noted the playhead: the played edit starts the clock, and the
  // clips belong where it began.
  assist.begin();
  showRecordingDot();
  // Not waited for, since the recording already runs.
  void setPriority(recorder, true);
  complete(uiEl('recordGo'), 'fw-pop');
}

/** The known microphone alone needs no dialog. */
async function pickDevices(kinds: readonly CaptureKind[], askAgain: boolean): Promise<CapturePick | null> {
  const knownMic = rememberedDevice('voice');
  if (knownMic && !askAgain && kinds.every((kind) => kind === 'voice')) {
    // The label is what is remembered, so the id is looked up again. A microphone that is not
    // found leads to the dialog.
    const mic = (await listDevices('audioinput')).find(({ label }) => label === knownMic);
    if (mic) return { micId: mic.deviceId, screenId: null, cameraId: null };
  }
  return pickCapture(kinds);
}

async function isScreenThere(screenId: string | null): Promise<boolean> {
  // No screen, or a call that fails, counts as a screen that is gone.
  return screenId !== null && (await ports.main.captureSetSource(screenId).catch(() => false));
}

/**
 * A failure is not thrown but becomes a text, noted with the recorder like a successful report: a
 * take goes on without the priority.
 */
async function setPriority(recorder: TakeRecorder, isTaking: boolean): Promise<void> {
  const report = await ports.main
    .captureSetPriority(isTaking)
    .catch((error) => `priority not ${isTaking ? 'raised' : 'restored'}: ${error}`);
  recorder.note(report);
}

function stopTake(): Promise<void> {
  if (!take) return Promise.resolve();
  const stopped = take;
  // Cleared before the saving starts, so a second press or a late loss does not save the same take
  // twice. `saveTake` also runs at once up to its first await, and whoever its `notifyWindow`
  // reaches must find `isRecording()` false.
  take = null;
  const saved = saveTake(stopped).finally(() => {
    saving.delete(saved);
    stopped.allowLeaving();
  });
  saving.add(saved);
  return saved;
}

async function saveTake({ store, clock, recorder, assist, ...stopped }: Take): Promise<void> {
  hideRecordingDot();
  window.clearInterval(stopped.timer);
  const delaySec = assist.playsEdit ? soundDelaySec(recorder) : 0;
  assist.end();
  clock.pause();
  store.notifyWindow();
  const count = stopped.kinds.length;
  status(count > 1 ? `Saving the ${count} recordings...` : 'Saving the recording...');
  const stopping = recorder.stop();
  // Set before the first await, so that a press from now on waits for these devices.
  devicesFree = stopping;
  const parts = await stopping;
  // Waited for, so that its note is made before the log's text is read.
  await setPriority(recorder, false);
  ports.main
    .captureSaveLog(recorder.logText(), stopped.stamp)
    .catch((error) => logError('Record: the log was not saved', error));
  const results: Kept[] = [];
  const voicePath = parts.find(({ kind }) => kind === 'voice')?.rawPath;
  // One after the other, so the results keep the order of the parts. The voice's raw file, if
  // there is one, is named to the saving of each part.
  for (const part of parts) results.push(await keepPart(store, part, stopped.opened, voicePath));
  layTake(store, results, stopped.startSec, delaySec);
  // Its files are finished: after a crash only the project still tells of them.
  await autosaveNow(store);
  reportTake(results);
}

/** How long the edit's sound takes to the speakers, and what is said to it from the microphone. */
function soundDelaySec(recorder: TakeRecorder): number {
  // All in seconds: 0.01 and 0.03 for the output with 0.02 for the microphone would make 0.06.
  const { baseLatency, outputLatency } = audioContext();
  return baseLatency + outputLatency + recorder.latencySec;
}

/**
 * Failures come back as a problem in the result instead of being thrown, so one part that is lost
 * does not keep the others off the timeline.
 */
async function keepPart(
  store: ProjectStore,
  { kind, rawPath, lateMs, lost, error }: CapturePartResult,
  opened: OpenProject,
  voicePath: string | undefined,
): Promise<Kept> {
  const name = SOURCE_NAME[kind];
  const notKept = (problem: string): Kept => ({ kind, asset: null, problem, lost: null });
  let path: string;
  try {
    path = await ports.main.captureSave(rawPath, lateMs, voicePath);
  } catch (fault) {
    // What went wrong while recording is named before the fault in saving, as it came first.
    return notKept(`${name} was not kept: ${error ?? (fault as Error).message}`);
  }
  try {
    // The file is saved by now, so a project closed meanwhile costs the import but not the
    // recording.
    const imported = opened.isClosed ? null : await importMediaFile(store, path);
    if (!imported) return notKept(`${name} was saved to ${path}; its project is no longer open.`);
    // A part that ended early still has its asset; the problem goes along with it for the report.
    const problem = error === null ? null : `${name} ended early: ${error}`;
    return { kind, asset: imported.asset, problem, lost };
  } catch (fault) {
    const reason = (fault as Error).message;
    return notKept(
      `${name} was saved to ${path}, but it could not be read back (${withoutFullStop(reason)}).`,
    );
  }
}
