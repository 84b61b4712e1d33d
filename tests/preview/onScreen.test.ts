/*
 * Compares the picture that the preview really shows with the one that the document asks for. The
 * test films and the still carry a number in their pictures, so one reading of the screen tells
 * which picture is there, and null means that no number could be read. The tests share one program
 * and one set of files; each loads its own clips, moves the playhead or plays, and polls until the
 * expected number appears. Where a flash between two pictures matters, the screen is recorded and
 * the shots are searched afterwards.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pictureLayersAt } from '#shared/compose/pictureLayers';
import { fillGrade } from '#shared/grade/cleanGrade';
import type { ColorGrade } from '#shared/types/grade';
import { defaultChromaKey } from '#shared/types/key';
import type { Clip, Project } from '#shared/types/project';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { frameNumberOnScreen } from '../support/frameNumber';
import { type RunningProgram, startProgram } from '../support/program';
import { neverHadRoom, REAL_TIME } from '../support/realTime';
import { recordScreen, showPlayhead } from './screenRecorder';

const FPS = 30;
const SIZE = { width: 360, height: 640 };
/** The pictures of the second film count from here. */
const SECOND = 1000;

let program: RunningProgram;
let assets: Project['assets'];

beforeAll(async () => {
  const film = async (id: string, durationSec: number, firstFrame: number) =>
    anAsset({
      id,
      durationSec,
      ...SIZE,
      path: await clip('h264', { seconds: durationSec, firstFrame, ...SIZE }),
    });
  assets = [
    await film('film', 6, 0),
    await film('second', 6, SECOND),
    await film('long', 100, 0),
    anAsset({ id: 'gone', path: '/nowhere/gone.mp4', ...SIZE }),
    anAsset({ id: 'still', kind: 'image', path: await clip('png', { firstFrame: 77, ...SIZE }), ...SIZE }),
    anAsset({ id: 'shape', kind: 'image', shape: 'rect' }),
  ];
  // Nothing of them has been loaded when they are first shown.
  assets.push({ ...(await film('late', 6, SECOND)), version: 1 });
  // These four files serve one test case each. A second use would find the file loaded already,
  // and the wait that the test is about would not happen.
  assets.push({ ...(await film('later', 6, SECOND)), version: 2 });
  assets.push({ ...(await film('latest', 6, 0)), version: 3 });
  assets.push({ ...(await film('last', 6, 0)), version: 4 });
  program = await startProgram();
  await showPlayhead(program.page);
});

afterAll(() => program.stop());

/**
 * The in and out points are seconds of the file, the start is a second of the timeline. With a
 * speed of 2, a piece from 1 to 3 s fills one second of the timeline.
 */
const piece = (assetId: string, startSec: number, inSec: number, outSec: number, changes = {}): Clip =>
  aClip({ assetId, timelineStartSec: startSec, sourceInSec: inSec, sourceOutSec: outSec, ...changes });

async function open(clips: Clip[], grade?: ColorGrade): Promise<Project> {
  const project = { ...aProject(clips), assets };
  if (grade) for (const track of project.tracks) track.grade = grade;
  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  // The page received a copy as JSON. Changes to the returned project reach the preview only when
  // it is loaded again.
  return project;
}

const movePlayhead = (sec: number) => program.page.evaluate(`vellocDebug.store.setPlayhead(${sec})`);
const frameShown = () => frameNumberOnScreen(program.page, '.preview-frame');

/** The number of the picture that the document says is on top. */
function frameAt(project: Project, sec: number): number {
  // Layers come from the bottom up, so the last one is on top.
  const picture = pictureLayersAt(project, sec).at(-1);
  const first = picture?.asset.id === 'second' ? SECOND : 0;
  // The hundredth of a picture keeps a rounding error from turning 29 into 28.999 and then into
  // 28. Without a layer the result is NaN, which matches no number on screen.
  return first + Math.floor((picture?.sourceSec ?? Number.NaN) * FPS + 0.01);
}

test('the playhead stands on the very picture that the document says', async () => {
  const fade = { transitionIn: { kind: 'crossfade', durationSec: 1 } };
  const project = await open([
    piece('film', 0, 0.5, 2.5),
    piece('second', 2, 1, 3, { speed: 2 }),
    // The fade reaches past the end of one file and before the start of the other.
    piece('film', 3, 4, 6),
    piece('second', 5, 0, 2, fade),
    piece('long', 7, 0, 90, { speed: 30 }),
    piece('film', 10, 5, 6),
  ]);
  // The moments lie mostly on both sides of a change: 59 and 60 around the cut at 2 s, 89 and 90
  // around the one at 3 s, 134 just before the fade and 165 at its end. Frame 77 is 0.567 s into
  // the second piece, which runs at double speed from 1 s, so it shows 2.133 s of its file,
  // picture 1064.
  for (const frame of [0, 14, 35, 59, 60, 77, 89, 90, 134, 165, 209, 225, 270, 299, 329]) {
    await movePlayhead(frame / FPS);
    await expect.poll(frameShown).toBe(frameAt(project, frame / FPS));
  }
});

test.each([
  { pictures: 'pictures', grade: undefined, lateFrames: 1, whenBusy: 3 },
  // Without a graphics card they take their time.
  { pictures: 'graded pictures', grade: fillGrade({ vibrance: 20 }), lateFrames: 15, whenBusy: 15 },
])('while playing, $pictures keep up with the playhead and no cut flashes', REAL_TIME, async (wanted) => {
  const clips = [
    piece('film', 0, 1, 2),
    piece('second', 1, 3, 3.7),
    piece('film', 1.7, 0.2, 2.2, { speed: 2 }),
    piece('second', 2.7, 5, 6),
  ];
  const project = await open(clips, wanted.grade);
  await expect.poll(frameShown).toBe(30);
  // Once around and on: the edit starts over by itself.
  const shots = await recordScreen(program.page, () =>
    program.page.evaluate(`new Promise((done) => {
      const { store, clock } = vellocDebug;
      let lastSec = 0;
      let laps = 0;
      store.subscribe(() => {
        if (store.playheadSec < lastSec) laps += 1;
        lastSec = store.playheadSec;
        if (laps === 1 && lastSec > 0.5) setTimeout(() => done(clock.pause()));
      });
      clock.play();
    })`),
  );
  const lateFrames = neverHadRoom() ? wanted.whenBusy : wanted.lateFrames;
  // The first tenth of a second of either lap is left out.
  const playing = shots.filter(({ sec }) => sec > 0.1);
  expect(playing.filter(({ frame }) => frame === null)).toEqual([]);
  const apart = playing.map(({ sec, frame }) => Math.abs((frame ?? 0) - frameAt(project, sec)));
  // The middle value counts, not the average. At a cut between the films a shot that is one
  // picture late is off by about a thousand, and a few of those would drown an average.
  expect(apart.sort((a, b) => a - b)[Math.floor(apart.length / 2)]).toBeLessThanOrEqual(lateFrames);
});

test('dragging the playhead over cuts never empties the frame and ends where it was let go', async () => {
  // Neighbouring pieces come from different files, and their in points jump about (0, 5, 4, 3, 2,
  // 1, 0, 5), so no piece simply plays on from the one before.
  const clips = Array.from({ length: 8 }, (_, at) =>
    piece(at % 2 ? 'second' : 'film', at, (at * 5) % 6, ((at * 5) % 6) + 1),
  );
  const project = await open(clips);
  await expect.poll(frameShown).toBe(0);
  const shots = await recordScreen(program.page, async () => {
    // Pieces are one second long and a step is 1.7 s, so every move lands in another piece.
    for (let at = 0; at < 40; at += 1) await movePlayhead((at * 1.7) % 8);
    await movePlayhead(6.5);
    // The recording goes on for a while, so that a late change of picture is caught too.
    await new Promise((passed) => setTimeout(passed, 500));
  });
  await expect.poll(frameShown).toBe(frameAt(project, 6.5));
  expect(shots.filter(({ frame }) => frame === null)).toEqual([]);
});

test.each([
  ['a still', {}, 'late'],
  ['a moving still', { motion: { pulse: { amount: 10, speed: 1 } } }, 'later'],
])(
  '%s stays until the film in its place is there, however long that takes to load',
  async (_, changes, film) => {
    await open([piece('still', 0, 0, 5, changes), piece(film, 5, 0, 2)]);
    await expect.poll(frameShown).toBe(77);
    const { page } = program;
    // Whatever the page asks for waits.
    const session = await page.createCDPSession();
    // Without patterns this holds back every request of the page until it is disabled again.
    await session.send('Fetch.enable');
    await movePlayhead(6);
    // Time enough for an empty frame to show, if the still were taken away too early.
    await new Promise((passed) => setTimeout(passed, 500));
    expect(await frameShown()).toBe(77);
    await session.send('Fetch.disable');
    await expect.poll(frameShown).toBe(SECOND + FPS);
  },
);

test('a film that stays until the one before it is there keeps its picture, though it comes next', async () => {
  await open([piece('still', 0, 0, 5), piece('latest', 20, 0, 2), piece('second', 22, 1, 5)]);
  await expect.poll(frameShown).toBe(77);
  await movePlayhead(24);
  await expect.poll(frameShown).toBe(SECOND + 3 * FPS);
  const session = await program.page.createCDPSession();
  await session.send('Fetch.enable');
  // The film on screen is due again at 22 s, where it starts with picture 1030. Were it made ready
  // for that while it still fills in, 1030 would replace the 1090 that is expected below.
  await movePlayhead(21);
  await new Promise((passed) => setTimeout(passed, 500));
  expect(await frameShown()).toBe(SECOND + 3 * FPS);
  await session.send('Fetch.disable');
  await expect.poll(frameShown).toBe(FPS);
});

test('a film that stays until the next one is there keeps its grade', async () => {
  // The first video track in the list lies on top of the next one.
  const [top = '', below = ''] = aProject().tracks.flatMap(({ id, kind }) => (kind === 'video' ? id : []));
  const project = await open([
    piece('second', 0, 0, 5, { trackId: top }),
    piece('last', 20, 0, 2, { trackId: below }),
  ]);
  await expect.poll(frameShown).toBe(SECOND);
  // Too dark to read.
  for (const track of project.tracks) if (track.id === top) track.grade = fillGrade({ exposure: -3 });
  const { page } = program;
  await page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  await expect.poll(frameShown).toBeNull();
  const session = await page.createCDPSession();
  await session.send('Fetch.enable');
  await movePlayhead(21);
  await new Promise((passed) => setTimeout(passed, 500));
  expect(await frameShown()).toBeNull();
  await session.send('Fetch.disable');
  // The new film lies on the track below, which has no grade, so its number is readable.
  await expect.poll(frameShown).toBe(FPS);
});

test('a film in front of another one comes together with it', async () => {
  const [top = '', below = ''] = aProject().tracks.flatMap(({ id, kind }) => (kind === 'video' ? id : []));
  // Nothing of it has this colour, but to find out takes a while.
  const key = defaultChromaKey('#ff00ff');
  await open([
    piece('still', 0, 0, 5, { trackId: below }),
    piece('film', 5, 2, 4, { trackId: below }),
    piece('second', 5, 2, 4, { trackId: top, key }),
  ]);
  await expect.poll(frameShown).toBe(77);
  const shots = await recordScreen(program.page, async () => {
    await movePlayhead(6);
    await new Promise((passed) => setTimeout(passed, 1000));
  });
  const inFront = SECOND + 3 * FPS;
  await expect.poll(frameShown).toBe(inFront);
  // Picture 90 in a shot would mean that the film behind came first, and null that the frame was
  // empty in between.
  expect(shots.filter(({ frame }) => frame !== 77 && frame !== inFront)).toEqual([]);
});

test('a photo comes into sight only once it has been read, which would stop the window', async () => {
  // Replaces decode in the page, so that reading a photo waits until letRead is called. The
  // replacement stays for the tests that follow, but once letRead has been called it passes
  // straight on to the real decode.
  await program.page.evaluate(`{
    const { prototype } = HTMLImageElement;
    const { decode } = prototype;
    const mayRead = new Promise((resolve) => { globalThis.letRead = resolve; });
    prototype.decode = function () { return mayRead.then(() => decode.call(this)); };
  }`);
  await open([piece('film', 0, 0, 2), piece('still', 2, 0, 5)]);
  await expect.poll(frameShown).toBe(0);
  await movePlayhead(3);
  await new Promise((passed) => setTimeout(passed, 500));
  expect(await frameShown()).toBe(0);
  await program.page.evaluate('letRead()');
  await expect.poll(frameShown).toBe(77);
});

test('a file that is gone leaves its place empty', async () => {
  await open([piece('film', 0, 0, 2), piece('gone', 2, 0, 2)]);
  await expect.poll(frameShown).toBe(0);
  // In contrast to a film that is still loading, a missing file does not keep the earlier picture
  // on screen.
  await movePlayhead(3);
  await expect.poll(frameShown).toBeNull();
});

test('a moving still and a shape lie in the stack like any picture', async () => {
  const [top = '', below = ''] = aProject().tracks.flatMap(({ id, kind }) => (kind === 'video' ? id : []));
  const box = { kind: 'rect', boxW: 1080, boxH: 1920, fillColor: '#ff0000' };
  const stack = (still: string, shape: string) =>
    open([
      piece('still', 0, 0, 5, { trackId: still, motion: { pulse: { amount: 10, speed: 1 } } }),
      piece('shape', 0, 0, 5, { trackId: shape, shape: box }),
    ]);
  // Both orders are tried: the number is readable with the still on top, and hidden when the red
  // box covers it.
  await stack(top, below);
  await expect.poll(frameShown).toBe(77);
  await stack(below, top);
  await expect.poll(frameShown).toBeNull();
});
