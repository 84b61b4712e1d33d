/*
 * Carries out the commands for playing, shuttling, wrapping, markers and moving the playhead.
 * Handlers take the store and clock from the action context, move the playhead through the store
 * and speak through the feedback port. Searches for a cut or marker end in one helper that pauses
 * and then moves. The shuttle's status line has a counterpart, clearShuttleWords, which has to be
 * attached to the clock once so that the words go away when playing stops.
 */
import { END_WRAP_SEC } from '#shared/compose/endWrap';
import { frameSec } from '#shared/project/time';
import { clearStatus, tapStatus } from '../faywick/fw';
import { type ActionContext, type Actions, isOffered } from '../input/dispatcher';
import type { PlaybackClock } from '../playback/playbackClock';
import type { EditContext } from '../state/editContext';
import { nextCutAfter, prevCutBefore } from '../state/ops/clips/cutPoints';
import { nextMarkerAfter, prevMarkerBefore, toggleMarkerAtPlayhead } from '../state/ops/marks/markers';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import type { WrapMode } from '../state/view';

/**
 * Frame steps, page steps and jumps to a marker or cut pause the clock first; steps of a second
 * and jumps to either end do not. The second steps hand on the plain sum, so at 0.4 s a step back
 * asks for -0.6 s and the range is left to setPlayhead.
 */
export const playbackActions: Actions = {
  'playback.toggle': ({ clock }) => clock.toggle(),
  'playback.stop': ({ clock }) => clock.pause(),
  'playback.shuttleBack': (context) => shuttle(context, -1),
  'playback.shuttleForward': (context) => shuttle(context, 1),
  'playback.wrapNormal': (context) => pickWrap(context, 'normal'),
  'playback.wrapAuto': (context) => pickWrap(context, 'auto'),
  'playback.wrapEnd': (context) => pickWrap(context, 'end'),
  'marker.toggle': (context) => toggleMarker(context, isOffered('project.publish')),
  'playhead.prevMarker': (context) => jumpToMarker(context, false),
  'playhead.nextMarker': (context) => jumpToMarker(context, true),
  'playhead.prevCut': (context) => jumpToCut(context, false),
  'playhead.nextCut': (context) => jumpToCut(context, true),
  'playhead.frameBack': (context) => stepFrame(context, -1),
  'playhead.frameForward': (context) => stepFrame(context, 1),
  'playhead.secondBack': ({ store }) => store.setPlayhead(store.playheadSec - 1),
  'playhead.secondForward': ({ store }) => store.setPlayhead(store.playheadSec + 1),
  'playhead.toStart': (context) => jumpTo(context, 0),
  'playhead.toEnd': (context) => jumpTo(context, context.store.timelineDurationSec()),
  'playhead.pageBack': (context) => page(context, false),
  'playhead.pageForward': (context) => page(context, true),
};

/**
 * Unlike stopAt, this leaves the clock alone but asks the timeline to show the playhead, which may
 * have gone far from the visible part.
 */
function jumpTo({ store, timeline }: ActionContext, sec: number): void {
  store.setPlayhead(sec);
  timeline.showPlayhead();
}

function stepFrame({ store, clock }: ActionContext, frames: -1 | 1): void {
  clock.pause();
  // The step follows the frame rate of the canvas, not that of the clip under the playhead.
  store.setPlayhead(store.playheadSec + frames * frameSec(store.project.canvas.fps));
}

function page({ clock, timeline }: ActionContext, forward: boolean): void {
  clock.pause();
  timeline.pagePlayhead(forward);
}

/**
 * Less than a full ActionContext, so that callers of jumpToCut need only a store and a clock.
 */
interface TransportContext {
  readonly store: ProjectStore;
  readonly clock: PlaybackClock;
}

type Direction = -1 | 1;

/**
 * The fastest shuttle in either direction. Repeated presses give 1, 2, 4, 8 and then stay at 8.
 */
const SHUTTLE_MAX = 8;

/**
 * Keyed by every WrapMode, so a new mode does not compile until it has words here.
 */
const WRAP_WORDS: Readonly<Record<WrapMode, string>> = {
  normal: 'Normal: playing stops at the end; play again starts from the start.',
  auto: 'Auto Wrap: playing past the end starts again from the start.',
  end:
    `End Wrap: the first ${END_WRAP_SEC} s of sound play again after the end (faint on the timeline), then ` +
    'playback stops; play again starts from the first time you can see on the timeline.',
};

function pickWrap({ store }: TransportContext, mode: WrapMode): void {
  const { feedback } = ports;
  store.changeView({ wrapMode: mode });
  feedback.complete(feedback.uiEl('wrapMode'), 'fw-pop');
  feedback.status(WRAP_WORDS[mode]);
}

/** Each press in the direction that already plays doubles the speed; `current` is null while nothing plays. */
function nextShuttleRate(current: number | null, direction: Direction): number {
  // Starting from rest or turning round begins at single speed: at 4 a press backwards gives -1,
  // not 2. At -2 a further press backwards passes this line and gives -4.
  if (current === null || Math.sign(current) !== direction) return direction;
  return direction * Math.min(SHUTTLE_MAX, Math.abs(current) * 2);
}

function shuttle({ clock }: TransportContext, direction: Direction): void {
  // The clock's rate counts only while it plays; after a stop, the next press starts at single
  // speed whatever rate the clock still holds.
  const rate = nextShuttleRate(clock.isPlaying ? clock.rate : null, direction);
  // The rate has to be set before the status line is written: clearShuttleWords compares each
  // message with the words for the clock's rate at that moment.
  clock.playAt(rate);
  ports.feedback.status(shuttleWords(rate));
}

/** What was said of the speed no longer holds when playing stops. */
export function clearShuttleWords(clock: PlaybackClock): void {
  let areShown = false;
  tapStatus((message) => {
    // Any other message lowers the flag again, so that a later stop does not wipe words that have
    // nothing to do with the speed.
    areShown = message === shuttleWords(clock.rate);
  });
  clock.onStateChange(() => {
    // A change while the clock still plays, such as from 2x to 4x, must leave the words standing.
    if (clock.isPlaying || !areShown) return;
    areShown = false;
    clearStatus();
  });
}

function shuttleWords(rate: number): string {
  // Only normal speed forwards goes without a number: -1 gives "Playing backwards 1x. K stops."
  if (rate === 1) return 'Playing.';
  return `Playing ${rate < 0 ? 'backwards ' : ''}${Math.abs(rate)}x. K stops.`;
}

/**
 * At the playhead, or at a cut that lies right beside it on screen. Where videos are published, a marker's name is
 * that of a chapter.
 */
function toggleMarker(
  { store, timeline }: Pick<EditContext, 'store' | 'timeline'>,
  isChapter: boolean,
): void {
  const result = toggleMarkerAtPlayhead(store, timeline.cutNear(store.playheadSec));
  ports.feedback.complete();
  ports.feedback.status(
    result === 'added'
      ? `Marker added. Double-click its flag to name it${isChapter ? ' (its YouTube chapter)' : ''}; ` +
          'Shift+Up / Down jump; M again removes it.'
      : 'Marker removed.',
  );
}

function jumpToMarker(context: TransportContext, forward: boolean): void {
  const { project, playheadSec } = context.store;
  const eps = context.store.markEps();
  const refuse = (why: string) => ports.feedback.refuse(null, `Markers: ${why}`);
  if (project.markers.length === 0) {
    refuse('there are none yet. Press M to put one at the playhead.');
    return;
  }
  const sec = (forward ? nextMarkerAfter : prevMarkerBefore)(project, playheadSec, eps);
  // With no marker on that side, the playhead stays and the clock is not paused.
  if (sec === null) refuse(`none ${forward ? 'after' : 'before'} the playhead.`);
  else stopAt(context, sec);
}

export function jumpToCut(context: TransportContext, forward: boolean): void {
  const { project, playheadSec } = context.store;
  const sec = (forward ? nextCutAfter : prevCutBefore)(project, playheadSec);
  // No cut on that side is passed over silently, unlike the refusal for markers.
  if (sec !== null) stopAt(context, sec);
}

function stopAt({ store, clock }: TransportContext, sec: number): void {
  clock.pause();
  store.setPlayhead(sec);
}
