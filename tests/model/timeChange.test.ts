/*
 * Checks where things that lie at a second of the timeline end up when an edit takes time out or
 * changes how fast it plays. One setup puts six such things at 15 s, and a single list of their
 * starts then shows which of them moved and how far. The other setup has a speed event whose drag
 * changes the length of the first clip, and so the place of what follows it. Undo goes back one
 * operation at a time, so the order of the calls in a test matters.
 */
import { expect, test } from 'vitest';
import { newTintTrack } from '#shared/types/tint';
import { cutBackAction } from '#window/state/ops/cut/cutBack';
import { deleteFlaggedArea } from '#window/state/ops/cut/deleteRange';
import { addEventAtPlayhead, slideEvent } from '#window/state/ops/events/commands';
import { speedUpRanges } from '#window/state/ops/speed/speedUp';
import { type Editor, newEditor } from '../support/editor';

const MASK = { width: 1, height: 1, data: new Uint8Array(1) };

/** A movie of 20 s with a marker, a caption, a tint event, a flag and the ghost at 15 s, and the playhead there. */
function labelled(): Editor {
  const edit = newEditor();
  edit.insert('movie', 20);
  const { project } = edit.store;
  project.markers = [{ id: 'marker', atSec: 15, name: 'Chapter' }];
  project.captionFiles = [
    { id: 'srt', path: '/a.srt', name: 'a.srt', cues: [{ startSec: 15, endSec: 17, text: 'Hello' }] },
  ];
  const tint = newTintTrack();
  tint.events = [{ id: 'tint', atSec: 15, durSec: 1, ease: 'linear', look: { ...tint.base, hue: 9 } }];
  project.tint = tint;
  edit.store.changeView({ flags: [15], ghost: { atSec: 15, mask: MASK } });
  edit.playhead(15);
  edit.select();
  return edit;
}

/** Where everything starts that lies in timeline seconds, but for clips. */
function starts({ store }: Editor): number[] {
  // The order is marker, caption, tint event, playhead, flag, ghost: the first three come from the
  // project, the others from the store and its view. Something missing comes out as NaN and fails
  // the comparison.
  const { markers, captionFiles, tint } = store.project;
  const inDocument = [markers[0]?.atSec, captionFiles[0]?.cues[0]?.startSec, tint?.events[0]?.atSec];
  const secs = [...inDocument, store.playheadSec, store.view.flags[0], store.view.ghost?.atSec];
  return secs.map((sec) => Number(sec?.toFixed(3)));
}

const all = (sec: number) => Array(6).fill(sec);

test('what lies on the timeline goes along when time is taken out of everything', () => {
  const edit = labelled();
  edit.insert('song', 40, 0, 'a2');
  // Two seconds go, so what lay at 15 is found at 13.
  deleteFlaggedArea(edit.store, { startSec: 4, endSec: 6 });
  // That one puts the playhead at the cut.
  expect(starts(edit)).toEqual([13, 13, 13, 4, 13, 13]);
  edit.playhead(13);
  // The song leaves a timeline of 38 s, which has to play at double speed to fit into a frame more
  // than 19 s. Hence 13 becomes 6.5 for all six.
  edit.store.fitTimelineToLimit(19 + 1 / 30);
  expect(starts(edit)).toEqual(all(6.5));
  edit.undo();
  edit.undo();
  expect(edit.store.project.markers[0]?.atSec).toBe(15);
  edit.playhead(6);
  edit.cut('all');
  edit.playhead(10);
  // What goes lies between the cut at 6 and the playhead at 10, so the marker moves 4 s, from 15
  // to 11.
  cutBackAction(edit.store, edit.timeline, edit.clock, 'all');
  expect(edit.store.project.markers[0]?.atSec).toBe(11);
});

test('and when the whole edit follows a clip that is deleted or plays faster', async () => {
  const edit = labelled();
  // The cuts leave pieces of 5, 10 and 5 s. Without the first of them everything at 15 moves to
  // 10.
  for (const sec of [5, 15]) {
    edit.playhead(sec);
    edit.cut();
  }
  edit.select(edit.store.clipsOnTrack('v1')[0]?.id ?? '');
  await edit.delete({ ripple: true });
  expect(starts(edit)).toEqual(all(10));
  edit.playhead(12);
  edit.store.selectAll();
  // Double speed halves every distance from the start: 10 becomes 5, and the playhead goes from 12
  // to 6.
  edit.store.setSpeedForSelected(2);
  expect(starts(edit)).toEqual([5, 5, 5, 6, 5, 5]);
});

test('but beside music that plays on only the playhead, the flags and the ghost stay on their picture', async () => {
  const edit = labelled();
  edit.insert('song', 40, 0, 'a2');
  edit.playhead(5);
  edit.select();
  edit.cut();
  edit.playhead(15);
  edit.select(edit.store.clipsOnTrack('v1')[0]?.id ?? '');
  // The song on a2 is not deleted and does not move, so marker, caption and tint event keep their
  // 15 s beside it. The other three follow the picture back by 5 s.
  await edit.delete({ ripple: true });
  expect(starts(edit)).toEqual([15, 15, 15, 10, 10, 10]);
});

test('undo and redo take the flags and the ghost along', () => {
  const edit = labelled();
  const { store } = edit;
  const marks = () => [...store.view.flags, store.view.ghost?.atSec].map((sec) => Number(sec?.toFixed(3)));
  // One flag lies in the stretch that goes, the other after it.
  store.changeView({ flags: [5, 12] });
  // The flag at 5 lands on the cut at 4, while 12 and 15 lose 4 s each. The way back needs more
  // than a shift, as 4 alone does not tell that the flag was at 5.
  deleteFlaggedArea(store, { startSec: 4, endSec: 8 });
  expect(marks()).toEqual([4, 8, 11]);
  edit.undo();
  expect(marks()).toEqual([5, 12, 15]);
  edit.redo();
  expect(marks()).toEqual([4, 8, 11]);

  // Flags that were set since stay on their pictures, and none comes back that was taken away.
  store.changeView({ flags: [2, 6] });
  // The 4 s come back behind the cut, so the new flag at 6 goes to 10 and the one at 2 stays. The
  // old flags at 5 and 12 must not return.
  edit.undo();
  expect(marks()).toEqual([2, 10, 15]);
  store.changeView({ flags: [] });
  edit.redo();
  expect(marks()).toEqual([11]);
});

/** The first of two movies plays twice as fast from its event at 2 s on. */
function speedEvent() {
  const edit = newEditor();
  const { store } = edit;
  const movie = edit.insert('movie', 10);
  edit.insert('movie', 10);
  edit.playhead(2);
  const added = addEventAtPlayhead(store);
  // The answer carries either the event or the reason for a refusal. The throw also narrows the
  // type for the use of the event below.
  if (!('event' in added)) throw new Error(added.refused);
  store.setSpeedForSelected(2);
  return { edit, slideTo: (atSec: number) => slideEvent(store, movie, added.event.id, atSec) };
}

test('a drag that changes time moves the flags once, and back with its undo', () => {
  const { edit, slideTo } = speedEvent();
  const { store } = edit;
  const flagSec = store.timelineDurationSec() - 1;
  store.changeView({ flags: [store.snapToFrame(flagSec)] });
  const [flag] = store.view.flags;
  // The later the event starts, the more of the first movie plays at its slower speed, and the
  // later the second movie with the flag begins. All three moves belong to one gesture, so a
  // single undo has to bring the flag back exactly.
  for (const atSec of [2.5, 3, 4]) slideTo(atSec);
  store.gesture.end();
  expect(store.view.flags[0]).toBeGreaterThan(flag as number);
  edit.undo();
  expect(store.view.flags).toEqual([flag]);
});

test('a drag that changes time takes the playhead along, and Escape brings it back', () => {
  const { edit, slideTo } = speedEvent();
  const sec = edit.store.snapToFrame(edit.store.timelineDurationSec() - 1);
  edit.playhead(sec);
  slideTo(4);
  expect(edit.store.playheadSec).toBeGreaterThan(sec);
  edit.store.gesture.cancel();
  expect(edit.store.playheadSec).toBe(sec);
});

test('while the edit plays, a dragged event lets the playhead go on', async () => {
  const { edit, slideTo } = speedEvent();
  edit.playhead(1);
  edit.clock.play();
  for (const sec of [3, 4]) {
    // Several moves may come between two refreshes.
    for (const atSec of [sec - 0.2, sec - 0.1, sec]) slideTo(atSec);
    // Two passes of half a second take the playhead from 1 to 2. The event never lies before 2, so
    // its speed does not matter here, but a move that put the playhead back to where the drag
    // found it would show.
    await edit.pass(500);
  }
  expect(edit.store.playheadSec).toBeCloseTo(2, 1);
});

test('of markers, captions and looks in a stretch that goes, only what still counts after it stays', () => {
  const edit = labelled();
  const { project } = edit.store;
  project.markers = [4, 5, 7].map((atSec) => ({ id: `at ${atSec}`, atSec }));
  const [file] = project.captionFiles;
  const cue = (startSec: number, endSec: number) => ({ startSec, endSec, text: `${startSec}` });
  if (file) file.cues = [cue(2, 4.1), cue(5, 6), cue(7.95, 9)];
  const [event] = project.tint?.events ?? [];
  if (event && project.tint) {
    project.tint.events = [5, 6.5].map((atSec) => ({ ...event, id: `at ${atSec}`, atSec }));
  }
  // All three markers lie in the stretch, and just the last one survives, at the cut. The cue from
  // 2 to 4.1 loses its tail, the one from 5 to 6 goes, and the one from 7.95 to 9 keeps the second
  // behind the stretch. Of the tint events the later one sets the look that holds afterwards, so
  // it stays with a length of 0.001 s.
  deleteFlaggedArea(edit.store, { startSec: 4, endSec: 8 });
  expect(project.markers).toEqual([{ id: 'at 7', atSec: 4 }]);
  expect(project.captionFiles[0]?.cues).toEqual([
    { startSec: 2, endSec: 4, text: '2' },
    { startSec: 4, endSec: 5, text: '7.95' },
  ]);
  expect(project.tint?.events).toMatchObject([{ id: 'at 6.5', atSec: 4, durSec: 0.001 }]);
});

test('a moment in a stretch that plays faster is reached sooner', () => {
  const edit = newEditor();
  edit.insert('film', 30);
  // Ten seconds at five times the speed take two, so 15 is reached at 11 and 20 at 12. What
  // follows comes 8 s sooner, which puts 30 at 22.
  const { time } = speedUpRanges(edit.store.project, [{ startSec: 10, endSec: 20 }], 5);
  expect([5, 10, 15, 20, 30].map((sec) => time.timeAfter(sec))).toEqual([5, 10, 11, 12, 22]);
});
