/*
 * Plays projects in the running program and measures the sound that reaches its output. One
 * program serves all tests: open replaces its project, record plays a stretch in real time, and
 * the Recording answers where beeps begin, where it is silent and how loud a frequency is, all in
 * playhead seconds. Tests that change something during playback start record without awaiting it,
 * make the change, and await the recording last.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { timelineTimeAt } from '#shared/speed/clipTime';
import type { Clip, MediaAsset } from '#shared/types/project';
import { clip } from '../support/clips';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { type RunningProgram, startProgram } from '../support/program';
import { REAL_TIME } from '../support/realTime';
import { testPluginFolder, testSlot } from '../support/testPlugin';
import { record, tapSound } from './soundRecorder';

let program: RunningProgram;

beforeAll(async () => {
  // The tap replaces AudioNode's connect, so it hears just what is connected afterwards. It has to
  // be in place before the first test plays anything.
  program = await startProgram();
  await tapSound(program.page);
});

afterAll(() => program.stop());

async function open(assets: readonly MediaAsset[], clips: Clip[]): Promise<void> {
  const project = { ...aProject(clips), assets };
  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
}

function soundFile(id: string, path: string, durationSec: number): MediaAsset {
  return anAsset({ id, path, kind: 'audio', durationSec, hasVideo: false });
}

/**
 * startSec is a place on the timeline, inSec and outSec are places in the file. changes comes last
 * and can override any of them.
 */
function piece(assetId: string, startSec: number, inSec: number, outSec: number, changes = {}): Clip {
  return aClip({
    assetId,
    trackId: 'a1',
    timelineStartSec: startSec,
    sourceInSec: inSec,
    sourceOutSec: outSec,
    ...changes,
  });
}

/** The beeping clip has a steady tone of 330 Hz, and a beep of 1320 Hz at every full second. */
const BEEP_HZ = 1320;
const TONE_LEVEL = 0.2;

test('every beep is heard on time, with no gap where clips and speeds change', REAL_TIME, async () => {
  // The clips lie end to end: 4 seconds at speed 2 fill 2 to 4, half a second at speed 0.5 fills 4
  // to 5, and the samples take 90 / 30 = 3 seconds from 7 on.
  const clips = [
    piece('long', 0, 0.2, 1.2),
    piece('long', 1, 10.4, 11.4),
    piece('long', 2, 20.2, 24.2, { speed: 2 }),
    piece('long', 4, 5.6, 6.1, { speed: 0.5 }),
    // Plays to the end of its file, whose start must not be heard again.
    piece('short', 5, 0, 1),
    piece('long', 6, 30.5, 31.5),
  ];
  // Too fast for a player: of every 30 seconds the first one is heard.
  const samples = piece('long', 7, 0.5, 90.5, { speed: 30 });
  await open(
    [
      soundFile('long', await clip('wav', { seconds: 100 }), 100),
      soundFile('short', await clip('wav', { seconds: 1 }), 1),
    ],
    [...clips, samples],
  );
  const heard = await record(program.page, 0, 9.9);

  // By the second clip the sound has surely set in.
  const beeps = heard.onsets(BEEP_HZ, 1.05, 9.9);
  // The second clip starts at 10.4 in its file, so the beep at 11 is due at 1 + 0.6 = 1.6. The
  // samples begin at 0.5, 30.5 and 60.5 in the file and sound at normal speed, so each has its
  // beep half a second in.
  const expected = [...clips.slice(1).flatMap(fullSeconds), 7.5, 8.5, 9.5];
  expect(beeps).toHaveLength(expected.length);
  const offBySec = beeps.map((sec, index) => Math.abs(sec - (expected[index] as number)));
  offBySec.sort((a, b) => a - b);
  expect(offBySec[offBySec.length >> 1]).toBeLessThan(0.02);
  expect(offBySec.at(-1)).toBeLessThan(0.03);
  expect(heard.silences(1.05, 9.9)).toEqual([]);
});

/** When the clip plays the full seconds of its file. */
function fullSeconds(one: Clip): number[] {
  // The start counts and the end does not: 0 to 1 holds just the beep at 0, and 20.2 to 24.2 holds
  // 25 - 21 = 4.
  const count = Math.ceil(one.sourceOutSec) - Math.ceil(one.sourceInSec);
  return Array.from({ length: count }, (_, index) => timelineTimeAt(one, Math.ceil(one.sourceInSec) + index));
}

test('a playhead that has rested is heard as soon as it plays', REAL_TIME, async () => {
  await open([soundFile('long', await clip('wav', { seconds: 100 }), 100)], [piece('long', 0, 0, 20)]);
  await program.page.evaluate('vellocDebug.store.setPlayhead(5)');
  await wait(1000);
  // Silence is looked for from the very first instant here, where other tests leave out the
  // beginning.
  const heard = await record(program.page, 5, 6);
  expect(heard.silences(5, 5.9)).toEqual([]);
});

test('a clip that is cut while it plays sounds on without a gap', REAL_TIME, async () => {
  await open([soundFile('long', await clip('wav', { seconds: 100 }), 100)], [piece('long', 0, 0, 20)]);
  const heard = record(program.page, 0, 6);
  // Cuts at about 1, 1.51, 2.02 and so on up to 4.57. The next time is set, and at the end the
  // listener removed, before the cut is made, so a notification from the cut itself cannot lead to
  // another cut at the same place.
  await program.page.evaluate(`new Promise((done) => {
    const { store } = vellocDebug;
    let nextSec = 1;
    const stop = store.subscribe(() => {
      if (store.playheadSec < nextSec) return;
      nextSec += 0.51;
      if (nextSec > 5) stop();
      store.cutAtPlayhead('all');
      if (nextSec > 5) done();
    });
  })`);
  expect((await heard).silences(0.5, 5.9)).toEqual([]);
});

test('a film whose sound begins late is heard to its end', REAL_TIME, async () => {
  const path = await clip('h264', { seconds: 60, soundStartSec: 30 });
  await open([anAsset({ id: 'late', path, durationSec: 60 })], [piece('late', 0, 0, 60)]);
  // evaluate waits for the promise, so the film's sound has been prepared before playing starts.
  await program.page.evaluate(`velloc.getFilmSound(${JSON.stringify(path)})`);
  const heard = await record(program.page, 57.6, 59.95);
  expect(heard.onsets(BEEP_HZ, 57.9, 59.9).map(Math.round)).toEqual([58, 59]);
  expect(heard.silences(58.05, 59.9)).toEqual([]);
});

test('volumes, fades and cut-offs are heard as the edit has them', REAL_TIME, async () => {
  const tones = async (id: string, ...hz: number[]) => {
    const path = join(program.dataFolder, `${id}.wav`);
    const wave = hz.map((one) => `${TONE_LEVEL}*sin(2*PI*${one}*t)`).join('+');
    await runFfmpeg(['-f', 'lavfi', '-i', `aevalsrc=d=9:s=48000:exprs=${wave}`, '-y', path]);
    return soundFile(id, path, 9);
  };
  // The crossfade of 1 second is centred on the cut at 2 and runs from 1.5 to 2.5. At 1.75 a
  // quarter is done: the outer tones are at 0.25, the middle one at 0.5 × 0.75 = 0.375. The event
  // in the last clip takes the volume down from 6.5 to 7.5.
  await open(
    [await tones('middle', 1000), await tones('outer', 400, 3000)],
    [
      piece('middle', 0, 2, 4, { volume: 0.5 }),
      piece('outer', 2, 2, 4, { transitionIn: { kind: 'crossfade', durationSec: 1 } }),
      piece('outer', 4, 2, 3, { lowCutHz: 1100 }),
      piece('outer', 5, 2, 3, { highCutHz: 1100 }),
      piece('outer', 6, 2, 4, { events: [anEvent(0.5, 1, { volume: 0 })] }),
    ],
  );
  // With this setting playback goes on at the start after the end at 8 and stops by itself about
  // two seconds later. That ends the recording, long before the 99 asked for.
  await program.page.click('.menubar__title ::-p-text(Playback)');
  await program.page.click('.fw-menu ::-p-text(End Wrap)');
  const heard = await record(program.page, 0, 99);

  const levels = (sec: number) => [400, 1000, 3000].map((hz) => heard.level(hz, sec) / TONE_LEVEL);
  // Levels are shares of the tone in the file. The 0.13 behind a cut-off is about (400 / 1100)²,
  // or (1100 / 3000)² for the high tone.
  for (const [sec, low, middle, high] of [
    [1.2, 0, 0.5, 0],
    [1.75, 0.25, 0.375, 0.25],
    [2.25, 0.75, 0.125, 0.75],
    [3.5, 1, 0, 1],
    [4.5, 0.13, 0, 1],
    [5.5, 1, 0, 0.13],
    [6.25, 1, 0, 1],
    [7, 0.5, 0, 0.5],
    [7.75, 0, 0, 0],
    // After the end its first two seconds once more.
    [8.25, 0, 0.5, 0],
    [9.75, 0.25, 0.375, 0.25],
    [10.25, 0, 0, 0],
  ] as const) {
    const wanted = [low, middle, high];
    const off = levels(sec).map((level, index) => Math.abs(level - (wanted[index] as number)));
    expect(Math.max(...off), `at ${sec} s`).toBeLessThan(0.06);
  }
});

/** Changes the project when the playhead comes to a second. */
function editAt(sec: number, change: string): Promise<unknown> {
  // change is the source text of a function that runs in the page, so it cannot use variables of
  // the test. The listener is removed before the edit, whose own notification would otherwise run
  // it again.
  return program.page.evaluate(`new Promise((done) => {
    const { store } = vellocDebug;
    const stop = store.subscribe(() => {
      if (store.playheadSec < ${sec}) return;
      stop();
      store.edit(() => (${change})(store.project));
      done();
    });
  })`);
}

test('switching noise reduction while it plays gives no gap and no click', REAL_TIME, async () => {
  // A file of its own for each try: its copy is made anew.
  const path = join(program.dataFolder, `hissing ${Date.now()}.wav`);
  // The tone sounds while the time modulo 3 is above 1, so from 1 to 3 and from 4 to 6, with faint
  // hiss throughout. The switches at 1.4 and 4.4 and the 1.4 seconds checked after each lie within
  // the tone.
  const wave = `${TONE_LEVEL}*sin(2*PI*400*t)*gt(mod(t\\,3)\\,1)+0.01*(random(0)-0.5)`;
  await runFfmpeg(['-f', 'lavfi', '-i', `aevalsrc=d=12:s=48000:exprs=${wave}`, '-y', path]);
  const denoise = { on: true, mode: 'steady', amount: 50, print: null, declick: false } as const;
  await open([soundFile('hissing', path, 12)], [piece('hissing', 0, 0, 12, { denoise })]);
  await program.page.waitForSelector('#footer-status ::-p-text(ready in the preview)');
  const switchAt = (sec: number) =>
    editAt(sec, '({ clips: [clip] }) => Boolean((clip.denoise = { ...clip.denoise, on: !clip.denoise.on }))');
  const heard = record(program.page, 0, 6.1);
  await switchAt(1.4);
  await switchAt(4.4);
  const recording = await heard;
  for (const sec of [1.4, 4.4]) {
    expect(recording.silences(sec - 0.2, sec + 1.4)).toEqual([]);
    // Of stretches of 20 ms: where one file goes over into the other, the tone may come from another place in its wave.
    const levels = Array.from({ length: 140 }, (_, at) => {
      const part = recording.between(sec + at / 100, sec + at / 100 + 0.02);
      return Math.sqrt(part.reduce((sum, sample) => sum + sample ** 2, 0) / part.length);
    });
    // A sine's root mean square is its peak divided by √2, here 0.141. No stretch may fall below
    // 60% of that, about 0.085.
    expect(Math.min(...levels)).toBeGreaterThan(0.6 * TONE_LEVEL * Math.SQRT1_2);
    // A click is a corner in the wave, much sharper than the hiss and the tone have any. A busy machine leaves out
    // instants, in which there is nothing at all.
    const wave = recording.between(sec, sec + 1.4);
    // The second difference measures how sharply the wave bends. At 48 kHz the tone reaches about
    // 0.0005 and the hiss at most 4 × 0.005 = 0.02, so 0.04 leaves room for both.
    const corners = wave.map((sample, at) => {
      const [before = 0, earlier = 0] = [wave[at - 1], wave[at - 2]];
      return sample && before && earlier ? Math.abs(sample - 2 * before + earlier) : 0;
    });
    expect(Math.max(...corners)).toBeLessThan(0.04);
  }
});

const withPlugins = { ...REAL_TIME, tags: ['hostCompiler'] };

test('plug-in effects switched while it plays come and go without a gap', withPlugins, async () => {
  const folder = await testPluginFolder();
  await writeFile(join(program.dataFolder, 'vst3-folders.json'), JSON.stringify({ folders: [folder] }));
  const path = join(program.dataFolder, 'tone.wav');
  const wave = `${TONE_LEVEL}*sin(2*PI*400*t)`;
  await runFfmpeg(['-f', 'lavfi', '-i', `aevalsrc=d=9:s=48000:exprs=${wave}`, '-y', path]);
  // One clip goes over into the next while either is heard.
  await open([soundFile('tone', path, 9)], [piece('tone', 0, 0, 3), piece('tone', 3, 3, 9)]);
  const fx = { on: true, slots: [testSlot(folder, 'gain', 0.25)] };
  // The folder list is written before the scan that is to find the plug-in, and the stem is
  // rendered before playing starts, so that switching has both sounds at hand.
  await program.page.evaluate(`(async () => {
    await velloc.fxScan(false);
    const { store } = vellocDebug;
    store.edit(() => Boolean(store.getTrack('a1').fx = ${JSON.stringify(fx)}));
    const stem = await velloc.fxRender(store.project, 'a1');
    if (!stem.ok) throw new Error(stem.why);
    await new Promise((done) => setTimeout(done, 1000));
  })()`);
  const flip = `({ tracks }) => {
    const { fx } = tracks.find(({ id }) => id === 'a1');
    fx.on = !fx.on;
    return 'look';
  }`;
  const heard = record(program.page, 0, 8);
  await editAt(1.6, flip);
  await editAt(4.6, flip);
  const recording = await heard;
  // Measured just before the first switch at 1.6, between the two and past the cut at 3, and well
  // after the second. With the effect on, the tone has half its level.
  for (const [sec, share] of [
    [1.5, 0.5],
    [3.8, 1],
    [7, 0.5],
  ] as const) {
    expect(recording.level(400, sec) / TONE_LEVEL, `at ${sec} s`).toBeCloseTo(share, 1);
  }
  expect(recording.silences(1.05, 7.9)).toEqual([]);
});

test('a file that the browser cannot read is heard as soon as its copy is ready', REAL_TIME, async () => {
  const path = await clip('aiff', { seconds: 3 });
  await open([soundFile('strange', path, 3)], [piece('strange', 0, 0, 3)]);
  // Playing waits for this message, as it is the copy that is to be heard.
  await program.page.waitForSelector('#footer-status ::-p-text(it plays in the preview now)');
  const heard = await record(program.page, 0, 2.9);
  expect(heard.silences(1.5, 2.9)).toEqual([]);
  expect(program.errors).toEqual([]);
});
