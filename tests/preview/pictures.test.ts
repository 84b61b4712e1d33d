/*
 * Checks the reckoning behind the preview without starting a program. Small edits are built in
 * code, and pictureLayersAt is asked what shows at a given second: which clips, in what order, how
 * opaque, and at which moment of their files. The rest covers what that answer leans on or leads
 * to: the look ahead, the index that finds clips by time, and the sizes on screen.
 */
import { expect, test } from 'vitest';
import { pictureLayersAt, upcomingPictureClips } from '#shared/compose/pictureLayers';
import { screenBox } from '#shared/compose/screenBox';
import { ClipIndex } from '#shared/project/clipIndex';
import { neutralGrade } from '#shared/types/grade';
import type { Clip, Project } from '#shared/types/project';
import { defaultTitle } from '#shared/types/title';
import { frameScale } from '#window/ui/preview/previewView';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';

const FADE = { kind: 'crossfade', durationSec: 1 } as const;

function edit(...clips: Clip[]): Project {
  const project = aProject(clips);
  project.assets.push(anAsset({ id: 'long', durationSec: 600 }));
  return project;
}

/**
 * The ids come from the bottom layer to the top one.
 */
const shownAt = (project: Project, sec: number) => pictureLayersAt(project, sec).map(({ clip }) => clip.id);

test('what shows lies in the order of its tracks, whatever else is on them', () => {
  const [top = '', below = ''] = edit().tracks.flatMap(({ id, kind }) => (kind === 'video' ? id : []));
  const project = edit(
    aClip({ id: 'above', trackId: top }),
    aClip({ id: 'under', trackId: below }),
    aClip({ id: 'without a picture', trackId: top, assetId: 'song', timelineStartSec: 20 }),
    aClip({ id: 'without a file', trackId: below, assetId: 'gone', timelineStartSec: 20 }),
    aClip({ id: 'too short', trackId: below, timelineStartSec: 40, sourceOutSec: 0.0009 }),
    aClip({ id: 'sound', trackId: 'a1' }),
  );
  expect(shownAt(project, 5)).toEqual(['under', 'above']);
  expect([shownAt(project, 10), shownAt(project, 25), shownAt(project, 40)]).toEqual([[], [], []]);
  // A lock does not keep a track from showing, but hiding does: all tracks are locked here, and
  // just the top one disappears.
  for (const track of project.tracks) Object.assign(track, { locked: true, hidden: track.id === top });
  expect(shownAt(project, 5)).toEqual(['under']);
});

test('in a cross fade the later picture comes in over the earlier one', () => {
  // The fade is centred on the cut at 10 s and runs from 9.5 to 10.5 s, so at 9.75 s a quarter of
  // it is done. The later clip would then need second 0.1 - 0.25 = -0.15 of its file, and is held
  // at 0.
  const project = edit(
    aClip({ id: 'first', sourceInSec: 5, sourceOutSec: 15 }),
    aClip({ id: 'next', timelineStartSec: 10, sourceInSec: 0.1, sourceOutSec: 10, transitionIn: FADE }),
  );
  const [first, next] = pictureLayersAt(project, 9.75);
  expect([first?.clip.id, first?.opacity]).toEqual(['first', 1]);
  expect([next?.clip.id, next?.opacity]).toEqual(['next', expect.closeTo(0.25)]);
  // Its file starts later than the fade does.
  expect([next?.sourceSec, first?.sourceSec]).toEqual([0, expect.closeTo(14.75)]);
});

test('a fade through black dims a film and thins out a still', () => {
  // Half a second into a fade of 2 s, a quarter is done: the film stays opaque under 0.75 of
  // black, while the still gets an opacity of 0.25 and no black.
  const transitionIn = { kind: 'fadeBlack', durationSec: 2 } as const;
  const [film] = pictureLayersAt(edit(aClip({ transitionIn })), 0.5);
  const [still] = pictureLayersAt(edit(aClip({ assetId: 'photo', transitionIn })), 0.5);
  expect([film?.opacity, film?.black, still?.opacity, still?.black]).toEqual([1, 0.75, 0.25, 0]);
});

test.each([
  ['a still', aClip({ assetId: 'photo' }), 3, 0],
  ['a film at its own speed', aClip({ sourceInSec: 2 }), 3, 5],
  ['one faster than players are', aClip({ assetId: 'long', speed: 30, sourceOutSec: 600 }), 2.5, 60.5],
  ['the last of 60 pictures a second', aClip({ sourceInSec: 50, sourceOutSec: 60 }), 9.985, 59.985],
  ['the very end of a file', aClip({ sourceInSec: 50, sourceOutSec: 60 }), 9.999, 59.998],
])('%s shows the right moment of its file', (_what, clip, sec, sourceSec) => {
  // Mostly this is the in point plus the time since the start, such as 2 + 3 = 5. At speed 30 the
  // plain product would be 75, yet 60.5 is wanted. At the very end the moment stops 2 ms short of
  // the file's 60 s.
  expect(pictureLayersAt(edit(clip), sec)[0]?.sourceSec).toBeCloseTo(sourceSec, 4);
});

test('a moving title slides by itself over its own ground', () => {
  const title = { ...defaultTitle(true), motion: 'roll' as const, background: '#102030' };
  // A rolling title ignores the events and the rotation of its clip, so neither the scale of 3 nor
  // the 45 degrees may appear in the result.
  const clip = aClip({ assetId: 'title', events: [anEvent(0, 0, { scale: 3, opacity: 0.2 })] });
  clip.transform.rotationDeg = 45;
  const project = edit(clip);
  project.assets.push(anAsset({ id: 'title', kind: 'image', title, width: 1080, height: 400 }));
  const at = (sec: number) => pictureLayersAt(project, sec)[0];
  expect(at(5)).toMatchObject({ backdrop: '#102030', rotationDeg: 0, opacity: 1, rect: { height: 400 } });
  // At the start the title stands just below the frame, with its centre at 1920 + 400 / 2 = 2120.
  // Halfway it has risen to the middle, 960.
  expect([at(0)?.rect.centerY, at(5)?.rect.centerY]).toEqual([2120, 960]);
  title.motion = 'still' as never;
  expect(at(5)?.backdrop).toBeNull();
});

test("a track's grade is for its files, not for what the program draws", () => {
  const light = aClip({ id: 'light', assetId: 'light', timelineStartSec: 20 });
  // The second event runs from 1 to 3 s of the clip. At 22 s on the timeline it is half done, so
  // the width is 300, midway between 200 and 400.
  light.events = [anEvent(0, 0, { params: { boxW: 200 } }), anEvent(1, 2, { params: { boxW: 400 } })];
  const project = edit(aClip(), light);
  project.assets.push(anAsset({ id: 'light', kind: 'image', highlight: true }));
  const track = project.tracks.find(({ id }) => id === light.trackId);
  Object.assign(track ?? {}, { grade: { ...neutralGrade(), exposure: 1 } });
  expect(pictureLayersAt(project, 1)[0]?.grade).toMatchObject({ exposure: 1 });
  expect(pictureLayersAt(project, 22)[0]).toMatchObject({
    grade: null,
    key: null,
    drawn: { kind: 'highlight', doc: { boxW: 300 } },
    rect: { width: 300 },
  });
  if (track?.grade) track.grade.enabled = false;
  expect(pictureLayersAt(project, 1)[0]?.grade).toBeNull();
});

test('what comes next is known ahead, but not what is there already', () => {
  const project = edit(aClip({ id: 'now' }), aClip({ id: 'next', timelineStartSec: 10 }));
  const next = (sec: number) => upcomingPictureClips(project, sec, 1.5).map(({ clip }) => clip.id);
  // At 8 s the look ahead ends at 9.5, before the next clip. At 8.6 s it reaches 10.1 and finds
  // it. At 10 s that clip is showing and no longer counts as coming.
  expect([next(8), next(8.6), next(10)]).toEqual([[], ['next'], []]);
});

test('clips are found however they overlap', () => {
  // The starts are scattered and out of order, and the lengths go from 0 to 28 s, so there are
  // empty clips and long overlaps. All of them end before 130 s.
  const clips = Array.from({ length: 200 }, (_, at) =>
    aClip({ timelineStartSec: (at * 37) % 101, sourceOutSec: (at * 13) % 29 }),
  );
  const index = new ClipIndex(edit(...clips));
  const all = index.clipsBetween('v1', 0, 130);
  expect(all).toHaveLength(clips.length);
  for (let sec = -1; sec < 130; sec += 1.5) {
    // A clip that merely touches the span at either end counts as found.
    const asked = all.filter(({ startSec, endSec }) => startSec <= sec + 1 && endSec >= sec);
    expect(index.clipsBetween('v1', sec, sec + 1)).toEqual(asked);
  }
});

test('looking at one moment of a long edit costs no more than of a short one', () => {
  const clips = Array.from({ length: 5000 }, (_, at) => aClip({ timelineStartSec: at, sourceOutSec: 1 }));
  const project = edit(...clips);
  const index = new ClipIndex(project);
  // One call before the clock starts keeps any cost of the first call out of the measurement.
  pictureLayersAt(project, 0, index);
  const startMs = performance.now();
  for (let sec = 0; sec < 5000; sec += 1) pictureLayersAt(project, sec + 0.5, index);
  expect((performance.now() - startMs) / 5000).toBeLessThan(0.5);
});

test('a picture has its box on screen, and the frame fits its panel', () => {
  const rect = { width: 400, height: 200, centerX: 540, centerY: 960 };
  // The box is given by its centre: left is (540 - 400 / 2) * 0.5 = 170, and top is (960 - 200 /
  // 2) * 0.5 = 430.
  expect(screenBox(rect, 0.5)).toEqual({ left: 170, top: 430, width: 200, height: 100 });
  // The frame keeps 24 pixels free in either direction, and the tighter side decides: 450 / 1080
  // and 800 / 1920 are both 0.416667, while the wide frame gets 450 / 1920 = 0.234375.
  expect([frameScale(474, 824, 1080, 1920), frameScale(474, 824, 1920, 1080)]).toEqual([
    expect.closeTo(0.416667),
    0.234375,
  ]);
  // A panel smaller than that margin must still give a scale above zero.
  expect(frameScale(10, 10, 1080, 1920)).toBeGreaterThan(0);
});
