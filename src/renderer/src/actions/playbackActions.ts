import { frameSec } from '#shared/project/time';
import { type ActionContext, type Actions, isOffered } from '../input/dispatcher';
import { jumpToCut, jumpToMarker, pickWrap, shuttle, toggleMarker } from '../playback/transportActions';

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

function jumpTo({ store, timeline }: ActionContext, sec: number): void {
  store.setPlayhead(sec);
  timeline.showPlayhead();
}

function stepFrame({ store, clock }: ActionContext, frames: -1 | 1): void {
  clock.pause();
  store.setPlayhead(store.playheadSec + frames * frameSec(store.project.canvas.fps));
}

function page({ clock, timeline }: ActionContext, forward: boolean): void {
  clock.pause();
  timeline.pagePlayhead(forward);
}
