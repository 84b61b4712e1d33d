/*
 * Tries out both sides of the key-value storage. The host side keeps its values in files of a
 * folder, so its tests write, open the same folder again and read everything back. The page side
 * answers from its own copy at once and passes changes on through a connection, which is faked
 * here so that one call can fail.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openStorage } from '#desktop/host/storage';
import { CONNECTION_LOST } from '#desktop/page/connection';
import { createStorage } from '#desktop/page/storage';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'storage-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('every key keeps its own value, whatever its name', async () => {
  // Names that a file system could mix up or refuse: two that differ only in case, slashes, an
  // empty one, a device name on Windows. The long ones take 1000 bytes or more in UTF-8 and differ
  // only in their last letter, so cutting them short would make them one.
  const keys = ['a.b', 'A.b', 'a/b', '../a', '', 'con', '__proto__', 'ä'.repeat(500), `${'ä'.repeat(500)}b`];
  const storage = openStorage(join(folder, 'made', 'later'));
  for (const key of keys) await storage.write(key, `value of ${key}`);
  await storage.write('con', null);

  // A second storage on the same folder can only know what is on disk. Writing null has removed
  // `con`, and `__proto__` has to come back as an entry of its own.
  const read = openStorage(join(folder, 'made', 'later')).readAll();
  const kept = keys.filter((key) => key !== 'con');
  expect(new Map(Object.entries(read))).toEqual(new Map(kept.map((key) => [key, `value of ${key}`])));
});

test('damaged files cost only their own values, and no part files stay', async () => {
  const storage = openStorage(folder);
  await storage.write('settings', '{}');
  writeFileSync(join(folder, 'cut-off.json'), '["sett');
  writeFileSync(join(folder, 'other.json'), '{"a":1}');
  mkdirSync(join(folder, 'folder.json'));
  expect(storage.readAll()).toEqual({ settings: '{}' });
  expect(readdirSync(folder).filter((name) => name.includes('.part'))).toEqual([]);
});

test('a value set while the connection breaks is sent again, as it is by then', async () => {
  const stored: unknown[] = [];
  const call = vi.fn(async (_name: string, args: readonly unknown[]): Promise<unknown> => stored.push(args));
  // Only the first call fails and stores nothing; later ones reach `stored`.
  call.mockRejectedValueOnce(Object.assign(new Error('lost'), { name: CONNECTION_LOST }));
  const connection = { call, listen: () => () => {}, hasListeners: () => false };
  const storage = createStorage({ windowId: 1, platform: 'linux', storage: { side: 'left' } }, connection);

  expect(storage.getItem('side')).toBe('left');
  storage.setItem('side', 'right');
  storage.removeItem('side');
  expect(storage.getItem('side')).toBeNull();
  // Two calls get through after the lost one. The last must carry null, since sending 'right'
  // again after the removal would bring the value back.
  await expect.poll(() => stored).toHaveLength(2);
  expect(stored.at(-1)).toEqual(['side', null]);
});
