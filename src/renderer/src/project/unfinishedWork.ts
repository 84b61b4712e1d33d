import type { Project } from '#shared/types/project';
import { ports } from '../state/ports';

/** Work that is in no project yet, such as lines on an open page. */
interface Unfinished {
  /** Answers whether it may be left: it is done, or the user let it go. */
  readonly mayLeave: () => Promise<boolean>;
  /** The project as it would be with the work; the same one where nothing is new. */
  readonly addTo: (project: Project) => Project;
}

const unfinished = new Set<Unfinished>();

/** Answers how to take the check back. With `addTo` the work is autosaved, too. */
export function askBeforeLeaving(
  mayLeave: Unfinished['mayLeave'],
  addTo: Unfinished['addTo'] = (project) => project,
): () => void {
  const work = { mayLeave, addTo };
  unfinished.add(work);
  return () => unfinished.delete(work);
}

/** What may be left is noted in `agreed`, and not asked about again. */
export async function mayLeaveUnfinished(agreed: Set<object>): Promise<boolean> {
  for (const work of [...unfinished]) {
    if (!agreed.has(work) && !(await work.mayLeave())) return false;
    agreed.add(work);
  }
  return true;
}

export function withUnfinished(project: Project): Project {
  return [...unfinished].reduce((all, { addTo }) => addTo(all), project);
}

const drawing = new Set<Promise<unknown>>();

/** For what the window draws for work that goes on without it, such as an export: it stays open until that is done. */
export function drawBeforeClosing<T>(work: Promise<T>): Promise<T> {
  drawing.add(work);
  return work.finally(() => drawing.delete(work));
}

export async function finishDrawing(): Promise<void> {
  while (drawing.size > 0) {
    ports.feedback.status("The window closes when the export's pictures are drawn.");
    await Promise.allSettled(drawing);
    // Whoever asked for it goes on first.
    await new Promise((resolve) => setTimeout(resolve));
  }
}
