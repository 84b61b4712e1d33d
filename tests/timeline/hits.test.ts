/*
 * Checks what part of the timeline lies under a point. A helper puts clips into a new editor and
 * returns a function from a point to a hit, with x counted from the start of the time area, so a
 * negative x falls on the track headers. The expected places follow from the scale of 100 pixels a
 * second and the fixed heights of the rows. The last test leaves out the timeline and asks for the
 * sound lines within a box 100 high.
 */
import { expect, test } from 'vitest';
import type { Clip } from '#shared/types/project';
import { hitTest, type TimelineHit } from '#window/ui/timeline/hits/hitTest';
import { audioLineBox, hitLine, volumeToY, yToHz, yToVolume } from '#window/ui/timeline/hits/soundLines';
import { aClip, anEvent } from '../support/documents';
import { newEditor } from '../support/editor';

/** At 100 pixels a second; the rows are 168 px high, and the first track's begins at y 70. */
function hitsOn(clips: Clip[], locked: readonly string[] = []) {
  const { store } = newEditor();
  store.project.clips.push(...clips);
  for (const track of store.project.tracks) track.locked = locked.includes(track.id);
  // The clips and locks were written straight into the project, so the store has to be told.
  store.notify();
  const viewport = {
    scrollX: 0,
    scrollY: 0,
    pixelsPerSecond: 100,
    newTrackRows: true,
    defaultTrackHeight: 168,
    emptyTracks: new Set<string>(),
  };
  return (x: number, y: number) => hitTest({ store, viewport, height: 900 }, 120 + x, y);
}

const told = (hit: TimelineHit) => ('clip' in hit ? `${hit.zone} of ${hit.clip.id}` : hit.zone);
/**
 * Ten pixels below the top of the row, at the height of the clip's name; the middle, 84 below it,
 * is where events and fade handles are taken.
 */
const V2_NAME = 80;
const V2_MIDDLE = 154;
/**
 * Audio 1 is the third row. Rows follow each other every 170 px, 168 and a gap of 2.
 */
const A1_MIDDLE = 70 + 2 * 170 + 84;

test('an edge is taken up to 14 px inside the clip, a quarter of a narrow one, and the earlier clip has the join', () => {
  // The clips cover x 100 to 300 and 300 to 320. The second is 20 px wide, so its edges reach in
  // by a quarter, 5 px, and not by 14. Around the join, 301 still belongs to the first clip and
  // 302 to the second.
  const at = hitsOn([
    aClip({ id: 'one', trackId: 'v2', timelineStartSec: 1, sourceOutSec: 2 }),
    aClip({ id: 'two', trackId: 'v2', timelineStartSec: 3, sourceOutSec: 0.2 }),
  ]);
  const along = (...xs: number[]) => xs.map((x) => told(at(x, V2_NAME)));
  expect(along(98, 99, 114, 115)).toEqual(['empty', 'leftEdge of one', 'leftEdge of one', 'body of one']);
  expect(along(286, 301, 302, 305, 306, 315)).toEqual([
    'rightEdge of one',
    'rightEdge of one',
    'leftEdge of two',
    'leftEdge of two',
    'body of two',
    'rightEdge of two',
  ]);
});

test('every place around the clips is told apart', () => {
  const at = hitsOn([]);
  const places = { ruler: at(50, 20), empty: at(50, V2_MIDDLE), header: at(-50, V2_MIDDLE) };
  for (const [zone, hit] of Object.entries(places)) expect(hit.zone).toBe(zone);
  // Four pixels below the first row's end, which is already inside the second row, its lower edge
  // can still be taken.
  expect(at(-50, 70 + 168 + 4)).toMatchObject({ zone: 'rowEdge', track: { id: 'v2' } });
  expect(at(50, 890).zone).toBe('scrollbar');
  // Between the ruler and the first row there is no track to name.
  expect(at(50, 60)).toEqual({ zone: 'empty', track: null });
});

test('what is drawn on a clip is taken before the clip, but not on a locked track', () => {
  const clips = [
    aClip({ id: 'one', trackId: 'v2', sourceInSec: 5, sourceOutSec: 10, events: [anEvent(1, 1)] }),
    aClip({
      id: 'two',
      trackId: 'v2',
      timelineStartSec: 5,
      sourceInSec: 5,
      transitionIn: { kind: 'crossfade', durationSec: 1 },
    }),
    aClip({ id: 'sound', trackId: 'a1' }),
  ];
  const at = hitsOn(clips);
  // The crossfade of 1 s lies evenly about the join at x 500, so its handles are near 450 and 550.
  expect(at(453, V2_MIDDLE)).toMatchObject({ zone: 'fadeHandle', handle: { clipId: 'two', side: 'left' } });
  expect(at(548, V2_MIDDLE)).toMatchObject({ zone: 'fadeHandle', handle: { clipId: 'two', side: 'right' } });
  expect(at(150, V2_MIDDLE)).toMatchObject({ zone: 'clipEvent', part: 'body' });
  // The event covers x 100 to 200, and its end can be taken a little outside it.
  expect(at(203, V2_MIDDLE)).toMatchObject({ zone: 'clipEvent', part: 'end' });
  expect(told(at(150, V2_NAME))).toBe('body of one');
  // This event ends just where the clip starts, and there the edge of the clip goes first.
  const trimmedAt = hitsOn([aClip({ id: 'one', trackId: 'v2', events: [anEvent(-2, 2)] })]);
  expect(told(trimmedAt(3, V2_MIDDLE))).toBe('leftEdge of one');
  const volume = audioLineBox(A1_MIDDLE - 81, 162);
  expect(volume && at(300, volumeToY(1, volume))).toMatchObject({ zone: 'soundLine', line: 'volume' });

  // The same points as above now fall through to the clips beneath.
  const lockedAt = hitsOn(clips, ['v2', 'a1']);
  expect([lockedAt(453, V2_MIDDLE), lockedAt(150, V2_MIDDLE), lockedAt(300, A1_MIDDLE)].map(told)).toEqual([
    'body of one',
    'body of one',
    'body of sound',
  ]);
});

test('of the sound lines the nearest is taken, and the edges of their box are off and loudest', () => {
  const box = { top: 0, height: 100 };
  const clip = aClip({ lowCutHz: 200, highCutHz: 2000 });
  // On a logarithmic scale from 20 to 20000 Hz, 200 Hz is a third of the way up, at y 66.7, and
  // 2000 Hz two thirds, at 33.3. Volume 1 is at 50.
  expect([66.6, 50, 33.4].map((y) => hitLine(clip, box, y))).toEqual(['lowCut', 'volume', 'highCut']);
  // 200 and 220 Hz lie less than 2 px apart here, so they are taken together.
  expect(hitLine(aClip({ lowCutHz: 200, highCutHz: 220 }), box, 66)).toBe('cutPair');
  expect([yToVolume(0, box), yToVolume(50, box), yToVolume(100, box)]).toEqual([4, 1, 0]);
  expect([yToHz(0, box), yToHz(100, box)]).toEqual([20000, 20]);
});
