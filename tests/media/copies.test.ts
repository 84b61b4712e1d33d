/*
 * Checks the files derived from media (preview copies above all, but also cleaned copies, film
 * sounds, filmstrips, waveforms and spectra): when one is made, reused, made again or swept away.
 * PreviewCopies answers prepare at once with a state and reports the rest through a callback that
 * fills `told`; `ended` waits there for the outcome. `restart` plays a new run of the program over
 * the same folder, which shows what is remembered on disk. Where timing or failure matters,
 * VELLOC_FFMPEG points to a shell script or another program instead of ffmpeg.
 */
import { chmod, copyFile, mkdtemp, readdir, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { sweepCopies } from '#main/files/copyFolder';
import { freeBytes } from '#main/files/freeBytes';
import { FilmSounds } from '#main/media/filmSounds';
import { Filmstrips } from '#main/media/filmstrip';
import { PreviewCopies } from '#main/media/previewCopies';
import { Spectra } from '#main/media/spectrum';
import { Waveforms } from '#main/media/waveform';
import { defaultDenoise } from '#shared/types/denoise';
import type { PlaybackState, ProxyProgress } from '#shared/types/media';
import { clip } from '../support/clips';
import { runFfmpeg } from '../support/ffmpeg';
import { whileOtherFile } from '../support/otherFile';

// The mock gives undefined until a test sets a number of bytes, so the real free space of the disk
// has no say.
vi.mock('#main/files/freeBytes', () => ({ freeBytes: vi.fn() }));

let folder: string;
let told: ProxyProgress[];
let copies: PreviewCopies;
let cleaner: CleanCopies;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  restart();
  cleaner = new CleanCopies(folder, () => {});
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

/**
 * The new instance knows nothing but what lies in the copy folder. Its callback holds on to its
 * own array through `heard`, so a late report from the instance before cannot land in the new
 * `told`. Tests that empty `told` must therefore set its length to 0; a new array would no longer
 * be filled.
 */
function restart(copyFolder = join(folder, 'proxies')): void {
  told = [];
  const heard = told;
  copies = new PreviewCopies(copyFolder, (progress) => heard.push(progress), {
    hasGraphicsCard: async () => true,
  });
}

/** How the making of a file's copy ended. */
async function ended(path: string): Promise<PlaybackState> {
  // The last report on the path counts, even one from an earlier making. A test that has the same
  // file made twice empties `told` in between, or the old outcome could be returned at once.
  return vi.waitFor(
    () => {
      const last = told.findLast((progress) => progress.path === path);
      if (!last || last.state.kind === 'making') throw new Error(`No copy of ${path} yet.`);
      return last.state;
    },
    { timeout: 20_000 },
  );
}

test('copies are made one after another, each with its progress', async () => {
  const paths = [await clip('avi'), await clip('aiff'), await clip('transportStream')];
  // Each file is asked for twice at the same time. All six answers are `making`, yet three copies
  // come of it.
  const answers = await Promise.all([...paths, ...paths].map((path) => copies.prepare(path)));
  expect(answers.map((state) => state.kind)).toEqual(Array(6).fill('making'));
  for (const path of paths) await ended(path);

  // Keeps the reports at which the path changes. Three files made in turn give 3; had two of them
  // taken turns, as in a, b, a, c, there would be 4.
  const turns = told.filter((progress, index) => progress.path !== told[index - 1]?.path);
  expect(turns).toHaveLength(3);
  const percents = told.filter((progress) => progress.path === paths[0]).map((progress) => progress.percent);
  expect(percents.length).toBeGreaterThan(1);
  expect(percents).toEqual(percents.toSorted((a, b) => a - b));
  expect(percents.at(-1)).toBe(100);
  expect(await readdir(join(folder, 'proxies'))).toHaveLength(3);
});

test('a copy whose end had no room on the disk is none, and is made again once there is room', async () => {
  const ffmpeg = join(folder, 'ffmpeg');
  const room = vi.mocked(freeBytes);
  // The script leaves at once when asked for its version. Otherwise it finds its last argument,
  // the output file, logs the try, writes half a copy and complains about the disk. It ends with
  // the status of its last echo, 0, so the exit status does not give the failure away.
  const lines = [
    '[ "$1" != --version ] || exit',
    'for last; do :; done',
    `echo tried >> "${folder}/tries"`,
    'echo half > "$last"',
    'echo "$last: No space left on device" >&2',
    'echo "Error initializing output stream 0:0 --" >&2',
  ];
  await writeFile(ffmpeg, ['#!/bin/sh', ...lines, ''].join('\n'), { mode: 0o755 });
  vi.stubEnv('VELLOC_FFMPEG', ffmpeg);
  const path = await clip('avi');
  // The tries add up over the rounds. After the failure at 1 MB free, asking again at 2 MB gives
  // the same answer without another run of ffmpeg; at 20 MB it is run a second time.
  for (const [bytes, tries] of [
    [1e6, 1],
    [2e6, 1],
    [2e7, 2],
  ] as const) {
    room.mockResolvedValue(bytes);
    told.length = 0;
    await copies.prepare(path);
    expect(await ended(path)).toEqual({ kind: 'failed', why: 'The disk is full.' });
    expect(await readdir(join(folder, 'proxies'))).toEqual([]);
    expect((await readFile(join(folder, 'tries'), 'utf8')).match(/tried/g)).toHaveLength(tries);
  }
});

test('a film that only some players read says so, and the one that is looked at gets its copy first', async () => {
  const phone = await clip('hevc');
  expect(await copies.prepare(phone)).toEqual({ kind: 'native', isUnsure: true });
  const paths = [await clip('avi'), await clip('transportStream', { seconds: 3 }), phone];
  // The second argument names the file the player failed on. For the phone film this settles the
  // unsure `native`, and a copy is made.
  for (const path of paths) await copies.prepare(path, path === phone ? phone : undefined);
  await copies.prepare(phone, phone);
  for (const path of paths) await ended(path);
  const made = told.filter(({ state }) => state.kind === 'proxy').map(({ path }) => path);
  // The first film was already begun and is finished. The phone film was asked for last but
  // overtakes the transport stream, which was still waiting.
  expect(made).toEqual([paths[0], phone, paths[1]]);
});

test('long films get their copies one after another, and nothing else waits for them', async () => {
  const ffmpeg = join(folder, 'ffmpeg');
  const mayGoOn = join(folder, 'go on');
  // Holds back each call whose arguments contain `seconds=6`, as meant for the films of 61 and 62
  // seconds, until the file `go on` exists. Other calls go straight to the real ffmpeg.
  const wait = `case "$*" in *seconds=6*) until [ -e "${mayGoOn}" ]; do sleep 0.1; done;; esac`;
  await writeFile(ffmpeg, ['#!/bin/sh', wait, 'exec ffmpeg "$@"', ''].join('\n'), { mode: 0o755 });
  vi.stubEnv('VELLOC_FFMPEG', ffmpeg);
  const long = { fps: 1, sound: 'none' } as const;
  const [first, second] = [
    await clip('avi', { seconds: 61, ...long }),
    await clip('avi', { seconds: 62, ...long }),
  ];
  const short = await clip('avi');
  for (const path of [first, second, short]) await copies.prepare(path);
  // This can only end if the short film does not queue behind the long ones, which are still held.
  // Awaiting the second long film afterwards is enough, since the first has to be done before it.
  await ended(short);
  await writeFile(mayGoOn, '');
  await ended(second);
  const made = told.filter(({ state }) => state.kind === 'proxy').map(({ path }) => path);
  expect(made).toEqual([short, first, second]);
});

test('a film that is too heavy for the player gets a lighter copy, also in later runs', async () => {
  const light = await clip('h264');
  const heavy = await clip('h264', { seconds: 1, width: 2560, height: 1440 });
  // The third argument says that the film is too heavy for the player. A small film stays `native`
  // all the same; the one of 2560 by 1440 gets a copy.
  expect(await copies.prepare(light, light, true)).toEqual({ kind: 'native' });
  expect(await copies.prepare(heavy, heavy, true)).toMatchObject({ kind: 'making' });
  const made = await ended(heavy);
  expect(made).toMatchObject({ kind: 'proxy' });
  restart();
  // Asked without any complaint this time: the copy found on disk is enough to prefer it to the
  // film itself.
  expect(await copies.prepare(heavy)).toEqual(made);
});

test('where the player fails on a copy, too, another one takes nothing over', async () => {
  const path = join(folder, 'stream.ts');
  await runFfmpeg(['-i', await clip('h264'), '-c', 'copy', path]);
  await copies.prepare(path);
  const repacked = await ended(path);
  const repackedPath = repacked.kind === 'proxy' ? repacked.proxyPath : '';
  // A complaint about the film itself gives the copy that exists. Only a complaint that names this
  // copy leads to another one.
  expect(await copies.prepare(path, path)).toEqual(repacked);
  expect(await copies.prepare(path, repackedPath)).toMatchObject({ kind: 'making' });
  // Without this, `ended` could find the first copy's outcome and return before the second is
  // made.
  told.length = 0;
  const renewed = await ended(path);
  expect(renewed).toMatchObject({ kind: 'proxy' });
  expect(renewed).not.toEqual(repacked);
});

test('a damaged copy is made anew once the player has failed on it', async () => {
  const path = await clip('avi');
  await copies.prepare(path);
  const made = await ended(path);
  const copyPath = made.kind === 'proxy' ? made.proxyPath : '';
  const whole = await readFile(copyPath);
  await writeFile(copyPath, 'rubbish');
  // The content of a copy is not looked at when it is handed out, so the rubbish goes unnoticed
  // until the player's failure on it is passed in. The new copy then takes the same path.
  expect(await copies.prepare(path)).toEqual(made);
  expect(await copies.prepare(path, copyPath)).toMatchObject({ kind: 'making' });
  told.length = 0;
  expect(await ended(path)).toEqual(made);
  expect((await readFile(copyPath)).length).toBe(whole.length);
});

test.each([
  ['one channel', 'old.avi', 'mono', '0.25*sin(2000*t)', 0.25],
  // Speech is in the middle, of which each side gets 3 dB less.
  ['a game', 'game.wav', '7.1', '0|0|0.25*sin(2000*t)|0|0|0|0|0', 0.25 * Math.SQRT1_2],
])(
  'the copy of a file with the sound of %s is as loud as exports are',
  async (_, name, layout, wave, level) => {
    const path = join(folder, name);
    const sound = ['-f', 'lavfi', '-i', `aevalsrc=d=1:s=48000:c=${layout}:exprs=${wave}`];
    // The .wav case has sound alone, so no picture source is put before it.
    const pictures = name.endsWith('avi') ? ['-f', 'lavfi', '-i', 'testsrc2=d=1'] : [];
    await runFfmpeg([...pictures, ...sound, path]);
    await copies.prepare(path);
    const copy = await ended(path);
    const copyPath = copy.kind === 'proxy' ? copy.proxyPath : '';
    const pcm = await runFfmpeg(['-i', copyPath, '-map', '0:a:0', '-f', 'f32le', 'pipe:1']);
    // Copying the bytes gives them a buffer of their own that starts at 0; the buffer behind
    // ffmpeg's output could be larger than the output and start elsewhere.
    const samples = new Float32Array(new Uint8Array(pcm).buffer);
    // One digit allows a difference below 0.05. One channel lowered by 3 dB would peak near 0.177
    // instead of 0.25, which is 0.073 off and fails.
    expect(samples.reduce((most, sample) => Math.max(most, sample), 0)).toBeCloseTo(level, 1);
  },
);

test('a copy serves later runs until its file changes', async () => {
  const path = join(folder, 'sound.aiff');
  await copyFile(await clip('aiff'), path);
  await copies.prepare(path);
  const made = await ended(path);

  restart();
  expect(await copies.prepare(path)).toEqual(made);

  // Only the time of the file changes, not its content, and that is enough for a new copy. The
  // second change, to 2, shows that it is also noticed without a restart.
  await utimes(path, 1, 1);
  restart();
  expect(await copies.prepare(path)).toMatchObject({ kind: 'making' });
  expect(await ended(path)).not.toEqual(made);
  await utimes(path, 2, 2);
  expect(await copies.prepare(path)).toMatchObject({ kind: 'making' });
});

test.each<[string, (folder: string) => (path: string) => Promise<unknown>]>([
  [
    'preview copy',
    (folder) => async (path) => {
      restart(folder);
      // The player is said to have failed on the film, as h264 and vp9 would otherwise be `native`
      // and leave nothing in the folder.
      if ((await copies.prepare(path, path)).kind === 'making') await ended(path);
    },
  ],
  ['sound of a film', (folder) => (path) => new FilmSounds(folder).get(path)],
  ['filmstrip', (folder) => (path) => new Filmstrips(folder).get(path, 4)],
  ['waveform', (folder) => (path) => new Waveforms(folder).getWaveform(path)],
  ['spectrum', (folder) => (path) => new Spectra(folder).getSpectrum(path)],
])('a %s that is wanted now and then stays, one that no project wants any more goes', async (_what, keep) => {
  const get = keep(folder);
  const monthsAgo = Date.now() / 1000 - 90 * 24 * 3600;
  await get(await clip('h264'));
  // After the first call the folder holds a single entry, whose name is kept to recognise it
  // later.
  const [wanted = ''] = await readdir(folder);
  await get(await clip('vp9'));
  // Both entries become 90 days old. Asking for the first one again has to renew its time, or the
  // sweep would take it along with the other.
  for (const name of await readdir(folder)) await utimes(join(folder, name), monthsAgo, monthsAgo);
  await get(await clip('h264'));
  await sweepCopies(folder);
  expect(await readdir(folder)).toEqual([wanted]);
});

/** A digest of all that is seen and heard in a file. */
const digest = async (path: string) => `${await runFfmpeg(['-i', path, '-f', 'md5', 'pipe:1'])}`;

test.each<[string, (path: string) => Promise<unknown>]>([
  [
    'preview copy',
    async (path) => {
      // The same path is asked for twice in this test, so the outcome of the first time must be
      // gone.
      told.length = 0;
      const asked = await copies.prepare(path);
      const state = asked.kind === 'making' ? await ended(path) : asked;
      return state.kind === 'proxy' && digest(state.proxyPath);
    },
  ],
  ['sound of a film', async (path) => digest(await new FilmSounds(folder).get(path))],
  [
    'filmstrip',
    async (path) =>
      Promise.all((await new Filmstrips(folder).get(path, 4)).frames.map((frame) => digest(frame))),
  ],
  ['waveform', (path) => new Waveforms(folder).getWaveform(path)],
  ['spectrum', (path) => new Spectra(folder).getSpectrum(path)],
  [
    'cleaned copy',
    async (path) => {
      const wish = { path, denoise: defaultDenoise(), removed: false };
      const cleaned = await new CleanCopies(folder, () => {}).prepare(wish);
      return cleaned.ok && digest(cleaned.path);
    },
  ],
])('a %s is that of its own file, also when another stood in its place meanwhile', async (_what, get) => {
  // take and twin hold the same bytes; other has its colours inverted and a tenth of the volume,
  // so what is made from it can be told apart by picture and by sound.
  const [path, twin, other] = [join(folder, 'take.avi'), join(folder, 'twin.avi'), join(folder, 'other.avi')];
  for (const copy of [path, twin]) await copyFile(await clip('avi'), copy);
  await runFfmpeg(['-i', path, '-vf', 'negate', '-af', 'volume=0.1', other]);
  const ofOther = await get(other);
  // What is made while the other file stands at the path shows that other file. It must not be
  // reused for the path afterwards, which the comparison with the twin proves.
  expect(await whileOtherFile(path, other, () => get(path))).toEqual(ofOther);
  const ofFile = await get(path);
  expect(ofFile).toEqual(await get(twin));
  expect(ofFile).not.toEqual(ofOther);
});

test.each<[string, (path: string) => Promise<unknown>]>([
  ['preview copy', (path) => copies.prepare(path).then(() => ended(path))],
  [
    'cleaned copy',
    (path) => cleaner.prepare({ path, denoise: { ...defaultDenoise(), amount: 50 }, removed: false }),
  ],
])('a %s is made once, also when the rights of its file changed while it waited', async (_what, get) => {
  const [log, go] = [join(folder, 'log'), join(folder, 'go')];
  const wait = `while [ ! -e "${go}" ]; do sleep 0.05; done`;
  // Each call logs its arguments before it waits, so a run can be counted while it is still held.
  const lines = [`echo "$*" >> "${log}"`, `case "$*" in *.avi*) ${wait};; esac`, 'exec ffmpeg "$@"'];
  await writeFile(join(folder, 'ffmpeg'), ['#!/bin/sh', ...lines].join('\n'), { mode: 0o755 });
  const paths = ['one.avi', 'two.avi', 'three.avi'].map((name) => join(folder, name));
  for (const path of paths) {
    await copyFile(await clip('avi'), path);
    await utimes(path, 1, 1);
  }
  // Counts the logged calls that name each file. The log does not exist before the first call,
  // which counts as none.
  const runsFor = async (files: readonly string[]) => {
    const all = (await readFile(log, 'utf8').catch(() => '')).split('\n');
    return files.map((path) => all.filter((args) => args.includes(path)).length);
  };
  vi.stubEnv('VELLOC_FFMPEG', join(folder, 'ffmpeg'));
  const made = Promise.all(paths.map(get));
  // One file is being worked on and two wait. The counts are sorted because any of the three may
  // have come first.
  await expect.poll(async () => (await runsFor(paths)).toSorted()).toEqual([0, 0, 1]);
  const runs = await runsFor(paths);
  const waiting = paths.filter((_, at) => runs[at] === 0);
  // New rights change neither the content nor the modification time of the file.
  await chmod(waiting[0] ?? '', 0o600);
  await writeFile(go, '');
  await made;
  const [changed, leftAlone] = await runsFor(waiting);
  // The two waiting files are compared with each other, so the test holds however many calls of
  // ffmpeg one copy takes.
  expect(changed).toBe(leftAlone);
});

test('a recording without any sound for a while gets a copy once that is noticed', async () => {
  // Keeps the sound before second 2 and from second 4 on. The samples between are missing
  // altogether, unlike in quiet.mkv below, whose sound is there but silent and needs no copy.
  const sound = "aevalsrc=sin(2000*t):d=6,aselect='lt(t\\,2)+gte(t\\,4)'";
  const recording = async (name: string, filter: string) => {
    const path = join(folder, name);
    await runFfmpeg([
      '-i',
      await clip('vp9'),
      '-f',
      'lavfi',
      '-i',
      filter,
      '-map',
      '0:v',
      '-map',
      '1:a',
      '-c:v',
      'copy',
      path,
    ]);
    await copies.prepare(path);
    await copies.checkSilence(path);
    return path;
  };
  await recording('quiet.mkv', 'anullsrc=d=4');
  expect(told).toEqual([]);
  expect(await ended(await recording('gap.mkv', sound))).toMatchObject({ kind: 'proxy' });
});

test('a copy that failed leaves nothing behind and is tried again when asked for again', async () => {
  const path = await clip('aiff');
  vi.stubEnv('VELLOC_FFMPEG', '/bin/false');
  await copies.prepare(path);
  // /bin/false does nothing but exit with 1, the number in the message.
  expect(await ended(path)).toEqual({ kind: 'failed', why: 'ffmpeg stopped (1)' });
  expect(told.at(-1)?.percent).toBe(0);
  expect(await readdir(join(folder, 'proxies'))).toEqual([]);

  vi.unstubAllEnvs();
  await copies.prepare(path);
  // Not `ended`, because the failure is still in `told` and could be taken for the new outcome.
  await vi.waitFor(() => expect(told.at(-1)?.state.kind).toBe('proxy'), 20_000);
});

test('what shows through a film still does in a copy made because the player failed', async () => {
  const path = join(folder, 'ghost.webm');
  await runFfmpeg([
    ...['-f', 'lavfi', '-i', 'color=red@0:size=160x90:duration=1,format=yuva420p'],
    ...['-c:v', 'libvpx-vp9', '-auto-alt-ref', '0', path],
  ]);
  expect(await copies.prepare(path)).toEqual({ kind: 'native' });
  expect(await copies.prepare(path, path)).toEqual({ kind: 'making', why: 'the player could not read it' });
  const state = await ended(path);
  const copy = state.kind === 'proxy' ? state.proxyPath : '';
  const alpha = await runFfmpeg([
    ...['-c:v', 'libvpx-vp9', '-i', copy, '-frames:v', '1', '-vf', 'alphaextract'],
    ...['-f', 'rawvideo', '-pix_fmt', 'gray', 'pipe:1'],
  ]);
  // Alpha runs from 0 to 255, and a copy that lost it would be opaque, at 255. The margin of 10
  // leaves room for lossy encoding. libvpx-vp9 is named as the decoder above because ffmpeg's own
  // one for VP9 drops the alpha.
  expect(Math.max(...alpha)).toBeLessThan(10);
});

test('a missing or empty file is left to the player, one that is no media file is refused', async () => {
  const empty = join(folder, 'empty.mp4');
  const notes = join(folder, 'notes.mp4');
  await writeFile(empty, '');
  await writeFile(notes, 'No film at all.');
  expect(await copies.prepare(empty)).toEqual({ kind: 'native' });
  expect(await copies.prepare(join(folder, 'gone.mp4'))).toEqual({ kind: 'native' });
  // Unlike the two before, this file has content, so ffmpeg's own message is passed on as the
  // reason.
  expect(await copies.prepare(notes)).toEqual({
    kind: 'failed',
    why: `the file could not be read (${notes}: Invalid data found when processing input)`,
  });
});
