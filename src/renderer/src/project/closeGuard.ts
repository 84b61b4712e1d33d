import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { autosaveNow, letWorkGo } from './autosave';
import { leaveProject } from './projectLife';
import { finishDrawing } from './unfinishedWork';

/** Lets the window close once the project may be left. Wishes to close that come meanwhile are the same wish. */
export function attachCloseGuard(store: ProjectStore): void {
  let isAsking = false;
  ports.main.onCloseRequested(async () => {
    if (isAsking) return;
    isAsking = true;
    // Whoever logs out may end the program before the question is answered.
    void autosaveNow(store);
    try {
      await finishDrawing();
      if (!(await leaveProject(store))) return;
      await letWorkGo(store);
      await ports.main.confirmClose();
    } finally {
      isAsking = false;
    }
  });
}
