/*
 * Checks how media is laid on the timeline: which track it goes to, what it overwrites and how it
 * joins its neighbours, and further how tracks are moved and deleted and how far a picture can be
 * shifted. Many tests insert through a test editor and read a track back as a text of start and
 * end times, such as "0-2 2-7". A movie becomes two linked clips, so one insert often shows up on
 * a video and on a sound track. The others call one function on a small project built by hand.
 */
import { expect, test } from 'vitest';
import { buildExportPlan } from '#shared/export/exportPlan';
import { frameSpan } from '#shared/project/frameSpan';
import { clipEndSec } from '#shared/speed/clipTime';
import { defaultTransform } from '#shared/types/project';
import { defaultTitle } from '#shared/types/title';
import { deleteTrack, moveTrack } from '#window/state/ops/clips/tracks';
import { copySelection, pasteClipboard } from '#window/state/ops/lay/clipboardCommands';
import { insertAssetOnNewTrack } from '#window/state/ops/lay/insert';
import { layClips } from '#window/state/ops/lay/overwrite';
import { layTake } from '#window/state/ops/lay/take';
import { offsetLimit, setClipFitMode } from '#window/state/ops/picture/placement';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

test('a movie becomes a picture and its sound, linked, and only the sound is heard', () => {
  const edit = newEditor();
  const picture = edit.clip(edit.insert('movie', 10));
  // The insert leaves its new clips selected, the picture first and then its sound.
  const [, sound] = edit.store.selectedClips();
  expect([picture.trackId, sound?.trackId]).toEqual(['v1', 'a1']);
  expect(sound?.linkGroupId).toBe(picture.linkGroupId);
  // The movie's sound is heard through the second clip; with the picture unmuted as well it would
  // play twice.
  expect([picture.muted, sound?.muted]).toEqual([true, false]);
  expect(picture.transform.fitMode).toBe('fill');
  const photo = edit.clip(edit.insert('photo', 5, 2, 'v2'));
  expect([photo.trackId, photo.transform.fitMode, photo.muted]).toEqual(['v2', 'fit', false]);
});

test('media goes where there is room, and onto a new track when there is none', () => {
  const edit = newEditor();
  const { project } = edit.store;
  // Leaves a single video track, so any further track in the result must have been made by the
  // inserts.
  project.tracks = project.tracks.filter(({ id }) => id === 'v1');
  edit.insert('movie', 10, 0, 'v1');
  // Video 1 and Audio 1 are taken from 5 to 10 s, so both halves of this movie need new tracks.
  edit.insert('movie', 10, 5);
  // A song asked for on a video track goes to a sound track, here Audio 1, which is free at 30 s.
  edit.insert('song', 10, 30, 'v1');
  const layouts = project.tracks.map(({ id, name }) => `${name}: ${edit.layout(id)}`);
  expect(layouts).toEqual(['Video 2: 5-15', 'Video 1: 0-10', 'Audio 1: 0-10 30-40', 'Audio 2: 5-15']);
});

// At 30 fps these are 249.6 and 250.5 frames, one to be rounded up and one exactly between two
// frames.
test.each([8.32, 8.35])(
  'files of %d s, which is no whole number of frames, join without a gap or a loss',
  async (lengthSec) => {
    const edit = newEditor();
    const { store } = edit;
    edit.insert('movie', lengthSec, 1, 'v1');
    edit.playhead(store.timelineDurationSec());
    edit.insert('movie', lengthSec, store.playheadSec);
    copySelection(store);
    edit.playhead(store.timelineDurationSec());
    await pasteClipboard(store);
    // The playhead is not moved between the pastes, so the first paste has to leave it at the end
    // of what it laid.
    await pasteClipboard(store);
    for (const trackId of ['v1', 'a1']) {
      const clips = store.clipsOnTrack(trackId);
      // No file may lose a part of its end to be rounded to a frame.
      expect(clips.map(({ sourceOutSec }) => sourceOutSec)).toEqual(Array(4).fill(lengthSec));
      const starts = clips.map(({ timelineStartSec }) => timelineStartSec);
      // Compared exactly, without tolerance: each clip starts at the very number where the one
      // before it ends.
      expect(starts).toEqual([1, ...clips.slice(0, -1).map(clipEndSec)]);
    }

    const { fps } = store.project.canvas;
    // In the export too, each picture takes over at the frame where the last one stopped. The
    // first starts at 1 s, which is frame 30.
    const spans = buildExportPlan(store.project).pictures.map((layer) => frameSpan(layer, fps));
    expect(spans.map(({ first }) => first)).toEqual([30, ...spans.slice(0, -1).map(({ end }) => end)]);
  },
);

test('the recordings of a take begin and end together after a film that ends between two frames, unless one was cut off', () => {
  const edit = newEditor();
  const { store } = edit;
  edit.insert('film', 2.51, 0, 'v1');
  // Makes a recording and adds its file to the project, where clips find it by id. Ids that begin
  // with "voice" are sound; the others are pictures without sound.
  const record = (id: string, durationSec: number, problem: string | null = null) => {
    const media = id.startsWith('voice')
      ? ({ kind: 'audio', hasVideo: false } as const)
      : { hasAudio: false };
    const asset = anAsset({ id, durationSec, ...media });
    store.project.assets.push(asset);
    return { asset, problem };
  };
  const take = [record('screen', 4.07), record('camera', 4.02), record('voice', 4.05)];
  // Asked for at 2.5 s, the take starts at 2.51, where the film ends. Without the first 0.02 s the
  // shortest recording has 4.02 - 0.02 = 4 s left, and each part gets that length, to 6.51.
  layTake(store, take, 2.5, 0.02);
  expect(['v1', 'v2', 'a1'].map((id) => edit.layout(id))).toEqual([
    '0-2.51 2.51-6.51',
    ...Array(2).fill('2.51-6.51'),
  ]);
  expect(store.selectedClips().map(({ sourceInSec }) => sourceInSec)).toEqual([0.02]);

  // The take before it was laid by hand.
  edit.insert('film', 1.01, 9, 'v1');
  edit.insert('film', 0.98, 9, 'v2');
  // One part has a problem, so the parts are not cut to the shortest. They share the start at
  // 9.98, the earlier of the two film ends, and keep their 1, 4.8 and 5 s.
  const parts = [record('still screen', 1), record('lost camera', 4.8, 'unplugged'), record('voice 2', 5)];
  layTake(store, parts, 10, 0);
  expect(['v1', 'v2', 'a1'].map((id) => edit.layout(id).split(' ').at(-1))).toEqual([
    '9.98-10.98',
    '9.98-14.78',
    '9.98-14.98',
  ]);
});

test('a movie dropped on another one replaces its picture there but not its sound, and both halves keep theirs', () => {
  const edit = newEditor();
  const old = edit.insert('movie', 10, 0);
  edit.insert('movie', 5, 2, 'v1');
  // The old sound plays on under the new picture, but is divided at 7 s so that the later half of
  // the old picture has a piece to be linked with. The new sound goes to the second sound track.
  expect(['v1', 'a1', 'a2'].map((id) => edit.layout(id))).toEqual(['0-2 2-7 7-10', '0-7 7-10', '2-7']);
  const after = edit.store.clipsOnTrack('v1').at(-1);
  // The later half goes on at second 7 of the file, not at the 2 s where the first half stopped.
  expect(after?.sourceInSec).toBe(7);
  for (const half of [old, after?.id ?? '']) {
    edit.select(half);
    expect(edit.store.selectedClips().map(({ trackId }) => trackId)).toEqual(['v1', 'a1']);
  }
});

test('the first film begins at 0 however long the music is, and the next one follows it', () => {
  const edit = newEditor();
  edit.insert('song', 60, 0);
  edit.insert('movie', 4, 0);
  // An appended file goes after the last clip of its own kind: the movie at 4 s although the music
  // runs to 60, the song at 60.
  for (const { id } of edit.store.project.assets.slice(0, 2).toReversed())
    edit.store.appendAssetToTimeline(id);
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-4 4-8', '0-60 60-120']);
});

test('a locked track is never used, and neither a song nor an empty movie makes a video track', () => {
  const edit = newEditor();
  const { project } = edit.store;
  // Locks the first video track and unlocks the others, so the photo asked for on it has to go to
  // the second.
  for (const track of project.tracks) track.locked = track.id === 'v1';
  edit.insert('photo', 5, 0, 'v1');
  expect([edit.layout('v1'), edit.layout('v2')]).toEqual(['', '0-5']);
  insertAssetOnNewTrack(project, anAsset({ kind: 'audio', hasVideo: false }), 0, 'video');
  insertAssetOnNewTrack(project, anAsset({ durationSec: 0 }), 0, 'video');
  expect(project.tracks).toHaveLength(4);
  // A movie with a length does get a new video track, and it goes to the top of the list.
  const [picture] = insertAssetOnNewTrack(project, anAsset(), 0, 'video');
  expect(project.clips.find(({ id }) => id === picture)?.trackId).toBe(project.tracks[0]?.id);
});

test('a file without a length leaves the timeline, the selection and the undo steps as they are', () => {
  const edit = newEditor();
  const photo = edit.insert('photo', 5, 0);
  edit.insert('movie', 0, 2, 'v1');
  expect(edit.layout('v1')).toBe('0-5');
  expect(edit.store.selectedClipIds).toEqual([photo]);
  // The one step is the photo's. An insert that lays nothing must not leave a step that undoes
  // nothing.
  expect(edit.store.history.undoStack).toHaveLength(1);
});

test('an event stays on its frame when the front of its clip is overwritten', () => {
  const project = aProject([aClip({ events: [anEvent(6, 1)] })]);
  // The photo covers 0 to 3 s. The clip behind it now starts at 3 and its event moves from 6 to 3,
  // which is still 6 s on the timeline.
  layClips(project, [aClip({ assetId: 'photo', sourceOutSec: 3 })]);
  expect(project.clips.slice(0, 1)).toMatchObject([
    { timelineStartSec: 3, sourceInSec: 3, events: [{ atSec: 3 }] },
  ]);
});

test('tracks move only among their own kind', () => {
  // Each row holds the track, the track to put it before and the new order; null means the end of
  // its own kind, and an empty order a refusal. A move to where the track already is counts as
  // refused.
  const moves: [string, string | null, string][] = [
    ['v1', 'v2', 'v1 v2 a1 a2'],
    ['v2', null, 'v1 v2 a1 a2'],
    ['a1', null, 'v2 v1 a2 a1'],
    ['a2', 'v1', ''],
    ['v2', 'v2', ''],
    ['v2', 'v1', ''],
    ['v1', null, ''],
    ['v9', 'v1', ''],
    ['v1', 'v9', ''],
  ];
  for (const [trackId, beforeId, order] of moves) {
    const project = aProject();
    const moved = moveTrack(project, trackId, beforeId);
    const ids = project.tracks.map(({ id }) => id).join(' ');
    // The inputs are part of the comparison so that a failure tells which row it was.
    expect([trackId, beforeId, moved, ids]).toEqual([
      trackId,
      beforeId,
      order !== '',
      order || 'v2 v1 a1 a2',
    ]);
  }
});

test('a picture whose sound went with its track stands alone', () => {
  const edit = newEditor();
  const picture = edit.insert('movie', 10);
  // The second call finds no such track any more and returns null instead of a list.
  expect(deleteTrack(edit.store.project, 'a1')).toHaveLength(1);
  expect(edit.clip(picture).linkGroupId).toBeNull();
  expect(deleteTrack(edit.store.project, 'a1')).toBeNull();
});

test('a picture can be moved until its centre or its edge is in the middle of the frame', () => {
  // On each axis the limit is half the frame or half the picture, whichever is more. Fitted, the
  // picture is 1080 by 607.5; four times that is 4320 by 2430, with halves of 2160 and 1215.
  const limits = [1, 4, 0.5].map((scale) => {
    const clip = aClip({ transform: { ...defaultTransform('fit'), scale } });
    return offsetLimit(aProject([clip]), clip);
  });
  expect(limits).toEqual([
    { x: 540, y: 960 },
    { x: 2160, y: 1215 },
    { x: 540, y: 960 },
  ]);
  // The clip itself has scale 1, but its event reaches 4, and the limit must allow for the
  // largest.
  const zoomed = aClip({ transform: defaultTransform('fit'), events: [anEvent(2, 1, { scale: 4 })] });
  expect(offsetLimit(aProject([zoomed]), zoomed).x).toBe(2160);
});

// The middle of the line is at 1920 - 154 - 60 = 1706, so the words need a limit of 1706 to reach
// the top edge, more than the 960 of half a frame.
test('the words of a title can be moved from the bottom right up to the top', () => {
  const clip = aClip({ assetId: 'title', transform: defaultTransform('fit') });
  const project = aProject([clip]);
  const title = { ...defaultTitle(false), place: 'bottom', size: 100 } as const;
  project.assets.push(anAsset({ id: 'title', kind: 'image', width: 1080, height: 1920, title }));
  // One line of 120 px over a margin of 154.
  expect(1920 - 154 - 60 - offsetLimit(project, clip).y).toBe(0);
});

test('Fit and Fill centre a picture, custom leaves it where it is', () => {
  const picture = aClip({ transform: { ...defaultTransform(), x: 10, y: 20, scale: 2 } });
  const sound = aClip({ trackId: 'a1' });
  const project = aProject([picture, sound]);
  setClipFitMode(project, [picture.id, sound.id], 'custom');
  expect(picture.transform).toMatchObject({ fitMode: 'custom', x: 10, scale: 2 });
  // Going back to fit drops the offset and the scale. The sound clip is passed along too and must
  // keep its mode.
  setClipFitMode(project, [picture.id, sound.id], 'fit');
  expect(picture.transform).toMatchObject({ fitMode: 'fit', x: 0, y: 0, scale: 1 });
  expect(sound.transform.fitMode).toBe('fill');
});
