/*
 * Runs chance edits from numbered seeds and tests the document after each step. A session picks an
 * edit by name, checkedStep applies it and looks for faults, and then it is undone and redone. At
 * the end of a session the project is saved and read again.
 */
import { expect, test } from 'vitest';
import { readProject } from '#shared/project/readProject';
import type { Clip } from '#shared/types/project';
import { faults, outOfStep } from '../support/faults';
import { EDITS, PARTING, RandomSession } from '../support/randomEdits';

// Chance edits for a while, and after every step the document must still be sound. A failure tells its seed and
// steps: run that seed alone to see it again.

const STEPS = 30;

const ALL = Object.keys(EDITS);

test.each([
  { what: 'any edit leaves pictures beside their sounds', names: ALL, sessions: 300, inStep: true },
  { what: 'a sound may be dragged away from its picture', names: [...ALL, ...Object.keys(PARTING)] },
  { what: 'a track may be locked', names: ALL, lockedTrack: true },
])(
  '$what, in a sound document that undo brings back',
  ({ names, ...wish }) => {
    const { sessions = 100, lockedTrack = false, inStep = false } = wish;
    for (let seed = 1; seed <= sessions; seed += 1) {
      const session = new RandomSession(seed, { lockedTrack });
      try {
        for (let step = 0; step < STEPS; step += 1) {
          const name = names[Math.floor(session.chance() * names.length)] as string;
          checkedStep(session, name);
          if (inStep) expect(outOfStep(session.edit.store.project)).toBeNull();
        }
        const text = session.edit.text();
        // Compares text, so even a changed order of keys counts as a difference.
        expect(JSON.stringify(readProject(JSON.parse(text)).project), 'after saving and opening').toBe(text);
      } catch (error) {
        const steps = session.done.map((text) => `  ${text}`).join('\n');
        throw new Error(`Seed ${seed}: ${(error as Error).message}\n${steps}`, { cause: error });
      }
    }
  },
  120_000,
);

function checkedStep(session: RandomSession, name: string): void {
  const { edit } = session;
  const { store } = edit;
  const before = edit.text();
  session.step(name);
  const after = edit.text();
  expect(faults(store.project).join('; ')).toBe('');
  // Compares by identity: an index that holds equal copies would fail, since edits to a clip would
  // not reach them.
  const isIndexed = (clip: Clip) =>
    store.index().clip(clip.id) === clip && store.index().clipsOnTrack(clip.trackId).includes(clip);
  expect(store.project.clips.every(isIndexed), 'the index holds the clips themselves').toBe(true);
  // After an undo, a redo or a step without effect, there is no new step to take back, and another
  // undo would reach an older one.
  if (name === 'undo' || name === 'redo' || after === before) return;
  const selected = store.selectedClipIds;
  edit.undo();
  expect(edit.text(), 'after undo').toBe(before);
  edit.redo();
  expect(edit.text(), 'after redo').toBe(after);
  // Undo and redo may change the selection, on which later edits can depend, so the chance run
  // goes on with the one it had.
  store.changeView({ selectedClipIds: selected });
}
