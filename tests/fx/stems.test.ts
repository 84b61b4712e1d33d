// @module-tag hostCompiler
import { copyFile, cp, mkdir, mkdtemp, readdir, readFile, rm, utimes } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { EffectStems } from '#main/fx/effectStems';
import { editJobText } from '#main/fx/hostJobs';
import { parseHostLine } from '#main/fx/hostLines';
import { PluginList } from '#main/fx/pluginList';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { FxSlot } from '#shared/types/fx';
import type { Project, Track } from '#shared/types/project';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { runFfmpeg } from '../support/ffmpeg';
import { whileOtherFile } from '../support/otherFile';
import { testPluginFolder, testSlot } from '../support/testPlugin';

// The real plug-in host and a real plug-in, which is late by 700 samples and has a single channel.

const CRASH = 1;
/**
 * The numbers from CRASH to QUIET_EXIT go to testSlot as the value of 'trouble', and the tests
 * below tie one kind of failure to each.
 */
const HANG = 2;
const EXIT = 3;
const QUIET_EXIT = 4;

let folder: string;
let pluginFolder: string;
let plugins: PluginList;
let stems: EffectStems;
/**
 * edit() reads this path when it is called, so a test that points it at another file changes what
 * later renders hear and has to set it back.
 */
let sound: string;

beforeAll(async () => {
  pluginFolder = await testPluginFolder();
  sound = await clip('wav', { seconds: 6 });
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  plugins = new PluginList(folder);
  // One that runs already must not keep the new folder from being searched.
  void plugins.scan(false);
  await plugins.addFolder(pluginFolder);
  // This scan is awaited, unlike the one started above, because stems may use a plug-in only once
  // a scan has found it. Its reason goes to expect as the message, so a failed search explains
  // itself.
  const { plugins: found, why } = await plugins.scan(false);
  expect(
    found.map(({ name }) => name),
    why,
  ).toContain('Test Gain "Ü"');
  stems = new EffectStems(folder, plugins, new CleanCopies(folder, () => {}));
});
afterAll(() => rm(folder, { recursive: true }));

/** A sound from the first second on, on a track with these effects. */
function edit(...slots: FxSlot[]): { project: Project; track: Track } {
  // The clip starts at 1 s and plays 5 s, so the edit lasts 6 s and opens with a second of
  // silence. A stem that was shifted in time would show there.
  const sounding = { assetId: 'song', trackId: 'a1', timelineStartSec: 1, sourceOutSec: 5 };
  const project = aProject([aClip(sounding)]);
  project.assets = [anAsset({ id: 'song', path: sound, kind: 'audio', hasVideo: false, durationSec: 6 })];
  const track = project.tracks.find(({ id }) => id === 'a1') as Track;
  track.fx = { on: true, slots };
  return { project, track };
}

/**
 * Builds a fresh project per call but asks the same EffectStems, so two calls with equal slots and
 * an unchanged sound can be given the same stem file.
 */
function render(...slots: FxSlot[]): Promise<string> {
  const { project, track } = edit(...slots);
  return stems.get(buildExportPlan(project), track, { holder: track.id });
}

/**
 * Reads the mixes made before any plug-in. The folder is shared by the whole run, so the first two
 * tests, which expect a single mix in it, have to run before one that changes the sound.
 */
async function dryMixes(): Promise<Buffer[]> {
  const names = await readdir(join(folder, 'fx-dry-mixes'));
  return await Promise.all(names.map((name) => readFile(join(folder, 'fx-dry-mixes', name))));
}

const loudest = (samples: Float32Array) => samples.reduce((most, one) => Math.max(most, Math.abs(one)), 0);

/**
 * Decodes to interleaved stereo floats at 48 kHz, whatever the format of the file.
 */
async function samplesOf(path: string): Promise<Float32Array> {
  const raw = await runFfmpeg(['-i', path, '-f', 'f32le', '-ac', '2', '-ar', '48000', '-']);
  // The bytes are copied first because a Node Buffer may be a view into a larger pool: its buffer
  // could then hold foreign bytes. The copy starts at offset 0 and has exactly the right length.
  return new Float32Array(new Uint8Array(raw).buffer);
}

test('a chain that changes nothing gives back every sample in its place', async () => {
  // The value 0.5 leaves the level alone. With two such plug-ins in a row the delay adds up to
  // 1400 samples, all of which must be taken out again for the stem to equal the dry mix byte for
  // byte.
  const neutral = testSlot(pluginFolder, 'gain', 0.5);
  const stem = await readFile(await render(neutral, { ...neutral, id: 'fx_2' }));
  const [dry] = await dryMixes();
  // 6 s of 48000 frames at 8 bytes each are 2304000 bytes, and 44 more make 2304044. A tail left
  // over from the delay would make the file longer.
  expect(stem.length).toBe(44 + 6 * 48000 * 8);
  expect(dry && stem.equals(dry)).toBe(true);
});

test('a turned knob is heard, also in the export, and leaves the mix before the plug-ins as it was', async () => {
  const half = testSlot(pluginFolder, 'gain', 0.25);
  // A knob at 0.25 gives half the level of one at 0.5, so the peak of the first stem is the
  // measure for the second and for the export.
  const [full, quiet] = [await render(testSlot(pluginFolder, 'gain', 0.5)), await render(half)];
  const level = loudest(await samplesOf(full));
  expect(loudest(await samplesOf(quiet))).toBeCloseTo(level / 2, 4);
  // Still one dry mix after two different knobs: the setting counts for the stem but not for the
  // mix that feeds it.
  expect(await dryMixes()).toHaveLength(1);

  const outputPath = join(folder, 'edit.wav');
  const settings = { outputPath, crf: 20, audioOnly: true } as const;
  const phases = new Set<string>();
  const result = await newExportRunner(folder).start(edit(half).project, settings, ({ phase }) =>
    phases.add(phase),
  );
  expect(result).toMatchObject({ status: 'done' });
  expect(loudest(await samplesOf(outputPath))).toBeCloseTo(level / 2, 2);
});

test('a stem is one of its own file, also when another stood in its place while it was mixed', async () => {
  const [whole, path, other] = [sound, join(folder, 'take.wav'), join(folder, 'other.wav')];
  await copyFile(whole, path);
  // The other file is the same sound at a tenth of its level, so the peak of a stem tells which of
  // the two was mixed.
  await runFfmpeg(['-i', whole, '-af', 'volume=0.1', other]);
  const slot = testSlot(pluginFolder, 'gain', 0.5);
  const level = loudest(await samplesOf(await render(slot)));
  sound = path;
  const ofOther = await whileOtherFile(path, other, () => render(slot));
  expect(loudest(await samplesOf(ofOther))).toBeCloseTo(level / 10, 3);
  // With its own file back in place the same path must sound at full level again. A stem
  // remembered by path alone would still be the quiet one.
  expect(loudest(await samplesOf(await render(slot)))).toBeCloseTo(level, 3);
  sound = whole;
  vi.unstubAllEnvs();
});

test.each(['file', 'folder'])(
  'a plug-in in a %s that has been replaced is heard as it is now',
  async (kind) => {
    let slot = testSlot(pluginFolder, 'gain', 0.5);
    // The file whose time is changed below. For a bundle it lies deep inside the folder, and
    // touching it leaves the time of the bundle folder as it was, so looking at that folder alone
    // would miss the change.
    let code = slot.plugin.modulePath;
    if (kind === 'folder') {
      const bundles = join(folder, 'bundles');
      const inside = join(
        bundles,
        'Test.vst3/Contents',
        `${process.arch === 'arm64' ? 'aarch64' : 'x86_64'}-linux`,
      );
      await mkdir(inside, { recursive: true });
      await copyFile(code, join(inside, 'Test.so'));
      code = join(inside, 'Test.so');
      slot = testSlot(bundles, 'gain', 0.5);
      await plugins.addFolder(bundles);
      await plugins.scan(false);
    }
    const before = await render(slot);
    // Nothing has changed, so the same path comes back. After the new time stamp, with the content
    // untouched, a different path is expected.
    expect(await render(slot)).toBe(before);
    await utimes(code, new Date(), new Date());
    expect(await render(slot)).not.toBe(before);
  },
);

test.each([
  ['crashes', CRASH, 'Test Trouble crashed.'],
  ['ends the process', EXIT, 'Test Trouble ended the plug-in host.'],
  ['ends it unheard', QUIET_EXIT, 'The plug-ins stopped before the end of the sound.'],
])('a plug-in that %s costs a clear line and nothing else', async (_, trouble, why) => {
  await expect(render(testSlot(pluginFolder, 'trouble', trouble))).rejects.toThrow(why);
  // A failed render must also leave no half-written stem behind, here recognised by "part" in its
  // name.
  expect((await readdir(join(folder, 'fx-stems'))).filter((name) => name.includes('part'))).toEqual([]);
});

test('an export can be cancelled while a plug-in hangs', async () => {
  const { project } = edit(testSlot(pluginFolder, 'trouble', HANG));
  const runner = newExportRunner(folder);
  const outputPath = join(folder, 'never.wav');
  // The cancel comes from inside the progress callback, once the effects are a quarter done. If
  // the hanging plug-in were waited for, the result would never settle and the test would time
  // out.
  const result = runner.start(project, { outputPath, crf: 20, audioOnly: true }, ({ phase, fraction }) => {
    if (phase === 'effects' && fraction >= 0.25) runner.cancel();
  });
  expect(await result).toMatchObject({ status: 'canceled' });
});

test('a plug-in that the own scan has not found is never loaded, nor one that has gone since', async () => {
  const elsewhere = join(folder, 'elsewhere');
  await cp(pluginFolder, elsewhere, { recursive: true });
  const slot = testSlot(elsewhere, 'gain', 0.25);
  // The files are there and work, but no scan has covered their folder yet. After the scan the
  // same slot renders, and once the folder is deleted it is refused again, although a stem was
  // made with it a moment ago.
  await expect(render(slot)).rejects.toThrow('Test gain is not installed here.');
  await plugins.addFolder(elsewhere);
  await plugins.scan(false);
  await render(slot);
  await rm(elsewhere, { recursive: true });
  await expect(render(slot)).rejects.toThrow('Test gain is not installed here.');
});

// Each case puts a character where it could end one entry and begin another, such as a line break
// followed by "output=". The text must be refused as a whole, with an error that names the
// plug-in.
test.each<[string, Partial<FxSlot['plugin']>, string]>([
  ['a line break', { modulePath: '/a.vst3\noutput=/etc/passwd' }, ''],
  ['a bar', { classId: 'A|B' }, ''],
  ['a state that is none', {}, 'AA\noutput=x'],
])('%s from a project never adds to what the host is told', (_, changes, component) => {
  const { plugin } = testSlot('/', 'gain', 0);
  const request = { plugin: { ...plugin, ...changes }, component, controller: '', title: 'A\nB' };
  expect(() => editJobText(request)).toThrow('Test gain');
});

// Fractions are held to 1 and a trailing carriage return is ignored. A lone "-" stands for an
// empty controller, while a missing field or a character outside base64 makes the line "other".
// Text that begins like JSON is passed on unparsed, even when it is cut short.
test.each([
  ['PROGRESS 0.25', { kind: 'progress', fraction: 0.25 }],
  ['PROGRESS 1.7\r', { kind: 'progress', fraction: 1 }],
  ['PROGRESS', { kind: 'other' }],
  ['PROGRESS soon', { kind: 'other' }],
  ['STATE QUJD -', { kind: 'state', component: 'QUJD', controller: '' }],
  ['STATE QU|D -', { kind: 'other' }],
  ['STATE QUJD', { kind: 'other' }],
  ['{"plugins"', { kind: 'json', text: '{"plugins"' }],
])('the host line "%s" is understood', (line, meaning) => {
  expect(parseHostLine(line)).toEqual(meaning);
});
