import { beforeEach, expect, test, vi } from 'vitest';
import { parseSrt } from '#shared/captions/srt';
import { toSrt } from '#shared/captions/writeSrt';
import type { CaptionCue, CaptionFile, CaptionsProgress, CaptionsResult } from '#shared/types/captions';
import type { MediaAsset } from '#shared/types/project';
import { applyCaptionFile } from '#window/project/applyCaptionFile';
import { downloadNote, makeCaptions } from '#window/project/makeCaptions';
import { addCaptionFile } from '#window/state/ops/captions/files';
import {
  applyEditCaptions,
  deletePickedCaption,
  editCaptionText,
  removeCaption,
} from '#window/state/ops/captions/lines';
import { type Editor, newEditor } from '../support/editor';

vi.mock('#window/project/ask', () => ({}));

let edit: Editor;
/**
 * Set when the code under test subscribes to progress, so it can't be called before that.
 */
let tell: (progress: CaptionsProgress) => void;
/**
 * Set when `captionsMake` is called. A test has to start `makeCaptions` first, or there is no
 * pending job to resolve.
 */
let answer: (result: CaptionsResult) => void;

const cue = (startSec: number, endSec: number, text: string): CaptionCue => ({ startSec, endSec, text });

beforeEach(() => {
  edit = newEditor({
    captionsReadiness: async () => ({ engine: false, model: false }),
    onCaptionsProgress: (listener) => {
      tell = listener;
      return () => {};
    },
    captionsMake: () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
    // Cancelling resolves the pending job itself, so `makeCaptions` gets a canceled result through
    // the same promise as a finished one.
    captionsCancel: async () => answer({ status: 'canceled' }),
  });
  edit.insert('song', 20);
  // These are times in the file. As the clip begins at 0 and plays at normal speed, they equal the
  // timeline times until a test cuts, moves or speeds up something.
  song().captions = [cue(1, 3, 'one'), cue(5, 7, 'two'), cue(12, 14, 'three')];
});

/** Every file of the bin is all speech. */
const speaking = () => new Map(edit.store.project.assets.map(({ id }) => [id, 1]));

const song = () => edit.store.project.assets[0] as MediaAsset;
const stored = () => song().captions?.map(({ startSec, endSec, text }) => `${text} ${startSec}-${endSec}`);
const shown = () =>
  edit.store.captions().map(({ startSec, endSec, text }) => `${text} ${startSec}-${endSec}`);

// Cutting at 4 and 10 and deleting the middle with ripple takes "two" (5-7) off the timeline. At
// double speed the first clip lasts 2 seconds, so "one" 1-3 shows at 0.5-1.5. The other clip then
// begins at 2 with second 10 of the file, which puts "three" 12-14 at 4-6.
test('captions that were saved, corrected and put back go to the same places of their file', async () => {
  const [clip] = edit.store.project.clips;
  edit.playhead(4);
  edit.cut();
  edit.playhead(10);
  edit.cut();
  const middle = edit.store.clipsOnTrack('a1')[1];
  edit.select(middle?.id ?? '');
  await edit.delete({ ripple: true });
  edit.select(clip?.id ?? '');
  edit.store.setSpeedForSelected(2);
  expect(shown()).toEqual(['one 0.5-1.5', 'three 4-6']);

  // The trip through SRT text leaves plain cues with timeline times, so each line has to find its
  // file again by time alone.
  const corrected = parseSrt(toSrt(edit.store.captions()).replace('three', 'drei'));
  expect(applyEditCaptions(edit.store, corrected, speaking())).toEqual({
    placed: 2,
    unspoken: 0,
    dropped: 0,
  });
  // "two" was not on the timeline and so not among the corrected lines, yet it must survive, since
  // its part of the file was not covered by the edit.
  expect(stored()).toEqual(['one 1-3', 'two 5-7', 'drei 12-14']);
  edit.undo();
  expect(stored()?.at(-1)).toBe('three 12-14');
});

// Both tracks play the same asset, so the timeline has six lines for three stored ones. All six
// count as placed, but the copies must fall together instead of doubling the lines.
test('a file heard twice gets its lines back once', () => {
  edit.insert('song', 20, 0, 'a2');
  const lines = edit.store.captions();
  expect(applyEditCaptions(edit.store, lines, speaking())).toEqual({ placed: 6, unspoken: 0, dropped: 0 });
  expect(stored()).toEqual(['one 1-3', 'two 5-7', 'three 12-14']);
});

// Length 21 gives a second asset beside the song of 20. Its line has the same times as "one", 1-3,
// so time alone can't tell which file a line belongs to.
test('of two who talk at once, each gets its own line back', () => {
  edit.insert('song', 21, 0, 'a2');
  const other = edit.store.project.assets[1] as MediaAsset;
  other.captions = [cue(1, 3, 'and me')];
  // The captions were assigned to the asset directly, past the store's own operations, so the
  // store has to be told of the change.
  edit.store.notify();
  applyEditCaptions(edit.store, edit.store.captions(), speaking());
  expect(other.captions).toEqual([cue(1, 3, 'and me')]);
});

// The line must be stored in the file on a2, as a1 is muted. Had it gone to the song on a1,
// deleting that track would leave `shown()` empty.
test('lines go to the microphone, and stay when the muted sound of the camera is deleted', () => {
  const { project } = edit.store;
  delete song().captions;
  for (const track of project.tracks) track.muted = track.id === 'a1';
  edit.insert('song', 21, 0, 'a2');
  applyEditCaptions(edit.store, [cue(2, 4, 'new')], speaking());
  edit.store.deleteTrack('a1');
  expect(shown()).toEqual(['new 2-4']);
});

// The edit ends at 20, so a line at 30 can't land.
test('a caption file says how many of its lines landed, and changes nothing when none did', async () => {
  const late = addCaptionFile(edit.store, '/late.srt', [cue(30, 31, 'late')]);
  // Taken after the file was added, so that the comparison covers applying it and not the adding.
  const before = edit.text();
  await applyCaptionFile(edit.store, late.id);
  expect(edit.text()).toBe(before);
  const both = addCaptionFile(edit.store, '/both.de_DE.srt', [cue(2, 4, 'new'), cue(30, 31, 'late')]);
  await applyCaptionFile(edit.store, both.id);
  // The new line replaces all three old ones, even those at 5 and 12 that it doesn't overlap. The
  // language comes from `de_DE` in the file name.
  expect([stored(), song().captionsLanguage]).toEqual([['new 2-4'], 'de']);
  expect(edit.said()).toEqual([
    'Captions from late.srt: listening for the voice.',
    'Captions from late.srt: every line begins after the end of the edit, so nothing changed.',
    'Captions from both.de_DE.srt: listening for the voice.',
    'Captions from both.de_DE.srt: 1 line on the timeline. 1 line begins after the end of the edit and was left out.',
  ]);
});

// Adding the two files makes two undo steps. The three overlapping applies make one more, and the
// last call decides the text.
test('a caption file that is opened again while the voice is looked for is one step, and the newest one counts', async () => {
  const steps = () => edit.store.history.undoStack.length;
  const before = steps();
  const [one, other] = ['one', 'other'].map((name) =>
    addCaptionFile(edit.store, `/${name}.srt`, [cue(2, 4, name)]),
  ) as [CaptionFile, CaptionFile];
  const added = steps();
  // All three are started before any is awaited, so the later calls arrive while the first is
  // still busy.
  await Promise.all([one, other, other].map(({ id }) => applyCaptionFile(edit.store, id)));
  expect([stored(), steps() - added, added - before]).toEqual([['other 2-4'], 1, 2]);
  // An older file may still be applied once nothing is running; being newest counts just among
  // overlapping calls.
  await applyCaptionFile(edit.store, one.id);
  expect(stored()).toEqual(['one 2-4']);
});

test('a line is changed and deleted where it is stored', () => {
  const [one, , three] = song().captions ?? [];
  if (!one || !three) throw new Error('The song has no lines.');
  // Outer blanks are trimmed and inner runs become one blank. The next two calls change nothing,
  // the first because the text is already the same, the second because it is empty after trimming,
  // and both say so with false.
  expect(editCaptionText(edit.store, one, '  another   word ')).toBe(true);
  expect(editCaptionText(edit.store, one, 'another word')).toBe(false);
  expect(editCaptionText(edit.store, one, ' ')).toBe(false);
  expect([removeCaption(edit.store, three), removeCaption(edit.store, three)]).toEqual([true, false]);
  expect(shown()).toEqual(['another word 1-3', 'two 5-7']);
});

// Selecting clips drops the picked caption, so the first delete finds nothing to do and the line
// has to be picked again. The text has 41 letters, one more than the message quotes before it adds
// dots.
test('Delete takes the caption that was picked, until a clip is selected', () => {
  const long = 'x'.repeat(41);
  song().captions = [cue(1, 3, long)];
  const [line] = song().captions as [CaptionCue];
  edit.store.changeView({ picked: { kind: 'caption', line } });
  edit.store.selectAll();
  expect(deletePickedCaption(edit.store)).toBe(false);
  edit.store.changeView({ picked: { kind: 'caption', line } });
  expect(deletePickedCaption(edit.store)).toBe(true);
  expect(edit.said()).toEqual([`Removed the caption "${'x'.repeat(40)}...".`]);
  expect(stored()).toEqual([]);
});

const speech: CaptionsResult = {
  status: 'done',
  language: 'de',
  cues: [cue(0, 1, 'Hello')],
  fillers: [
    { ...cue(1, 2, 'uh'), kind: 'heard' },
    { ...cue(3, 4, ''), kind: 'gap' },
  ],
};

// The second call can be awaited while the first is pending because it is refused at once.
test('making captions tells how far it is, and stores them as one step', async () => {
  const making = makeCaptions(edit.store, song().id);
  await makeCaptions(edit.store, song().id);
  // Both fractions round to 50%, so the progress is said once, not twice.
  for (const fraction of [0.5, 0.501]) tell({ phase: 'listening', fraction });
  answer(speech);
  await making;
  expect(edit.said()).toEqual([
    'Make Captions: captions are already being made for another file. Wait, or stop that one first.',
    'Captions for song 20: listening, 50%.',
    'Captions for song 20: 1 line, 2 fillers (1 heard, 1 likely) (Small model).',
  ]);
  expect(stored()).toEqual(['Hello 0-1']);
  expect(song().captionsLanguage).toBe('de');
  edit.undo();
  expect(stored()).toHaveLength(3);
});

// Each `end` runs right after the job was started. Loading a project never calls `answer` in the
// test; the job ends there through `captionsCancel`.
test.each<[string, () => void, string]>([
  [
    'a silent file',
    () => answer({ status: 'done', language: 'en', cues: [], fillers: [] }),
    'Captions for song 20: no speech was heard.',
  ],
  [
    'a failure',
    () => answer({ status: 'failed', message: 'The disk is full.' }),
    'Make Captions: The disk is full.',
  ],
  [
    'another project',
    () => edit.store.loadProject(structuredClone(edit.store.project), null),
    'Stopped making captions for song 20. Nothing changed.',
  ],
  [
    'a file that was removed meanwhile',
    () => {
      // The asset has to go before the answer comes, so that the result finds no file to be stored
      // in.
      edit.store.removeAsset(song().id);
      answer(speech);
    },
    'Make Captions: song 20 is not in the project any more, so nothing was stored.',
  ],
])('making captions ends with a clear line for %s', async (_, end, line) => {
  const making = makeCaptions(edit.store, song().id);
  end();
  await making;
  expect(edit.said()).toEqual([line]);
});

test('the first captions say what they download', async () => {
  expect(await downloadNote()).toBe(' (downloads 469 MB once)');
  // `downloadNote` takes no editor, so each `newEditor` changes what it finds: the size is named
  // when engine and model are both absent, and the note is empty when both are there.
  newEditor({ captionsReadiness: async () => ({ engine: true, model: true }) });
  expect(await downloadNote()).toBe('');
  newEditor();
  expect(await downloadNote()).toBe('');
});
