/*
 * Drives saving, opening, the recent list and pictures through a running program, by way of the
 * calls its page offers, and then checks the real files on disk. One program serves all the tests,
 * save for the one that kills its own. Before each test a new folder is made inside the program's
 * data folder and the recent list is emptied, so that exact lists can be expected. File dialogs
 * are answered beforehand, in the order in which they will be asked, and the questions can be read
 * back afterwards.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { chmod, mkdtemp, readdir, readFile, readlink, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { withRecent } from '#main/files/recentProjects';
import { createEmptyProject, type Project } from '#shared/types/project';
import { clip } from '../support/clips';
import { type RunningProgram, startProgram } from '../support/program';
import { vellocOf } from '../support/vellocOf';

/**
 * Shared by the whole file, so whatever a test changes in the process itself, such as its limits,
 * has to be put back by that test.
 */
let program: RunningProgram;
let velloc: ReturnType<typeof vellocOf>;
let folder: string;

beforeAll(async () => {
  program = await startProgram();
  velloc = vellocOf(program.page);
});
afterAll(() => program.stop());
beforeEach(async () => {
  // A folder of its own for each test lets readdir prove that nothing else was left beside the
  // project.
  folder = await mkdtemp(join(program.dataFolder, 'edits-'));
  await velloc.recentProjectsClear();
});

function aProject(name: string): Project {
  return createEmptyProject(name, 'portrait_1080p');
}

/** Large enough that a write can be caught in the middle. */
const LARGE_NAME_CHARS = 20_000_000;

const readJson = async (path: string) => JSON.parse(await readFile(path, 'utf8'));

describe('saving', () => {
  test('asks for a name once; Save As offers the current file, and cancelling it changes nothing', async () => {
    const path = join(folder, 'Talk.velloc.json');
    // The path answers the first save, which has no file yet, and null cancels the third. The
    // second save knows its path and must not ask, or it would use up the null.
    await program.dialogs.answer(path, null);

    expect(await velloc.saveProject(aProject('Talk 1/2'), null, false)).toBe(path);
    expect(await velloc.saveProject(aProject('Talk'), path, false)).toBe(path);
    expect(await velloc.saveProject(aProject('Other'), path, true)).toBeNull();

    // Other tests ask the same program, so only the last two questions can be counted as belonging
    // here.
    const asked = (await program.dialogs.asked()).slice(-2).map((args) => args.join('\n'));
    // A slash cannot stand in a file name: 'Talk 1/2' is offered as 'Talk 1-2'.
    expect(asked[0]).toContain('Talk 1-2.velloc.json');
    expect(asked[1]).toContain(path);
    // The content is that of the second save. 'Other' would stand here if the cancelled Save As
    // had written anything.
    expect(await readFile(path, 'utf8')).toBe(JSON.stringify(aProject('Talk'), null, 2));
    expect(await velloc.recentProjects()).toEqual([path]);
  });

  test('leaves everybody the rights they had', async () => {
    const path = join(folder, 'Shared.velloc.json');
    await writeFile(path, '{}');
    // What a new file gets depends on the user's settings, which seldom let the group write.
    await chmod(path, 0o666);
    await velloc.saveProject(aProject('Shared'), path, false);
    // The mode also holds the type of the file; the mask keeps the nine bits for owner, group and
    // others.
    expect((await stat(path)).mode & 0o777).toBe(0o666);
  });

  // Windows lets an ordinary account make symbolic links only under certain settings, so the test
  // is left out there.
  test.skipIf(process.platform === 'win32')('through a link leaves the link and fills its file', async () => {
    const [link, path] = [join(folder, 'Today.velloc.json'), join(folder, 'Talk.velloc.json')];
    await writeFile(path, '{}');
    await symlink(path, link);
    await velloc.saveProject(aProject('Talk'), link, false);
    // If the save had put a plain file where the link was, readlink would fail, as it reads
    // nothing but links.
    expect([await readlink(link), (await readJson(path)).name]).toEqual([path, 'Talk']);
  });

  test('two saves at once leave the later one in the file', async () => {
    const path = join(folder, 'Talk.velloc.json');
    // Four million characters make the first save the slower one. Without an order between the
    // two, it could end last and overwrite 'Short'.
    const long = aProject('Long'.repeat(1_000_000));
    await Promise.all([
      velloc.saveProject(long, path, false),
      velloc.saveProject(aProject('Short'), path, false),
    ]);
    expect((await readJson(path)).name).toBe('Short');
  });

  test('fails when the folder is gone, and puts none in its place', async () => {
    const path = join(folder, 'unplugged', 'Talk.velloc.json');
    await expect(velloc.saveProject(aProject('Talk'), path, false)).rejects.toThrow(
      `There is no folder ${join(folder, 'unplugged')}.`,
    );
    // Neither the missing folder nor any partial file may appear, and the failed path must not
    // enter the recent list either.
    expect(await readdir(folder)).toEqual([]);
    expect(await velloc.recentProjects()).toEqual([]);
  });

  test('notices what somebody else has done to the file since it was opened or saved here', async () => {
    const path = join(folder, 'Talk.velloc.json');
    // Before the first save there is nothing to compare with, so no change is reported, although
    // the file does not exist.
    expect(await velloc.projectFileChange(path)).toBeNull();
    await velloc.saveProject(aProject('Mine'), path, false);
    // Kept as bytes, so that exactly the same content can be put back below.
    const mine = await readFile(path);
    await writeFile(path, '{"name":"Theirs"}');
    expect(await velloc.projectFileChange(path)).toEqual({ kind: 'replaced', savedAtMs: expect.any(Number) });
    // A synchronised folder may write the same once more.
    await writeFile(path, mine);
    // Equal content counts as unchanged although the file was written later, so a comparison of
    // times alone would fail here.
    expect(await velloc.projectFileChange(path)).toBeNull();
    await rm(path);
    expect(await velloc.projectFileChange(path)).toEqual({ kind: 'gone' });
  });

  test('takes the longest names that a file can have', async () => {
    // 243 letters and the 12 of '.velloc.json' make 255, the usual limit for one name. A temporary
    // file named by adding to the full name would be too long to create.
    const path = join(folder, `${'n'.repeat(243)}.velloc.json`);
    expect(await velloc.saveProject(aProject('Talk'), path, false)).toBe(path);
    expect((await readJson(path)).name).toBe('Talk');
  });

  test.runIf(process.platform === 'linux')(
    'that breaks off half-way leaves the last good file whole',
    async () => {
      const path = join(folder, 'Talk.velloc.json');
      await velloc.saveProject(aProject('Good'), path, false);
      // The colon after the number sets only the soft limit. The hard one stays as it was, which
      // allows the soft one to be raised again afterwards.
      const limitFiles = (bytes: string) =>
        execFileSync('prlimit', [`--pid=${program.process.pid}`, `--fsize=${bytes}:`]);

      limitFiles('100000');
      try {
        // The name alone has 200,000 characters, twice the limit, so the write must break off
        // after it has begun.
        await expect(velloc.saveProject(aProject('x'.repeat(200_000)), path, false)).rejects.toThrow('EFBIG');
      } finally {
        // Later tests write larger files with the same program, so the limit has to go even when
        // the expectation fails.
        limitFiles('unlimited');
      }
      expect((await readJson(path)).name).toBe('Good');
      // A save that fails while the program lives on also clears away its partial file.
      expect(await readdir(folder)).toEqual(['Talk.velloc.json']);
    },
  );

  test('that is killed half-way leaves the last good file whole', async () => {
    const own = await mkdtemp(join(tmpdir(), 'velloc-test-'));
    // A second program is started to be killed, as the shared one is still needed. It is disposed
    // of when the test ends, whichever way that happens.
    await using doomed = await startProgram();
    const path = join(own, 'Talk.velloc.json');
    await vellocOf(doomed.page).saveProject(aProject('Good'), path, false);

    const project = JSON.stringify(aProject(''));
    // The page builds the long name itself, so the twenty million characters need not be sent to
    // it. The name comes after the spread and so replaces the empty one.
    const large = `{ ...${project}, name: 'x'.repeat(${LARGE_NAME_CHARS}) }`;
    // With void the expression gives no promise, so evaluate returns while the save is still
    // running. Waiting for it would leave nothing to interrupt.
    await doomed.page.evaluate(`void velloc.saveProject(${large}, ${JSON.stringify(path)}, false)`);
    // Listening starts before the kill, since an exit that came earlier would never be heard.
    const ended = once(doomed.process, 'exit');
    // The folder holds only the good file until the partial one appears. Each round gives way to
    // the event loop without the delay of a timer, so that the kill comes early in the write.
    while ((await readdir(own)).length === 1) await new Promise(setImmediate);
    doomed.process.kill('SIGKILL');
    await ended;

    // Two files prove that the kill came in the middle: a finished save would have left one, and a
    // killed process cannot clean up.
    expect((await readdir(own)).length).toBe(2);
    expect((await readJson(path)).name).toBe('Good');
    await rm(own, { recursive: true });
  });
});

describe('opening', () => {
  test('gives the file as it stands and lists it; one that is no JSON fails and is not listed', async () => {
    const [old, broken] = [join(folder, 'old.json'), join(folder, 'broken.json')];
    // The extra field shows that opening neither drops what it does not know nor fills in what is
    // absent.
    await writeFile(old, '{"formatVersion":1,"extra":[1]}');
    await writeFile(broken, '{"formatVersion":');
    const project = { formatVersion: 1, extra: [1] };

    // The first dialog chooses the file and the second is cancelled, which gives null rather than
    // an error.
    await program.dialogs.answer(old, null);
    expect(await velloc.openProject()).toEqual({ path: old, project });
    expect(await velloc.openProject()).toBeNull();
    expect(await velloc.openProjectPath(old)).toEqual({ path: old, project });
    await expect(velloc.openProjectPath(broken)).rejects.toThrow('damaged or not a Velloc project');
    await expect(velloc.openProjectPath(`${old}.gone`)).rejects.toThrow('There is no file');
    // The file was opened twice but is listed once; neither the broken nor the missing one got in.
    expect(await velloc.recentProjects()).toEqual([old]);
  });
});

describe('recent projects', () => {
  // Each row gives the list, the path added, whether case is ignored, the greatest length and the
  // result. A known path moves to the front, and at a length of 3 the last entry, 'c', falls out.
  // Where case is ignored, both kinds of slash are equal too and the newest spelling replaces the
  // old; otherwise '/a/Talk' and '/a/talk' are two files.
  test.each([
    [['b', 'a'], 'a', false, 10, ['a', 'b']],
    [['a', 'b', 'c'], 'd', false, 3, ['d', 'a', 'b']],
    [['C:\\X\\a.json'], 'c:/x/A.json', true, 10, ['c:/x/A.json']],
    [['/a/Talk'], '/a/talk', false, 10, ['/a/talk', '/a/Talk']],
  ])('%j with %s added', (list, path, caseInsensitive, max, expected) => {
    expect(withRecent(list, path, caseInsensitive, max)).toEqual(expected);
  });

  test('a file that is gone keeps its place in the list, unseen', async () => {
    const paths = [1, 2, 3].map((number) => join(folder, `${number}.json`));
    // Saved one after another, since the order of the saves is the order of the list: 3, 2, 1.
    for (const path of paths) await velloc.saveProject(aProject('Talk'), path, false);
    await rm(paths[1] as string);
    expect(await velloc.recentProjects()).toEqual([paths[2], paths[0]]);
    await writeFile(paths[1] as string, '{}');
    // The second file returns to the middle, so reading the list only hides missing files and does
    // not strike them out.
    expect(await velloc.recentProjects()).toEqual(paths.toReversed());
  });

  test('a damaged list reads as empty', async () => {
    const list = join(program.dataFolder, 'recent-projects.json');
    // The first text is no JSON at all; the second is valid JSON but not a list. Both have to be
    // caught.
    for (const text of ['[', '{"a":1}']) {
      await writeFile(list, text);
      expect(await velloc.recentProjects()).toEqual([]);
    }
  });
});

describe('pictures', () => {
  let png: string;
  beforeAll(async () => {
    png = (await readFile(await clip('png'))).toString('base64');
  });
  const content = async (path: string) => (await readFile(path)).toString('base64');

  test('titles, new pages and pasted pictures of one second each get a file of their own', async () => {
    // Nothing is awaited before all eight are under way, so their names are likely to carry the
    // same second and must differ in something else.
    const pages = [1, 2, 3].map(() => velloc.writeStoryboard(png));
    const titles = [1, 2, 3].map(() => velloc.writeTitle(png));
    const pasted = ['JPG', 'tiff'].map((ext) => velloc.writePastedPicture(png, ext));
    const paths = await Promise.all([...pages, ...titles, ...pasted]);
    expect(new Set(paths).size).toBe(8);
    for (const path of paths) expect(await content(path)).toBe(png);

    // One more character is cut off for the separator. The dot after each folder name in the
    // patterns matches either kind of slash.
    const names = paths.map((path) => path.slice(program.dataFolder.length + 1));
    expect(names[0]).toMatch(/^storyboards.Storyboard \d{8}-\d{6}(-\d)?\.png$/);
    expect(names[3]).toMatch(new RegExp(`^titles.Title \\d{8}-\\d{6}-${program.process.pid}-\\d\\.png$`));
    expect(names[6]).toMatch(/^pictures.Pasted \d{8}-\d{6}-\d\.jpg$/);
    // The ending 'JPG' is kept in small letters, whereas 'tiff' becomes png.
    expect(names[7]).toMatch(/\.png$/);
  });

  test('the clipboard takes a picture and gives it back as a file', async () => {
    // Bytes that are no picture are answered with false and do not throw.
    expect(await velloc.copyPictureToClipboard(Buffer.from('no picture').toString('base64'))).toBe(false);
    expect(await velloc.copyPictureToClipboard(png)).toBe(true);
    const path = await velloc.pasteClipboardPicture();
    expect(path).toMatch(/pictures.Pasted .*\.png$/);
    expect((await stat(path as string)).size).toBeGreaterThan(1000);
  });

  test('several pictures are chosen at once', async () => {
    const chosen = [join(folder, 'a.png'), join(folder, 'b.jpg')];
    await program.dialogs.answer(chosen, null);
    // Several files keep the order in which the dialog gave them. Cancelling gives an empty list
    // here, not null as for a project.
    expect(await velloc.pickImageFiles()).toEqual(chosen);
    expect(await velloc.pickImageFiles()).toEqual([]);
  });
});
