import type { Page } from 'puppeteer-core';

/** What came out of the window's audio graph, and when the playhead was where. */
export class Recording {
  readonly samples: Float32Array;
  readonly sampleRate: number;
  readonly #rate: number;
  readonly #marks: readonly Mark[];

  constructor({ pcm, sampleRate, startSec, ticks }: RawRecording) {
    this.samples = new Float32Array(new Uint8Array(Buffer.from(pcm, 'base64')).buffer);
    this.sampleRate = sampleRate;
    const [first, last] = [ticks[5], ticks.at(-1)] as [Tick, Tick];
    this.#rate = Math.round((last[1] - first[1]) / (last[0] - first[0]));
    const offsets = ticks.map(([audioSec, playheadSec]) => playheadSec - (audioSec - startSec) * this.#rate);
    this.#marks = ticks.map(([, playheadSec], at) => {
      const near = offsets.slice(Math.max(0, at - TICKS_AROUND), at + TICKS_AROUND).sort((a, b) => a - b);
      return { playheadSec, startSec: near[Math.floor(near.length / 10)] as number };
    });
  }

  /** The samples that were heard while the playhead went from one time to another. */
  between(fromSec: number, toSec: number): Float32Array {
    const mark = this.#marks.findLast(({ playheadSec }) => playheadSec <= fromSec) ?? this.#marks[0];
    const at = (sec: number) =>
      Math.max(0, Math.round(((sec - (mark?.startSec ?? 0)) / this.#rate) * this.sampleRate));
    return this.samples.subarray(at(fromSec), at(toSec));
  }

  /** The loudness of one frequency around a time. */
  level(hz: number, sec: number, lengthSec = 0.02): number {
    const part = this.between(sec - (lengthSec / 2) * this.#rate, sec + (lengthSec / 2) * this.#rate);
    let re = 0;
    let im = 0;
    let weights = 0;
    for (const [index, sample] of part.entries()) {
      const weight = 1 - Math.cos((2 * Math.PI * (index + 0.5)) / part.length);
      const angle = (2 * Math.PI * hz * index) / this.sampleRate;
      re += sample * weight * Math.cos(angle);
      im += sample * weight * Math.sin(angle);
      weights += weight;
    }
    return weights > 0 ? (2 * Math.hypot(re, im)) / weights : 0;
  }

  /** Where nothing is heard for longer than a picture lasts. */
  silences(fromSec: number, toSec: number): string[] {
    const found: string[] = [];
    let quietFromSec: number | null = null;
    for (let sec = fromSec; sec <= toSec; sec += 0.002) {
      const part = this.between(sec, sec + 0.004 * this.#rate);
      const isQuiet = sec < toSec && part.every((sample) => Math.abs(sample) < 0.03);
      if (isQuiet) {
        quietFromSec ??= sec;
      } else if (quietFromSec !== null) {
        if (sec - quietFromSec > 0.033) found.push(`${quietFromSec.toFixed(3)} to ${sec.toFixed(3)}`);
        quietFromSec = null;
      }
    }
    return found;
  }

  /** When sounds of this frequency begin. */
  onsets(hz: number, fromSec: number, toSec: number): number[] {
    const found: number[] = [];
    let wasLoud = true;
    for (let sec = fromSec; sec < toSec; sec += 0.002) {
      const isLoud = this.level(hz, sec, 0.01) > 0.06;
      if (isLoud && !wasLoud) found.push(sec);
      wasLoud = isLoud;
    }
    return found;
  }
}

/** Half a second on each side. */
const TICKS_AROUND = 30;

type Tick = [audioSec: number, playheadSec: number];

/** The clock of the sound falls behind the playhead's whenever a busy machine leaves it without samples. */
interface Mark {
  readonly playheadSec: number;
  /** Playhead seconds at the first sample, as if both had always run as they do here. */
  readonly startSec: number;
}

interface RawRecording {
  readonly pcm: string;
  readonly sampleRate: number;
  /** The audio context's time at the first sample. */
  readonly startSec: number;
  readonly ticks: Tick[];
}

/** To be called before the window has played anything. */
export async function tapSound(page: Page): Promise<void> {
  await page.evaluate(TAP);
}

/** Plays from the playhead until it has moved on this far or playing stops, and answers what was heard. */
export async function record(page: Page, fromSec: number, toSec: number, rate = 1): Promise<Recording> {
  return new Recording(
    (await page.evaluate(`soundTap.record(${fromSec}, ${toSec}, ${rate})`)) as RawRecording,
  );
}

// A script processor hears everything that goes to the speakers, and beside it a signal that tells the time: now and
// then it misses an instant.
const TAP = `(() => {
  const SIZE = 16384;
  const INSTANT = 128;
  const connect = AudioNode.prototype.connect;
  let tap = null;
  const open = (context) => {
    const node = context.createScriptProcessor(SIZE, 2, 1);
    const merger = context.createChannelMerger(2);
    const input = new GainNode(context, { channelCount: 1, channelCountMode: 'explicit' });
    const time = new ConstantSourceNode(context, { offset: 0 });
    const soonSec = context.currentTime + 0.1;
    time.offset.setValueAtTime(soonSec, soonSec);
    time.offset.linearRampToValueAtTime(3600, 3600);
    const chunks = [];
    connect.call(input, merger, 0, 0);
    connect.call(time, merger, 0, 1);
    connect.call(merger, node);
    connect.call(node, context.destination);
    time.start();
    node.onaudioprocess = ({ inputBuffer }) =>
      chunks.push([0, 1].map((channel) => inputBuffer.getChannelData(channel).slice()));
    return { context, input, chunks };
  };
  AudioNode.prototype.connect = function (target, ...rest) {
    if (target instanceof AudioDestinationNode) {
      tap ??= open(this.context);
      connect.call(this, tap.input);
    }
    return connect.call(this, target, ...rest);
  };
  const wait = (ms) => new Promise((done) => setTimeout(done, ms));
  globalThis.soundTap = {
    async record(fromSec, toSec, rate) {
      const { store, clock } = vellocDebug;
      const ticks = [];
      const earlier = tap?.chunks.length ?? 0;
      const stopListening = store.subscribe(() => {
        if (!tap || !clock.isPlaying) return;
        // The playhead stands where it belonged when the refresh began.
        const sinceSec = (performance.now() - document.timeline.currentTime) / 1000;
        ticks.push([tap.context.currentTime - sinceSec, store.playheadSec]);
      });
      store.setPlayhead(fromSec);
      clock.playAt(rate);
      while (clock.isPlaying && store.playheadSec < toSec) await wait(20);
      clock.pause();
      stopListening();
      await wait(1000);
      const { context: { sampleRate } } = tap;
      const chunks = tap.chunks.slice(earlier);
      const startSec = chunks[0][1][0];
      const heard = new Float32Array((chunks.at(-1)[1].at(-1) - startSec) * sampleRate + SIZE);
      let to = 0;
      for (const [sound, secs] of chunks) {
        for (let from = 0; from < SIZE; from += INSTANT) {
          const missed = Math.round((secs[from] - startSec) * sampleRate) - to;
          if (missed >= INSTANT / 2) to += missed;
          heard.set(sound.subarray(from, from + INSTANT), to);
          to += INSTANT;
        }
      }
      const bytes = new Uint8Array(heard.buffer);
      let pcm = '';
      for (let at = 0; at < bytes.length; at += SIZE) pcm += String.fromCharCode(...bytes.subarray(at, at + SIZE));
      return { pcm: btoa(pcm), sampleRate, startSec, ticks };
    },
  };
})()`;
