// What the window asks of an export, and what it hears back.

import type { TimeRange } from '../project/time';
import type { StripFrames } from './exportLayer';

export interface ExportSettings {
  /** A video, an audio file, or the folder for PNG frames; moved to a free name before anything is written. */
  outputPath: string;
  /** Video quality within EXPORT_CRF; 0 for PNG frames. */
  crf: number;
  /** Loudness target in LUFS; missing or null keeps the mix as it is. */
  loudnessLufs?: number | null;
  /** Writes the sound alone, in the format that outputPath ends in. */
  audioOnly?: true;
  /** Writes a folder of PNG frames. */
  pngFrames?: true;
  burnedCaptions?: BurnedCaptions;
  drawnFrames?: DrawnFramesJob;
}

/** H.264 constant rate factor: lower looks better and is bigger. */
export const EXPORT_CRF = { min: 14, max: 32, defaultValue: 20 } as const;
export const CRF_PRESETS = [18, 20, 23, 28] as const;

/** The frames of the clips that the window draws, already written to a folder. */
export interface DrawnFramesJob {
  /** The temporary folder that was made for this export. */
  dir: string;
  /** Bottom track first, then by start. */
  layers: DrawnFramesLayer[];
}

export interface DrawnFramesLayer {
  clipId: string;
  frames: StripFrames;
}

/** A clip that the window draws, at the time of a single frame. */
export interface DrawnFrame {
  clipId: string;
  /** As large as the canvas, see-through where nothing is drawn. */
  png: Uint8Array;
}

/** The captions to burn in, drawn on see-through pictures as large as the canvas. */
export interface BurnedCaptions {
  /** The temporary folder that was made for them. Its first picture is blank, and the next ones are the captions. */
  dir: string;
  /** When each caption shows, in timeline seconds, one after another. */
  times: TimeRange[];
}

/** Cleaned sound, then plug-in effects, then measuring the loudness, then writing. */
export type ExportPhase = 'noise' | 'effects' | 'loudness' | 'write';

export interface PassProgress {
  /** Seconds written by the running pass; 0 in the phases "noise" and "effects", as is totalSec. */
  outSec: number;
  totalSec: number;
  /** How much of the whole export is done, 0 to 1. */
  fraction: number;
  phase: ExportPhase;
}

export interface ExportProgress extends PassProgress {
  /** Since the export began. */
  elapsedSec: number;
}

export interface ExportResult {
  status: 'done' | 'failed' | 'canceled';
  /** The path really used. */
  outputPath: string;
  elapsedSec: number;
  /** Why it failed, or what a finished export lacks. */
  message?: string;
  /** The captions file written beside a finished video. */
  captionsPath?: string;
}
