import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

const WINDOW = 'src/renderer/src';

/** The window's folders as the map lists them: each may use those above it. */
function foldersInOrder(): string[] {
  const [, table = ''] = readFileSync('ARCHITECTURE.md', 'utf8').split(`| Folder in \`${WINDOW}\` |`);
  const [rows = ''] = table.split('\n\n');
  const names = [...rows.matchAll(/^\| (`.+?`) \|/gm)].flatMap(
    ([, cell = '']) => cell.match(/[^`, ]+/g) ?? [],
  );
  return names.filter((name) => !name.includes('/'));
}

/** Those of the other folders that a file of the window imports from. */
function foldersUsed(file: string): string[] {
  const text = readFileSync(join(WINDOW, file), 'utf8');
  const imports = [...text.matchAll(/(?:from|import) '(\.[^']+)'/g)].map(([, path = '']) => path);
  return imports.map((path) => folderOf(join(dirname(file), path))).filter((name) => name !== folderOf(file));
}

const folderOf = (path: string) => path.split('/')[0] ?? '';

test('inside the window, imports go down only, in the order of the map', () => {
  const order = foldersInOrder();
  const files = readdirSync(WINDOW, { recursive: true, encoding: 'utf8' })
    .map((path) => path.replaceAll('\\', '/'))
    .filter((path) => path.endsWith('.ts') && path.includes('/'));
  const unlisted = new Set(files.map(folderOf).filter((name) => !order.includes(name)));
  expect([...unlisted], 'folders without a row in ARCHITECTURE.md').toEqual([]);
  const upward = files.flatMap((file) =>
    foldersUsed(file)
      .filter((name) => order.indexOf(name) > order.indexOf(folderOf(file)))
      .map((name) => `${file} imports from ${name}`),
  );
  expect(upward).toEqual([]);
});
