import { toMediaUrl } from '#desktop/page/mediaUrl';
import { wakeSpeakers } from '#faywick/sounds';
import { END_WRAP_SEC } from '#shared/compose/endWrap';
import type { HeardClip } from '#shared/compose/seenAndHeard';
import { type SoundAt, soundsAt, type UpcomingSound, upcomingSounds } from '#shared/compose/soundsAt';
import { playRateAt } from '#shared/speed/sampledSpeed';
import { HIGH_CUT_OFF, LOW_CUT_OFF } from '#shared/types/project';
import { cleanAudio } from '../state/cleanAudio';
import { fxStems } from '../state/fxStems';
import type { ProjectStore } from '../state/projectStore';
import { audioContext } from './audioChain';
import { AudioVoice } from './audioVoice';
import { ClipVoice } from './clipVoice';
import { reportSoundUnplayable, soundUrl } from './filmSounds';
import { onUnplayable } from './mediaFollower';
import { LOOK_AHEAD_SEC, type PlaybackClock } from './playbackClock';

/** A little longer than from one display refresh to the next. */
const UNTIL_REFRESH_SEC = 0.025;

/** How long a rendered track may sound on for clips that don't get ready. */
const HAND_OVER_MS = 1000;

/** A track that sounds as a whole. */
interface HeardStem {
  readonly trackId: string;
  readonly wantedMs: number;
}

/** A file that is played, and whom to tell when that fails. */
interface SoundFile {
  readonly src: string;
  readonly reportUnplayable: () => void;
}

/**
 * Makes the edit heard: a voice for each clip under the playhead, and one ready for each that comes next. A track
 * with plug-ins has one voice for all of its clips as soon as it is rendered.
 */
export class AudioPlayer {
  readonly #store: ProjectStore;
  readonly #clock: PlaybackClock;
  readonly #voices = new Map<string, ClipVoice>();
  #kept = new Set<string>();
  /** By their voices. */
  readonly #heardStems = new Map<string, HeardStem>();
  #joinTimer = 0;
  #playheadSec = 0;
  #movedAtMs = 0;

  constructor(store: ProjectStore, clock: PlaybackClock) {
    this.#store = store;
    this.#clock = clock;
    // Opening the sound device takes a while, which the first sound would have to wait for: it is open soon after
    // the start, which must not wait for it, and again as soon as the pointer is on its way.
    void wakeSpeakers().then(audioContext);
    window.addEventListener('pointermove', audioContext);
    store.subscribe(() => this.update());
    clock.onStateChange(() => {
      this.#movedAtMs = performance.now();
      this.update();
    });
  }

  /** Brings every voice in step with the playhead. */
  update(): void {
    const { playheadSec } = this.#store;
    if (playheadSec !== this.#playheadSec) {
      this.#playheadSec = playheadSec;
      // It moves to where it belongs when a display refresh begins, which is a little while ago by now.
      this.#movedAtMs = Number(document.timeline.currentTime);
    }
    this.#playOn();
  }

  #playOn(): void {
    clearTimeout(this.#joinTimer);
    this.#kept = new Set();
    const { mediaRate: rate, lap, isAtRest } = this.#clock;
    if (rate > 0) {
      const nowSec = this.#playheadSec + ((performance.now() - this.#movedAtMs) / 1000) * rate;
      const untilJoinSec = Math.min(this.#hear(nowSec, rate, lap), this.#hearNextLap(nowSec, rate));
      // A sound that begins or ends between two refreshes does so on time.
      if (untilJoinSec < UNTIL_REFRESH_SEC * rate) {
        this.#joinTimer = window.setTimeout(() => this.#playOn(), Math.ceil((untilJoinSec / rate) * 1000));
      }
    } else if (isAtRest) {
      // What will be heard first is there as soon as the edit plays.
      this.#hear(this.#playheadSec, 0, lap);
    }
    for (const [id, voice] of this.#voices) {
      if (this.#kept.has(id)) continue;
      voice.release();
      this.#voices.delete(id);
      this.#heardStems.delete(id);
    }
  }

  /** The start of the edit gets ready before its end; in End Wrap it is heard after it, beside what still sounds. */
  #hearNextLap(nowSec: number, rate: number): number {
    const { startsOver, lap } = this.#clock;
    const endSec = this.#store.timelineDurationSec();
    const sec = nowSec - endSec;
    const isNear = endSec > 0 && sec >= -LOOK_AHEAD_SEC && sec < END_WRAP_SEC;
    return isNear && (startsOver || this.#store.view.wrapMode === 'end')
      ? this.#hear(sec, rate, lap + 1)
      : Infinity;
  }

  /** At a rate of 0 all sounds only get ready. Answers how long it is until the next one begins or ends. */
  #hear(sec: number, rate: number, lap: number): number {
    const { project } = this.#store;
    const index = this.#store.index();
    const sounds = soundsAt(project, sec, index);
    const onStems = this.#hearStems(sec, rate, lap, sounds);
    const untilStemSec = sec < 0 ? -sec : this.#store.timelineDurationSec() - sec;
    let untilSec = onStems.size > 0 ? untilStemSec : Infinity;
    for (const sound of sounds) {
      if (onStems.has(sound.clip.trackId)) continue;
      const { clip, sourceSec, gain, lowCutHz, highCutHz } = sound;
      if (rate > 0) this.#handOver(sound, sounds, lap);
      const voice = this.#voiceOf(sound, lap);
      const speed = playRateAt(clip, sec) * rate;
      if (rate > 0) voice.play(sourceSec, gain, lowCutHz, highCutHz, speed);
      else voice.prime(sourceSec);
      untilSec = Math.min(untilSec, sound.untilSec - sec);
    }
    // No longer at higher speeds: of many players that load side by side all would be late.
    for (const sound of upcomingSounds(project, sec, LOOK_AHEAD_SEC, index)) {
      if (onStems.has(sound.clip.trackId)) continue;
      this.#voiceOf(sound, lap).prime(sound.startSourceSec);
      untilSec = Math.min(untilSec, sound.startSec - sec);
    }
    return untilSec;
  }

  /**
   * Answers the tracks that are heard through their plug-ins, whose clips are silent. Going over from the clips to
   * the rendered track or back, both run for a moment until the new one is in step.
   */
  #hearStems(sec: number, rate: number, lap: number, sounds: readonly SoundAt[]): Set<string> {
    const stems = fxStems()?.playedAsStems() ?? new Map<string, string>();
    const heard = new Set<string>();
    if (sec >= this.#store.timelineDurationSec()) return heard;
    const nowMs = performance.now();
    const play = (id: string, trackId: string, voice: ClipVoice, wantedMs = nowMs) => {
      heard.add(trackId);
      this.#kept.add(id);
      this.#heardStems.set(id, { trackId, wantedMs });
      if (sec < 0 || rate === 0) voice.prime(Math.max(0, sec));
      else voice.play(sec, 1, LOW_CUT_OFF, HIGH_CUT_OFF, rate);
    };
    const clipsOf = (trackId: string) => sounds.filter(({ clip }) => clip.trackId === trackId);
    for (const [trackId, path] of stems) {
      const id = `${lap} stem ${trackId}`;
      const voice = this.#voice(id, stemFile(trackId, path));
      const isClipHeard = clipsOf(trackId).some((sound) => this.#voices.get(voiceId(sound, lap))?.isHeard);
      if (this.#heardStems.has(id) || !isClipHeard || voice.rehearse(sec, rate)) play(id, trackId, voice);
    }
    for (const [id, { trackId, wantedMs }] of this.#heardStems) {
      const voice = this.#voices.get(id);
      const isOver = rate === 0 || nowMs > wantedMs + HAND_OVER_MS;
      if (stems.has(trackId) || !voice || !id.startsWith(`${lap} `) || isOver) continue;
      const ready = clipsOf(trackId).map((sound) =>
        this.#voiceOf(sound, lap).rehearse(sound.sourceSec, playRateAt(sound.clip, sec) * rate),
      );
      if (ready.includes(false)) play(id, trackId, voice, wantedMs);
    }
    return heard;
  }

  /** A piece that was cut off a clip while that is heard goes on in its player: one of its own would be late. */
  #handOver(sound: SoundAt, sounds: readonly SoundAt[], lap: number): void {
    const id = voiceId(sound, lap);
    const own = this.#voices.get(id);
    if (own?.isReady) return;
    const wanted = new Set(sounds.map((one) => voiceId(one, lap)));
    const { src } = soundFile(sound);
    for (const [otherId, voice] of this.#voices) {
      if (wanted.has(otherId) || !voice.isAt(src, sound.sourceSec)) continue;
      own?.release();
      this.#voices.delete(otherId);
      this.#voices.set(id, voice);
      return;
    }
  }

  #voiceOf(sound: SoundAt | UpcomingSound, lap: number): ClipVoice {
    return this.#voice(voiceId(sound, lap), soundFile(sound));
  }

  #voice(id: string, { src, reportUnplayable }: SoundFile): ClipVoice {
    this.#kept.add(id);
    const make = () => {
      const voice = new AudioVoice(src);
      onUnplayable(voice.el, reportUnplayable);
      return voice;
    };
    const voice = this.#voices.get(id) ?? new ClipVoice(make());
    voice.setSrc(src, make);
    this.#voices.set(id, voice);
    return voice;
  }
}

function voiceId({ clip, sample }: SoundAt | UpcomingSound, lap: number): string {
  return `${lap} ${clip.id} ${sample}`;
}

function stemFile(trackId: string, path: string): SoundFile {
  return { src: toMediaUrl(path), reportUnplayable: () => fxStems()?.reportUnplayable(trackId) };
}

function soundFile({ clip, asset }: HeardClip): SoundFile {
  const cleaned = cleanAudio()?.pathFor(clip);
  if (cleaned !== undefined) {
    return { src: toMediaUrl(cleaned), reportUnplayable: () => cleanAudio()?.reportUnplayable(clip) };
  }
  const src = soundUrl(asset);
  return { src, reportUnplayable: () => reportSoundUnplayable(asset, src) };
}
