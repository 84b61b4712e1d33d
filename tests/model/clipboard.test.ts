/*
 * Runs copy and paste through an editor and checks the layout, links, assets and messages that
 * result. What was copied is kept outside the editor: it survives loading another project, and an
 * editor that copied nothing can paste it. That is why the test of pasting before any copy has to
 * come first. Storyboard pages need a new file for each copy, so these tests replace the function
 * that writes them and watch what happens while it runs or fails.
 */
import { expect, test, vi } from 'vitest';
import { createEmptyProject, type MediaAsset } from '#shared/types/project';
import { copySelection, pasteClipboard } from '#window/state/ops/lay/clipboardCommands';
import { anAsset } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';

test('pasting before any copy says how to copy', async () => {
  const edit = newEditor();
  copySelection(edit.store);
  await pasteClipboard(edit.store);
  expect(edit.said()).toEqual([
    'Copy: no clip is picked. Click a clip (or a storyboard) first.',
    'Paste: nothing has been copied yet. Pick clips and press C first.',
  ]);
});

test('pasting twice lays two copies in a row, each with its sound', async () => {
  const edit = newEditor();
  edit.insert('movie', 4);
  // Needs no selection step, because inserting leaves the new clip selected.
  copySelection(edit.store);
  edit.playhead(10);
  await pasteClipboard(edit.store);
  await pasteClipboard(edit.store);
  // Each paste moves the playhead to the end of its copy, so the second one starts at 14 and the
  // playhead ends at 18.
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-4 10-14 14-18', '0-4 10-14 14-18']);
  expect(edit.store.playheadSec).toBe(18);
  // Two entries for one movie: the picture and the sound of the last copy.
  expect(edit.store.selectedClips().map(({ timelineStartSec }) => timelineStartSec)).toEqual([14, 14]);
  // One link group for the original and one for each copy. With a shared group, an edit of one
  // copy would reach the others.
  expect(new Set(edit.store.project.clips.map(({ linkGroupId }) => linkGroupId)).size).toBe(3);
  expect(edit.store.project.assets).toHaveLength(1);
  expect(edit.said()).toEqual([
    'Copied 1 clip. V pastes at the playhead.',
    ...Array(2).fill('Pasted 1 clip. Z takes it back; V again adds another copy after it.'),
  ]);
  edit.undo();
  expect(edit.layout('v1')).toBe('0-4 10-14');
});

test('a paste overwrites what is there, and makes a track in place of a locked one', async () => {
  const edit = newEditor();
  edit.insert('movie', 4);
  copySelection(edit.store);
  edit.insert('movie', 10);
  // Locks a1 and unlocks the other tracks.
  for (const track of edit.store.project.tracks) track.locked = track.id === 'a1';
  edit.playhead(6);
  await pasteClipboard(edit.store);
  // The copy covers 6 to 10 and splits the second movie on v1 into 4-6 and 10-14. The sound on the
  // locked a1 stays whole.
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-4 4-6 6-10 10-14', '0-4 4-14']);
  // The sound of the copy went to a new track, the last in the list. Undo takes that track away as
  // well, which leaves four.
  expect(edit.layout(edit.store.project.tracks.at(-1)?.id ?? '')).toBe('6-10');
  edit.undo();
  expect(edit.store.project.tracks).toHaveLength(4);
});

test('a pasted movie leaves the voice-over under it alone', async () => {
  const edit = newEditor();
  edit.insert('movie', 4);
  copySelection(edit.store);
  // The arguments are length, start and track: one song runs from 6 to 16 and the other from 20 to
  // 22. The pasted sound, 8 to 12, would hit the first, so it goes to a2.
  edit.insert('song', 10, 6, 'a1');
  edit.insert('song', 2, 20, 'a1');
  edit.playhead(8);
  await pasteClipboard(edit.store);
  expect(['v1', 'a1', 'a2'].map((id) => edit.layout(id))).toEqual(['0-4 8-12', '0-4 6-16 20-22', '8-12']);
  expect(edit.said().at(-1)).toMatch(/^Pasted 1 clip\. Z takes it back/);
});

test('a cross fade is copied with both of the clips that it joins, and with none of them alone', async () => {
  const edit = newEditor();
  const first = edit.insert('film', 4);
  const second = edit.insert('film', 6);
  // The fade is stored on the later clip alone, so a copy has to check whether the earlier one
  // comes along.
  edit.clip(second).transitionIn = { kind: 'crossfade', durationSec: 1 };
  for (const [atSec, ids] of [
    [20, [second]],
    [30, [first, second]],
  ] as const) {
    edit.select(...ids);
    copySelection(edit.store);
    edit.playhead(atSec);
    await pasteClipboard(edit.store);
  }
  const fades = edit.store.clipsOnTrack('v1').map(({ transitionIn }) => transitionIn?.kind ?? '-');
  // In order of time: the two originals, the second clip pasted alone without its fade, then the
  // pair with it.
  expect(fades).toEqual(['-', 'crossfade', '-', '-', 'crossfade']);
});

test('clips can be pasted into another project, which gets their files', async () => {
  const edit = newEditor();
  edit.insert('movie', 4);
  copySelection(edit.store);
  edit.store.loadProject(createEmptyProject('Other', 'landscape_1080p'), null);
  // The new project knows nothing of the file, so the paste must bring the asset as well as the
  // clips.
  await pasteClipboard(edit.store);
  expect(edit.layout('v1')).toBe('0-4');
  expect(edit.store.project.assets.map(({ path }) => path)).toEqual(['/media/movie 4']);
});

test('a file or a light that the other project has already is not added again, and has its captions', async () => {
  const edit = newEditor();
  const spoken = { captions: [{ startSec: 1, endSec: 2, text: 'Hello' }] };
  edit.insert('movie', 4);
  edit.insert('highlight', 4, 0, 'v2');
  Object.assign(edit.store.project.assets[0] as MediaAsset, spoken);
  edit.store.selectAll();
  copySelection(edit.store);
  const other = createEmptyProject('Other', 'portrait_1080p');
  // The other project has the same two assets under ids of its own and without captions. The paste
  // has to recognise them by something other than the id.
  other.assets = edit.store.project.assets.map(({ captions: _, ...asset }) => ({
    ...asset,
    id: `own ${asset.id}`,
  }));
  edit.store.loadProject(other, null);
  await pasteClipboard(edit.store);
  const { assets, clips } = edit.store.project;
  expect(assets.map(({ id }) => id)).toEqual(['own movie 4', 'own highlight 4']);
  // The pasted clips use the two assets already there, and the missing captions are added to the
  // first.
  expect([assets[0]?.captions, new Set(clips.map(({ assetId }) => assetId)).size]).toEqual([
    spoken.captions,
    2,
  ]);
});

function insertPage(edit: Editor): void {
  const page: MediaAsset = anAsset({
    id: 'page',
    path: '/boards/page.png',
    kind: 'image',
    hasAudio: false,
    durationSec: 5,
  });
  // The page goes straight into the project with an empty drawing, and inserting it leaves its
  // clip selected for the copy that follows.
  edit.store.project.assets.push({ ...page, storyboard: { strokes: [], texts: [] } });
  edit.store.insertAssetAt('page', 0);
}

test('every pasted storyboard page is a page of its own', async () => {
  // Gives each written page a path of its own, from which the copy takes its name.
  let written = 0;
  const edit = newEditor({ writeStoryboard: async () => `/boards/copy-${++written}.png` });
  insertPage(edit);
  copySelection(edit.store);
  edit.playhead(9);
  await pasteClipboard(edit.store);
  await pasteClipboard(edit.store);
  expect(edit.layout('v1')).toBe('0-5 9-14 14-19');
  const { assets } = edit.store.project;
  expect(assets.map(({ name }) => name)).toEqual(['movie.mp4', 'copy-1.png', 'copy-2.png']);
  expect(new Set(assets.map(({ id }) => id)).size).toBe(3);
  // Adds a text to the first copy only. If the copies shared one drawing, the count of the
  // original or of the second copy would rise too.
  assets[1]?.storyboard?.texts.push({} as never);
  expect([assets[0], assets[2]].map((asset) => asset?.storyboard?.texts.length)).toEqual([0, 0]);
});

test('a page pasted into an edit of another shape keeps all that is drawn on it', async () => {
  const edit = newEditor({ writeStoryboard: async () => '/boards/copy.png' });
  insertPage(edit);
  // The page is portrait when it is copied, and the canvas turns landscape afterwards. The copy
  // must keep the size of the page and not take that of the canvas.
  Object.assign(edit.store.getAsset('page') ?? {}, { width: 1080, height: 1920 });
  copySelection(edit.store);
  edit.store.setCanvasPreset('landscape_1080p');
  await pasteClipboard(edit.store);
  const copy = edit.store.project.assets.at(-1);
  expect([copy?.name, copy?.width, copy?.height]).toEqual(['copy.png', 1080, 1920]);
});

test('a page that can not be written, or comes when another project is open, changes nothing', async () => {
  const edit = newEditor({ writeStoryboard: () => Promise.reject(new Error('The disk is full.')) });
  insertPage(edit);
  copySelection(edit.store);
  // Empties the messages so that only those of the paste are compared later.
  edit.said();
  const before = edit.text();
  // The failure is logged; the mock keeps it out of the test output and counts it.
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  await pasteClipboard(edit.store);
  expect(error).toHaveBeenCalledOnce();
  error.mockRestore();
  expect(edit.said()).toEqual(['Paste: could not write the copied storyboard or title.']);
  expect(edit.text()).toBe(before);

  const other = newEditor({ writeStoryboard: async () => '/boards/copy.png' });
  // Not awaited, so that the other project is loaded while the page is still being written. The
  // late page must then be dropped without a message.
  const pasted = pasteClipboard(other.store);
  other.store.loadProject(createEmptyProject('Other', 'portrait_1080p'), null);
  await pasted;
  expect([other.store.project.clips, other.said()]).toEqual([[], []]);
});
