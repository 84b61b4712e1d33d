/*
 * Times edits, an undo and an idle notification on a project of a thousand clips, and keeps the
 * median of 25 runs. Before each run `row` sets the playhead and the selection, and afterwards it
 * calls `after` outside the clock, which takes the change back so that the runs find the same
 * project.
 */
import { newEditor } from '../tests/support/editor';
import { median, ms, type Row, type Subject } from './row';

const CLIPS = 1000;
const MOVIE_SEC = 4;
const RUNS = 25;

/** Edits of a long project, each as a user makes it: with its undo step and the notification. */
export const edits: Subject = async () => {
  const edit = newEditor();
  // Each insert counts as two clips, so 500 inserts make the thousand.
  for (let clips = 0; clips < CLIPS; clips += 2) edit.insert('movie', MOVIE_SEC);
  const { store } = edit;

  const row = (what: string, bar: string, run: (movieSec: number) => void, after?: () => void): Row => {
    const figures: number[] = [];
    for (let at = 0; at < RUNS; at += 1) {
      // Each run takes another place: run 3 gives 120 seconds and a playhead at 122, the middle of
      // a four second movie.
      const movieSec = at * 10 * MOVIE_SEC;
      store.setPlayhead(movieSec + MOVIE_SEC / 2);
      store.selectClip(store.topClipAt(store.playheadSec)?.id ?? null);
      figures.push(measured(() => run(movieSec)));
      after?.();
    }
    // `texts` is declared below, which works because `row` is not called until it is filled.
    return { what: `${what}, ${CLIPS} clips`, figure: ms(median(figures)), bar, best: ms(median(texts)) };
  };
  // Every undo step costs at least the document's text.
  const texts = Array.from({ length: RUNS }, () => measured(() => edit.text()));
  const undo = () => void store.undo();
  const speedOfAll = () => {
    store.selectAll();
    store.setSpeedForSelected(2);
  };
  const moveOfHalf = () => {
    // Takes clips in pairs and leaves out every second pair: 0, 1, 4, 5, 8, 9 and so on.
    const half = store.project.clips.filter((_clip, at) => at % 4 < 2);
    store.changeView({ selectedClipIds: half.map(({ id }) => id) });
    edit.move(store.selectedClipIds[0] as string, MOVIE_SEC / 2);
  };

  return [
    row('split', '10 ms', () => store.cutAtPlayhead('selected'), undo),
    row('move', '10 ms', (sec) => edit.move(store.selectedClipIds[0] as string, sec + MOVIE_SEC / 2), undo),
    row('ripple delete', '10 ms', () => store.deleteClipIds(store.selectedClipIds, true), undo),
    row('speed of all', '10 ms', speedOfAll, undo),
    row('move of every other', '10 ms', moveOfHalf, undo),
    row('undo', '10 ms', undo, () => void store.redo()),
    // What the clock does at every display refresh; the window's views come on top.
    row('notification with nothing changed', '4 ms', () => {
      store.notifyPlayhead();
      store.timelineDurationSec();
    }),
  ];
};

function measured(task: () => void): number {
  const from = performance.now();
  task();
  return performance.now() - from;
}
