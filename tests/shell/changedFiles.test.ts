/*
 * Checks how the window follows media files that change on disk while a project is open. There is
 * no real disk: `file` says what lies there, and `mediaNow` answers the editor's questions from
 * it. A test changes `file`, lets followFiles or readFilesAnew ask, passes time, and looks at the
 * length of the asset, the version of the file and the messages. Before each test one film of 6 s
 * is inserted and followed once, so that its mark "old" is known.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { MediaNow } from '#shared/types/media';
import { dropFiles } from '#window/project/dropFiles';
import { fileVersion, followFiles, noteNewFiles, readFilesAnew } from '#window/state/fileChanges';
import { beginTrim, trimTo } from '#window/state/ops/drag/trim';
import { anAsset } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';

// Questions to the user are replaced by an empty module, as there is no window to show them in.
vi.mock('#window/project/ask', () => ({}));

let edit: Editor;
let path: string;
let tests = 0;
/** What the disk holds: a film of this length, something that is no film, or nothing. */
let file: { readonly mark: string; readonly durationSec: number | null; isBeingWritten?: boolean } | null;

beforeEach(async () => {
  edit = newEditor({ mediaNow });
  edit.insert('film', 6);
  // The window knows each file for as long as it is open.
  tests += 1;
  path = `/media/${tests}.mp4`;
  Object.assign(edit.store.project.assets[0] ?? {}, { path, name: 'talk.mp4' });
  file = { mark: 'old', durationSec: 6 };
  // The first look only learns the mark. Later ones can then tell a change from a file seen for
  // the first time.
  await settled(followFiles(edit.store));
});

/**
 * The work has already begun when it gets here. Time is passed before it is awaited, because work
 * that waits for a timer would not end otherwise.
 */
async function settled(work: Promise<unknown>): Promise<void> {
  await edit.pass(500);
  await work;
}

/**
 * Gives the same answer for each path, as it looks only at `file`. A mark of null means that
 * nothing is there.
 */
async function mediaNow(path: string, knownMark: string | null): Promise<MediaNow> {
  const isBeingWritten = file?.isBeingWritten === true;
  // The film's data is given only if the file can be read, is written whole, and has another mark
  // than the one the window knows. With no known mark the answer is just the mark.
  const isRead = file?.durationSec && !isBeingWritten && knownMark !== null && knownMark !== file.mark;
  // The id and the name belong to the asset in the project, not to what is read from a file, so
  // they are taken out.
  const {
    id: _id,
    name: _name,
    ...probe
  } = anAsset({ path, durationSec: file?.durationSec ?? 0, hasAudio: false });
  return { mark: file?.mark ?? null, isBeingWritten, probe: isRead ? probe : null };
}

const lengthSec = () => edit.store.project.assets[0]?.durationSec;

test('clips go on after the end of a file that became shorter, which is said', async () => {
  // From here on unsaved changes would have to come from following the file, which is not an edit
  // of the user.
  edit.store.markSaved();
  file = { mark: 'new', durationSec: 4 };
  await settled(followFiles(edit.store));
  // The clip ends at 6 and the file at 4, hence 2.0 s. The clip keeps its length.
  expect(edit.said()).toEqual(['talk.mp4 has changed and ends 2.0 s before its clips do.']);
  expect([lengthSec(), edit.layout('v1'), edit.store.hasUnsavedChanges()]).toEqual([4, '0-6', false]);
  const { project } = edit.store;
  // Trimming the start may not pull in the end, even though that lies after the end of the file:
  // 0-6 becomes 1-6 and not 1-4.
  const trim = beginTrim(project, project.clips[0]?.id ?? '', 'start');
  if (trim) trimTo(project, trim, 1);
  expect(edit.layout('v1')).toBe('1-6');
  file = { mark: 'newest', durationSec: 8 };
  await settled(followFiles(edit.store));
  expect([lengthSec(), ...edit.said()]).toEqual([8, 'talk.mp4 has changed.']);
});

test('a file that comes back is loaded anew, without the user having to do anything', async () => {
  const kept = file;
  file = null;
  await settled(followFiles(edit.store));
  // However long the file is gone, it gets no version, and nothing is said about it: the only
  // message checked below is the one for its return.
  await edit.pass(10_000);
  expect(fileVersion(path)).toBeUndefined();
  file = kept;
  // The file comes back with its old mark and is loaded anew all the same. Nobody calls
  // followFiles here, the window looks again by itself.
  await edit.pass(3000);
  expect([fileVersion(path), edit.said()]).toEqual([expect.any(Number), ['talk.mp4 is there again.']]);
});

test('a file that is dropped once more after it was written anew comes in its new length', async () => {
  file = { mark: 'new', durationSec: 8 };
  edit.playhead(10);
  // The window gets the focus as they come.
  void followFiles(edit.store);
  await settled(dropFiles(edit.store, [path], { kind: 'preview' }));
  // The clip already there keeps its 6 s, the new one has the 8 s of the new file: 10-18.
  expect(edit.layout('v1')).toBe('0-6 10-18');
});

test('half a file changes nothing until the rest is there', async () => {
  // The mark is a new one but there is no film to read, so mediaNow gives no data. The asset keeps
  // its 6 s and no version is set until it can be read.
  file = { mark: 'half', durationSec: null };
  await settled(followFiles(edit.store));
  expect([fileVersion(path), lengthSec()]).toEqual([undefined, 6]);
  expect(edit.said()).toEqual([
    "talk.mp4 has changed and can't be read as a movie. It may not be written whole yet.",
  ]);
  file = { mark: 'whole', durationSec: 7 };
  await edit.pass(3000);
  expect([lengthSec(), ...edit.said()]).toEqual([7, 'talk.mp4 has changed.']);
});

test('a project that is opened learns what has become of its files since it was saved', async () => {
  // The mark is still the known one, only the length differs. For that mark mediaNow gives no
  // data, so readFilesAnew has to ask in a way that does not rest on it.
  file = { mark: 'old', durationSec: 5 };
  await settled(readFilesAnew(edit.store));
  expect([lengthSec(), ...edit.said()]).toEqual([5, 'talk.mp4 ends 1.0 s before its clips do.']);
});

test('a project that is opened as the last of a file is written learns of it, too', async () => {
  // A path that the window has not met yet, as in a project that was just opened.
  Object.assign(edit.store.project.assets[0] ?? {}, { path: `${path} again` });
  file = { mark: 'whole', durationSec: 7, isBeingWritten: true };
  noteNewFiles(edit.store);
  await settled(readFilesAnew(edit.store));
  // Only the writing ends, the mark stays "whole". A comparison of marks alone would see no change
  // here, yet the length has to arrive.
  file.isBeingWritten = false;
  await edit.pass(4000);
  expect(lengthSec()).toBe(7);
});

test('many files that changed together redraw the window once', async () => {
  const { assets } = edit.store.project;
  const [film] = assets;
  // 50 copies with their own ids and paths, 51 assets with the film itself. They all change at
  // once, since one `file` answers for them all.
  for (let n = 0; film && n < 50; n++) assets.push({ ...film, id: `${n}`, path: `${path} ${n}` });
  await settled(followFiles(edit.store));
  let redraws = 0;
  // Counts only from here, after the marks of the copies have been learned.
  edit.store.subscribe(() => {
    redraws += 1;
  });
  file = { mark: 'new', durationSec: 5 };
  await settled(followFiles(edit.store));
  expect([assets.every(({ durationSec }) => durationSec === 5), redraws]).toEqual([true, 1]);
});

test('a file that was written anew while it was out of the bin is loaded anew when it comes back', async () => {
  const { assets } = edit.store.project;
  noteNewFiles(edit.store);
  // splice(0) empties the bin and hands over what was in it.
  const [film] = assets.splice(0);
  file = { mark: 'new', durationSec: 8 };
  // The asset is a new one with the right length, but its path is the old one. What the window
  // still holds for that path is out of date, so the file needs a version although the asset
  // itself looks right.
  if (film) assets.push({ ...film, id: 'imported anew', durationSec: 8 });
  noteNewFiles(edit.store);
  await edit.pass(500);
  expect(fileVersion(path)).toEqual(expect.any(Number));
});

test('a file that changes during a drag is shown after it, so that a drag that goes back leaves nothing behind', async () => {
  const { store } = edit;
  const [clip] = store.project.clips;
  const moveTo = (sec: number) =>
    store.gesture.edit('move', () => {
      Object.assign(clip ?? {}, { timelineStartSec: sec });
      return true;
    });
  store.markSaved();
  // Stands for the held mouse button. The function it returns lets go again.
  const letGo = store.gesture.hold(() => {});
  moveTo(1);
  file = { mark: 'new', durationSec: 8 };
  const followed = followFiles(store);
  // A second is more than enough for the change to be found, but it has to wait while the drag is
  // held.
  await edit.pass(1000);
  moveTo(0);
  // Back at 0 the drag has changed nothing, so its end gives false. The new length has not come in
  // between, which the missing version shows.
  expect([store.gesture.end(), fileVersion(path)]).toEqual([false, undefined]);
  letGo();
  await settled(followed);
  // After letting go the change arrives, and still does not count as unsaved work.
  expect([lengthSec(), fileVersion(path), store.hasUnsavedChanges()]).toEqual([8, expect.any(Number), false]);
});
