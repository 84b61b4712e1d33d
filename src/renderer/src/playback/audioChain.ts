import { restingAudio } from '#faywick/restingAudio';
import { HIGH_CUT_OFF, LOW_CUT_OFF } from '#shared/types/project';

/** Time constants, after which two thirds of a change are done: steps would click. */
const GLIDE_SEC = 0.01;
/** The time constant of a sound that begins or ends: a beat at the very start of a clip keeps its attack. */
const EDGE_SEC = 0.002;
/** Below hearing. */
const NO_LOW_CUT_HZ = 10;
/** In dB; flat up to the cut-off, as the export's filters are. */
const FLAT = 20 * Math.log10(Math.SQRT1_2);

/** The one that the edit sounds through. */
export const audioContext = restingAudio();

/** An element's way to the speakers: low cut, high cut, gain. Closed, it is silent, and so it begins. */
export class AudioChain {
  readonly #source: MediaElementAudioSourceNode;
  readonly #lowCut: BiquadFilterNode;
  readonly #highCut: BiquadFilterNode;
  readonly #gain: GainNode;
  #isOpen = false;

  constructor(el: HTMLMediaElement) {
    const audio = audioContext();
    this.#source = audio.createMediaElementSource(el);
    this.#lowCut = new BiquadFilterNode(audio, { type: 'highpass', Q: FLAT, frequency: NO_LOW_CUT_HZ });
    this.#highCut = new BiquadFilterNode(audio, {
      type: 'lowpass',
      Q: FLAT,
      frequency: audio.sampleRate / 2,
    });
    this.#gain = new GainNode(audio, { gain: 0 });
    this.#source.connect(this.#lowCut).connect(this.#highCut).connect(this.#gain);
  }

  /** Opens the chain when it is closed. */
  set(volume: number, lowCutHz: number, highCutHz: number): void {
    const { currentTime, sampleRate } = audioContext();
    const glideSec = this.#isOpen ? GLIDE_SEC : EDGE_SEC;
    this.#isOpen = true;
    const lowHz = lowCutHz > LOW_CUT_OFF ? lowCutHz : NO_LOW_CUT_HZ;
    const highHz = highCutHz < HIGH_CUT_OFF ? highCutHz : sampleRate / 2;
    this.#lowCut.frequency.setTargetAtTime(lowHz, currentTime, glideSec);
    this.#highCut.frequency.setTargetAtTime(highHz, currentTime, glideSec);
    this.#gain.gain.setTargetAtTime(Math.max(0, volume), currentTime, glideSec);
  }

  close(): void {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    this.#gain.gain.setTargetAtTime(0, audioContext().currentTime, EDGE_SEC);
  }

  plugIn(): void {
    this.#gain.connect(audioContext().destination);
  }

  plugOut(): void {
    this.#gain.disconnect();
  }
}
