/*
 * Runs imports, drops and the relinking of missing files against an editor whose ports play the
 * disk, and parses SRT texts directly. Pieces of a path decide what a probe returns or throws,
 * gone lists the files that count as missing, and picked is the file the user is taken to choose.
 * The tests compare the messages, which said() hands over and forgets, and the layout of a track,
 * written as start and end seconds of its clips. A bare call of said() therefore throws away what
 * was said so far.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { parseSrt } from '#shared/captions/srt';
import { DISK_FAULTS } from '#shared/diskFaults';
import { noFile, TEXT_IS_NO_MEDIA } from '#shared/media/importFaults';
import { NO_FFMPEG } from '#shared/media/noFfmpeg';
import { createEmptyProject } from '#shared/types/project';
import { dropFiles } from '#window/project/dropFiles';
import { importPaths } from '#window/project/importFiles';
import { checkMissingMedia, exportMediaReady } from '#window/project/missingMedia';
import { locateAsset } from '#window/project/relink';
import { anAsset } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';

// Vitest moves this call above the imports, so the modules under test get an empty module here.
// Code that came to use one of its exports would fail with an error.
vi.mock('#window/project/ask', () => ({}));

const SRT = '1\r\n00:00:01,000 --> 00:00:02,500\r\nHello\r\n';

let edit: Editor;
let gone: string[];
let picked: string;

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  gone = [];
  edit = newEditor({
    platform: 'win32',
    probeMedia: async (path) => {
      // The pieces are looked for in the whole path, folders included, and the first match wins. A
      // new test path must not contain one of them by accident.
      if (path.includes('bad')) throw new Error('Invalid data found');
      if (path.includes('unread')) throw new Error(NO_FFMPEG);
      if (path.includes('heic')) throw new Error(DISK_FAULTS.isFull);
      if (path.includes('gone')) throw new Error(noFile(path));
      if (path.endsWith('.txt')) throw new Error(TEXT_IS_NO_MEDIA);
      // A probe result carries no id or name, so both are taken off the sample asset. A file lasts
      // 4 s, or 6 s with "long" in its path.
      const {
        id: _id,
        name: _name,
        ...movie
      } = anAsset({ path, durationSec: path.includes('long') ? 6 : 4 });
      if (path.endsWith('.png')) return { ...movie, kind: 'image' };
      return path.endsWith('.wav') ? { ...movie, kind: 'audio', hasVideo: false } : movie;
    },
    readSrt: async (path) => ({
      text: path.includes('empty') ? 'no times here' : SRT,
      isCertain: !path.includes('old'),
    }),
    mediaMissing: async (paths) => paths.filter((path) => gone.includes(path)),
    mediaLocate: async () => picked,
    // Claims to find each name in the folder of the given file, without asking gone: beside
    // /new/talk-new.mp4, broll.mp4 becomes /new/broll.mp4.
    mediaFindByName: async (beside, names) =>
      Object.fromEntries(names.map((name) => [name, beside.replace(/[^/]+$/, name)])),
  });
});

// Each import has to give exactly one message. When a file fails, it names the failures and leaves
// out what went well, as with /a.mp4 beside bad.mov. The last row is one file on Windows, where
// neither the slashes nor the case of letters tell paths apart.
test.each([
  [['/a.mp4', '/b.mp4', '/c.wav'], 'Imported 3 files. Placed 2 movies on the empty timeline.'],
  [
    ['/c.wav', '/words.SRT'],
    'Imported 2 files. Double-click the captions in the media bin to put them on the timeline.',
  ],
  [
    ['/old.srt'],
    'Imported 1 file. The letters of old.srt may be wrong: nothing tells in which alphabet they are written. If they ' +
      'are, save them as UTF-8 and import them again.',
  ],
  [
    ['/a.mp4', '/x/bad.mov', '/empty.srt'],
    'Import: could not read bad.mov, empty.srt. The file may be damaged or not a media file. Captions are read from ' +
      '.srt files, which hold lines with their times.',
  ],
  [
    ['/gone.mp4', '/Movie-yt.txt', '/Movie-tags.txt'],
    'Import: could not read gone.mp4, Movie-yt.txt, Movie-tags.txt. There is no file /gone.mp4. Texts are no media files.',
  ],
  [['/unread.mp4'], 'Import: could not read unread.mp4. FFmpeg is missing. Install it and try again.'],
  // It needs a copy.
  [['/photo.heic'], 'Import: could not read photo.heic. The disk is full.'],
  [
    ['E:\\Clips\\Tiger.mp4', 'e:/clips/tiger.mp4'],
    'Imported 1 file. Placed the movie on the empty timeline. Already in the media bin, not added again: Tiger.mp4.',
  ],
])('importing %j says "%s"', async (paths, message) => {
  await importPaths(edit.store, paths);
  expect(edit.said()).toEqual([message]);
});

test('movies go one after another onto an empty timeline, and later ones only into the bin', async () => {
  await importPaths(edit.store, ['/a.mp4', '/long.mp4']);
  expect(edit.layout('v1')).toBe('0-4 4-10');
  // Both paths mean the same file on Windows. The imports overlap, yet only one may add it: a,
  // long and b make three assets.
  await Promise.all([importPaths(edit.store, ['/b.mp4']), importPaths(edit.store, ['/B.mp4'])]);
  expect(edit.layout('v1')).toBe('0-4 4-10');
  expect(edit.store.project.assets).toHaveLength(3);
});

test('files dropped on the preview follow one another from the playhead, also those from the bin', async () => {
  // With false the file goes only into the bin, so the timeline is still empty when the drop
  // comes.
  await importPaths(edit.store, ['/a.mp4'], false);
  edit.playhead(10);
  edit.said();
  await dropFiles(edit.store, ['/a.mp4', '/long.mp4'], { kind: 'preview' });
  expect(edit.layout('v1')).toBe('10-14 14-20');
  expect(edit.said().at(-1)).toBe('Placed 2 files at the playhead.');
});

test('one new clip stays selected, and of several none', async () => {
  const { store } = edit;
  // A movie is a picture and a sound.
  const selected = () => store.selectedClips().length;
  await importPaths(store, ['/a.mp4', '/long.mp4']);
  expect(selected()).toBe(0);
  await dropFiles(store, ['/a.mp4'], { kind: 'preview' });
  expect(selected()).toBe(2);
  await dropFiles(store, ['/a.mp4', '/c.wav'], { kind: 'preview' });
  expect(selected()).toBe(0);
  store.loadProject(createEmptyProject('Next', 'portrait_1080p'), null);
  // Only the movie is placed on the empty timeline, while the sound file stays in the bin. That
  // makes one new clip, so its picture and sound are selected.
  await importPaths(store, ['/a.mp4', '/c.wav']);
  expect(selected()).toBe(2);
});

test('what is dropped without a file behind it is refused', async () => {
  await dropFiles(edit.store, [], { kind: 'preview' });
  expect(edit.said()).toEqual([expect.stringMatching(/^Import: there is no file to be found behind that\./)]);
});

test('music that is dropped with films lies under them', async () => {
  await dropFiles(edit.store, ['/c.wav', '/a.mp4', '/long.mp4'], {
    kind: 'timeline',
    atSec: 2,
    trackId: 'a1',
  });
  // The sounds of the films take a1, the track dropped on, and the music moves down to a2 although
  // it came first in the list.
  expect(['v1', 'a1', 'a2'].map((id) => edit.layout(id))).toEqual(['2-6 6-12', '2-6 6-12', '2-6']);
});

test('an import is one undo step, and so is a drop with all that it covers', async () => {
  const { store } = edit;
  await importPaths(store, ['/a.mp4', '/a.srt', '/long.mp4']);
  const before = edit.text();
  await dropFiles(store, ['/b.mp4', '/c.mp4'], { kind: 'timeline', atSec: 1, trackId: 'v1' });
  // The drop covers 1 to 9 s with two files of 4 s. Of the clip at 0-4 the first second is left,
  // and of the one at 4-10 the last.
  expect(edit.layout('v1')).toBe('0-1 1-5 5-9 9-10');
  edit.undo();
  expect(edit.text()).toBe(before);
  edit.undo();
  expect([store.project.assets, store.project.captionFiles]).toEqual([[], []]);
});

test('an edit during an import stays a step of its own', async () => {
  const { store } = edit;
  // The first change made by the import sets this off, once. The photo is inserted in a microtask,
  // after the listener has returned but while the import is still going on. The store must not
  // call the listener during subscribe itself, as stop has no value until that returns.
  const stop = store.subscribe(() => {
    stop();
    queueMicrotask(() => edit.insert('photo', 5));
  });
  await importPaths(store, ['/a.mp4', '/b.mp4', '/c.mp4'], false);
  expect(store.project.assets).toHaveLength(4);
  edit.undo();
  // The first undo takes back the two movies that came after the photo. The movie before it and
  // the photo remain, and the next undo removes the photo from the timeline.
  expect([store.project.assets.length, edit.layout('v1')]).toEqual([2, '0-5']);
  edit.undo();
  expect(edit.layout('v1')).toBe('');
});

test('missing files stop the export until one is located, which finds the others beside it', async () => {
  await importPaths(edit.store, ['/old/talk.mp4', '/old/broll.mp4']);
  gone = ['/old/talk.mp4', '/old/broll.mp4'];
  edit.said();
  await checkMissingMedia(edit.store);
  expect(await exportMediaReady(edit.store, null)).toBe(false);
  picked = '/new/talk-new.mp4';
  const talkId = edit.store.project.assets[0]?.id ?? '';
  // Only talk.mp4 is picked by hand. The other file is found by its name in the folder of the
  // picked one, so the export may go on.
  await locateAsset(edit.store, talkId);
  expect(await exportMediaReady(edit.store, null)).toBe(true);
  await locateAsset(edit.store, talkId);
  expect(edit.said()).toEqual([
    '2 media files are missing (red in the media bin). Right-click one and pick Locate to relink it.',
    'Export: talk.mp4 and 1 other are missing. Right-click it in the media bin and pick Locate first.',
    'Relinked 2 files (talk.mp4 now uses talk-new.mp4). Every file is found.',
    'Locate: talk.mp4 already points at that file.',
  ]);
  edit.undo();
  expect(edit.store.project.assets.map(({ path }) => path)).toEqual(['/old/talk.mp4', '/old/broll.mp4']);
  // They have not been looked for since.
  expect(await exportMediaReady(edit.store, null)).toBe(false);
});

test('the other files of a moved folder are found in their own places, also where two share a name', async () => {
  const old = ['/old/monday/C1.mp4', '/old/tuesday/C1.mp4', '/old/music/song.wav', '/else/C1.mp4'];
  await importPaths(edit.store, old);
  // Moving /old/monday to /new/monday suggests that /old became /new, which leads to tuesday and
  // music. The file under /else lies outside that folder and stays missing: it must not be linked
  // to the C1.mp4 of monday just because the names agree.
  gone = [...old, '/new/else/C1.mp4'];
  await checkMissingMedia(edit.store);
  picked = '/new/monday/C1.mp4';
  await locateAsset(edit.store, edit.store.project.assets[0]?.id ?? '');
  const paths = ['/new/monday/C1.mp4', '/new/tuesday/C1.mp4', '/new/music/song.wav', '/else/C1.mp4'];
  expect(edit.store.project.assets.map(({ path }) => path)).toEqual(paths);
  expect(edit.said().at(-1)).toBe('Relinked 3 files. 1 file still missing.');
});

test('photos on storyboard pages count as files, and come along when one is located', async () => {
  const { store } = edit;
  await importPaths(store, ['/old/talk.mp4', '/old/photo.png']);
  const [film, photo, note] = ['/old/talk.mp4', '/old/photo.png', '/old/note.png'] as const;
  const place = { x: 0, y: 0, w: 10, h: 10 };
  const pages = [[photo, note], [photo]].map((paths, at) => {
    const images = paths.map((path) => ({ id: path, path, ...place }));
    const storyboard = { strokes: [], texts: [], images };
    return anAsset({ id: `page ${at}`, path: `/pages/${at}.png`, kind: 'image', storyboard, version: 1 });
  });
  // The pages are put straight into the project, past the import. The photo is now an asset and
  // also lies on both pages, yet it counts once among the three missing files.
  store.project.assets.push(...pages);
  gone = [film, photo, note];
  edit.said();
  await checkMissingMedia(store);
  picked = '/new/talk.mp4';
  await locateAsset(store, store.project.assets[0]?.id ?? '');
  const photos = () => pages.map(({ storyboard }) => storyboard?.images?.map(({ path }) => path));
  expect(photos()).toEqual([['/new/photo.png', '/new/note.png'], ['/new/photo.png']]);
  expect(store.project.assets[1]?.path).toBe('/new/photo.png');
  // Both are to be drawn anew.
  expect(pages.map(({ version }) => version)).toEqual([undefined, undefined]);

  gone = ['/new/note.png'];
  await checkMissingMedia(store);
  picked = '/else/note.png';
  // The asset located here is the page, whose own file is not missing. The picked file replaces
  // the missing note on it, and the photo beside it keeps its path.
  await locateAsset(store, 'page 0');
  expect(photos()).toEqual([['/new/photo.png', '/else/note.png'], ['/new/photo.png']]);
  expect(edit.said()).toEqual([
    '3 media files are missing (red in the media bin). Right-click one and pick Locate to relink it.',
    'Relinked 3 files. Every file is found.',
    '1 media file is missing (red in the media bin). Right-click one and pick Locate to relink it.',
    'Relinked 1 file. Every file is found.',
  ]);
});

test('a medium that is located in another file is as long and as large as that', async () => {
  await importPaths(edit.store, ['/old/talk.mp4']);
  const [talk] = edit.store.project.assets;
  edit.said();
  // The loop assigns to the outer picked, which the mediaLocate port returns, so each round picks
  // another file. The first two are refused and leave the asset as it was.
  for (picked of ['/new/bad.mp4', '/new/talk.wav', '/new/long.mp4'])
    await locateAsset(edit.store, talk?.id ?? '');
  expect(edit.said()).toEqual([
    'Locate: bad.mp4 could not be read. Pick another file.',
    'Locate: talk.mp4 is a movie, and talk.wav is not. Pick another file.',
    'Relinked 1 file (talk.mp4 now uses long.mp4). Every file is found.',
  ]);
  // The asset takes on the 6 s of the new file, but the clip already placed keeps its 4 s.
  expect([talk?.name, talk?.durationSec, edit.layout('v1')]).toEqual(['talk.mp4', 6, '0-4']);
  edit.store.insertAssetAt(talk?.id ?? '', 10);
  picked = '/new/short.mp4';
  await locateAsset(edit.store, talk?.id ?? '');
  // The clip at 10-16 uses 6 s and the new file has only 4 s, which leaves 2.0 s uncovered. The
  // clips are not shortened; the user is only told.
  expect(edit.said().at(-1)).toContain('It ends 2.0 s before its clips do.');
  expect(edit.layout('v1')).toBe('0-4 10-16');
});

// Minutes and seconds are enough for a time: 1:2.05 is 60 + 2.05 = 62.05 s. Captions come out
// sorted by start, so "early" precedes "late". A number right before a time line is dropped as a
// caption number, while the final 7 has no time after it and stays text. Captions without text or
// length vanish.
test.each([
  [
    'a byte-order mark, two lines and tags after the time',
    '\uFEFF1\n00:00:01,000 --> 00:00:02,500 X1:40\n a \nb',
    ['1-2.5 a b'],
  ],
  [
    'no hours, a full stop and a short fraction',
    '00:01.5 --> 1:2.05\nlate\n\n0:0.25 --> 0:1.0\rearly',
    ['0.25-1 early', '1.5-62.05 late'],
  ],
  [
    'a number without an empty line before it',
    '0:1,0 --> 0:2,0\na\n2\n0:3,0 --> 0:4,0\nb\n7',
    ['1-2 a', '3-4 b 7'],
  ],
  ['no text, no length and stray lines', 'x\n0:1,0 --> 0:2,0\n\nstray\n0:2,0 --> 0:2,0\na', []],
])('SRT with %s', (_name, srt, lines) => {
  expect(parseSrt(srt).map(({ startSec, endSec, text }) => `${startSec}-${endSec} ${text}`)).toEqual(lines);
});
