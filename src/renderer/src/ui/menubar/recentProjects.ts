/*
 * Turns the main process's list of recent project paths into rows for the Open Recent side menu. A
 * list that is empty or cannot be read becomes one disabled note, so the menu has something to
 * show and the promise does not reject for a failed read. Otherwise the paths keep their order,
 * and a row that clears the list follows them.
 */
import { fileNameOf } from '#shared/paths';
import { complete, status } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import type { MenuItem } from '../../parts/menus/menuItems';
import { openProjectAt } from '../../project/projectLife';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';

/** The entries of Open Recent, the newest project first. */
export async function recentProjectItems(store: ProjectStore): Promise<readonly MenuItem[]> {
  let paths: readonly string[];
  try {
    paths = await ports.main.recentProjects();
  } catch (error) {
    return [note(`Could not read the list (${error instanceof Error ? error.message : error})`)];
  }
  if (paths.length === 0) return [note('No recent projects yet')];
  const names = labels(paths);
  return [
    ...paths.map((path, index) => ({
      icon: 'project-recent',
      label: names[index] ?? path,
      onPick: () => void openProjectAt(store, path),
    })),
    'divider',
    { icon: 'recent-clear', label: 'Clear Recent Projects', onPick: () => void clearRecentProjects() },
  ];
}

/**
 * Disabled, so MenuSubPanel leaves it out of the rows that the arrow keys can reach.
 */
function note(label: string): MenuItem {
  return { icon: 'project-recent', label, disabled: true };
}

async function clearRecentProjects(): Promise<void> {
  try {
    await ports.main.recentProjectsClear();
  } catch {
    // A failed clearing ends here without a word, so that the message below is not shown for a
    // list that still stands.
    return;
  }
  complete(uiEl('open'), 'fw-pop');
  status('Recent projects cleared. The project files are untouched.');
}

/** The projects' names; those that share one are told apart by their folders. */
export function labels(paths: readonly string[]): string[] {
  const names = paths.map((path) => fileNameOf(path).replace(/\.velloc\.json$/i, ''));
  return paths.map((path, index) => {
    const name = names[index] ?? '';
    // First and last position differ when a name occurs twice: `a/Intro.velloc.json` and
    // `b/Intro.velloc.json` both give Intro, at 0 and 1, and become `Intro  (a)` and `Intro  (b)`.
    if (names.indexOf(name) === names.lastIndexOf(name)) return name;
    return `${name}  (${path.split(/[\\/]/).at(-2) ?? ''})`;
  });
}
