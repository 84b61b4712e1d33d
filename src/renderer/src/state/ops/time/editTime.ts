import type { DocumentStore } from '../../documentStore';
import { holdTimes } from './holdTimes';
import type { Retimed } from './timeChange';

/**
 * Runs an edit that may open or close time as one undo step. `finish` answers whether it changed anything; by then
 * the playhead, the flags and the ghost are where their pictures went.
 */
export function editTime<Result>(
  store: DocumentStore,
  change: () => Retimed<Result>,
  finish: (result: Result) => boolean,
  doomedIds: readonly string[] = [],
): Result {
  let result!: Result;
  store.edit(() => {
    const follow = holdTimes(store, doomedIds);
    const done = change();
    result = done.result;
    follow(done.time);
    return finish(result);
  });
  return result;
}
