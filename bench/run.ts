/*
 * Runs the picked subjects one after another and prints their rows as a table. They share one
 * program and one bare browser, so what a subject leaves behind in a page is there for the next.
 */
import { startProgram } from '../tests/support/program';
import { startBareBrowser } from './bareBrowser';
import { bridgeCalls } from './bridgeCalls';
import { cleaning } from './cleaning';
import { drawnExport } from './drawnExport';
import { edits } from './edits';
import { effects } from './effects';
import { exports } from './exports';
import { grades } from './grades';
import { heavyFilms } from './heavyFilms';
import { idle } from './idle';
import type { Row, Subject } from './row';
import { scrubbing } from './scrubbing';
import { seeks } from './seeks';
import { sound } from './sound';
import { timeline } from './timeline';
import { undo } from './undo';
import { windowStart } from './windowStart';

/**
 * Prints how fast the program is, beside the speed to reach and what this machine does at best. Arguments pick the
 * subjects: npm run bench -- edits timeline
 */

const SUBJECTS: readonly Subject[] = [
  windowStart,
  idle,
  bridgeCalls,
  seeks,
  scrubbing,
  heavyFilms,
  edits,
  undo,
  timeline,
  sound,
  cleaning,
  effects,
  grades,
  exports,
  drawnExport,
];

const picked = process.argv.slice(2);
/**
 * Matches the functions' own names and keeps the order of the list, whatever the order of the
 * arguments. An unknown name picks nothing.
 */
const subjects = SUBJECTS.filter(({ name }) => picked.length === 0 || picked.includes(name));

/**
 * The order of the keys is the order of the columns. This must be set before the first print.
 */
const WIDTHS = { what: 74, figure: 42, bar: 24, best: 0 } as const satisfies Record<keyof Row, number>;

print({ what: 'What', figure: 'Figure', bar: 'Bar', best: 'At best' });
// Leaving the block disposes of the browser first, then of the program it was started with.
{
  await using program = await startProgram();
  await using bare = await startBareBrowser(program);
  for (const subject of subjects) {
    try {
      for (const row of await subject(program, bare)) print(row);
    } catch (error) {
      // One failure costs only that subject's remaining rows; the run goes on.
      print({ what: subject.name, figure: 'failed', bar: '', best: '' });
      console.error(error);
    }
  }
}

function print(row: Row): void {
  const columns = Object.entries(WIDTHS).map(([name, width]) => row[name as keyof Row].padEnd(width));
  console.log(columns.join('  ').trimEnd());
}
