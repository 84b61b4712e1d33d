import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { DesktopWindow, Dialogs } from '#desktop/host/types';
import { readSrt, saveCaptionText, saveSrt } from '#main/captions/captionFiles';

test('a saved caption file never replaces one that nobody was asked about', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-captions-'));
  const inFolder = (name: string) => join(folder, name);
  const chosen = ['talk.fr_FR.srt', 'other.srt', 'words.txt'];
  const asked: string[] = [];
  const dialogs = {
    saveFile: async () => inFolder(chosen.shift() ?? ''),
    ask: async (question: string) => {
      asked.push(question);
      return false;
    },
  } as unknown as Dialogs;
  const window = {} as DesktopWindow;
  await writeFile(inFolder('talk.en_US.srt'), 'by hand');
  expect(await saveSrt(dialogs, window, '/talk.srt', 'new')).toBe(inFolder('other.en_US.srt'));
  expect(asked).toEqual(['"talk.en_US.srt" exists already. Replace it?']);
  expect(await saveCaptionText(dialogs, window, '/talk.txt', 'words')).toBe(inFolder('words.txt'));
  expect(await readSrt(inFolder('talk.en_US.srt'))).toBe('by hand');
  expect(await readFile(inFolder('other.en_US.srt'), 'utf8')).toBe('new');
  expect(await readdir(folder)).toHaveLength(3);
  await expect(readSrt(inFolder('words.txt'))).rejects.toThrow('Not an .srt file.');
  await rm(folder, { recursive: true });
});

test.each([
  ['UTF-8', Buffer.from('\uFEFFCafé – “oui”')],
  ['UTF-16', Buffer.from('\uFEFFCafé – “oui”', 'utf16le')],
  ['UTF-16 of the other kind', Buffer.from('\uFEFFCafé – “oui”', 'utf16le').swap16()],
  ["Windows' own alphabet", Buffer.from('Caf\xe9 \x96 \x93oui\x94', 'latin1')],
])('captions written in %s keep their letters', async (_, bytes) => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-captions-'));
  const path = join(folder, 'old.srt');
  await writeFile(path, bytes);
  expect(await readSrt(path)).toBe('Café – “oui”');
  await rm(folder, { recursive: true });
});
