// What the main process tells about media files and stored projects.

import type { MediaAsset } from './project';

/** The media fields of an asset, as read from its file; the path as the caller gave it. */
export type MediaProbe = Pick<
  MediaAsset,
  'path' | 'kind' | 'durationSec' | 'width' | 'height' | 'fps' | 'hasVideo' | 'hasAudio'
>;

/** What has become of a media file. */
export interface MediaNow {
  /** Another mark stands for other content; null when the file is gone. */
  mark: string | null;
  /** The file changed a moment ago, and may not be whole yet. */
  isBeingWritten: boolean;
  /** Null when it was not read or can't be. */
  probe: MediaProbe | null;
}

/** A file that ends before its time, as after a copy that was broken off. Both are 0 for a picture. */
export interface PartialFile {
  thereSec: number;
  wholeSec: number;
  /** What is missing from its start to its end, as its track is damaged. */
  lost?: 'picture' | 'sound';
}

/** What FFmpeg needs to be told to find a second of a file as players do. */
export interface FileClock {
  /** Where the file's time stamps begin, if that is before 0; else 0. */
  startSec: number;
  /** Where its pictures begin: FFmpeg finds nothing before, not even sound. */
  pictureSec: number;
  /** Only whole multiples of this are found exactly; 0 where all are. */
  tickSec: number;
  /** How long after the file's start FFmpeg begins to count by itself. */
  lateSec: number;
  /** How much too late FFmpeg has what it reads from a moment after `lateSec` on. */
  slipSec: number;
}

/** How a file plays in the window: as it is, or through a copy that the player can read. */
export type PlaybackState =
  | {
      kind: 'native';
      /** Whether the player really reads it depends on the machine. */
      isUnsure?: true;
    }
  | { kind: 'proxy'; proxyPath: string }
  | {
      kind: 'making';
      /** What the player cannot read. */
      why: string;
    }
  | { kind: 'failed'; why: string };

export interface ProxyProgress {
  /** The copy is one with the colours that are stored in the film. */
  isStored?: boolean;
  /** The source file. */
  path: string;
  /** Its file name. */
  name: string;
  /** A whole number: at most 99 while making, 100 when done, 0 when failed. */
  percent: number;
  state: PlaybackState;
}

export interface WaveformPeaks {
  peaksPerSec: number;
  /** 0 to 1, in source order. */
  peaks: number[];
}

export interface SpectrumLevels {
  colsPerSec: number;
  /** Levels in one column, from minHz up to maxHz. */
  bands: number;
  minHz: number;
  maxHz: number;
  /** What level 0 stands for; 255 is full scale, linear in dB between. */
  floorDb: number;
  /** The bands of one column after another. */
  levels: Uint8Array;
}

export interface Filmstrip {
  /** Frame i shows the moment i * intervalSec of the file. */
  intervalSec: number;
  /** Pixels of one frame. */
  width: number;
  height: number;
  /** The paths of the pictures. */
  frames: string[];
}

export interface OpenedProject {
  path: string;
  /** The file's JSON as parsed: of any format version, and unchecked. */
  project: unknown;
}

/** What has happened to a project file since it was last read or written here. */
export type ProjectFileChange =
  | { kind: 'gone' }
  | {
      kind: 'replaced';
      /** Milliseconds since 1970. */
      savedAtMs: number;
    };

/** What was saved by itself in a run that did not end well. */
export interface RecoveryCopy {
  /** The copy's file name. */
  file: string;
  /** Milliseconds since 1970. */
  savedAtMs: number;
  /** Null when the project was never saved. */
  projectPath: string | null;
  /** When the file under that path was last saved, missing when it can't be told. */
  fileSavedAtMs?: number;
  /** As stored: of any format version, and unchecked. */
  project: unknown;
}
