/*
 * Checks the noise commands on the timeline and how `CleanAudio` gets copies made for the clips
 * they change. The first half runs commands on a test editor and reads the settings, the messages
 * and the undo steps. The second half replaces the main process with functions that hold each
 * request open until the test answers it, and lets time go by with `editor.pass`. That way the
 * order of asking, giving up and answering is decided by the test.
 */
import { expect, test } from 'vitest';
import type { CleanRequest, CleanResult } from '#shared/types/denoise';
import type { SpectrumLevels } from '#shared/types/media';
import { CleanAudio } from '#window/state/cleanAudio';
import { followFiles } from '#window/state/fileChanges';
import {
  commitNoiseAmount,
  learnNoiseAction,
  noiseTargets,
  removeNoiseAction,
  switchHum,
  switchNoiseMode,
  toggleNoiseAction,
} from '#window/state/ops/sound/noiseCommands';
import { anAsset } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';

/** The noise reduction of the first clip on the sound track. */
function denoiseOf(editor: Editor, at = 0) {
  return editor.store.clipsOnTrack('a1')[at]?.denoise;
}

test('a movie is cleaned on its linked sound, and each press is one step of undo', () => {
  const editor = newEditor();
  const { store } = editor;
  editor.insert('film', 4);
  toggleNoiseAction(store, null);
  // With nothing to clean, the command says so and changes no clip.
  expect(editor.said()).toEqual(['Reduce Noise: select a clip with sound first (click it on the timeline).']);

  const movie = editor.insert('movie', 10);
  store.changeView({ selectedClipIds: [movie] });
  toggleNoiseAction(store, null);
  expect(denoiseOf(editor)).toEqual({ on: true, mode: 'steady', amount: 50, print: null, declick: false });
  // The settings go to the linked sound on a1. The movie clip that was selected gets none.
  expect(editor.clip(movie).denoise).toBeUndefined();
  toggleNoiseAction(store, null);
  // The second press switches the reduction off but keeps its settings. Choosing a mode afterwards
  // switches it on again.
  expect(denoiseOf(editor)?.on).toBe(false);
  switchNoiseMode(store, noiseTargets(store), 'voice');
  expect(denoiseOf(editor)).toMatchObject({ on: true, mode: 'voice' });
  removeNoiseAction(store, null);
  expect(denoiseOf(editor)).toBeUndefined();
  removeNoiseAction(store, null);
  expect(editor.said().at(-1)).toBe('Remove Noise Reduction: this clip has none.');
  // Four commands changed something: on, off, voice, remove. Undoing them in turn gives voice,
  // then steady while off, steady while on, and at last no settings. The second removal found
  // nothing and so must not have left a step of its own.
  for (const wanted of ['voice', 'steady', 'steady', undefined]) {
    editor.undo();
    expect(denoiseOf(editor)?.mode).toBe(wanted);
  }
});

test('both halves of a cut keep their settings and then change alone', () => {
  const editor = newEditor();
  const { store } = editor;
  editor.select(editor.insert('song', 10));
  commitNoiseAmount(store, noiseTargets(store), 58);
  editor.playhead(4);
  editor.cut();
  // The two clips are read before the change and looked at after it, so the edit has to change
  // these same objects.
  const [left, right] = store.clipsOnTrack('a1');
  commitNoiseAmount(store, [right?.id ?? ''], 20);
  expect([left?.denoise?.amount, right?.denoise?.amount]).toEqual([60, 20]);
  // Amounts are rounded: 58 became 60, and 21 comes to the 20 that is set already. So nothing
  // changes, the command returns false, and the undo below takes back the step from 60 to 20.
  expect(commitNoiseAmount(store, [right?.id ?? ''], 21)).toBe(false);
  editor.undo();
  expect(denoiseOf(editor, 1)?.amount).toBe(60);
});

/** Loud but for two stretches of a second: nothing at all from 2 s on, and room noise of -60 dB from 6 s on. */
function roomSpectrum(): SpectrumLevels {
  const colsPerSec = 40;
  const levels = new Uint8Array(10 * colsPerSec).fill(200);
  // At 40 columns a second the silent stretch covers columns 80 to 119, and the room noise columns
  // 240 to 279.
  levels.fill(0, 2 * colsPerSec, 3 * colsPerSec);
  levels.fill(20, 6 * colsPerSec, 7 * colsPerSec);
  return { colsPerSec, bands: 1, minHz: 20, maxHz: 20000, floorDb: -84, levels };
}

test('noise is learned from the flagged area, else from the quietest part that is not silent', async () => {
  const editor = newEditor({ getSpectrum: () => Promise.resolve(roomSpectrum()) });
  const { store } = editor;
  // The clip starts at 5 s on the timeline, so a flag at 8 s means second 3 of the file.
  editor.select(editor.insert('song', 10, 5));
  const learn = async () => {
    await learnNoiseAction(store, null);
    return denoiseOf(editor)?.print;
  };

  // Without flags, the room noise from 6 to 7 s is taken. The stretch from 2 to 3 s is quieter
  // still but holds nothing at all, so there is nothing to learn from it.
  const picked = await learn();
  expect(picked?.startSec).toBeGreaterThanOrEqual(6);
  expect(picked?.endSec).toBeLessThanOrEqual(7);
  expect(denoiseOf(editor)?.mode).toBe('learned');
  await learn();
  expect(editor.said().at(-1)).toBe('Learn Noise: the same noise print is learned already.');

  store.changeView({ flags: [8, 8.5] });
  expect(await learn()).toEqual({ startSec: 3, endSec: 3.5 });
  store.changeView({ flags: [8, 15] });
  // The flags cover seconds 3 to 10 of the file, but the print ends after 5 s, at 8.
  expect(await learn()).toEqual({ startSec: 3, endSec: 8 });
  // These flags lie before the clip, which starts at 5 s. They count as none, and the quietest
  // part is taken again.
  store.changeView({ flags: [1, 2] });
  expect(await learn()).toEqual(picked);

  // A clip of which only loud parts play.
  const clip = editor.clip(store.selectedClipIds[0] ?? '');
  // What plays now is seconds 3 to 6 of the file, between the silence and the room noise. The
  // flags cover 0.1 s of it, which is too short as well, so the command has to explain itself.
  Object.assign(clip, { sourceInSec: 3, sourceOutSec: 6 });
  store.changeView({ flags: [5.1, 5.2] });
  await learn();
  expect(editor.said().at(-1)).toContain('(the flagged area is shorter than 0.2 s)');
});

test('all pieces of a file take one noise print, so that it is cleaned once', async () => {
  const editor = newEditor({ getSpectrum: () => Promise.resolve(roomSpectrum()) });
  const { store } = editor;
  editor.insert('song', 10);
  // Three cuts make four pieces: 0 to 2, 2 to 4, 4 to 9.8 and 9.8 to 10 s. The room noise lies in
  // the third alone, and the last is just 0.2 s long, yet all four get the same print.
  for (const sec of [2, 4, 9.8]) {
    editor.playhead(sec);
    editor.cut('all');
  }
  const prints = () => store.clipsOnTrack('a1').map(({ denoise }) => denoise?.print);
  store.selectAll();
  await learnNoiseAction(store, null);
  const [picked, ...others] = prints();
  expect(picked?.startSec).toBeGreaterThanOrEqual(6);
  expect(others).toEqual([picked, picked, picked]);

  // Now the flags lie in the first piece, and the others follow it again.
  store.changeView({ flags: [0.5, 1] });
  await learnNoiseAction(store, null);
  expect(prints()).toEqual(Array(4).fill({ startSec: 0.5, endSec: 1 }));
});

/** The window's side of the main process: copies are made when the test says so. */
function pretendCleaner() {
  const asked: { request: CleanRequest; answer: (result: CleanResult) => void }[] = [];
  const givenUp: string[] = [];
  return {
    asked,
    givenUp,
    main: {
      // The promise stays open until the test calls the stored `answer`, so `asked` shows both
      // what was requested and in which order.
      cleanPrepare: (request: CleanRequest) =>
        new Promise<CleanResult>((answer) => void asked.push({ request, answer })),
      // Giving up is merely written down. The request can still be answered afterwards, which a
      // test below makes use of.
      cleanGiveUp: async (key: string) => void givenUp.push(key),
      onCleanProgress: () => () => {},
    },
  };
}

test('after a row of changes only the last copy is waited for, and it plays as soon as it is there', async () => {
  const { asked, givenUp, main } = pretendCleaner();
  const editor = newEditor(main);
  const { store } = editor;
  const clean = new CleanAudio(store);
  const song = editor.insert('song', 10);
  const ids = [song];
  // The changes come 100 ms apart, too close together for a request to go out. Once 400 ms have
  // passed quietly, the last amount is asked for and 20 and 40 never are.
  for (const amount of [20, 40, 60]) {
    commitNoiseAmount(store, ids, amount);
    await editor.pass(100);
  }
  await editor.pass(400);
  expect(asked.map(({ request }) => request.denoise.amount)).toEqual([60]);
  // The copy for 60 is still being made. The new amount makes it useless, so it is given up once.
  commitNoiseAmount(store, ids, 80);
  await editor.pass(400);
  expect(givenUp).toHaveLength(1);
  const copy: CleanResult = { ok: true, askKey: '', path: '/copy.flac', hasNoise: true, hums: [] };
  // An answer that comes late is nobody's any more.
  asked[0]?.answer({ ...copy, path: '/old.flac' });
  await editor.pass(1);
  expect(clean.pathFor(editor.clip(song))).toBeUndefined();
  asked[1]?.answer(copy);
  await editor.pass(1);
  expect(clean.pathFor(editor.clip(song))).toBe('/copy.flac');

  // Back and forth to compare: the copy is there at once.
  toggleNoiseAction(store, null);
  // Switched off, the clip has no copy to play. Switched on again it has the same settings as
  // before, so the copy made for them fits without a new request.
  expect(clean.pathFor(editor.clip(song))).toBeUndefined();
  toggleNoiseAction(store, null);
  expect(clean.pathFor(editor.clip(song))).toBe('/copy.flac');
  // Another setting needs another copy, so the clip waits again.
  switchHum(store, ids, true);
  expect(clean.statusOf(editor.clip(song)).kind).toBe('waiting');
});

test('a muted track is cleaned when all that is heard is there, and makes way for it', async () => {
  const asked: string[] = [];
  const gaveUp: string[] = [];
  let finish = () => {};
  const editor = newEditor({
    onCleanProgress: () => () => {},
    cleanGiveUp: async (key) => void gaveUp.push(key),
    cleanPrepare: ({ path, denoise }) =>
      new Promise<CleanResult>((resolve) => {
        asked.push(`${path} ${denoise.amount}`);
        // Replaced with every request, so `finish` answers the latest one.
        finish = () => resolve({ ok: true, askKey: '', path: '/clean.flac', hasNoise: true, hums: [] });
      }),
  });
  const { store } = editor;
  const microphone = editor.insert('song', 10, 0, 'a2');
  editor.select(editor.insert('movie', 10, 0), microphone);
  // Mutes a1, where the sound of the movie lies, and leaves the song on a2 to be heard.
  for (const track of store.project.tracks) track.muted = track.id === 'a1';
  new CleanAudio(store);
  toggleNoiseAction(store, null);
  await editor.pass(1000);
  // Both clips were switched on together, but the muted one is not asked for until the song is
  // done.
  expect(asked).toEqual(['/media/song 10 50']);
  finish();
  await editor.pass(1000);
  expect(asked.slice(1)).toEqual(['/media/movie 10 50']);
  expect(gaveUp).toEqual([]);

  editor.select(microphone);
  commitNoiseAmount(store, noiseTargets(store), 80);
  await editor.pass(1000);
  expect(asked.slice(2)).toEqual(['/media/song 10 80']);
  // The movie's copy was still being made when the song needed a new one. It is given up, so that
  // the sound that is heard comes first.
  expect(gaveUp).toHaveLength(1);
});

test('a file that is written anew stops no other from being cleaned', async () => {
  const { asked, givenUp, main } = pretendCleaner();
  const marks = new Map<string, string>();
  const editor = newEditor({
    ...main,
    // Tells of the file as it is now. The mark is what differs between an old and a new version; a
    // file that is not in `marks` counts as old.
    mediaNow: async (path) => {
      const { id: _id, name: _name, ...probe } = anAsset({ path, kind: 'audio' });
      return { mark: marks.get(path) ?? 'old', isBeingWritten: false, probe };
    },
  });
  const { store } = editor;
  new CleanAudio(store);
  const songs = [editor.insert('song', 11), editor.insert('song', 12)];
  commitNoiseAmount(store, songs, 20);
  // The first look finds the mark 'old' for both files. The second one, below, finds a new mark
  // for song 12 alone.
  void followFiles(store);
  await editor.pass(500);
  marks.set('/media/song 12', 'new');
  void followFiles(store);
  await editor.pass(1000);
  expect(givenUp).toHaveLength(1);
  // The last two characters of a path tell the songs apart. Song 12 is asked for a second time,
  // while the open request for song 11 goes on.
  expect(asked.map(({ request }) => request.path.slice(-2))).toEqual(['11', '12', '12']);
});

test('what has failed is asked for again when the user wants it', async () => {
  const { asked, main } = pretendCleaner();
  const editor = newEditor(main);
  const clean = new CleanAudio(editor.store);
  const song = editor.insert('song', 10);
  toggleNoiseAction(editor.store, null);
  await editor.pass(400);
  asked[0]?.answer({ ok: false, askKey: '', why: 'the disk is full.' });
  await editor.pass(1000);
  expect(clean.statusOf(editor.clip(song))).toEqual({ kind: 'failed', why: 'the disk is full.' });
  expect(editor.said().at(-1)).toBe('Noise reduction on song 10: the disk is full.');
  // A second has gone by without a new request: a failure is not tried again by itself.
  expect(asked).toHaveLength(1);
  clean.retry();
  await editor.pass(400);
  expect(asked).toHaveLength(2);
  editor.store.changeView({ noiseClipId: song });
  await editor.pass(400);
  // With this clip as `noiseClipId`, the copy wanted is the one that holds what was taken out.
  expect(asked.at(-1)?.request.removed).toBe(true);
});
