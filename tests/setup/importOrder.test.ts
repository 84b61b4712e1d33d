/*
 * Checks that folders depend on each other in one direction only, by the order of the rows in
 * ARCHITECTURE.md. For each root the folder names are read from the table, then the relative
 * imports of each TypeScript file are turned into folder names and their places in that list are
 * compared. Everything is done on text, and paths are relative to where the tests are run.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

/** The folders within `root` as the map lists them. */
function foldersInOrder(root: string): string[] {
  // The table is what lies between its heading and the next empty line. If the heading is not
  // found, the list is empty, and the test then reports each folder as unlisted.
  const [, table = ''] = readFileSync('ARCHITECTURE.md', 'utf8').split(`| Folder in \`${root}\` |`);
  const [rows = ''] = table.split('\n\n');
  // A row may name several folders in its first cell: `a`, `b/c` gives a and b/c. Names with a
  // slash are dropped below, as only top folders are compared.
  const names = [...rows.matchAll(/^\| (`.+?`) \|/gm)].flatMap(
    ([, cell = '']) => cell.match(/[^`, ]+/g) ?? [],
  );
  return names.filter((name) => !name.includes('/'));
}

/** The other folders that a file imports from. */
function foldersUsed(root: string, file: string): string[] {
  // Only paths that start with a dot count. In input/keys.ts, '../state/store' joins to
  // state/store and so gives state. Imports within the same folder are left out.
  const text = readFileSync(join(root, file), 'utf8');
  const imports = [...text.matchAll(/(?:from|import) '(\.[^']+)'/g)].map(([, path = '']) => path);
  return imports.map((path) => folderOf(join(dirname(file), path))).filter((name) => name !== folderOf(file));
}

/**
 * Expects forward slashes and a path relative to the root, whose first part is then the folder.
 */
const folderOf = (path: string) => path.split('/')[0] ?? '';

test.each(['src/renderer/src', 'src/main'])(
  'inside %s, a folder imports only from those above it on the map',
  (root) => {
    const order = foldersInOrder(root);
    const files = readdirSync(root, { recursive: true, encoding: 'utf8' })
      .map((path) => path.replaceAll('\\', '/'))
      .filter((path) => path.endsWith('.ts') && path.includes('/'));
    // This has to be empty before the order is judged: a folder that is not on the map has the
    // place -1, and an import from it would never count as upward.
    const unlisted = new Set(files.map(folderOf).filter((name) => !order.includes(name)));
    expect([...unlisted], 'folders without a row in ARCHITECTURE.md').toEqual([]);
    const upward = files.flatMap((file) =>
      foldersUsed(root, file)
        .filter((name) => order.indexOf(name) > order.indexOf(folderOf(file)))
        .map((name) => `${file} imports from ${name}`),
    );
    expect(upward).toEqual([]);
  },
);
