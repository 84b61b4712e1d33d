import { clearStatus, tapStatus } from '../../faywick/fw';
import type { ProjectStore } from '../../state/projectStore';

/** An edit that succeeds clears what was said before it, refusals too. What is told along with it stays. */
export function clearStaleStatus(store: ProjectStore): void {
  /** The undo step that the line on screen belongs to. */
  let toldInStep: number | null = null;
  let isJustTold = false;
  tapStatus(() => {
    toldInStep = store.history.openStep;
    isJustTold = true;
    setTimeout(() => {
      isJustTold = false;
    });
  });
  store.subscribeToChanges((change) => {
    const { openStep } = store.history;
    if (change === 'window' || openStep === null || openStep === toldInStep) return;
    toldInStep = openStep;
    if (!isJustTold) clearStatus();
  });
}
