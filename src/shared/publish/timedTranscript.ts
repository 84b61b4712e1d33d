import type { CaptionCue } from '../types/captions';
import { clock } from './clock';

/** The captions as the text model reads them: "[0:01] Good morning.", a line each, in time order. */
export function timedTranscript(cues: readonly CaptionCue[]): string {
  return cues
    .toSorted((a, b) => a.startSec - b.startSec)
    .map(({ startSec, text }) => `[${clock(startSec)}] ${text.trim()}`)
    .join('\n');
}
