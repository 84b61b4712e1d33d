/*
 * Works the noise panel in the running program, through the keys a user would press. The program
 * is started once with one clip of noisy speech, and the tests share it: each goes on from the
 * settings the one before left behind, so their order matters. What the panel says serves both as
 * the check and as the signal that the cleaning has got that far.
 */
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from '#window/startup/debugHandle';
import { placeIn } from '../support/gestures';
import { madeTalk, whiteNoise, writeSamples } from '../support/noisySpeech';
import { type RunningProgram, startProgram } from '../support/program';

let program: RunningProgram;
let talk: string;

beforeAll(async () => {
  program = await startProgram();
  talk = join(program.dataFolder, 'talk.wav');
  const next = whiteNoise();
  await writeSamples(
    talk,
    madeTalk(6).map((sample) => sample + 0.003 * next()),
  );
  // This function runs inside the page and cannot see the variables here, so the path is handed
  // over as an argument.
  await program.page.evaluate(async (path) => {
    const { store } = vellocDebug;
    store.insertAssetAt(store.addAssetFromProbe(await velloc.probeMedia(path)).id, 0);
  }, talk);
});
afterAll(() => program.stop());

async function press(name: string): Promise<void> {
  // Matches the start of the label, so a name may leave out the rest. The state after the colon
  // can be part of it, as in 'Reduce Noise: None', and then the key is found only while it is in
  // that state.
  const key = await program.page.waitForSelector(`.noise [aria-label^="${name}"]`);
  await key?.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  await key?.click();
}

/**
 * Waiting is the check: if the text never appears, the wait runs out and the test fails.
 */
const state = (text: string) => program.page.waitForSelector(`.noise__state ::-p-text(${text})`);
const isPressed = (name: string) =>
  program.page.$eval(`.noise [aria-label^="${name}"]`, (key) => key.getAttribute('aria-pressed') === 'true');

test('the panel cleans the clip, says how far it is and lets the user compare', async () => {
  await state('No noise reduction');
  await press('Reduce Noise: None');
  await state('Playing the cleaned sound.');
  await press('Hear Removed');
  await state('Playing only the noise taken out.');
  await press('Noise Type: Voice');
  await state('Playing the cleaned sound.');
  // Choosing another type ends the listening to what was removed.
  expect(await isPressed('Hear Removed')).toBe(false);
  // With Voice chosen, neither key can be switched on.
  for (const name of ['Hear Removed', 'Remove Hum']) {
    await press(name);
    expect(await isPressed(name)).toBe(false);
  }
  await press('Reduce Noise: On');
  await state('Off: the clip plays as recorded.');
});

test('an undo takes the amount out of the hand that drags it', async () => {
  const { mouse } = program.page;
  const amount = () => program.page.evaluate(() => vellocDebug.store.project.clips[0]?.denoise?.amount);
  const before = await amount();
  const ruler = '.noise .fw-ruler';
  await program.page.$eval(ruler, (element) => element.scrollIntoView({ block: 'center' }));
  const { x, y } = await placeIn(program.page, ruler);
  await mouse.move(x, y);
  await mouse.down();
  await mouse.move(x - 100, y, { steps: 4 });
  // The mouse button is still down here. Undo and redo together leave the project as it was, but
  // they have to end the drag, or letting go would set the dragged amount after all.
  await program.page.evaluate(() => {
    vellocDebug.store.undo();
    vellocDebug.store.redo();
  });
  await mouse.up();
  // Gives a late change half a second to show itself before the amount is compared.
  await sleep(500);
  expect(await amount()).toBe(before);
});

test('a clip that could not be cleaned is tried again when its type is pressed once more', async () => {
  await rename(talk, `${talk}.away`);
  await press('Noise Type: Steady');
  // No copy with these settings has been made so far, so the file itself is needed, and it has
  // been moved away.
  await press('Clean Clicks');
  await state('Not cleaned: talk.wav is missing.');
  await rename(`${talk}.away`, talk);
  // Steady is chosen already, so this press changes no setting and acts as a wish to try again.
  await press('Noise Type: Steady');
  await state('Playing the cleaned sound.');
  expect(program.errors).toEqual([]);
});
