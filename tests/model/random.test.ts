import { expect, test } from 'vitest';
import { faults, outOfStep } from '../support/faults';
import { RandomSession, SLIDING, STEADY } from '../support/randomEdits';

// Chance edits for a while, and after every step the document must still be sound. A failure tells its seed and
// steps: run that seed alone to see it again.

const SESSIONS = 100;
const STEPS = 30;

const EVERYTHING = [...Object.keys(STEADY), ...Object.keys(SLIDING)];

test.each([
  { what: 'any edit leaves a sound document', names: EVERYTHING },
  { what: 'so does any edit beside a locked track', names: EVERYTHING, lockedTrack: true },
  { what: 'pictures stay in step with their sounds', names: Object.keys(STEADY), inStep: true },
])('$what, and undo brings back the document before', ({ names, lockedTrack = false, inStep = false }) => {
  for (let seed = 1; seed <= SESSIONS; seed += 1) {
    const session = new RandomSession(seed, { lockedTrack });
    try {
      for (let step = 0; step < STEPS; step += 1) {
        const name = names[Math.floor(session.chance() * names.length)] as string;
        checkedStep(session, name);
        if (inStep) expect(outOfStep(session.edit.store.project)).toBeNull();
      }
    } catch (error) {
      const steps = session.done.map((text) => `  ${text}`).join('\n');
      throw new Error(`Seed ${seed}: ${(error as Error).message}\n${steps}`, { cause: error });
    }
  }
});

function checkedStep(session: RandomSession, name: string): void {
  const { edit } = session;
  const { store } = edit;
  const before = edit.text();
  session.step(name);
  const after = edit.text();
  expect(faults(store.project).join('; ')).toBe('');
  if (name === 'undo' || name === 'redo' || after === before) return;
  const selected = store.selectedClipIds;
  edit.undo();
  expect(edit.text(), 'after undo').toBe(before);
  edit.redo();
  expect(edit.text(), 'after redo').toBe(after);
  store.selectedClipIds = selected;
}
