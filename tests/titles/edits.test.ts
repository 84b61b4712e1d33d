/*
 * Runs title edits through an editor without a window and checks what they leave in the project,
 * the undo history and the picture files. A title is an asset with words and a picture made from
 * them: an edit changes the words at once, and the picture follows when the words have rested or
 * when it is asked for outright. Edits that share a burst can merge into one undo step. Most tests
 * start from editorWithTitle, edit through change or type, let time go on with pass, and then read
 * the asset back through titleOf.
 */
import { expect, test, vi } from 'vitest';
import { createEmptyProject, type MediaAsset } from '#shared/types/project';
import type { TitleDoc } from '#shared/types/title';
import { refreshMissing } from '#window/project/missingMedia';
import { completePictures, keepMadePictures, writeDuePictures } from '#window/state/madePictures';
import { editTitle, newBurst, newTitle } from '#window/state/ops/drawn/titles';
import { copySelection, pasteClipboard } from '#window/state/ops/lay/clipboardCommands';
import { type Editor, newEditor } from '../support/editor';

const REST_MS = 1000;
/**
 * Counts on through the whole file, so no two writes give the same path and a new path proves a
 * new picture. Tests compare paths or their beginning, never a number, which would depend on the
 * tests before.
 */
let files = 0;
const writeTitle = async () => `/titles/${++files}.png`;

/**
 * What is passed in main is spread last and so wins over the plain writeTitle. The call of said()
 * empties the list of messages, so a test that reads it later finds just its own.
 */
async function editorWithTitle(main: Parameters<typeof newEditor>[0] = {}): Promise<Editor> {
  const edit = newEditor({ writeTitle, ...main });
  keepMadePictures(edit.store);
  await newTitle(edit.store, false);
  edit.said();
  return edit;
}

/**
 * Takes the first asset that has a title. Where a project holds two, as after a paste, this one is
 * what change() edits.
 */
function titleOf({ store }: Editor): MediaAsset & { title: TitleDoc } {
  return store.project.assets.find(({ title }) => title) as MediaAsset & { title: TitleDoc };
}

/**
 * Sends the growing beginnings of the text, as a field does at each key: "Hello" makes five edits,
 * "H" to "Hello", all under one burst.
 */
function type(edit: Editor, text: string, burst: string): void {
  for (let length = 1; length <= text.length; length++) change(edit, { text: text.slice(0, length) }, burst);
}

/**
 * The default burst is made anew at each call, so a change without one is a step of its own. The
 * changes are laid over the title as it is now, which keeps what earlier edits did.
 */
function change(edit: Editor, changes: Partial<TitleDoc>, burst = newBurst()): void {
  const { id, title } = titleOf(edit);
  editTitle(edit.store, id, { ...title, ...changes }, burst);
}

test('a title comes over the picture, a card after the edit, each as one step', async () => {
  const edit = newEditor({ writeTitle });
  edit.insert('film', 10, 0, 'v2');
  edit.playhead(2);
  await newTitle(edit.store, false);
  const [title] = edit.store.selectedClips();
  // The title's track is the first in the list, over the film on v2. It starts at the playhead,
  // while the card starts at 10, where the film ends.
  expect(edit.store.project.tracks.findIndex(({ id }) => id === title?.trackId)).toBe(0);
  expect(title).toMatchObject({ timelineStartSec: 2, sourceOutSec: 5 });
  await newTitle(edit.store, true);
  expect(edit.store.selectedClips()).toMatchObject([{ timelineStartSec: 10, trackId: 'v1' }]);
  edit.undo();
  edit.undo();
  // Two undos leave just the film's clip and asset, so a new title brings its asset and its clip
  // in the same step.
  expect([edit.store.project.clips.length, edit.store.project.assets.length]).toEqual([1, 1]);
});

test('a title that is asked for while the edit plays comes where it was asked for', async () => {
  const edit = newEditor({ writeTitle });
  edit.insert('film', 10, 0, 'v2');
  edit.playhead(2);
  // Not awaited yet: the playhead moves on while the title is still being made, and the clip must
  // keep the 2 seconds from the moment of the call.
  const coming = newTitle(edit.store, false);
  edit.playhead(3);
  await coming;
  expect(edit.store.selectedClips()).toMatchObject([{ timelineStartSec: 2 }]);
});

test('typing is one step, and what is pressed right after it keeps every letter', async () => {
  const edit = await editorWithTitle();
  const burst = newBurst();
  type(edit, 'Hello', burst);
  change(edit, { bold: false });
  // The same burst as before, but the change of bold lies between. It must not merge back over
  // that change, or an undo would lose it, so there are three steps in all.
  type(edit, 'Hello you', burst);
  await edit.pass(REST_MS);
  expect(titleOf(edit)).toMatchObject({ name: 'Title: Hello you', title: { bold: false } });
  // Were there nothing left to undo, the entry would be false instead of a pair, so this also
  // proves that all three steps exist.
  const texts = [1, 2, 3].map(() => edit.undo() && [titleOf(edit).title.text, titleOf(edit).title.bold]);
  expect(texts).toEqual([
    ['Hello', false],
    ['Hello', true],
    ['Title', true],
  ]);
});

test('words that end as they began leave no step and no new picture', async () => {
  const edit = await editorWithTitle();
  const before = edit.text();
  const burst = newBurst();
  change(edit, { text: 'Titles' }, burst);
  await edit.pass(REST_MS);
  // Comes after a rest but in the same burst, so the step as a whole leads from "Title" to
  // "Title". Ending it must report that nothing was kept.
  change(edit, { text: 'Title' }, burst);
  expect(edit.store.gesture.end()).toBe(false);
  expect(edit.text()).toBe(before);
});

test('the picture is drawn when the words rest, and again for another canvas', async () => {
  const edit = await editorWithTitle();
  const first = titleOf(edit).path;
  type(edit, 'Tall', newBurst());
  // The words change at once while the path stays that of the old picture. The missing version
  // marks a picture that is behind its words.
  expect(titleOf(edit)).toMatchObject({ path: first, title: { text: 'Tall' } });
  expect(titleOf(edit).version).toBeUndefined();
  await edit.pass(REST_MS);
  // A copy, since the asset itself may change with the edits below.
  const tall = { ...titleOf(edit) };
  expect([tall.path === first, tall.width]).toEqual([false, 1080]);

  edit.store.setCanvasPreset('landscape_1080p');
  // Takes back the change of canvas before a rest has passed. The asset must then equal the tall
  // one in full, path included, so the picture already made is used again.
  edit.undo();
  expect(titleOf(edit)).toEqual(tall);
  edit.redo();
  await edit.pass(REST_MS);
  expect(titleOf(edit)).toMatchObject({ width: 1920, height: 1080, version: expect.any(Number) });
  expect(titleOf(edit).path).not.toBe(tall.path);
});

test('words that were typed while their picture was written get a picture of their own', async () => {
  // Holds the resolver of the latest write, as each call of writeTitle replaces it. The test
  // thereby decides when a picture is finished.
  let finish = (_path: string) => {};
  const edit = await editorWithTitle();
  const slow = newEditor({ writeTitle: () => new Promise((resolve) => (finish = resolve)) });
  // A clone, so that the two editors share no objects.
  slow.store.loadProject(structuredClone(edit.store.project), null);
  change(slow, { text: 'One' });
  const written = writeDuePictures(slow.store);
  // Lets the write of "One" begin, so that finish belongs to it before the words change.
  await slow.pass(0);
  change(slow, { text: 'Two' });
  finish('/titles/one.png');
  await slow.pass(0);
  // The picture of "One" came too late for the words "Two", so the asset still counts as behind.
  // By now a second write has begun and finish is its resolver; the one call of writeDuePictures
  // waits for both.
  expect(titleOf(slow).version).toBeUndefined();
  finish('/titles/two.png');
  await written;
  expect(titleOf(slow)).toMatchObject({ path: '/titles/two.png', title: { text: 'Two' } });
});

test('a project from another machine gets its words back, and does not count as changed', async () => {
  const edit = await editorWithTitle();
  const project = structuredClone(edit.store.project);
  for (const asset of project.assets) asset.path = '/elsewhere/title.png';
  const mediaMissing = async (paths: string[]) => paths.filter((path) => path.startsWith('/elsewhere'));
  const here = newEditor({ writeTitle, mediaMissing });
  // Cloned before the load, so that completePictures below starts from the foreign paths whatever
  // the store does with its project.
  const copy = structuredClone(project);
  here.store.loadProject(project, '/films/holiday.json');
  // A lost title picture can be made again from its words, so it is not counted as missing media.
  expect(await refreshMissing(here.store)).toBe(0);
  await here.pass(REST_MS);
  expect(titleOf(here).path).toMatch(/^\/titles/);
  // The new path is neither an unsaved change nor an undo step: opening a project must not look
  // like editing it.
  expect([here.store.hasUnsavedChanges(), here.undo()]).toEqual([false, false]);
  await completePictures(copy);
  expect(copy.assets[0]?.path).toMatch(/^\/titles/);
});

test('a picture that can not be written is said once, and no word is lost', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const edit = await editorWithTitle();
  const full = newEditor({
    writeTitle: () => Promise.reject(new Error('The disk is full.')),
    mediaMissing: async () => [],
  });
  keepMadePictures(full.store);
  full.store.loadProject(structuredClone(edit.store.project), null);
  change(full, { text: 'No room for this' });
  await full.pass(REST_MS);
  // Another edit and another rest, which must not bring the same message a second time.
  full.insert('film', 3);
  await full.pass(REST_MS);
  expect(full.said()).toEqual(['Title: could not write its picture file.']);
  expect(titleOf(full).title.text).toBe('No room for this');
  await expect(completePictures(full.store.project)).rejects.toThrow(
    'Title: could not write its picture file.',
  );

  full.store.loadProject(createEmptyProject('', 'landscape_1080p'), null);
  await newTitle(full.store, true);
  // The earlier said() emptied the list, so this message is the new card's. Without its picture
  // the card is not put into the edit at all.
  expect([full.said(), full.store.project.clips]).toEqual([['Title: could not write its picture file.'], []]);
  error.mockRestore();
});

test('a title that is too long to be drawn says so at once, and to whoever exports it', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const edit = await editorWithTitle({ mediaMissing: async () => [] });
  // 14 characters 70 times make 980, over the room of about 800.
  change(edit, { motion: 'crawl', text: 'All the news. '.repeat(70) });
  await edit.pass(REST_MS);
  // The name is cut after 27 characters, which here end with the full stop of the second "news.";
  // with the three dots added there are four.
  const why =
    '"Title: All the news. All the news...." is too long for one title, which has room for about 800 letters of ' +
    'this size. Go on in another one.';
  expect(edit.said()).toEqual([why]);
  await expect(completePictures(edit.store.project)).rejects.toThrow(why);
  error.mockRestore();
});

test('a pasted title is changed by itself', async () => {
  const edit = await editorWithTitle();
  copySelection(edit.store);
  await pasteClipboard(edit.store);
  change(edit, { text: 'First' });
  // The paste made an asset of its own, so new words in one leave the other's name alone.
  expect(edit.store.project.assets.map(({ name }) => name)).toEqual(['Title: First', 'Title: Title']);
});
