/*
 * Checks how media files that have moved are found again, by name within a folder or by asking the
 * user. The search by name is called directly, so that the case rule can be set either way on any
 * system; the missing list and the dialog go through a running program. Both use one folder with
 * two small files, which stays for all the tests.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findByName } from '#main/files/relink';
import { type RunningProgram, startProgram } from '../support/program';
import { vellocOf } from '../support/vellocOf';

let folder: string;
let program: RunningProgram;
beforeAll(async () => {
  program = await startProgram();
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  // Empty files are enough, because only their names and their existence matter.
  for (const name of ['talk.mp4', 'broll.mov']) await writeFile(join(folder, name), '');
});
afterAll(async () => {
  await program.stop();
  await rm(folder, { recursive: true });
});

test('files are found by name; where the system ignores the case, in any case', async () => {
  const talk = join(folder, 'talk.mp4');
  // '__proto__' exists on every plain object, so a lookup that took inherited properties for files
  // would report it as found.
  const names = ['Talk.MP4', 'talk.mp4', 'gone.mp4', '__proto__'];
  expect(await findByName(folder, names, true)).toEqual({ 'Talk.MP4': talk, 'talk.mp4': talk });
  expect(await findByName(folder, names, false)).toEqual({ 'talk.mp4': talk });
  // A folder that does not exist gives an empty result rather than an error.
  expect(await findByName(join(folder, 'gone'), names)).toEqual({});
});

test('a file that came from a Mac is found however its accents are written', async () => {
  // The file's name holds the é as a letter and a separate accent, the asked name as one
  // character. The result must use the asked form as its key and the form on disk in the path.
  const path = join(folder, 'Café.mp4'.normalize('NFD'));
  await writeFile(path, '');
  const asked = 'Café.mp4'.normalize('NFC');
  expect(await findByName(folder, [asked], false)).toEqual({ [asked]: path });
});

test('missing files are told in the order asked, and one is located by a dialog that names it', async () => {
  const velloc = vellocOf(program.page);
  const [talk, broll] = [join(folder, 'talk.mp4'), join(folder, 'broll.mov')];
  // '/z.mp4' stays before '/a.mp4', so the list is not sorted; the film that exists is left out.
  expect(await velloc.mediaMissing(['/z.mp4', talk, '/a.mp4'])).toEqual(['/z.mp4', '/a.mp4']);
  // The first argument is a file, not a folder: the search runs beside it.
  expect(await velloc.mediaFindByName(talk, ['broll.mov'])).toEqual({ 'broll.mov': broll });

  await program.dialogs.answer(broll, null);
  expect(await velloc.mediaLocate('broll.mov')).toBe(broll);
  expect(await velloc.mediaLocate('broll.mov')).toBeNull();
  expect((await program.dialogs.asked())[0]?.join('\n')).toContain('Locate broll.mov');
});
