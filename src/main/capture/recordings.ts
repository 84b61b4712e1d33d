import { randomUUID } from 'node:crypto';
import { type FileHandle, mkdir, open, readdir, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isBeingWritten } from '#desktop/host/halfMade';
import { moveFile, removeQuietly } from '#desktop/host/heldFiles';
import { isRunning } from '#desktop/host/isRunning';
import { statsInTime } from '#desktop/host/mediaDisks';
import { timeStamp } from '#shared/timeStamp';
import { type CaptureKind, SOURCE_NAME } from '#shared/types/capture';
import { exists } from '../files/exists';
import { LifeMark, showsLife } from '../files/lifeMark';
import { writeWholeFile } from '../files/partFile';
import { reasonOf } from '../process/lastLines';
import { baseOf, finishRaw, isTaken, RAW_ENDING, timeStamps } from './rawFile';
import { soundPace } from './soundPace';
import { videosFolder } from './videosFolder';

const MARK = 'takes';
/** Nothing else in the notes' folder is the program's. Earlier versions gave the process alone. */
const NOTE_NAME = /^(\d+ \d+ |\d+-)[0-9a-f-]{36}$/;
/** The note stays, so that the next start finishes it. */
const DISK_GONE = 'its disk has gone. Plug it in and start Sorvane again to get what was recorded.';

interface OpenRecording {
  readonly file: FileHandle;
  readonly note: string;
  isFlushing: boolean;
  hasGone: boolean;
}

/**
 * The files of takes. What a recorder gives is on the disk at once, under a raw name; a note keeps that name until
 * the recording is finished, so that the next start finds what a run that was cut off has left. The note's own name
 * begins with the mark of the run that it belongs to.
 */
export class Recordings {
  readonly #notes: string;
  readonly #mark = new LifeMark(MARK);
  readonly #open = new Map<string, OpenRecording>();

  constructor(notesFolder: string) {
    this.#notes = notesFolder;
  }

  /** Answers the raw file's path, by which it is known from then on. */
  async open(kind: CaptureKind, takeStamp: string): Promise<string> {
    const base = join(
      await recordingsFolder(),
      `${SOURCE_NAME[kind]} ${isStamp(takeStamp) ? takeStamp : timeStamp()}`,
    );
    for (let number = 0; ; number++) {
      const free = number === 0 ? base : `${base}-${number}`;
      if (await isTaken(free)) continue;
      const rawPath = free + RAW_ENDING;
      const file = await open(rawPath, 'ax').catch((error: NodeJS.ErrnoException) => {
        if (error.code === 'EEXIST') return null;
        throw error;
      });
      if (!file) continue;
      const note = await this.#note(rawPath);
      this.#open.set(rawPath, { file, note, isFlushing: false, hasGone: false });
      return rawPath;
    }
  }

  async append(rawPath: string, data: Uint8Array): Promise<void> {
    const recording = this.#open.get(rawPath);
    if (!recording) throw new Error('This recording has ended.');
    if (recording.hasGone) throw new Error(DISK_GONE);
    try {
      await recording.file.appendFile(data);
      void flush(recording);
    } catch (error) {
      throw new Error((await exists(rawPath)) ? reasonOf(error as Error) : DISK_GONE);
    }
  }

  /**
   * Answers the finished file's path. `lateMs`: its second 0 was so long after the others' of its take. `voicePath`: the
   * raw file of the take's sound, which is finished last and whose clock all keep to.
   */
  async finish(rawPath: string, lateMs = 0, voicePath?: string): Promise<string> {
    const isKnown = voicePath !== undefined && this.#open.has(voicePath);
    const pace = isKnown ? await soundPace(voicePath).catch(() => null) : null;
    const note = await this.#close(rawPath);
    if (!(await exists(rawPath))) throw new Error(DISK_GONE);
    const path = await finishRaw(rawPath, timeStamps(lateMs, pace, rawPath === voicePath));
    await removeQuietly(note);
    if (path === null) throw new Error('no data');
    return path;
  }

  async discard(rawPath: string): Promise<void> {
    const note = await this.#close(rawPath);
    await removeQuietly(rawPath);
    await removeQuietly(note);
  }

  /** Finishes what runs, or pages of this run, that were cut off have recorded. */
  async finishLost(): Promise<string[]> {
    const ofThisRun = [...this.#open.keys()].map((rawPath) => this.finish(rawPath).catch(() => null));
    const names = (await readdir(this.#notes).catch(() => [])).filter((name) => NOTE_NAME.test(name));
    const ofOthers = names.map((name) =>
      this.#finishNoted(name).catch((error) => {
        console.error('Recording: one that was cut off could not be finished', error);
        return null;
      }),
    );
    const finished = await Promise.all([...ofThisRun, ...ofOthers]);
    return finished.filter((path) => path !== null).sort();
  }

  /** Answers its note's path. */
  async #close(rawPath: string): Promise<string> {
    const recording = this.#open.get(rawPath);
    if (!recording) throw new Error('This recording has ended.');
    this.#open.delete(rawPath);
    await putOnDisk(recording);
    await recording.file.close().catch(async (error) => {
      throw (await exists(rawPath)) ? error : new Error(DISK_GONE);
    });
    if (recording.hasGone) throw new Error(DISK_GONE);
    return recording.note;
  }

  async #finishNoted(name: string): Promise<string | null> {
    if (name.includes(' ') ? await showsLife(name, MARK) : isRunning(Number.parseInt(name, 10))) return null;
    const lostNote = join(this.#notes, name);
    const rawPath = await readFile(lostNote, 'utf8');
    if (!rawPath.endsWith(RAW_ENDING)) {
      // It was cut off: what is left may name a folder of the user's.
      await removeQuietly(lostNote);
      return null;
    }
    if ((await statsInTime(dirname(rawPath))) === 'asleep') return null;
    // With neither of them there, their disk may come back.
    if (!(await exists(rawPath)) && !(await isTaken(baseOf(rawPath)))) return null;
    if (await isBeingWritten(rawPath)) return null;
    // Another copy of the program may have found the same note: only one can take it.
    const note = await this.#newNotePath();
    await moveFile(lostNote, note);
    const path = (await exists(rawPath)) ? await finishRaw(rawPath) : null;
    await removeQuietly(note);
    return path;
  }

  async #note(rawPath: string): Promise<string> {
    const note = await this.#newNotePath();
    // The notes' disk may be full and the other one not.
    await writeWholeFile(note, rawPath).catch(() => {});
    return note;
  }

  async #newNotePath(): Promise<string> {
    return join(this.#notes, `${await this.#mark.text()} ${randomUUID()}`);
  }
}

/** Where recordings and their logs lie. */
export async function recordingsFolder(): Promise<string> {
  const folder = join(await videosFolder(), 'Sorvane');
  await mkdir(folder, { recursive: true });
  return folder;
}

export function isStamp(text: string): boolean {
  return /^[\d-]{1,32}$/.test(text);
}

/** Nobody waits for it: a slow disk gets what has come meanwhile with the next piece. */
async function flush(recording: OpenRecording): Promise<void> {
  if (recording.isFlushing) return;
  recording.isFlushing = true;
  await putOnDisk(recording);
  recording.isFlushing = false;
}

/**
 * The system would keep it in memory for a while, which a pulled stick or plug loses. It goes on doing so for a disk that
 * has gone: only this tells.
 */
async function putOnDisk(recording: OpenRecording): Promise<void> {
  await recording.file.datasync().catch(({ code }: NodeJS.ErrnoException) => {
    // Not every disk knows how.
    if (code === 'EIO') recording.hasGone = true;
  });
}
