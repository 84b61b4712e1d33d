// FFmpeg opens all sounds of a graph at once and makes silence before each one, and an edit may have a thousand.
// So a few neighbours at a time are mixed by a run of their own, and what the runs make is added up here.

import { once } from 'node:events';
import type { SoundPlan } from '#shared/types/exportPlan';
import { buildSoundJob } from './commandBuilder';
import type { ExportPasses, Source, Take } from './passes';
import { AUDIO_RATE } from './soundInputs';

const MAX_SOUNDS = 20;
const MAX_RUNS = 2;
/** How far a run may get ahead of the slowest one. */
const AHEAD_SEC = 30;

const CHANNELS = 2;
const SAMPLE_BYTES = 4;
const SECOND = AUDIO_RATE * CHANNELS;

/** The whole mix of a plan, for a job that reads it. */
export function soundMix(passes: ExportPasses, plan: SoundPlan): Source {
  return async (to, signal) => {
    const take: Take = async (piece) => {
      if (!to.write(piece)) await once(to, 'drain');
    };
    await makeSoundMix(passes, plan, take, signal);
  };
}

/** Makes the mix second after second. */
export async function makeSoundMix(
  passes: ExportPasses,
  plan: SoundPlan,
  take: Take,
  signal: AbortSignal,
): Promise<void> {
  const mix = new Mix(soundGroups(plan));
  const runs = mix.groups.map(async (group) => {
    await mix.turnOf(group);
    await passes.make(buildSoundJob(group.plan), mixInto(mix, group), signal);
    mix.finish(group);
  });
  await Promise.all([...runs, mix.handOver(plan.durationSec, take)]);
}

interface SoundGroup {
  /** The group's sounds as an edit of their own, which begins at a whole second of the real edit. */
  readonly plan: SoundPlan;
  /** How far the group is mixed, in single values from the start of the edit. */
  at: number;
  isRunning: boolean;
}

function soundGroups(plan: SoundPlan): SoundGroup[] {
  const sounds = plan.sounds.toSorted((a, b) => a.startSec - b.startSec);
  const groups: SoundGroup[] = [];
  for (let first = 0; first < sounds.length; first += MAX_SOUNDS) {
    const members = sounds.slice(first, first + MAX_SOUNDS);
    const startSec = Math.floor(members[0]?.startSec ?? 0);
    const endSec = Math.max(...members.map((sound) => sound.startSec + sound.durSec));
    const moved = members.map((sound) => ({
      ...sound,
      startSec: sound.startSec - startSec,
      fades: sound.fades.map((fade) => ({
        ...fade,
        fromSec: fade.fromSec - startSec,
        toSec: fade.toSec - startSec,
      })),
    }));
    groups.push({
      plan: { sounds: moved, durationSec: endSec - startSec },
      at: startSec * SECOND,
      isRunning: false,
    });
  }
  return groups;
}

class Mix {
  readonly groups: readonly SoundGroup[];
  /** The seconds that some group has reached, by number. */
  readonly #seconds = new Map<number, Float32Array>();
  #handedOverSec = 0;
  #waiting: (() => void)[] = [];

  constructor(groups: readonly SoundGroup[]) {
    this.groups = groups;
  }

  /** Waits until few groups run, unless it is this group for which the whole mix waits. */
  async turnOf(group: SoundGroup): Promise<void> {
    const isFree = () => this.groups.filter(({ isRunning }) => isRunning).length < MAX_RUNS;
    while (!isFree() && group.at >= (this.#handedOverSec + 1) * SECOND) await this.#change();
    group.isRunning = true;
  }

  async add(group: SoundGroup, values: Float32Array): Promise<void> {
    for (let from = 0; from < values.length; ) {
      const second = this.#second(Math.floor(group.at / SECOND));
      const offset = group.at % SECOND;
      const count = Math.min(SECOND - offset, values.length - from);
      for (let index = 0; index < count; index += 1) {
        second[offset + index] = (second[offset + index] as number) + (values[from + index] as number);
      }
      from += count;
      group.at += count;
    }
    this.#changed();
    while (group.at >= (this.#handedOverSec + AHEAD_SEC) * SECOND) await this.#change();
  }

  finish(group: SoundGroup): void {
    group.at = Infinity;
    group.isRunning = false;
    this.#changed();
  }

  async handOver(durationSec: number, take: Take): Promise<void> {
    const end = Math.round(durationSec * AUDIO_RATE) * CHANNELS;
    for (let from = 0; from < end; from += SECOND) {
      while (this.groups.some(({ at }) => at < from + SECOND)) await this.#change();
      const values = this.#second(this.#handedOverSec).subarray(0, end - from);
      this.#seconds.delete(this.#handedOverSec);
      await take(Buffer.from(values.buffer, 0, values.byteLength));
      this.#handedOverSec += 1;
      this.#changed();
    }
  }

  #second(number: number): Float32Array {
    const known = this.#seconds.get(number);
    if (known) return known;
    const silence = new Float32Array(SECOND);
    this.#seconds.set(number, silence);
    return silence;
  }

  #change(): Promise<void> {
    return new Promise((wake) => this.#waiting.push(wake));
  }

  #changed(): void {
    for (const wake of this.#waiting.splice(0)) wake();
  }
}

/** A run's output comes in pieces that may end within a value. */
function mixInto(mix: Mix, group: SoundGroup): Take {
  let rest: Uint8Array = new Uint8Array();
  return async (piece) => {
    const bytes = new Uint8Array(rest.length + piece.length);
    bytes.set(rest);
    bytes.set(piece, rest.length);
    const count = Math.floor(bytes.length / SAMPLE_BYTES);
    rest = bytes.subarray(count * SAMPLE_BYTES);
    await mix.add(group, new Float32Array(bytes.buffer, 0, count));
  };
}
