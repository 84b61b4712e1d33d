/*
 * Runs the setup and the search for programs against a search path made for each test. A fresh
 * folder holds small shell scripts under the names of real programs, PATH is set to that folder
 * alone, and what goes to the console is collected in `said`. Tests thus decide what the machine
 * seems to have, and nothing is really installed. afterEach puts back the environment and the
 * console and removes the folder.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { findBrowser, findDialogProgram, findProgram } from '#desktop/host/programs';
import { dataFolder, openDataFolder } from '#main/folders';
import { setUpPrograms } from '#main/setup/setup';

let folder: string;
let said: string[];
/**
 * Passed to the setup as the way to run a task: here it simply runs, with nothing around it.
 */
const alone = (task: () => Promise<void>) => task();

/** A search path with nothing but a shell, typefaces for all languages and these programs. */
function onlyPrograms(programs: Record<string, string>): void {
  // The scripts themselves need these tools. They are links to the real ones, found while PATH is
  // still the real one.
  for (const tool of ['sh', 'env', 'touch', 'chmod'])
    symlinkSync(findProgram(tool) ?? '', join(folder, tool));
  // The given programs come last, so a test can put its own fc-list in place of the one that
  // covers all languages.
  for (const [name, script] of Object.entries({ 'fc-list': 'echo "|ja|hi|und-zsye|"', ...programs })) {
    // The shell is named by its full path, so a script starts whatever PATH says. An empty script
    // does nothing and ends with success.
    writeFileSync(join(folder, name), `#!${findProgram('sh')}\n${script}\n`);
    chmodSync(join(folder, name), 0o755);
  }
  // Has to come last: from here on findProgram sees only this folder.
  vi.stubEnv('PATH', folder);
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'velloc-setup-'));
  said = [];
  // Settings of the machine that runs the tests would otherwise decide which programs are found
  // and whether there is a screen.
  for (const name of ['VELLOC_BROWSER', 'VELLOC_FFMPEG', 'VELLOC_FFPROBE', 'DISPLAY', 'WAYLAND_DISPLAY'])
    vi.stubEnv(name, '');
  for (const level of ['log', 'error'] as const) {
    // Both levels go into one list, so tests can check the order of messages across them.
    vi.spyOn(console, level).mockImplementation((text) => void said.push(text));
  }
});

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

test.runIf(findProgram('apt-get'))('missing programs are installed and the window can open', async () => {
  // A call with "update" does nothing. Any other call creates the three programs as empty
  // executable files, which is enough for them to be found.
  const install = `[ "$1" = update ] || for name in chromium ffmpeg ffprobe; do
    touch "${folder}/$name"; chmod +x "${folder}/$name"; done`;
  // This sudo drops its first argument and runs the rest as it stands, so no password is asked
  // for.
  onlyPrograms({ 'apt-get': install, snap: install, sudo: 'shift; "$@"' });
  expect(await setUpPrograms(alone)).toBe(true);
  // Without the s flag a dot stops at the end of a line, so ffmpeg has to be named in the very
  // first line.
  expect(said.join('\n')).toMatch(/^Installing .*ffmpeg/);
  expect(said.join('\n')).not.toContain('not found');
});

test.runIf(findProgram('apt-get'))('an installation that fails says why and what to type', async () => {
  const fail = 'echo "E: no network" >&2; exit 100';
  onlyPrograms({ 'apt-get': fail, snap: fail, sudo: 'shift; "$@"' });
  expect(await setUpPrograms(alone)).toBe(false);
  // The s flag lets the match run over several lines, in this order: the cause, what is missing,
  // the command to type.
  expect(said.join('\n')).toMatch(/E: no network.*No browser found.*apt-get install .*ffmpeg/s);
});

// The $ stands for the end of all that was said, so the command is the last thing the user reads.
test.runIf(process.platform === 'linux').each([
  ['pacman', /FFmpeg not found.*pacman -S ffmpeg$/s],
  ['dnf', /FFmpeg not found.*RPM Fusion first.*dnf install --allowerasing ffmpeg$/s],
])('without FFmpeg the program starts and says what will not work (%s)', async (manager, advice) => {
  onlyPrograms({ chromium: '', [manager]: '' });
  // Without FFmpeg the answer is still true. In the test above, where the browser was missing too,
  // it is false.
  expect(await setUpPrograms(alone)).toBe(true);
  expect(said.join('\n')).toMatch(advice);
});

test.runIf(process.platform === 'linux')('missing typefaces can be installed by hand', async () => {
  // Only Arabic and Hebrew are covered here, so the setup has typefaces to ask for although all
  // programs are there.
  onlyPrograms({ chromium: '', ffmpeg: '', ffprobe: '', pacman: '', 'fc-list': 'echo "|ar|he|"' });
  expect(await setUpPrograms(alone)).toBe(true);
  expect(said.join('\n')).toMatch(/come out as boxes.*pacman -S .*noto-fonts-cjk/s);
});

test.runIf(process.platform === 'linux')(
  'programs named by settings need not be on the search path',
  async () => {
    onlyPrograms({ chromium: '', 'my-ffmpeg': '', 'my-ffprobe': '' });
    vi.stubEnv('VELLOC_FFMPEG', join(folder, 'my-ffmpeg'));
    // One setting is a full path, the other relative to the current folder. Both have to work, and
    // nothing may be said about them.
    vi.stubEnv('VELLOC_FFPROBE', relative('', join(folder, 'my-ffprobe')));
    expect(await setUpPrograms(alone)).toBe(true);
    expect(said).toEqual([]);
  },
);

test('another data folder is the same one from everywhere', () => {
  // The relative path has to come back as a full one, so that it no longer depends on the folder
  // the program is started from.
  vi.stubEnv('VELLOC_DATA_DIR', relative('', folder));
  expect(dataFolder()).toBe(folder);
});

test.runIf(process.platform === 'linux')('an empty setting counts as none', () => {
  vi.stubEnv('VELLOC_DATA_DIR', '');
  // Empty as well, so the search goes on to the home folder. Taken at its word, an empty value
  // would give a path relative to the current folder.
  vi.stubEnv('XDG_DATA_HOME', '');
  vi.stubEnv('HOME', folder);
  expect(dataFolder()).toBe(join(folder, '.local/share/velloc'));
});

test.runIf(process.platform !== 'win32')('the data folder is closed to other accounts', () => {
  vi.stubEnv('VELLOC_DATA_DIR', folder);
  chmodSync(folder, 0o755);
  // The mask leaves only the rights, without the bits for the kind of file. Others could read the
  // folder at 755, and opening it takes that away.
  expect(statSync(openDataFolder()).mode & 0o777).toBe(0o700);
  // A folder that everybody may write to, as the system's temporary one is, gets an error instead
  // of new rights: it may hold files of other people.
  chmodSync(folder, 0o1777);
  expect(openDataFolder).toThrow('Everybody may have files in');
});

/**
 * Where the snap is installed, the script below would end with success and the test would prove
 * nothing.
 */
const hasSnap = existsSync('/snap/bin/chromium');
test.runIf(process.platform === 'linux' && !hasSnap)(
  'a package that only asks for the snap is no browser',
  () => {
    // Such a package has an executable under the browser's name, but it only prints advice and
    // ends with 1. The search has to go on to the next browser.
    const askForSnap = '[ -x /snap/bin/chromium ] || { echo "snap install chromium" >&2; exit 1; }';
    onlyPrograms({ 'chromium-browser': askForSnap, 'google-chrome': '' });
    expect(findBrowser()).toBe(join(folder, 'google-chrome'));
  },
);

test("Windows' own programs are found though they were cut off the search path", () => {
  // Kept to be put back in `finally`. Without that, a failed check would leave the later tests of
  // this file on the wrong platform.
  const { platform } = process;
  onlyPrograms({});
  vi.stubEnv('SystemRoot', folder);
  const place = join(folder, 'System32/WindowsPowerShell/v1.0');
  mkdirSync(place, { recursive: true });
  const explorer = join(folder, 'explorer.exe');
  for (const path of [join(place, 'powershell.exe'), explorer]) writeFileSync(path, '', { mode: 0o755 });
  // Comes only after the folder is set up, because onlyPrograms looks for the real shell of this
  // machine. The property can not be assigned, so it is defined anew.
  Object.defineProperty(process, 'platform', { value: 'win32' });
  try {
    expect(findDialogProgram()?.path).toBe(join(place, 'powershell.exe'));
    expect(findProgram('explorer')).toBe(explorer);
  } finally {
    Object.defineProperty(process, 'platform', { value: platform });
  }
});
