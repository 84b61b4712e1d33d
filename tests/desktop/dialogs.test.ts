/*
 * Tests the file dialogs, questions and openers with a script in place of each system program. A
 * test installs the script under a program's name along with a list of answers; each run takes the
 * first answer off answers.json and notes its arguments in calls.jsonl, which calls reads back.
 * What the dialogs remember lies in a storage folder that every newDialogs shares within a test.
 * Platform, PATH and folder are process-wide, so they are set up and put back around each test.
 */
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { systemDialogs } from '#desktop/host/dialogs';
import { openAddress, revealFile } from '#desktop/host/outside';
import { openStorage } from '#desktop/host/storage';

/** Notes how it was called, and answers as the test has laid down. The one for macOS runs the script. */
const STAND_IN = `#!${process.execPath}
const fs = require('node:fs');
const answers = JSON.parse(fs.readFileSync(__dirname + '/answers.json', 'utf8'));
const answer = answers.shift() ?? {};
// At once: the test looks into the file, and may end this program then.
fs.writeFileSync(__dirname + '/rest.json', JSON.stringify(answers));
fs.renameSync(__dirname + '/rest.json', __dirname + '/answers.json');
const args = process.argv.slice(2);
const seen = { args, request: process.env.DESKTOP_DIALOG, locale: process.env.LC_ALL, panel: {} };
const finish = (output, code) => {
  fs.appendFileSync(__dirname + '/calls.jsonl', JSON.stringify(seen) + '\\n');
  process.stderr.write(answer.complaint ?? '');
  process.stdout.write(output, () => process.exit(code));
};
if (answer.delayMs) setTimeout(() => {}, answer.delayMs);
else if (!__filename.endsWith('osascript')) finish(answer.output ?? '', answer.code ?? 0);
else {
  const paths = answer.paths ?? [];
  const panel = new Proxy({}, { get: (_, name) => name === 'runModal' ? (paths.length ? 1 : 0)
    : name === 'URL' ? { path: paths[0] }
    : name === 'URLs' ? { valueForKey: () => paths }
    : (value) => { seen.panel[name] = value; } });
  const application = { setActivationPolicy() {}, activateIgnoringOtherApps() {} };
  const $ = Object.assign((value) => value, {
    NSApplication: { sharedApplication: application }, NSURL: { fileURLWithPath: (path) => path },
    NSOpenPanel: { openPanel: panel }, NSSavePanel: { savePanel: panel },
    exit(code) { finish('', code); throw new Error('ended'); } });
  const ObjC = { import() {}, deepUnwrap: (value) => value };
  const run = new Function('$', 'ObjC', 'console', args[3] + '; return run')($, ObjC, { log() {} });
  finish(run(args.slice(4)) + '\\n', 0);
}
`;

/**
 * Holds what could break a command line or a list of paths: a dash in front that looks like an
 * option, the bar that separates values, quotes, a shell substitution, a line break and letters
 * outside ASCII.
 */
const AWKWARD = `-a|"b" 'c' [d] $(e)\né 日本`;
const MEDIA = { name: AWKWARD, extensions: ['mp4', 'velloc.json'] };
/**
 * The system to pretend for each program. Programs not named here count as Linux ones.
 */
const SYSTEMS: Record<string, string> = {
  osascript: 'darwin',
  open: 'darwin',
  powershell: 'win32',
  explorer: 'win32',
  rundll32: 'win32',
};
const platform = process.platform;
let folder: string;
let programs: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'dialogs-'));
  programs = join(folder, 'programs');
  mkdirSync(programs);
  // PATH holds nothing but this folder, so no real dialog can open. The script still runs, because
  // its first line names Node by its full path.
  vi.stubEnv('PATH', programs);
  vi.stubEnv('XDG_CURRENT_DESKTOP', '');
});

afterEach(() => {
  vi.unstubAllEnvs();
  Object.defineProperty(process, 'platform', { value: platform });
  rmSync(folder, { recursive: true });
});

/**
 * An answer with delayMs keeps the program waiting without output, and such a run is not noted
 * among the calls. The paths are for osascript, where an empty list means cancelled.
 */
type Answer = { delayMs?: number; output?: string; code?: number; complaint?: string; paths?: string[] };

/**
 * Replaces the list of answers but not the notes of earlier calls. A run that finds the list empty
 * answers with no output and code 0.
 */
function install(program: string, ...answers: Answer[]): void {
  const system = SYSTEMS[program] ?? 'linux';
  Object.defineProperty(process, 'platform', { value: system });
  writeFileSync(join(programs, program), STAND_IN);
  chmodSync(join(programs, program), 0o755);
  writeFileSync(join(programs, 'answers.json'), JSON.stringify(answers));
}

function calls(): { args: string[]; request?: string; locale?: string; panel: Record<string, unknown> }[] {
  // The file appears with the first noted call, so without it nothing was called.
  const file = join(programs, 'calls.jsonl');
  return existsSync(file)
    ? readFileSync(file, 'utf8')
        .trim()
        .split('\n')
        .map((line) => JSON.parse(line))
    : [];
}

/** As in a run of its own. */
const newDialogs = () => systemDialogs(openStorage(join(folder, 'storage')));

describe('each system program', () => {
  // The name has a line break in it, so kdialog's output can't simply be split at each one: that
  // would give three names instead of two.
  const first = `/clips/${AWKWARD}.mp4`;
  const second = '/clips/-b.mp4';
  // In a filter's label the bar and the line break have become spaces, as a bar would end the
  // label early.
  const label = `-a "b" 'c' [d] $(e) é 日本`;

  test.each<[string, Answer, (place: string) => unknown]>([
    [
      'zenity',
      { output: `${first}//${second}\n` },
      (place) => ({
        args: expect.arrayContaining([
          `--title=${AWKWARD}`,
          `--filename=${place}`,
          `--file-filter=${label} | *.[mM][pP]4 *.[vV][eE][lL][lL][oO][cC].[jJ][sS][oO][nN]`,
        ]),
      }),
    ],
    [
      'kdialog',
      { output: `${first}\n${second}\n` },
      (place) => ({
        args: [
          `--title=${AWKWARD}`,
          '--multiple',
          '--separate-output',
          '--getopenfilename',
          '--',
          place,
          `${label} (*.mp4 *.velloc.json)`,
        ],
      }),
    ],
    [
      'osascript',
      { paths: [first, second] },
      (place) => ({
        panel: {
          setMessage: AWKWARD,
          setDirectoryURL: place.slice(0, place.lastIndexOf('/')),
          setCanCreateDirectories: true,
          setCanChooseFiles: true,
          setCanChooseDirectories: false,
          setAllowsMultipleSelection: true,
          setAllowedFileTypes: ['mp4', 'json'],
        },
      }),
    ],
  ])('%s is handed awkward names and gives them back', async (program, answer, expected) => {
    install(program, answer);
    // The folder has to exist for the start path to be used as it is; the file in it does not.
    mkdirSync(join(folder, AWKWARD));
    const startPath = join(folder, AWKWARD, `${AWKWARD}.mp4`);
    const chosen = await newDialogs().openFiles({ title: AWKWARD, filters: [MEDIA], startPath });
    expect(chosen).toEqual([first, second]);
    // Comparing the whole list also checks that the program ran just once.
    expect(calls()).toEqual([expect.objectContaining(expected(startPath))]);
  });

  test('PowerShell gets the request beside its script', async () => {
    install('powershell', { output: '/clips/é 日本.mp4|/clips/-b.mp4' });
    const chosen = await newDialogs().openFiles({ title: AWKWARD, filters: [MEDIA], startPath: folder });
    expect(chosen).toEqual(['/clips/é 日本.mp4', '/clips/-b.mp4']);
    const [call] = calls();
    expect(JSON.parse(call?.request ?? '')).toMatchObject({
      title: AWKWARD,
      folder,
      filter: `${label}|*.mp4;*.velloc.json`,
    });
    // The letters travel in the environment variable and not on the command line.
    expect(call?.args.join()).not.toContain('日本');
  });

  test.each(['zenity', 'kdialog', 'osascript', 'powershell'])(
    '%s cancelled is no answer',
    async (program) => {
      // One answer for each of the two dialogs. Nothing chosen is an empty list when opening
      // several files, and null when saving.
      install(program, { code: 1 }, { code: 1 });
      expect(await newDialogs().openFiles({})).toEqual([]);
      expect(await newDialogs().saveFile({})).toBeNull();
    },
  );
});

test('a failing or missing dialog program is an error, never a cancelled dialog', async () => {
  await expect(newDialogs().openFile({})).rejects.toThrow('No file dialog: install zenity or kdialog.');
  install(
    'zenity',
    { code: 1, complaint: 'Gtk-WARNING: cannot open display: ' },
    { code: 255, complaint: 'Bad.' },
  );
  // Code 1 alone means cancelled, but here it comes with a complaint that no display could be
  // opened, and that has to be an error.
  await expect(newDialogs().openFile({})).rejects.toThrow('cannot open display');
  await expect(newDialogs().openFile({})).rejects.toThrow('The file dialog failed: Bad.');
});

/** Settled once the dialog is open that waits for its user. */
const opened = () =>
  expect.poll(() => readFileSync(join(programs, 'answers.json'), 'utf8')).not.toContain('delay');

test('asking again closes the dialog before, as if it was cancelled', async () => {
  writeFileSync(join(folder, 'cut.mp4'), '');
  const options = { filters: [{ name: 'MP4 video', extensions: ['mp4'] }] };
  const dialogs = newDialogs();
  // In the first round the file dialog itself is waiting. In the second it answers "cut", which
  // becomes cut.mp4 and exists, so it is the question about replacing that waits. Both have to
  // close and give null.
  for (const answers of [[], [{ output: `${folder}/cut` }]]) {
    install('zenity', ...answers, { delayMs: 60_000 }, { output: '/clips/a.mp4' });
    const first = dialogs.saveFile(options);
    // The waiting program must have taken its answer off the list first, or the next dialog could
    // get it instead.
    await opened();
    expect(await dialogs.openFile({})).toBe('/clips/a.mp4');
    expect(await first).toBeNull();
  }
});

test('a question closes when its reason is gone', async () => {
  install('zenity', { delayMs: 60_000 });
  const reason = new AbortController();
  const answer = newDialogs().ask('End it?', 'Yes', 'No', reason.signal);
  await opened();
  reason.abort();
  // A question that is closed this way counts as answered with No.
  expect(await answer).toBe(false);
});

test('a start path whose folder is gone keeps the name and opens where the last file was, also in the next run', async () => {
  install('zenity', { output: `${folder}/a.mp4\n` }, {});
  await newDialogs().openFile({});
  // The second dialogs object knows the last folder only through the storage. The folder "gone" is
  // replaced by it, and the name cut.mp4 is kept.
  await newDialogs().saveFile({ startPath: join(folder, 'gone', 'cut.mp4') });
  expect(calls()[1]?.args).toContain(`--filename=${folder}/cut.mp4`);
});

test('a name saved without its ending gets one, and never replaces a file unasked', async () => {
  const existing = join(folder, 'cut.mp4');
  writeFileSync(existing, '');
  // Declining leads back to the file dialog, so the first save uses three answers: "cut" becomes
  // cut.mp4, which exists, the question is declined, and "new.v2" is taken as new.v2.mp4, its
  // ".v2" not counting as an ending. The second save shows that an ending in capitals is good
  // enough.
  const declined = { code: 1 };
  install(
    'zenity',
    { output: `${folder}/cut\n` },
    declined,
    { output: `${folder}/new.v2\n` },
    { output: `${folder}/CUT.MP4\n` },
  );
  const options = { filters: [{ name: 'MP4 video', extensions: ['mp4'] }] };
  expect(await newDialogs().saveFile(options)).toBe(join(folder, 'new.v2.mp4'));
  expect(calls()[1]?.args).toContain('--text="cut.mp4" exists already. Replace it?');
  expect(await newDialogs().saveFile(options)).toBe(join(folder, 'CUT.MP4'));
});

test('a file that goes by another name than the typed one never replaces one unasked', async () => {
  writeFileSync(join(folder, 'talk.en.srt'), '');
  const declined = { code: 1 };
  install('zenity', { output: `${folder}/talk.srt\n` }, declined, { output: `${folder}/other\n` });
  // Works on a name that already has its ending: "other" becomes other.srt and then other.en.srt.
  // The question has to name the file that would really be replaced, talk.en.srt.
  const savedAs = (path: string) => path.replace(/srt$/, 'en.srt');
  const options = { filters: [{ name: 'Captions', extensions: ['srt'] }], savedAs };
  expect(await newDialogs().saveFile(options)).toBe(join(folder, 'other.en.srt'));
  expect(calls()[1]?.args).toContain('--text="talk.en.srt" exists already. Replace it?');
});

test.each(['Two dogs', 'Two dogs.json', 'Two dogs.project', 'Two dogs.project.json'])(
  'typed as "%s", a name has its whole ending',
  async (typed) => {
    // A part of the ending that was typed is completed and not doubled, so "Two dogs.json" does
    // not become "Two dogs.json.project.json".
    install('zenity', { output: `${folder}/${typed}\n` });
    const options = { filters: [{ name: 'Project', extensions: ['project.json'] }] };
    expect(await newDialogs().saveFile(options)).toBe(join(folder, 'Two dogs.project.json'));
  },
);

test('nothing is asked about an existing file that will not be replaced', async () => {
  writeFileSync(join(folder, 'cut.mp4'), '');
  install('zenity', { output: `${folder}/cut\n` });
  const options = { filters: [{ name: 'MP4 video', extensions: ['mp4'] }], replacesNothing: true };
  expect(await newDialogs().saveFile(options)).toBe(join(folder, 'cut.mp4'));
  // One call, and without the option that would make zenity ask by itself.
  expect(calls().map(({ args }) => args.includes('--confirm-overwrite'))).toEqual([false]);
});

test('titles with any letters work in a locale without them', async () => {
  vi.stubEnv('LC_ALL', 'C');
  install('zenity', {});
  await newDialogs().ask('Schließen?', 'Ja', 'Nein');
  // The program gets a locale that knows UTF-8, while the rest of C stays as it was.
  expect(calls()[0]?.locale).toBe('C.UTF-8');
});

describe('outside the program', () => {
  test.each([
    ['xdg-open', ['https://example.com/a%20b?c=%22d%22']],
    ['open', ['https://example.com/a%20b?c=%22d%22']],
    ['rundll32', ['url.dll,FileProtocolHandler', 'https://example.com/a%20b?c=%22d%22']],
  ])('%s opens web addresses and nothing else', async (program, args) => {
    // The first answer is for the address that opens, the second for the last line. The two
    // refused addresses start no program, so they use up no answer.
    install(program, {}, { code: 3 });
    await openAddress('https://example.com/a b?c="d"');
    await expect(openAddress('mailto:someone@example.com')).rejects.toThrow('Not a web address');
    await expect(openAddress('file:///etc/passwd')).rejects.toThrow('Not a web address');
    expect(calls().map((call) => call.args)).toEqual([args]);
    await expect(openAddress('https://example.com')).rejects.toThrow(`"${program}" could not open it`);
  });

  test.each([
    ['dbus-send', 0, () => `array:string:${pathToFileURL(folder)}/a%20%C3%A9%2C%20b.mp4`],
    ['xdg-open', 0, () => folder],
    ['open', 0, (path: string) => path],
    ['explorer', 1, (path: string) => `/select,"${path}"`],
  ])('%s shows a file in its folder', async (program, code, argument) => {
    // For explorer the code is 1 and must still count as success. The expected arguments are
    // functions because the folder is made only before each test, after this table is built.
    install(program, { code });
    const path = join(folder, 'a é, b.mp4');
    // A missing file is refused before any program starts, so the first noted call below is the
    // one that shows the file.
    await expect(revealFile(path)).rejects.toThrow('There is no "a é, b.mp4"');
    writeFileSync(path, '');
    await revealFile(path);
    expect(calls()[0]?.args).toContain(argument(path));
  });
});
