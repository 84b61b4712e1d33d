/*
 * Runs the window's code for saving, autosaving, closing, leaving and recovery against a pretended
 * main process. Each test gets an editor from `newEditor`, whose calls to the main process land in
 * the shared `disk` object, so a test sets `disk.fault`, `disk.change`, `disk.isAsleep` or
 * `disk.meanwhile` first and then looks at what was written. The questions to the user go to a
 * mocked `ask`, which answers as the test says. `beforeEach` must put `disk` and the autosave
 * back, since both outlast a single test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ProjectFileChange, RecoveryCopy } from '#shared/types/media';
import type { Project } from '#shared/types/project';
import { type Answer, ask } from '#window/project/ask';
import { autosaveNow, autosaveStep, clearAutosave } from '#window/project/autosave';
import { attachCloseGuard } from '#window/project/closeGuard';
import { leaveProject, openProjectAt, saveProject } from '#window/project/projectLife';
import { offerRecovery } from '#window/project/recovery';
import { recoveryTimeLabel } from '#window/project/timeLabel';
import { askBeforeLeaving, drawBeforeClosing } from '#window/project/unfinishedWork';
import { aProject } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';

// Vitest lifts this above the imports, so the modules under test get the mock too. Without an
// answer set by a test, `ask` returns undefined.
vi.mock('#window/project/ask', () => ({ ask: vi.fn() }));

/** The main process's files, which a test may make slow or unwritable. */
const disk = {
  saved: new Map<string, Project>(),
  autosave: null as Project | null,
  fault: null as Error | null,
  change: null as ProjectFileChange | null,
  isAsleep: false,
  /** Runs while a file is being written. */
  meanwhile: () => {},
};

let edit: Editor;
let closeWindow: () => void;
const confirmClose = vi.fn(async () => {});
const recoveryDiscard = vi.fn(async () => {});
const copy: RecoveryCopy = {
  file: 'old.json',
  savedAtMs: 0,
  projectPath: '/old.velloc.json',
  project: aProject([]),
};

beforeEach(async () => {
  // This forgets calls but not answers: one set with `mockResolvedValue` lasts into later tests
  // until it is set again.
  vi.clearAllMocks();
  Object.assign(disk, { saved: new Map(), autosave: null, fault: null, change: null });
  Object.assign(disk, { isAsleep: false, meanwhile: () => {} });
  // The order counts: `meanwhile` runs even if the write then hangs or fails, and `file` comes
  // last, so a failed write leaves `disk` as it was.
  const write = async (file: () => void) => {
    disk.meanwhile();
    // This promise never settles, so only a time limit on the caller's side can end the wait.
    if (disk.isAsleep) await new Promise(() => {});
    if (disk.fault) throw disk.fault;
    file();
  };
  edit = newEditor({
    saveProject: async (project, path, saveAs) => {
      // Copied before `write` runs `meanwhile`, so a clip that is inserted during the write cannot
      // slip into the saved file.
      const sent = structuredClone(project);
      const target = saveAs || path === null ? '/picked.velloc.json' : path;
      await write(() => disk.saved.set(target, sent));
      return target;
    },
    projectFileChange: async () => disk.change,
    openProjectPath: async (path) => ({ path, project: aProject([]) }),
    autosaveWrite: (project) => write(() => Object.assign(disk, { autosave: structuredClone(project) })),
    autosaveClear: async () => void Object.assign(disk, { autosave: null }),
    mediaMissing: async () => [],
    recoveryList: async () => [copy],
    recoveryDiscard,
    confirmClose,
    onCloseRequested: (listener) => {
      // Keeps the listener for the tests to call as the window's close button. It is set only once
      // something has subscribed, so `attachCloseGuard` has to come before `closeWindow`.
      closeWindow = () => listener(undefined);
      return () => {};
    },
  });
  // The autosave module is loaded once for all tests here, so this comes after `newEditor`, to
  // start each test without the autosave of the one before.
  await clearAutosave();
});

test('what is finished while the file is being written stays unsaved', async () => {
  edit.insert('film', 4);
  await autosaveNow(edit.store);
  // The song comes after the file's content was fixed: the file gets one clip, the store has two,
  // and so the autosave has to stay until the second save.
  disk.meanwhile = () => edit.insert('song', 4);
  expect(await saveProject(edit.store)).toBe(true);
  expect(disk.saved.get('/picked.velloc.json')?.clips).toHaveLength(1);
  expect(edit.store.hasUnsavedChanges()).toBe(true);
  expect(disk.autosave).not.toBeNull();

  disk.meanwhile = () => {};
  expect(await saveProject(edit.store)).toBe(true);
  expect(edit.store.hasUnsavedChanges()).toBe(false);
  expect(disk.autosave).toBeNull();
});

test('a project opened while another is being saved keeps its own file', async () => {
  edit.insert('film', 4);
  // The other project is loaded while the first is still being written. The first one's file is
  // finished and reported, but its path must not be given to the project that is open now.
  disk.meanwhile = () => edit.store.loadProject(aProject([]), '/other.velloc.json');
  expect(await saveProject(edit.store)).toBe(false);
  expect(edit.store.projectPath).toBe('/other.velloc.json');
  expect(edit.said()).toEqual(['Saved to /picked.velloc.json']);
});

test('a save that fails says why and keeps the window open', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  attachCloseGuard(edit.store);
  edit.store.projectPath = '/trip/holiday.velloc.json';
  edit.insert('film', 4);
  disk.fault = new Error('ENOSPC: no space left on device');
  vi.mocked(ask).mockResolvedValue('save');
  closeWindow();
  // A second press on close while the first is still being dealt with must not bring a second
  // question.
  closeWindow();
  const said: string[] = [];
  await vi.waitFor(() => {
    // Gathered over the polls, so that the message counts in whichever of them it turns up.
    said.push(...edit.said());
    expect(said).toContain('Save: could not write holiday.velloc.json. ENOSPC: no space left on device');
  });
  expect(ask).toHaveBeenCalledTimes(1);
  expect(confirmClose).not.toHaveBeenCalled();

  disk.fault = null;
  // Closes again at each poll, because a press that comes while the failed attempt is still ending
  // may be ignored like the second one above.
  await vi.waitFor(() => {
    closeWindow();
    expect(confirmClose).toHaveBeenCalled();
  });
});

test('work that the user let go is not kept when the closing window loses the focus, but what follows is', async () => {
  attachCloseGuard(edit.store);
  edit.insert('film', 4);
  vi.mocked(ask).mockResolvedValue('destructive');
  closeWindow();
  await vi.waitFor(() => expect(confirmClose).toHaveBeenCalled());
  // Stands for the autosave on losing the focus. The film is still in the store, but the user
  // chose to drop it, so nothing may be written until the song makes new work.
  await autosaveNow(edit.store);
  expect(disk.autosave).toBeNull();
  edit.insert('song', 4);
  await autosaveNow(edit.store);
  expect(disk.autosave).not.toBeNull();
});

// For a replaced file, 'save' writes to a newly picked path and leaves the changed file alone,
// while 'destructive' writes over it. Cancelling writes nothing, and `saveProject` then returns
// false.
test.each<[ProjectFileChange, Answer, string[]]>([
  [{ kind: 'replaced', savedAtMs: 0 }, 'cancel', []],
  [{ kind: 'replaced', savedAtMs: 0 }, 'save', ['/picked.velloc.json']],
  [{ kind: 'replaced', savedAtMs: 0 }, 'destructive', ['/trip/holiday.velloc.json']],
  [{ kind: 'gone' }, 'cancel', []],
])('a file that was %o since is only written when the user says so: %s', async (change, answer, written) => {
  edit.store.projectPath = '/trip/holiday.velloc.json';
  edit.insert('film', 4);
  disk.change = change;
  vi.mocked(ask).mockResolvedValue(answer);
  expect(await saveProject(edit.store)).toBe(written.length > 0);
  expect([...disk.saved.keys()]).toEqual(written);
});

test('a disk that does not answer lets the user save elsewhere', async () => {
  edit.store.projectPath = '/nas/holiday.velloc.json';
  edit.insert('film', 4);
  disk.isAsleep = true;
  // Not awaited yet: the write never answers, so the save can end only after `pass` has let the
  // time run.
  const saved = saveProject(edit.store);
  await edit.pass(10_000);
  expect(await saved).toBe(false);
  expect(edit.said()).toEqual([
    'Save: could not write holiday.velloc.json. Its disk does not answer. Save As puts your work on another one.',
  ]);
});

test('that unsaved work is not kept safe is said once, until it is again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  edit.insert('film', 4);
  disk.fault = new Error('ENOSPC');
  await autosaveNow(edit.store);
  // The second failure in a row adds no message. The success after it adds one, which makes two
  // messages for three autosaves.
  await autosaveNow(edit.store);
  disk.fault = null;
  await autosaveNow(edit.store);
  expect(edit.said()).toEqual([
    expect.stringContaining('Autosave: unsaved work is not kept safe at present (ENOSPC).'),
    'Autosave works again.',
  ]);
});

test('leaving asks again about work that came while the project was being saved', async () => {
  edit.insert('film', 4);
  disk.meanwhile = () => edit.insert('song', 4);
  // The first answer saves the film. The song that arrives during that save brings the second
  // question, and cancelling it keeps the project open.
  vi.mocked(ask).mockResolvedValueOnce('save').mockResolvedValueOnce('cancel');
  expect(await leaveProject(edit.store)).toBe(false);
});

test('who lets something unfinished go and then saves is asked about it once', async () => {
  edit.insert('film', 4);
  const mayLeave = vi.fn(async () => true);
  const stopAsking = askBeforeLeaving(mayLeave);
  vi.mocked(ask).mockResolvedValueOnce('save');
  expect(await leaveProject(edit.store)).toBe(true);
  expect(mayLeave).toHaveBeenCalledOnce();
  // The registration is held outside the editor, so it would still be asked in later tests if it
  // were not taken back.
  stopAsking();
});

test('the window closes once it has drawn what an export needs of it, and asks about work that came meanwhile', async () => {
  attachCloseGuard(edit.store);
  // The promise's executor runs at once, so `finish` is already the real resolver when
  // `drawBeforeClosing` gets the promise.
  let finish = () => {};
  const begun = vi.fn();
  void drawBeforeClosing(new Promise<void>((resolve) => (finish = resolve))).then(begun);
  closeWindow();
  // One turn of the event loop lets the promise callbacks that are already waiting run, so the
  // message is there to be read.
  await new Promise(setImmediate);
  expect(edit.said()).toEqual(["The window closes when the export's pictures are drawn."]);
  // Work that comes during the wait. The question must come after the drawing, or this clip would
  // be closed away unasked.
  edit.insert('film', 4);
  expect(ask).not.toHaveBeenCalled();
  vi.mocked(ask).mockResolvedValue('destructive');
  finish();
  await vi.waitFor(() => expect(confirmClose).toHaveBeenCalledOnce());
  expect(ask).toHaveBeenCalledBefore(confirmClose);
  expect(begun).toHaveBeenCalledBefore(vi.mocked(ask));
});

test('a file that is no project leaves the open one alone', async () => {
  edit.insert('film', 4);
  edit.store.markSaved();
  edit.store.projectPath = '/mine.velloc.json';
  // The newer editor takes over the calls to the main process and the messages, while the store
  // under test is still that of `edit`. Its `clips` is a text instead of a list, which makes the
  // project unreadable.
  const main = newEditor({ openProjectPath: async (path) => ({ path, project: { clips: 'none' } }) });
  await openProjectAt(edit.store, '/list.json');
  expect(main.said()).toEqual(['Open: Error: This file is damaged or not a Velloc project.']);
  expect([edit.store.projectPath, edit.store.project.clips.length]).toEqual(['/mine.velloc.json', 1]);
});

test.each([
  ['goes once the restored work is on disk again', null, 1],
  ['stays while the restored work cannot be written', new Error('ENOSPC'), 0],
])('the copy of an earlier run %s', async (_name, fault, discards) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(ask).mockResolvedValue('save');
  disk.fault = fault;
  // Discarding the copy empties the autosave as well, so an autosave that is found afterwards must
  // have been written after the discard. With a fault there is no discard and no autosave, hence
  // undefined below.
  recoveryDiscard.mockImplementationOnce(async () => void Object.assign(disk, { autosave: null }));
  await offerRecovery(edit.store);
  expect([edit.store.projectPath, edit.store.hasUnsavedChanges()]).toEqual(['/old.velloc.json', true]);
  expect(recoveryDiscard).toHaveBeenCalledTimes(discards);
  // Written once more after it, as work on the same version of the file as the copy.
  expect(disk.autosave?.clips).toEqual(fault ? undefined : []);
});

test('unsaved work is not lost to a restore', async () => {
  edit.insert('film', 4);
  // The first answer accepts the restore, the second cancels at the question about the open film.
  // The film then stays, and so does the copy.
  vi.mocked(ask).mockResolvedValueOnce('save').mockResolvedValueOnce('cancel');
  await offerRecovery(edit.store);
  expect(edit.store.project.clips).toHaveLength(1);
  expect(recoveryDiscard).not.toHaveBeenCalled();
});

test('an autosave that is cleared while it is being written is written again', async () => {
  edit.insert('film', 4);
  disk.meanwhile = () => void clearAutosave();
  expect(await autosaveNow(edit.store)).toBe(false);
  disk.meanwhile = () => {};
  // Emptied by hand, so that what is found below can only come from the second write.
  disk.autosave = null;
  expect(await autosaveNow(edit.store)).toBe(true);
  expect(disk.autosave).not.toBeNull();
});

// Unsaved work is written only if it differs from the last write: "b" after "a" is, "a" after "a"
// is not. Once nothing is unsaved, an "a" that was written is cleared.
test.each([
  [true, 'a', '', 'write'],
  [true, 'a', 'a', 'none'],
  [true, 'b', 'a', 'write'],
  [false, 'a', 'a', 'clear'],
  [false, 'a', '', 'none'],
])('autosave with unsaved %s, "%s" after "%s": %s', (unsaved, snapshot, lastWritten, step) => {
  expect(autosaveStep({ unsaved, snapshot, lastWritten })).toBe(step);
});

// Months count from 0, so 10 is November. Calendar days decide, not hours: 23:59 on the 29th is
// only about twelve hours before noon on the 30th and still reads as yesterday.
test.each([
  [new Date(2026, 10, 30, 9, 5), 'today 09:05'],
  [new Date(2026, 10, 29, 23, 59), 'yesterday 23:59'],
  [new Date(2026, 10, 27, 18, 12), 'Nov 27 18:12'],
])('%s reads "%s"', (saved, label) => {
  expect(recoveryTimeLabel(saved.getTime(), new Date(2026, 10, 30, 12).getTime())).toBe(label);
});

// March 14 has only 23 hours there. Going back 24 hours from midnight on the 15th would reach
// 23:00 on the 13th and wrongly take 23:30 that evening for yesterday.
test('on the day after clocks were put forward, yesterday is not the evening before it', () => {
  vi.stubEnv('TZ', 'America/New_York');
  const read = (day: number) =>
    recoveryTimeLabel(new Date(2027, 2, day, 23, 30).getTime(), new Date(2027, 2, 15, 12).getTime());
  expect([read(13), read(14)]).toEqual(['Mar 13 23:30', 'yesterday 23:30']);
  vi.unstubAllEnvs();
});
