/*
 * Runs offerToEndHangs against a hand-made page, developer tools and dialogs, and checks what the
 * user would see. The question, its withdrawal and the closing of the page go into one list, in
 * the order they happen, and each test compares that list with the texts it expects. Since waits
 * through the promise timers take one turn of the event loop, a fixed number of turns stands for
 * minutes.
 */
import { setImmediate as turn } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { BrowserPage } from '#desktop/host/browserPages';
import { offerToEndHangs } from '#desktop/host/hanging';
import type { Dialogs } from '#desktop/host/types';

/** Every wait ends at once. */
vi.mock(import('node:timers/promises'), async (original) => ({
  ...(await original()),
  setTimeout: (async () => turn()) as never,
}));

/** Lets minutes pass, closes the window and answers what the user saw. */
async function watch({ pageAnswers = false, toolsAreOpen = false, endsIt = true, userIsThere = true }) {
  const seen: string[] = [];
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = () => {
      page.isClosed = true;
      resolve();
    };
  });
  // Calls to a hanging page return ended, which settles when the window closes, so they stay open
  // as long as the page does.
  const page = {
    session: { send: () => (pageAnswers ? Promise.resolve() : ended) },
    isClosed: false,
    onClosed: (listener: () => void) => void ended.then(listener),
    close: async () => {
      seen.push('closed');
      end();
    },
  };
  const dialogs = {
    ask: async (question: string, _accept: string, _cancel: string, signal: AbortSignal) => {
      seen.push(question);
      // Nobody answers here, so the question can go only by its signal, which has to be aborted
      // when the window closes.
      if (!userIsThere) signal.onabort = () => void seen.push('question gone');
      return userIsThere ? endsIt : new Promise<boolean>(() => {});
    },
  };
  const devTools = { isOpen: async () => toolsAreOpen, toggle: vi.fn(), takeKeys: vi.fn() };
  vi.spyOn(console, 'warn').mockReturnValue();
  offerToEndHangs(page as unknown as BrowserPage, 'Editor', devTools, dialogs as unknown as Dialogs);
  for (let turns = 0; turns < 50; turns += 1) await turn();
  end();
  await turn();
  return seen;
}

const QUESTION = 'Editor does not answer. Close it, or wait until it does?';

test('the user may end a page that hangs, or wait and be asked again', async () => {
  expect(await watch({})).toEqual([QUESTION, 'closed']);
  expect(await watch({ endsIt: false })).toEqual(expect.arrayContaining([QUESTION, QUESTION]));
});

test('the question goes with its window', async () => {
  expect(await watch({ userIsThere: false })).toEqual([QUESTION, 'question gone']);
});

test('nobody is asked about a page that answers or stands still in its developer tools', async () => {
  expect(await watch({ pageAnswers: true })).toEqual([]);
  expect(await watch({ toolsAreOpen: true })).toEqual([]);
});
