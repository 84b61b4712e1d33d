import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readForeignTextFile } from '#main/files/textFile';

test.each([
  ['UTF-8', Buffer.from('\uFEFFCafé – “oui”')],
  ['UTF-16', Buffer.from('\uFEFFCafé – “oui”', 'utf16le')],
  ['UTF-16 of the other kind', Buffer.from('\uFEFFCafé – “oui”', 'utf16le').swap16()],
  ["Windows' own alphabet", Buffer.from('Caf\xe9 \x96 \x93oui\x94', 'latin1')],
])('captions written in %s keep their letters', async (_, bytes) => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-captions-'));
  const path = join(folder, 'old.srt');
  await writeFile(path, bytes);
  expect(await readForeignTextFile(path)).toBe('Café – “oui”');
  await rm(folder, { recursive: true });
});
