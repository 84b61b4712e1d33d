// Caption lines, the fillers found in speech, imported caption files, and what making captions answers.

export interface CaptionCue {
  /** Source seconds on a media file's own captions, timeline seconds everywhere else. */
  startSec: number;
  /** A usable cue ends after it starts. */
  endSec: number;
  /** One trimmed line of words, without line breaks. */
  text: string;
}

/** "heard" is a filler word the recogniser wrote down, "gap" is voice between words with no word for it. */
export type FillerKind = 'heard' | 'gap';

export interface FillerMark {
  /** Source seconds on a media file, timeline seconds when laid onto the edit. */
  startSec: number;
  endSec: number;
  kind: FillerKind;
  /** The bare word of a heard filler; empty for a gap. */
  text: string;
}

/** A filler as heard on the timeline, in timeline seconds. */
export interface TimelineFiller extends FillerMark {
  clipId: string;
}

/** A word as the recogniser heard it, in source seconds. */
export interface CaptionWord {
  startSec: number;
  endSec: number;
  /** With its punctuation. */
  text: string;
}

/** An imported SRT file. It is never read from disk again and never written to. */
export interface CaptionFile {
  id: string;
  path: string;
  /** The last part of the path. */
  name: string;
  /** Timeline seconds. */
  cues: CaptionCue[];
}

/** The text of a file that somebody brings along. */
export interface ForeignText {
  text: string;
  /** False where the file may be written in another alphabet than it was read in. */
  isCertain: boolean;
}

/** One caption line as heard on the timeline. */
export interface TimelineCaptionRef {
  /** A new cue in timeline seconds. */
  cue: CaptionCue;
  /** The medium that speaks it; null for a line that belongs to the edit itself. */
  assetId: string | null;
  /** The stored cue that the line comes from: the very object, so that it can be edited. */
  source: CaptionCue;
}

/** A heard piece of a cue that lasts less than this on the timeline is not shown. */
export const MIN_CUE_SEC = 0.15;

/** A pause this long starts a new paragraph when captions become plain text. */
export const PARAGRAPH_PAUSE_SEC = 1.5;

/** A speech model that captions can be made with. */
export interface WhisperModel {
  id: string;
  name: string;
  /** The size of its download. */
  sizeMb: number;
  /** Hears English only; other models detect the language. */
  english: boolean;
  /** The name of the alignment preset that gives its words their times. */
  dtw: string;
}

const WHISPER_MODELS: readonly WhisperModel[] = [
  { id: 'base.en', name: 'Base', sizeMb: 142, english: true, dtw: 'base.en' },
  { id: 'small.en', name: 'Small', sizeMb: 466, english: true, dtw: 'small.en' },
  { id: 'medium.en', name: 'Medium', sizeMb: 1500, english: true, dtw: 'medium.en' },
  { id: 'large-v3-turbo', name: 'Turbo', sizeMb: 1620, english: false, dtw: 'large.v3.turbo' },
];

const DEFAULT_WHISPER_MODEL = 'small.en';

export function whisperModel(id: string): WhisperModel {
  const find = (wanted: string) => WHISPER_MODELS.find((model) => model.id === wanted);
  return find(id) ?? (find(DEFAULT_WHISPER_MODEL) as WhisperModel);
}

/** What is already on this machine, so that making captions need not download it. */
export interface CaptionsReadiness {
  engine: boolean;
  model: boolean;
}

export type CaptionsPhase = 'engine' | 'model' | 'audio' | 'listening';

export interface CaptionsProgress {
  phase: CaptionsPhase;
  /** 0 to 1, within the phase. */
  fraction: number;
}

export type CaptionsResult =
  | { status: 'done'; language: string; cues: CaptionCue[]; fillers: FillerMark[] }
  | { status: 'canceled' }
  | { status: 'failed'; message: string };
