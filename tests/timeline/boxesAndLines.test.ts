/*
 * Drives the timeline with a real mouse and keyboard, and checks box selection, event bars, volume
 * and cut lines, row heights and track order. The tests share one timeline, and each loads a
 * document of its own before it acts. Points come from seconds, a track and a share of the row's
 * height; results are read by evaluating expressions in the page. Many checks are made while the
 * button is still down, since what a drag shows on its way matters as much as what it leaves. The
 * number of undo steps tells whether a gesture counted as an edit.
 */
import { expect, test } from 'vitest';
import type { Clip } from '#shared/types/project';
import { aClip, anEvent, aProject } from '../support/documents';
import { drag, type Point } from '../support/gestures';
import { timelineForAll } from './timelinePage';

const timeline = timelineForAll();
const { said, undoSteps } = timeline;

async function load(...clips: Clip[]): Promise<void> {
  await timeline.load(aProject(clips));
}

const selected = () => timeline.run<string>('store.selectedClipIds.join(" ")');
const playhead = () => timeline.run<number>('store.playheadSec');
const label = () => timeline.run<string>('timeline.overlay.lineLabel?.text ?? ""');
/**
 * The pointer travels in eight steps, as a hand would, and the timeline is drawn before anything
 * is read.
 */
const moveTo = async ({ x, y }: Point) => {
  await timeline.page.mouse.move(x, y, { steps: 8 });
  await timeline.drawn();
};

/**
 * The key is held only around the click, so a later click is a plain one again.
 */
async function clickWith(key: 'Control' | 'Shift' | null, { x, y }: Point): Promise<void> {
  const { keyboard, mouse } = timeline.page;
  if (key) await keyboard.down(key);
  await mouse.click(x, y);
  if (key) await keyboard.up(key);
}

test('a box selects what it touches with its partners, and lets go what it leaves', async () => {
  await load(
    aClip({ id: 'picture', linkGroupId: 'pair', sourceOutSec: 4 }),
    aClip({ id: 'sound', linkGroupId: 'pair', sourceOutSec: 4, trackId: 'a1' }),
    aClip({ id: 'title', trackId: 'v2', timelineStartSec: 5, sourceOutSec: 2 }),
    aClip({ id: 'far', trackId: 'a2', timelineStartSec: 60 }),
  );
  const { keyboard, mouse } = timeline.page;
  // The box spans 3 to 9 s over both video rows. It touches the title (5 to 7 s) and the picture
  // (0 to 4 s); the sound on a1 comes along by its link group.
  await moveTo(await timeline.place(9, 'v2'));
  await mouse.down();
  await moveTo(await timeline.place(3, 'v1'));
  expect(await selected()).toBe('title picture sound');
  // From 4.5 s on, the box no longer reaches the picture, which ends at 4 s, so the pair goes and
  // the title stays.
  await moveTo(await timeline.place(4.5, 'v1'));
  expect(await selected()).toBe('title');
  await mouse.up();

  // A box that is drawn past the end of the lanes takes what is scrolled out of view as that comes in.
  await timeline.run('timeline.scrollTimeBy(360)');
  const empty = await timeline.place(9, 'v1');
  await moveTo(empty);
  await mouse.down();
  await moveTo({ x: empty.x - 400, y: empty.y });
  // The pointer rests from here on. The view scrolls beneath it and widens the box, hence the
  // polling.
  await expect.poll(selected).toBe('picture sound');
  // The scroll position counts in seconds. The pair ends at 4 s, so it is in view as soon as the
  // view begins before that.
  expect(await timeline.run('timeline.viewport.scrollX')).toBeLessThan(4);
  await mouse.up();
  // The title is selected beforehand, so that Escape has an earlier selection to bring back.
  await timeline.run("timeline.scrollTimeBy(-360), store.selectClip('title')");
  await timeline.drawn();

  await moveTo(await timeline.place(9, 'v1'));
  await mouse.down();
  // This box stays inside the row of v1, so the title on v2 is not touched and loses its selection
  // meanwhile.
  await moveTo(await timeline.place(3, 'v1', 0.8));
  expect(await selected()).toBe('picture sound');
  // Escape comes before the button is let go, and the release after it must not select anew.
  await keyboard.press('Escape');
  await mouse.up();
  expect(await selected()).toBe('title');

  // Ctrl adds the pair to the title, and a second Ctrl click takes the title out again.
  await clickWith('Control', await timeline.place(2, 'v1'));
  expect(await selected()).toBe('title picture sound');
  await clickWith('Control', await timeline.place(6, 'v2'));
  // On empty ground Shift moves the playhead and keeps the selection, while the plain click below
  // moves it and clears the selection. None of this makes an undo step.
  await clickWith('Shift', await timeline.place(8, 'v1'));
  expect([await selected(), await playhead()]).toEqual(['picture sound', 8]);
  await clickWith(null, await timeline.place(7, 'v1'));
  expect([await selected(), await playhead(), await undoSteps()]).toEqual(['', 7, 0]);
});

test('an event slides up to its neighbour and back without a trace, and its end follows the pointer', async () => {
  await load(aClip({ events: [anEvent(1, 1), anEvent(4, 2, { scale: 1.5 })] }));
  const events = () =>
    timeline.run<string>(
      'store.project.clips[0].events.map(({ atSec, durSec }) => [atSec, durSec].map((sec) => sec.toFixed(1)).join("+")).join(" ")',
    );
  const { mouse } = timeline.page;
  // The second event runs from 4 to 6 s, so 5 s is its middle: far from both ends, where a drag
  // slides it.
  const from = await timeline.place(5, 'v1');
  await moveTo(from);
  await mouse.down();
  expect([await selected(), await said()]).toEqual([
    await timeline.run('store.project.clips[0].id'),
    'Event at 00:00:04:00, 2 s: scale 150%, position 0, 0. ' +
      'Drag to slide it, drag an end to change its length, Delete to remove it.',
  ]);
  // Five seconds to the left would put the event at -1 s. It stops at 2 s, where the first one (1
  // s + 1 s) ends.
  await moveTo(await timeline.place(0, 'v1'));
  expect([await events(), await undoSteps()]).toEqual(['1.0+1.0 2.0+2.0', 1]);
  // Back at the start nothing differs from before, so the step that the drag had made is gone too.
  await moveTo(from);
  await mouse.up();
  expect([await events(), await undoSteps()]).toEqual(['1.0+1.0 4.0+2.0', 0]);

  // Taken at its end, the event keeps its start at 4 s and grows to 7.5 - 4 = 3.5 s.
  await drag(timeline.page, await timeline.place(6, 'v1'), await timeline.place(7.5, 'v1'));
  expect([await events(), await undoSteps()]).toEqual(['1.0+1.0 4.0+3.5', 1]);
  expect(await said()).toMatch(/^Event at 00:00:04:00, 3.5 s/);

  // An edit that comes while the event is held keeps an undo step of its own.
  await moveTo(await timeline.place(7.5, 'v1'));
  await mouse.down();
  await moveTo(await timeline.place(8, 'v1'));
  await timeline.run('store.addTrack("audio")');
  await moveTo(await timeline.place(8.5, 'v1'));
  await mouse.up();
  await timeline.run('store.undo()');
  // One undo leads back to the length of 4 s, and two steps are left: the one to 3.5 s and the one
  // to 4 s.
  expect([await events(), await undoSteps()]).toEqual(['1.0+1.0 4.0+4.0', 2]);
  // The ruler moves the playhead and leaves the event picked.
  await clickWith(null, await timeline.place(3));
  // Delete takes the picked event away and leaves the clip.
  await timeline.page.keyboard.press('Delete');
  expect(await events()).toBe('1.0+1.0');
});

test('a volume line is dragged from silence to four times as loud, in the event that holds there', async () => {
  // The event lies at 2 to 3 s, so 1 s is before it, where the clip's own volume holds, and 6 s is
  // after it, where the event's volume goes on.
  await load(aClip({ trackId: 'a1', events: [anEvent(2, 1, { volume: 0.5 })] }));
  const volumes = () =>
    timeline.run('store.project.clips.map((clip) => [clip.volume, clip.events[0].volume])');
  const { mouse } = timeline.page;
  /** The lines' box begins 25 px below the row's top and is 136 px high. */
  const at = (sec: number, share: number) => timeline.place(sec, 'a1', (25 + 136 * share) / 168);
  await moveTo(await at(1, 0.5));
  await mouse.down();
  expect(await label()).toBe('Volume: 100 %');
  // A share of -1 lies far above the box. The volume stops at 4, and the event keeps its 0.5.
  await moveTo(await at(1, -1));
  expect([await label(), await volumes()]).toEqual(['Volume: 400 %', [[4, 0.5]]]);
  await mouse.up();
  // A volume of 0.5 runs at three quarters of the height, and below the box it stops at 0. The
  // clip's 4 does not change, which shows that the event's volume stands in its place here.
  await drag(timeline.page, await at(6, 0.75), await at(6, 1.1));
  expect([await volumes(), await undoSteps(), await label()]).toEqual([[[4, 0]], 2, '']);
});

test('a click on a sound selects it first, also where its volume line runs', async () => {
  await load(
    aClip({ id: 'picture', linkGroupId: 'pair' }),
    aClip({ id: 'sound', linkGroupId: 'pair', trackId: 'a1' }),
  );
  await clickWith(null, await timeline.place(5, 'v1'));
  expect(await selected()).toBe('picture sound');
  // 25 + 68 px is the middle of the lines' box, where a volume of 100 % runs. A click there must
  // still count as a click on the clip.
  await clickWith(null, await timeline.place(5, 'a1', (25 + 68) / 168));
  // The clicked clip leads the list and its partner follows, so the order turns round.
  expect(await selected()).toBe('sound picture');
});

test('two cut lines on top of each other part in the direction of the drag', async () => {
  // Both cuts lie near the middle of the box. A volume of 2 lifts the volume line away from there,
  // so that the pointer meets the cuts.
  await load(aClip({ trackId: 'a1', lowCutHz: 620, highCutHz: 640, volume: 2 }));
  const cuts = () =>
    timeline.run('store.project.clips.map((clip) => [clip.lowCutHz, clip.highCutHz].map(Math.round))');
  const { keyboard, mouse } = timeline.page;
  // The share for the point is reckoned from a row of 168 px, so the row gets that height first.
  await timeline.run('timeline.viewport.trackHeights = new Map([["a1", 168]])');
  const onLines = await timeline.place(5, 'a1', (25 + 68) / 168);
  await moveTo(onLines);
  await mouse.down();
  // Before the first move nothing is chosen yet, and the label offers both ways.
  expect(await label()).toBe('Both cuts: drag up for the high cut, down for the low cut');
  // The box ends 68 px above the pointer, so 100 px lead past its top, where the high cut is off
  // at 20000 Hz.
  await moveTo({ x: onLines.x, y: onLines.y - 100 });
  expect([await label(), await cuts()]).toEqual(['High cut: off', [[620, 20000]]]);
  await keyboard.press('Escape');
  await mouse.up();
  // 34 of 136 px are a quarter of the range from 20 to 20000 Hz, a factor of 1000^0.25 = 5.62.
  // From the middle at 632 Hz that leads down to 112 Hz.
  await drag(timeline.page, onLines, { x: onLines.x, y: onLines.y + 34 });
  expect([await cuts(), await undoSteps()]).toEqual([[[112, 640]], 1]);
});

test('rows are resized at their lower line, and tracks change places among their kind', async () => {
  await load(...['v2', 'v1', 'a1', 'a2'].map((trackId) => aClip({ trackId })));
  const { keyboard } = timeline.page;
  const heights = () => timeline.run('[...timeline.viewport.trackHeights.values()]');
  const header = async (trackId: string, down: number) => {
    const { x, y } = await timeline.place(0, trackId, down);
    // The headers stand left of second 0, so 20 px to the left is inside them.
    return { x: x - 20, y };
  };
  // An empty map means that no row has a height of its own. After the first drag it holds v2
  // alone.
  await timeline.run('timeline.viewport.trackHeights = new Map()');
  const edge = await header('v2', 1);
  await drag(timeline.page, edge, { x: edge.x, y: edge.y + 24 });
  expect(await heights()).toEqual([120]);
  await keyboard.down('Shift');
  // The edge has moved with the row, so its place is asked for again.
  const shorter = await header('v2', 1);
  await drag(timeline.page, shorter, { x: shorter.x, y: shorter.y - 40 });
  await keyboard.up('Shift');
  // With Shift the new height, 120 - 40 = 80, goes to all four rows.
  expect(await heights()).toEqual([80, 80, 80, 80]);

  // Dropped on a sound track, the video track goes only as far as the last place among the video
  // tracks.
  await drag(timeline.page, await header('v2', 0.15), await header('a2', 0.5));
  expect(await said()).toBe('Moved Video 2.');
  const order = () => timeline.run('store.project.tracks.map(({ id }) => id).join(" ")');
  expect(await order()).toBe('v1 v2 a1 a2');
  await drag(timeline.page, await header('v2', 0.15), await header('a1', 0.5));
  // In the second drag v2 is last of its kind already, so nothing moves and no step is added. The
  // changed heights are not undo steps either.
  expect([await order(), await undoSteps()]).toEqual(['v1 v2 a1 a2', 1]);
  expect(timeline.program.errors).toEqual([]);
});
