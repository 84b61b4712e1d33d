/*
 * Checks the facts that the inspector lists for one clip and for several, straight from an
 * editor's store and without a page. A fresh editor for each test keeps clips and playhead from
 * carrying over. The facts are worked out anew at each call, so a test can change the clip and ask
 * again.
 */
import { beforeEach, expect, test } from 'vitest';
import { clipFacts, sharedFacts } from '#window/ui/inspector/clipFacts';
import { type Editor, newEditor } from '../support/editor';

let edit: Editor;

beforeEach(() => {
  edit = newEditor();
});

const factsOf = (clipId: string) => clipFacts(edit.store, edit.clip(clipId));

// Times end in frames at 30 fps: 24.6 s are 24 s and 18 frames, and a start at 1 s moves the end
// to 25 s and 18 frames.
test('a movie tells its place, its part of the file and the track of its sound', () => {
  const movie = edit.insert('movie', 24.6, 1);
  expect(factsOf(movie)).toEqual({
    Track: 'Video 1',
    Type: 'Video',
    Start: '00:00:01:00',
    End: '00:00:25:18',
    Length: '24.60 s',
    'Source In': '00:00:00:00',
    'Source Out': '00:00:24:18',
    Linked: 'Yes, Audio 1',
    Media: '1920 x 1080, 30 fps, 24.60 s',
    File: 'movie 24.6',
  });
});

test('a photo has no part of a file, and a clip whose file is gone says so', () => {
  const photo = edit.insert('photo', 5);
  expect(factsOf(photo)).toMatchObject({ Type: 'Image', Media: '1920 x 1080', Linked: 'No' });
  expect(factsOf(photo)).not.toHaveProperty('Source In');
  // An id that no asset has stands for media that is gone.
  edit.clip(photo).assetId = 'gone';
  expect(factsOf(photo)).toMatchObject({ Type: 'Missing media' });
  expect(factsOf(photo)).not.toHaveProperty('File');
});

test('a sound clip tells the volume and cuts that an edit at the playhead would change', () => {
  const song = edit.insert('song', 10);
  expect(factsOf(song)).toMatchObject({ Volume: '100 %', 'Low cut': 'off', 'High cut': 'off' });
  edit.playhead(4);
  edit.store.setVolumeForSelected(0.5);
  edit.store.setLowCutForSelected(120);
  edit.store.setHighCutForSelected(2500);
  expect(factsOf(song)).toMatchObject({
    Volume: '50 %',
    'Low cut': 'below 120 Hz',
    'High cut': 'above 2.5 kHz',
  });
  // The volume is still 0.5 here, but the mute is what gets told.
  edit.clip(song).muted = true;
  expect(factsOf(song)).toMatchObject({ Type: 'Audio', Volume: 'Muted' });
});

// The span runs from the earliest start to the latest end: 2 s to 5 + 10 = 15 s, so 13 s, although
// the clips together last 14 s and overlap.
test('several clips tell the span that they take', () => {
  edit.insert('film', 4, 2);
  edit.insert('song', 10, 5);
  const { clips } = edit.store.project;
  expect(sharedFacts(edit.store, clips, 2)).toEqual({
    Track: '2 tracks',
    Type: '2 clips',
    Start: '00:00:02:00',
    End: '00:00:15:00',
    Length: '13.00 s',
  });
});
