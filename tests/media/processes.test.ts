/*
 * Checks how other programs are started, heard, queued and ended. Most tests write a small shell
 * script into a folder of their own and hand it to runProgram; two start the whole program with
 * scripts as its FFmpeg. Scripts note process ids in files, from which a test learns whom to look
 * for after the end. Turns is tested without processes, by the order in which waiting callers get
 * their turn.
 */
import { existsSync } from 'node:fs';
import { copyFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as soon, setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { reasonOf } from '#main/process/lastLines';
import { runProgram } from '#main/process/runProgram';
import { Turns } from '#main/process/turns';
import type { Velloc } from '#shared/bridge';
import { NO_H264 } from '#shared/media/noFfmpeg';
import { clip } from '../support/clips';
import { startProgram } from '../support/program';

/** In the page. */
declare const velloc: Velloc;

let folder: string;
// A new folder for each test, so that an id noted by an earlier script is not taken for a new one.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterEach(() => rm(folder, { recursive: true }));

/**
 * The first line and the mode 755 let the file be started like any program.
 */
async function script(name: string, lines: string): Promise<string> {
  const path = join(folder, name);
  await writeFile(path, `#!/bin/sh\n${lines}\n`, { mode: 0o755 });
  return path;
}

/** The process whose id a script has noted in a file. */
async function notedProcess(path: string): Promise<number> {
  // The line break must be there too, or a file caught while it is written could give 12 for 1234.
  // A file that is missing or unfinished throws, and waitFor tries again for up to ten seconds.
  return vi.waitFor(
    async () => Number(/^\d+\n/.exec(await readFile(path, 'utf8'))?.[0] ?? expect.fail()),
    10_000,
  );
}

function isRunning(pid: number): boolean {
  try {
    // Signal 0 is not delivered; the call only throws when there is no such process.
    process.kill(pid, 0);
  } catch {
    return false;
  }
  // One that has ended stays listed until its end is asked for, which nobody does in many containers.
  return process.platform !== 'linux' || existsSync(`/proc/${pid}/exe`);
}

test('a program is heard piece by piece, and its last complaints are kept', async () => {
  // Prints 600,000 zeros, more than a pipe holds at once, so they arrive in several pieces.
  const path = await script('talk', 'printf "%0600000d" 0; echo "first words, last words" >&2; exit 3');
  let heard = '';
  let hearing = 0;
  const end = await runProgram(path, [], {
    onOutput: async (piece) => {
      // Stays at 1 only if the next piece waits for the promise of this one. The pause at `soon`
      // gives an early piece the chance to show itself as 2.
      hearing += 1;
      expect(hearing).toBe(1);
      await soon();
      heard += piece;
      hearing -= 1;
    },
    keptErrorChars: 11,
  });
  // 'last words' and its line break are just the 11 characters to be kept; 'first words, ' is
  // dropped from the front.
  expect(end).toEqual({ exitCode: 3, errorText: 'last words\n' });
  expect(heard).toBe('0'.repeat(600_000));
});

test('a cancelled program ends with all that it has started', async () => {
  // `exec` turns the inner shell into `sleep` under the same id, so the noted id is that of the
  // sleeper. The `true` behind it leaves the outer shell something to do, so it stays as the
  // parent.
  const path = await script('parent', `cd "${folder}"; sh -c 'echo $$ > child; exec sleep 60'; true`);
  const cancel = new AbortController();
  const run = runProgram(path, [], { signal: cancel.signal });
  // The cancel must not come before the child exists, or there would be nothing to take along.
  await notedProcess(join(folder, 'child'));
  cancel.abort(new Error('Enough.'));
  // It counts as ended when nobody holds its error output any more.
  await expect(run).rejects.toThrow('Enough.');
});

test('a job ends with its program, whatever that has started and left behind', async () => {
  // Starts a sleeper in the background and goes on only when its id is written, so that the host
  // cannot end before both have noted theirs.
  const leave = (name: string, how = '') =>
    `${how} sh -c 'echo $$ > ${name}; exec sleep 60' & until [ -s ${name} ]; do :; done`;
  // `setsid` gives the service a session of its own, apart from the host's; the child stays in the
  // host's.
  const lines = [`cd "${folder}"`, leave('child'), leave('service', 'setsid'), 'printf "%0600000d" 0'];
  let heard = '';
  const end = await runProgram(await script('host', lines.join('\n')), [], {
    onOutput: async (piece) => {
      // The host has ended long before its zeros are heard at this pace, and still none may be
      // lost.
      await wait(20);
      heard += piece;
    },
  });
  expect([end.exitCode, heard.length]).toEqual([0, 600_000]);
  const left = await notedProcess(join(folder, 'child'));
  await expect.poll(() => isRunning(left)).toBe(false);
  // The service is not expected to end with the job, so the test ends it. The call would throw if
  // there were no such process.
  process.kill(await notedProcess(join(folder, 'service')));
});

test('what a program has written is heard to its end, also by a main process that is busy', async () => {
  let heard = '';
  await runProgram(await script('talk', 'printf "%0300000d" 0'), [], {
    onOutput: async (piece) => {
      await wait(120);
      const untilMs = performance.now() + 120;
      // Blocks the event loop for 120 ms after a wait of the same length. No event of the process
      // is handled meanwhile, so its end and its last output may be waiting side by side when the
      // loop goes on.
      while (performance.now() < untilMs);
      heard += piece;
    },
  });
  expect(heard).toHaveLength(300_000);
});

test('a cancel waits for nobody who still holds the last words of a program that has ended', async () => {
  const cancel = new AbortController();
  const run = runProgram(await script('short', 'echo done'), [], {
    signal: cancel.signal,
    onOutput: () => {
      setTimeout(() => cancel.abort(new Error('Enough.')), 200);
      // A promise that never settles: the script is done, but its output counts as still being
      // heard. Only the cancel, 200 ms later, can finish the run.
      return new Promise(() => {});
    },
  });
  await expect(run).rejects.toThrow('Enough.');
});

test('a program whose output cannot be taken is ended, a missing one is said to be missing', async () => {
  // `yes` prints for ever, so the run settles only if an error of the listener does not wait for
  // the program's own end.
  const run = runProgram(await script('endless', 'yes'), [], {
    onOutput: () => {
      throw new Error('Too much.');
    },
  });
  await expect(run).rejects.toThrow('Too much.');
  await expect(runProgram(join(folder, 'gone'), [])).rejects.toThrow('ENOENT');
});

test('programs take turns: a short one waits for no long one, and the newest long one comes first', async () => {
  const turns = new Turns(3);
  const started: string[] = [];
  const start = async (name: string, urgency: 'soon' | 'later', signal?: AbortSignal) => {
    const giveBack = await turns.take(urgency, signal);
    // Noted when the turn is given, not when it is asked for, so `started` shows the order of the
    // turns.
    started.push(name);
    return giveBack;
  };
  const cancel = new AbortController();
  const long = ['a', 'b', 'c', 'd', 'e'].map((name) =>
    start(name, 'later', name === 'c' ? cancel.signal : undefined),
  );
  await start('quick', 'soon');
  // Of three turns the long programs get two and leave the last one free, so 'quick' starts at
  // once while c, d and e wait.
  expect(started).toEqual(['a', 'b', 'quick']);

  cancel.abort(new Error('Enough.'));
  await expect(long[2]).rejects.toThrow('Enough.');
  // The cancelled c has left the queue. The turn of a goes to e, the newest, and that of e to d,
  // while b and 'quick' keep theirs.
  (await long[0])?.();
  (await long[4])?.();
  await long[3];
  expect(started).toEqual(['a', 'b', 'quick', 'e', 'd']);
});

test('long programs that keep several cores busy take as many turns', async () => {
  const turns = new Turns(8);
  const started: string[] = [];
  const start = async (name: string, cores: number) => {
    const giveBack = await turns.take('later', undefined, cores);
    started.push(name);
    return giveBack;
  };
  const first = start('film', 4);
  for (const [name, cores] of [
    ['song', 1],
    ['other film', 4],
    ['talk', 1],
  ] as const) {
    void start(name, cores);
  }
  await soon();
  // The film takes 4 of 8 turns, song and talk one each. The other film would have needed 5 + 4 =
  // 9 when it asked, so it waits, and the talk behind it may pass.
  expect(started).toEqual(['film', 'song', 'talk']);
  // With the film's 4 turns given back, 2 are taken, and the other film fits.
  (await first)();
  await soon();
  expect(started.at(-1)).toBe('other film');
});

// Only a Linux kernel that groups processes by session has this file; elsewhere there is nothing
// to test.
test.runIf(existsSync('/proc/self/autogroup'))(
  'what nobody waits for gives way to the window, although Linux shares by sessions',
  async () => {
    // The second of sleep leaves time to set the group's value after the start, before the script
    // reads it.
    const path = await script('group', 'sleep 1; cat /proc/$$/autogroup');
    let heard = '';
    await runProgram(path, [], {
      urgency: 'later',
      onOutput: (piece) => {
        heard += piece;
      },
    });
    expect(heard).toMatch(/nice 10$/m);
  },
);

test('opening a project of many files starts about as many programs at once as there are cores', async () => {
  const log = join(folder, 'log');
  // Wraps the real program: a + in the log when it starts, a - when it ends. Arguments and exit
  // code are passed on, so the caller notices no difference. Both lines are appended, as many
  // wrappers write to the same log.
  const counted = (name: string) =>
    script(name, `echo + >> "${log}"; ${name} "$@"; end=$?; echo - >> "${log}"; exit $end`);
  // `await using` stops the program when the test is left, also by a failure, and before the
  // folder is removed.
  await using program = await startProgram({
    VELLOC_FFMPEG: await counted('ffmpeg'),
    VELLOC_FFPROBE: await counted('ffprobe'),
  });
  const movie = await clip('h264', { seconds: 1 });
  const paths = Array.from({ length: 20 }, (_, index) => join(folder, `${index}.mp4`));
  // Twenty files with paths of their own, each asked for three things at once: 60 requests that
  // compete for turns.
  await Promise.all(paths.map((path) => copyFile(movie, path)));

  const answers = await program.page.evaluate(
    (paths) =>
      Promise.all(
        paths.flatMap((path) => [
          velloc.preparePlayback(path).then((state) => state.kind),
          velloc.getWaveform(path).then(({ peaks }) => peaks.length > 90),
          velloc.getFilmstrip(path, 1).then(({ frames }) => frames.length),
        ]),
      ),
    paths,
  );
  expect(answers).toEqual(paths.flatMap(() => ['native', true, 2]));

  let running = 0;
  // Adds up the log line by line: + + - + gives 1, 2, 1, 2, so at most 2 ran at once. The empty
  // piece behind the last line break changes nothing.
  const counts = (await readFile(log, 'utf8')).split('\n').map((line) => {
    running += line === '+' ? 1 : line === '-' ? -1 : 0;
    return running;
  });
  // Two at once are allowed even on a machine with a single core.
  expect(Math.max(...counts)).toBeLessThanOrEqual(Math.max(2, availableParallelism()));
  expect(program.output()).not.toContain('Warning');
});

test('a program reads its input, as much of it as it wants; when the input fails, so does the run', async () => {
  async function* endless() {
    for (;;) yield 'words\n';
  }
  async function* broken() {
    yield 'half';
    throw new Error('No more words.');
  }
  let heard = '';
  const onOutput = (piece: Buffer) => {
    heard += piece;
  };
  const head = await script('head', 'head -n 2');
  // `head` leaves after two lines while the input still has words to give. The pipe that breaks
  // then must not count as a failure.
  expect((await runProgram(head, [], { inputs: [endless()], onOutput })).exitCode).toBe(0);
  expect(heard).toBe('words\nwords\n');
  // `cat` has done nothing wrong; the run fails with the error of the input itself.
  await expect(runProgram(await script('cat', 'cat'), [], { inputs: [broken()] })).rejects.toThrow(
    'No more words.',
  );
});

test.each(['by itself', 'by force'])('no program outlives ours when that ends %s', async (how) => {
  const noted = join(folder, 'ffmpeg-id');
  // Answers the question for its version at once and with success. Any other call notes its id and
  // sleeps for a minute, like a long job.
  const program = await startProgram({
    VELLOC_FFMPEG: await script('ffmpeg', `[ "$1" = --version ] || { echo $$ > "${noted}"; exec sleep 60; }`),
  });
  const path = await clip('aiff');
  // AIFF does not play as it is, so asking for it sets FFmpeg to work on a copy, which is still
  // under way when the program ends.
  await program.page.evaluate((path) => velloc.preparePlayback(path), path);
  const ffmpeg = await notedProcess(noted);
  // SIGKILL cannot be caught, so the program has no chance to end its children itself.
  if (how === 'by force') program.process.kill('SIGKILL');
  await program.stop();
  await expect.poll(() => isRunning(ffmpeg)).toBe(false);
});

// System errors are told in plain words, whether Node or FFmpeg reports them and whatever the case
// of their letters. The last row shows the limit: an answer that merely contains 'Permission
// denied' keeps its own words, as it is not about a file.
test.each([
  ["ENOSPC: no space left on device, open '/a'", 'The disk is full.'],
  ['av_interleaved_write_frame(): No space left on device', 'The disk is full.'],
  ["EROFS: read-only file system, access '/a'", 'This disk can only be read. Choose another one.'],
  [
    "EACCES: permission denied, open '/a'",
    'You have no permission to use that file or folder. Choose another place.',
  ],
  ['ENOTCONN: socket is not connected, close', 'The disk has gone or is damaged.'],
  [
    'EBUSY: resource busy or locked, open',
    'Another program is using that file. Close it there and try again.',
  ],
  ["Unknown encoder 'libx264'", NO_H264],
  ['403 Permission denied for this key', '403 Permission denied for this key'],
])('"%s" reads "%s"', (message, words) => {
  expect(reasonOf(new Error(message))).toBe(words);
});
