/*
 * Drags clips, clip ends, fades and files over the timeline with a real mouse, and checks where
 * things lie while they are held and after they are let go. The tests share one page, so a test
 * that changes zoom, snapping or window size has to put it back. Most load a small document, take
 * hold a little inside a clip or its edge, move, and compare the layout as start and end seconds
 * for a track. Reading the document as text before a gesture and after its undo shows that nothing
 * is left behind. What goes on over time, such as scrolling at the border or reading files, is
 * polled for.
 */
import { afterEach, describe, expect, test } from 'vitest';
import type { Clip } from '#shared/types/project';
import { clip } from '../support/clips';
import { aClip, anEvent, aProject } from '../support/documents';
import { drag, dropFiles, type Point, placeIn } from '../support/gestures';
import { timelineForAll } from './timelinePage';

/** How far down a clip its name stands, where no event is in the way. */
const NAME = 0.06;

const timeline = timelineForAll();
const { said, undoSteps } = timeline;

async function load(...clips: Clip[]): Promise<void> {
  await timeline.load(aProject(clips));
}

/** Where the clips of a track lie, such as "0-4 4-10.5". */
const layout = (trackId: string) =>
  timeline.run<string>(
    `store.clipsOnTrack('${trackId}').map((clip) =>
      [clip.timelineStartSec, store.index().endSec(clip)].map((sec) => Number(sec.toFixed(2))).join('-')).join(' ')`,
  );

/** Without the media, whose files the program looks at meanwhile. */
const text = () => timeline.run<string>('JSON.stringify([store.project.tracks, store.project.clips])');
const trackIds = () => timeline.run<string[]>('store.project.tracks.map(({ id }) => id)');
/**
 * The last canvas lies on top and takes the pointer, so the cursor is read from it.
 */
const cursor = () =>
  timeline.page.$eval('#timeline canvas:last-of-type', (it) => getComputedStyle(it).cursor);
const moveTo = async ({ x, y }: Point) => {
  await timeline.page.mouse.move(x, y, { steps: 8 });
  await timeline.drawn();
};

/** A movie's picture with its sound. */
function aPair(name: string, changes: Partial<Clip>): Clip[] {
  return [
    aClip({ ...changes, id: name, linkGroupId: name }),
    aClip({ ...changes, id: `${name} sound`, linkGroupId: name, trackId: 'a1' }),
  ];
}

test('a pair dragged over its neighbour snaps on the way, fades into it, and the fade can be pulled longer', async () => {
  await load(
    ...aPair('one', { sourceOutSec: 6 }),
    ...aPair('two', { timelineStartSec: 8, sourceInSec: 5, sourceOutSec: 11 }),
  );
  const before = await text();
  const { mouse } = timeline.page;
  // Clip two begins at 8 s, so it is held 2 s behind its start.
  await moveTo(await timeline.place(10, 'v1'));
  expect(await cursor()).toBe('grab');
  await mouse.down();
  // The start would come to 8.06 - 2 = 6.06 s. That is close enough to the end of clip one to snap
  // to 6 s.
  await moveTo(await timeline.place(8.06, 'v1'));
  expect([await timeline.run('timeline.overlay.snapLineSec'), await layout('v1')]).toEqual([6, '0-6 6-12']);
  // Now the start would be at 5 s, 1 s inside clip one. The overlap becomes a fade of 1 s, with
  // the cut in its middle at 5.5 s.
  await moveTo(await timeline.place(7, 'v1'));
  await mouse.up();
  expect([await layout('v1'), await layout('a1')]).toEqual(['0-5.5 5.5-11', '0-5.5 5.5-11']);
  const fade = () => timeline.run<{ durationSec: number }>('store.clipsOnTrack("v1")[1].transitionIn');
  expect((await fade()).durationSec).toBeCloseTo(1);

  // The fade runs from 5 to 6 s, so its right end is held here.
  await moveTo(await timeline.place(6, 'v1'));
  expect(await cursor()).toBe('ew-resize');
  await mouse.down();
  await moveTo(await timeline.place(6.5, 'v1'));
  // The label tells the parts before and after the cut at 5.5 s: 0.5 s stays as it was, and 6.5 -
  // 5.5 = 1 s follows the pointer.
  expect(await timeline.run('timeline.overlay.lineLabel.text')).toBe('0.50 s | 1.00 s');
  await moveTo(await timeline.place(12, 'v1'));
  expect(await said()).toBe('Cross fade: 5 s is the longest a cross fade can be.');
  // The drag goes on from the pointer's place, not from the limit it hit, so coming back gives 1.5
  // s again.
  await moveTo(await timeline.place(6.5, 'v1'));
  await mouse.up();
  // The lead is the share of the fade before the cut: 0.5 of 1.5 s.
  expect(await fade()).toEqual({ kind: 'crossfade', durationSec: 1.5, lead: expect.closeTo(1 / 3) });
  expect([await layout('v1'), await undoSteps()]).toEqual(['0-5.5 5.5-11', 2]);

  // The drop and the longer fade are one step each, although both drags passed through several
  // states.
  await timeline.run('[store.undo(), store.undo()]');
  expect(await text()).toBe(before);
});

// With a speed event, seconds of the timeline and of the file are not the same, so a trim past it
// and back could lose some on the way.
test('a start trimmed past a speed event and pulled back leaves every picture where it was', async () => {
  await load(
    ...aPair('one', {
      timelineStartSec: 2,
      sourceInSec: 1,
      sourceOutSec: 11,
      events: [anEvent(2, 1, { speed: 2 })],
    }),
  );
  // The end depends on the doubled speed, so it is read and not written out as a number.
  const ends = await layout('v1');
  // Both points lie 0.05 s inside the clip, which takes hold of the edge and keeps the distance
  // exact.
  const pull = async (fromSec: number, toSec: number) =>
    drag(
      timeline.page,
      await timeline.place(fromSec + 0.05, 'v1', NAME),
      await timeline.place(toSec + 0.05, 'v1', NAME),
    );
  await pull(2, 5);
  expect((await layout('v1')).split('-')[0]).toBe('5');
  await pull(5, 2);
  expect([await layout('v1'), await layout('a1')]).toEqual([ends, ends]);
  expect(await timeline.run('store.project.clips[0].sourceInSec')).toBeCloseTo(1);
  // The file has 1 s before the clip's first picture, so the start stops at 2 - 1 = 1 s though the
  // pointer goes on to 0.
  await pull(2, 0);
  expect((await layout('v1')).split('-')[0]).toBe('1');
  expect(await said()).toBe(
    'Trim: nothing more to bring back, the clip already starts at the beginning of its file.',
  );
});

test('an end that is stopped on its way shows nothing to have snapped to', async () => {
  await load(aClip({ sourceOutSec: 2 }), aClip({ timelineStartSec: 4, sourceOutSec: 2 }));
  const snapLine = () => timeline.run('timeline.overlay.snapLineSec');
  const { mouse } = timeline.page;
  await moveTo(await timeline.place(1.95, 'v1'));
  await mouse.down();
  // The end is held 0.05 s inside, so it comes to 4 s, where the neighbour begins.
  await moveTo(await timeline.place(3.95, 'v1'));
  expect(await snapLine()).toBe(4);
  // The pointer asks for 6 s, which is an edge too, but the neighbour stops the end at 4 s. A line
  // at 6 s would show a snap that did not happen.
  await moveTo(await timeline.place(5.95, 'v1'));
  expect([await snapLine(), await layout('v1')]).toEqual([null, '0-4 4-6']);
  await mouse.up();
});

test('with Ctrl the end stretches the clip, unless speed events say how fast it is', async () => {
  await load(
    ...aPair('one', { sourceOutSec: 5 }),
    aClip({ id: 'ramped', trackId: 'v2', events: [anEvent(2, 1, { speed: 2 })] }),
  );
  const { keyboard } = timeline.page;
  await keyboard.down('Control');
  await timeline.run("store.selectClip('ramped')");
  const end = await timeline.place(4.95, 'v1');
  // A Ctrl click on the end without a drag adds the pair to the selection and stretches nothing.
  await timeline.page.mouse.click(end.x, end.y);
  expect(await timeline.run('store.selectedClipIds')).toEqual(['ramped', 'one', 'one sound']);
  await drag(timeline.page, end, await timeline.place(7.95, 'v1'));
  // Five seconds of film over eight are 5 / 8 = 0.625, told as 0.63.
  expect(await said()).toBe('Stretched: speed 0.63x.');
  expect([await layout('v1'), await layout('a1')]).toEqual(['0-8', '0-8']);
  // The speed event makes this clip's length differ from its stretch of file, so its end is read
  // from the layout.
  const rampedEnd = Number((await layout('v2')).split('-')[1]);
  await drag(timeline.page, await timeline.place(rampedEnd - 0.05, 'v2'), await timeline.place(12, 'v2'));
  await keyboard.up('Control');
  expect(await said()).toMatch(/^Stretch: this clip has speed events/);
});

test('a clip dragged above the tracks gets its own, which is gone when it leaves or is undone', async () => {
  await load(...aPair('one', { sourceOutSec: 5 }));
  const before = await text();
  const { mouse } = timeline.page;
  const from = await timeline.place(2, 'v1');
  // Without a track the place is on the ruler. Thirty pixels below it is the free strip above the
  // first track.
  const ruler = await timeline.place(2);
  await moveTo(from);
  await mouse.down();
  await moveTo({ x: from.x, y: ruler.y + 30 });
  // The fifth track is there while the clip is still held, and goes when the clip returns to v1.
  expect(await trackIds()).toHaveLength(5);
  await moveTo(await timeline.place(2, 'v1'));
  expect(await trackIds()).toEqual(['v2', 'v1', 'a1', 'a2']);
  await moveTo({ x: from.x, y: ruler.y + 30 });
  await mouse.up();
  const [newTrack = ''] = await trackIds();
  // Only the picture changes tracks; its sound stays on a1. One undo takes back both the move and
  // the new track.
  expect([await layout(newTrack), await layout('a1'), await layout('v1')]).toEqual(['0-5', '0-5', '']);
  await timeline.run('store.undo()');
  expect(await text()).toBe(before);
});

test('what a held clip would cover is marked, and named after the drop until the next edit', async () => {
  await load(aClip({ sourceOutSec: 9 }), aClip({ assetId: 'photo', trackId: 'v2', sourceOutSec: 2 }));
  // The message names the covered clip by its asset, so the asset gets a known name.
  await timeline.run("Object.assign(store.project.assets[0], { name: 'City train.mp4' })");
  const isMarked = () => timeline.run<boolean>('timeline.danger.active');
  const { mouse, keyboard } = timeline.page;
  await moveTo(await timeline.place(1, 'v2'));
  await mouse.down();
  // Held 1 s behind its start, the photo of 2 s would cover 3 to 5 s of the clip below.
  await moveTo(await timeline.place(4, 'v1'));
  expect(await isMarked()).toBe(true);
  await mouse.up();
  // The mark ends with the drop, and the covered clip is left in two parts around the photo.
  expect([await isMarked(), await layout('v1')]).toEqual([false, '0-3 3-5 5-9']);
  expect(await said()).toBe('Covered City train.mp4. Z brings it back.');
  // This drag covers nothing, so the earlier message has to go.
  await drag(timeline.page, await timeline.place(4, 'v1'), await timeline.place(12, 'v1'));
  expect(await said()).toBe('');
  await keyboard.press('KeyZ');
});

test('a clip held still over another track stays there, though its own row has become empty', async () => {
  await load(aClip({ trackId: 'v2', sourceOutSec: 4 }), aClip({ timelineStartSec: 6, sourceOutSec: 4 }));
  await moveTo(await timeline.place(2, 'v2'));
  await timeline.page.mouse.down();
  const low = await timeline.place(2, 'v1', 0.9);
  // Every move reckons the target row anew. A pixel down and back must give the same answer each
  // time; if the emptied row counted, the clip could jump between rows.
  for (const shakePx of [0, 1, 0]) {
    await moveTo({ x: low.x, y: low.y + shakePx });
    expect(await layout('v1')).toBe('0-4 6-10');
  }
  await timeline.page.mouse.up();
});

describe('what is held stays under the pointer', () => {
  // The position in the window is turned into one in the timeline first, then into seconds with
  // the current scroll and zoom.
  const timeAt = (x: number) =>
    timeline.run<number>(
      `timeline.timeAt(${x} - document.querySelector('#timeline').getBoundingClientRect().x)`,
    );
  const scrollX = () => timeline.run<number>('timeline.viewport.scrollX');
  const end = () => timeline.run<number>('store.index().endSec(store.project.clips[0])');
  // Later tests reckon with a view that begins at 0 s, so scroll and zoom are put back even when a
  // test fails.
  afterEach(() => timeline.run('Object.assign(timeline.viewport, { scrollX: 0, pixelsPerSecond: 80 })'));

  // Both cases hold a clip that ends at 4 s. The second number is how far before that end the
  // pointer takes hold: 4 - 3 = 1 and 4 - 3.95 = 0.05.
  test.each([
    { what: 'a clip', atSec: 3, fromEndSec: 1 },
    { what: 'the end of a clip', atSec: 3.95, fromEndSec: 0.05 },
  ])(
    '$what, while the wheel scrolls and zooms, and at the edge of the view',
    async ({ atSec, fromEndSec }) => {
      await load(aClip({ sourceOutSec: 4 }), aClip({ trackId: 'v2', sourceOutSec: 60 }));
      // Snapping would pull the clip away from the pointer and spoil the measure. It is a switch,
      // so the same call below turns it on again.
      await timeline.run('store.toggleSnapping()');
      const { mouse, keyboard } = timeline.page;
      await moveTo(await timeline.place(atSec, 'v1', NAME));
      await mouse.down();
      const to = await timeline.place(8, 'v1', NAME);
      await moveTo(to);
      const errors: number[] = [];
      // Zero when the held point is under the pointer. A clip taken at 3 s and moved to 8 s ends
      // at 9 s, and 9 - 1 - 8 = 0.
      const measure = async (x: number) => errors.push((await end()) - fromEndSec - (await timeAt(x)));
      // Shift makes the wheel scroll through time, Ctrl makes it zoom. The pointer itself stays
      // where it is, so the clip has to follow the view.
      for (const [key, deltaY] of [
        ['Shift', 160],
        ['Control', -200],
      ] as const) {
        await keyboard.down(key);
        await mouse.wheel({ deltaY });
        await keyboard.up(key);
        await timeline.drawn();
        await measure(to.x);
      }
      const before = await scrollX();
      // The window is 1680 px wide, so this is 5 px from its right border, where the view scrolls
      // on by itself.
      const edge = { x: 1675, y: to.y };
      await moveTo(edge);
      await expect.poll(scrollX).toBeGreaterThan(before + 2);
      // The view moves as long as the clip is held, so the button goes up before the last measure.
      await mouse.up();
      const after = await scrollX();
      await measure(edge.x);
      await timeline.run('store.toggleSnapping()');
      expect(errors.map((sec) => Math.abs(sec) < 0.02)).toEqual([true, true, true]);
      // The scrolling has to end with the drag.
      expect(await scrollX()).toBe(after);
    },
  );

  test('a file from the bin', async () => {
    await load(aClip({ sourceOutSec: 60 }));
    const row = await placeIn(timeline.page, '.media-item');
    const { mouse } = timeline.page;
    await moveTo(row);
    await mouse.down();
    const inside = await timeline.place(1, 'v2');
    const edge = { x: 1675, y: inside.y };
    // The file is first brought over a track and only then to the border.
    await moveTo(inside);
    await moveTo(edge);
    await expect.poll(scrollX).toBeGreaterThan(2);
    await mouse.up();
    // The clip does not have to be there at the moment of the release, so its coming is awaited.
    await expect.poll(() => layout('v2')).not.toBe('');
    const startSec = Number((await layout('v2')).split('-')[0]);
    // A file from the bin lies with its start under the pointer, unlike a clip that is held
    // somewhere in its middle.
    expect(Math.abs(startSec - (await timeAt(edge.x)))).toBeLessThan(0.2);
  });
});

// Escape and undo bring the clip back to 6 s, a lost pointer keeps the 5 s it had reached, and
// another edit ends the drag with that edit's own result.
describe('a drag that is cut short leaves the document whole', () => {
  const press = (key: 'Escape' | 'KeyZ' | 'KeyC') => timeline.page.keyboard.press(key);
  test.each([
    { by: 'Escape', end: () => press('Escape'), v1: '0-4 6-10' },
    {
      by: 'an undo',
      // The undo comes while the button is down, so it is the step of the running drag that is
      // taken back.
      end: async () => {
        await timeline.page.keyboard.down('Control');
        await press('KeyZ');
        await timeline.page.keyboard.up('Control');
      },
      v1: '0-4 6-10',
    },
    {
      by: 'a lost pointer',
      // The capture is let go from inside the page, as if the browser had taken the pointer away.
      // Pointer 1 is the mouse.
      end: () =>
        timeline.page.evaluate(`(() => {
          const surface = document.querySelector('#timeline canvas:last-of-type');
          surface.releasePointerCapture(1);
        })()`),
      v1: '0-4 5-9',
    },
    { by: 'another edit', end: () => timeline.run('store.deleteClipIds(["two"], false)'), v1: '0-4' },
  ])('by $by', async ({ end, v1 }) => {
    await load(
      aClip({ id: 'one', sourceOutSec: 4 }),
      aClip({ id: 'two', timelineStartSec: 6, sourceOutSec: 4 }),
    );
    await moveTo(await timeline.place(8, 'v1'));
    await timeline.page.mouse.down();
    await moveTo(await timeline.place(7, 'v1'));
    expect(await layout('v1')).toBe('0-4 5-9');
    await end();
    // The button is still down. A drag that had lived on would carry the clip to 10 s here.
    await moveTo(await timeline.place(12, 'v1'));
    await timeline.page.mouse.up();
    expect(await layout('v1')).toBe(v1);
    // The snap line must go with the drag, whichever way it ended.
    expect(await timeline.run('timeline.overlay.snapLineSec')).toBeNull();
  });
});

/** How far the clips as they are drawn are from what drawing everything anew shows, in levels of 255. */
const staleLevels = () =>
  timeline.page.evaluate(`(async () => {
    const canvas = document.querySelector('#timeline canvas');
    const pixels = () => canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height).data;
    let drawn = pixels();
    const changed = async () => {
      await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
      const before = drawn;
      drawn = pixels();
      return drawn.reduce((most, level, at) => Math.max(most, Math.abs(level - before[at])), 0);
    };
    // On a busy machine the last move of the pointer may still be on its way.
    while (await changed());
    vellocDebug.timeline.requestRedraw();
    return await changed();
  })()`);

test('while clips are dragged and trimmed, the rows that are not drawn anew need not be', async () => {
  const fade = { kind: 'crossfade', durationSec: 1 } as const;
  await load(
    ...aPair('one', { sourceOutSec: 4 }),
    ...aPair('two', { timelineStartSec: 4, sourceOutSec: 4, transitionIn: fade }),
    aClip({ trackId: 'v2', sourceOutSec: 9 }),
    aClip({ trackId: 'a2', assetId: 'song', timelineStartSec: 2, sourceOutSec: 6, transitionOut: fade }),
  );
  const { page } = timeline;
  const { mouse } = page;
  const size = { width: 1680, height: 950 };
  // At 1.25 device pixels for each pixel, edges of rows can fall between two device pixels, where
  // drawing only some rows leaves traces most easily.
  await page.setViewport({ ...size, deviceScaleFactor: 1.25 });
  await timeline.run('timeline.scrollRowsBy(20)');
  const levels: unknown[] = [];
  // The first point only takes hold. The drawing is compared after every further one, while the
  // button is down.
  const hold = async (from: Point, ...through: Point[]) => {
    await moveTo(from);
    await mouse.down();
    for (const point of through) {
      await moveTo(point);
      levels.push(await staleLevels());
    }
    await mouse.up();
  };
  // The pair goes over its neighbour, then its picture onto another track and back, so rows change
  // that the pointer has already left.
  await hold(
    await timeline.place(6, 'v1', NAME),
    await timeline.place(5, 'v1', NAME),
    await timeline.place(9, 'v2', NAME),
    await timeline.place(12, 'v1', NAME),
  );
  // The same for a trim: the end of clip one goes in and then out again.
  await hold(
    await timeline.place(3.95, 'v1', NAME),
    await timeline.place(2, 'v1', NAME),
    await timeline.place(6, 'v1', NAME),
  );
  await page.setViewport(size);
  // Three points of the first hold and two of the second, none with a single differing level.
  expect(levels).toEqual([0, 0, 0, 0, 0]);
});

test('a clip that is cut while its end is held does not grow over its other half', async () => {
  await load(aClip({ sourceOutSec: 6 }));
  await moveTo(await timeline.place(5.95, 'v1'));
  await timeline.page.mouse.down();
  // The end goes from 6 to 8 s before the cut.
  await moveTo(await timeline.place(7.95, 'v1'));
  // The cut at 3 s leaves the held clip as 0 to 3 s, with the rest as a clip of its own.
  await timeline.run('[store.setPlayhead(3), store.cutAtPlayhead("all")]');
  await moveTo(await timeline.place(9, 'v1'));
  await timeline.page.mouse.up();
  // The move to 9 s changes neither half. Had the drag gone on with the first one, it would have
  // grown over the second.
  expect(await layout('v1')).toBe('0-3 3-8');
});

test('a movie from the bin dropped above the tracks gets a new one; its sound takes a free one', async () => {
  await load(aClip({ sourceOutSec: 4 }));
  const row = await placeIn(timeline.page, '.media-item');
  const ruler = await timeline.place(4.05);
  // The page takes a drop only where it has seen something dragged.
  await drag(timeline.page, row, ruler, { x: ruler.x, y: ruler.y + 30 });
  const tracks = await trackIds();
  expect(tracks).toHaveLength(5);
  // Dropped at 4.05 s, the film snaps to the end of the clip at 4 s. It is 60 s long, and a1 is
  // free, so the sound needs no new track.
  expect([await layout(tracks[0] as string), await layout('a1')]).toEqual(['4-64', '4-64']);
  // One step holds both clips and the new track.
  await timeline.run('store.undo()');
  expect([await trackIds(), await layout('a1')]).toEqual([['v2', 'v1', 'a1', 'a2'], '']);
});

test('a track that a drop makes below the others is in sight as a whole', async () => {
  await load(...aPair('one', { sourceOutSec: 4 }), aClip({ trackId: 'v2', sourceOutSec: 4 }));
  await timeline.page.setViewport({ width: 1100, height: 700 });
  // More than there is to scroll, so the view stands at its lowest.
  await timeline.run('timeline.scrollRowsBy(1000)');
  await timeline.drawn();
  const surface = await placeIn(timeline.page, '#timeline', { x: 0.6, y: 1 });
  // Just above the lower border, below the last track, a drop makes a track there.
  await drag(timeline.page, await placeIn(timeline.page, '.media-item'), { x: surface.x, y: surface.y - 36 });
  expect(await trackIds()).toHaveLength(5);
  // How far the view could still go down. At most the height of the strip for new tracks may be
  // hidden, so the added track itself is in view.
  const belowPx = await timeline.run<number>('timeline.maxScrollY() - timeline.viewport.scrollY');
  const newTrackRowPx = 46;
  expect(belowPx).toBeLessThanOrEqual(newTrackRowPx);
  await timeline.page.setViewport({ width: 1680, height: 950 });
});

test('files dropped on a track lie there one after the other', async () => {
  await load(aClip({ sourceOutSec: 4 }));
  const files = [await clip('h264', { seconds: 3 }), await clip('h264', { seconds: 2 })];
  // The drop at 4.05 s snaps to 4 s; files of 3 s and 2 s then end at 7 s and 9 s.
  await dropFiles(timeline.page, await timeline.place(4.05, 'v1'), files);
  await expect.poll(said).toBe('Placed 2 files where dropped.');
  expect(await layout('v1')).toBe('0-4 4-7 7-9');
  expect(timeline.program.errors).toEqual([]);
});

test('which dropped file could not be read stays to be read, whatever else there is to tell', async () => {
  const copies: string[] = [];
  // The page can call this function, and the name arrives here in the test's own process.
  await timeline.page.exposeFunction('noteCopy', (name: string) => copies.push(name));
  await timeline.run('velloc.onProxyProgress(({ name, state }) => state.kind === "proxy" && noteCopy(name))');
  // This source file is no film, so it serves as the one that cannot be read.
  const unread = import.meta.filename;
  await dropFiles(timeline.page, await timeline.place(12, 'v1'), [
    unread,
    await clip('prores', { seconds: 1 }),
  ]);
  // Waiting for the copy of the other file makes sure that its progress was told before the
  // message is read. Without this the check could pass too early.
  await expect.poll(() => copies).toHaveLength(1);
  expect(await said()).toMatch(/^Import: could not read clipDrags\.test\.ts\./);
});

test('near the border the view scrolls only for a pointer that heads outwards, and down to rows out of view', async () => {
  await load(...['v2', 'v1', 'a1', 'a2'].map((trackId) => aClip({ trackId, sourceOutSec: 60 })));
  const { mouse, keyboard } = timeline.page;
  await timeline.run('timeline.scrollTimeBy(800), timeline.scrollRowsBy(20)');
  await timeline.drawn();
  const view = () => timeline.run<number[]>('[timeline.viewport.scrollX, timeline.viewport.scrollY]');
  // That nothing scrolls cannot be polled for, so some time has to pass first.
  const rest = () => new Promise((passed) => setTimeout(passed, 200));
  // The view may not go as far as was asked, so the places it reached are read.
  const [scrollX = 0, scrollY = 0] = await view();
  // The scroll position is in seconds, so this point is 0.1 s inside the left border.
  const from = await timeline.place(scrollX + 0.1, 'v1');
  await moveTo(from);
  await mouse.down();
  // Near the left border, but heading to the right: the view must stay.
  await moveTo({ x: from.x + 3, y: from.y + 10 });
  await rest();
  expect(await view()).toEqual([scrollX, scrollY]);
  // Now the pointer is left of where it took hold, so it heads outwards and earlier times come
  // into view.
  await moveTo({ x: from.x - 6, y: from.y });
  await expect.poll(async () => (await view())[0]).toBeLessThan(scrollX);
  // Away from the left border and up to the top, where the 20 px of rows scrolled out of view come
  // back.
  await moveTo({ x: from.x + 200, y: (await placeIn(timeline.page, '#timeline', { y: 0 })).y + 30 });
  await expect.poll(async () => (await view())[1]).toBeLessThan(scrollY);
  await keyboard.press('Escape');
  await mouse.up();
});
