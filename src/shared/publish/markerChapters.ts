import type { Marker } from '../types/project';
import { clock } from './clock';

// What YouTube asks of a chapter list; one that breaks a rule is ignored as a whole.
const CHAPTER_MIN_COUNT = 3;
const CHAPTER_MIN_SEC = 10;

/** The first chapter must start at 0:00: a marker that close to the start is taken for it. */
const START_SNAP_SEC = 1;

export interface Chapter {
  readonly atSec: number;
  readonly name: string;
}

export interface ChapterPlan {
  readonly chapters: readonly Chapter[];
  /** The list as it stands in a description; null without one. */
  readonly text: string | null;
  /** Why the markers make no list. */
  readonly problem: string | null;
  readonly addedIntro: boolean;
}

/** The chapters that the timeline's markers make. */
export function markerChapters(markers: readonly Marker[], durationSec: number): ChapterPlan {
  const named = markers
    .filter(({ atSec }) => atSec >= 0 && atSec < durationSec)
    .toSorted((a, b) => a.atSec - b.atSec)
    .map(({ atSec, name }, index) => ({ atSec, name: name?.trim() || `Chapter ${index + 1}` }));
  const [first, ...others] = named;
  if (!first) return { chapters: [], text: null, problem: null, addedIntro: false };

  const addedIntro = first.atSec >= START_SNAP_SEC;
  const chapters = addedIntro ? [{ atSec: 0, name: 'Intro' }, ...named] : [{ ...first, atSec: 0 }, ...others];
  const problem = problemOf(chapters, durationSec);
  const lines = chapters.map(({ atSec, name }) => `${clock(atSec)} ${name}`);
  return { chapters, text: problem === null ? ['Chapters', ...lines].join('\n') : null, problem, addedIntro };
}

function problemOf(chapters: readonly Chapter[], durationSec: number): string | null {
  if (chapters.length < CHAPTER_MIN_COUNT) {
    return `YouTube needs at least ${CHAPTER_MIN_COUNT} chapters and the markers make ${chapters.length}.`;
  }
  for (const [index, { atSec, name }] of chapters.entries()) {
    const endSec = chapters[index + 1]?.atSec ?? durationSec;
    const lengthSec = Math.floor(endSec) - Math.floor(atSec);
    if (lengthSec < CHAPTER_MIN_SEC) {
      return (
        `"${name}" at ${clock(atSec)} is only ${Math.max(0, lengthSec)} s long; ` +
        `YouTube needs ${CHAPTER_MIN_SEC} s or more per chapter.`
      );
    }
  }
  return null;
}
