import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { clearAutosave } from './autosave';
import { leaveProject } from './projectLife';

/** Lets the window close once the project may be left. Wishes to close that come meanwhile are the same wish. */
export function attachCloseGuard(store: ProjectStore): void {
  let isAsking = false;
  ports.main.onCloseRequested(async () => {
    if (isAsking) return;
    isAsking = true;
    try {
      if (!(await leaveProject(store))) return;
      await clearAutosave();
      await ports.main.confirmClose();
    } finally {
      isAsking = false;
    }
  });
}
