/*
 * Builds a large captioned project, empties its history, then compares the heap before and after a
 * fixed run of edits. The difference becomes the one row of the result, so the project as built is
 * not counted, only what the edits leave behind.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { newEditor } from '../tests/support/editor';
import type { Row, Subject } from './row';

const FILMS = 500;
const LINES_OF_FILM = 3;
const MOVIE_SEC = 4;
const STEPS = 200;

/** What a full undo history keeps in memory, in a project with captions: cuts, moves and deletes in turn. */
export const undo: Subject = async () => {
  const edit = newEditor();
  const { store } = edit;
  for (let film = 0; film < FILMS; film += 1) edit.insert('movie', MOVIE_SEC + film / 1000);
  for (const asset of store.project.assets) {
    asset.captions = Array.from({ length: LINES_OF_FILM }, (_line, at) => ({
      startSec: at,
      endSec: at + 1,
      text: `Line ${at} of what somebody says in ${asset.name}`,
    }));
  }
  // The inserts above must not count as history, so they are cleared before the first reading.
  store.history.clear();
  const before = usedMb();
  for (let step = 0; step < STEPS; step += 1) {
    // 37 and 500 share no factor, so the 200 steps aim at 200 different places: step 1 at 149 s,
    // step 14 at 73 s.
    store.setPlayhead(((step * 37) % FILMS) * MOVIE_SEC + 1);
    store.selectClip(store.topClipAt(store.playheadSec)?.id ?? null);
    const [clipId] = store.selectedClipIds;
    if (step % 3 === 0) store.cutAtPlayhead('selected');
    else if (step % 3 === 1 && clipId) edit.move(clipId, edit.clip(clipId).timelineStartSec + 1);
    else store.deleteClipIds(store.selectedClipIds, step % 2 === 0);
  }
  const held = usedMb() - before;
  const row: Row = {
    what: `undo history of ${store.history.undoStack.length} steps, ${FILMS} films, ${FILMS * LINES_OF_FILM} captions`,
    figure: `${held.toFixed(1)} MB`,
    bar: '20 MB',
    best: '',
  };
  return [row];
};

/**
 * The flag reaches only contexts made after it is set, so the collector is fetched from a fresh
 * one. Without a collection first, garbage would count as held memory.
 */
function usedMb(): number {
  setFlagsFromString('--expose_gc');
  runInNewContext('gc')();
  return process.memoryUsage().heapUsed / 1e6;
}
