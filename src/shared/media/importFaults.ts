// Why the main process can't read a file, where the reason is worth telling. Anything else means a damaged file.

import { DISK_FAULTS } from '../diskFaults';
import { NO_FFMPEG } from './noFfmpeg';

export function noFile(path: string): string {
  return `There is no file ${path}.`;
}

export const TEXT_IS_NO_MEDIA = 'Texts are no media files.';

export const NO_SRT_LINES = 'Captions are read from .srt files, which hold lines with their times.';

export const FOLDER_IS_NO_MEDIA = 'Of a folder, import the files that are in it.';

export const ENCRYPTED =
  'Encrypted films, as shops and streaming services have them, cannot be read: use a copy without that protection.';

export const HEIC_IS_UNREADABLE =
  'HEIC photos that are damaged or of a rare kind cannot be read: save them as JPEG.';

export const TIFF_IS_UNREADABLE =
  'TIFF pictures that are compressed as JPEG or stored in tiles cannot be read: save them as PNG.';

export const UNKNOWN_CODEC =
  'FFmpeg does not know the codec of this file: save it as MP4 or WAV with the program that made it.';

const TOLD: readonly string[] = [
  ...[
    NO_FFMPEG,
    TEXT_IS_NO_MEDIA,
    NO_SRT_LINES,
    FOLDER_IS_NO_MEDIA,
    ENCRYPTED,
    HEIC_IS_UNREADABLE,
    TIFF_IS_UNREADABLE,
    UNKNOWN_CODEC,
  ],
  ...Object.values(DISK_FAULTS),
];

/** What the user is told about a file that could not be read. */
export function importFault(path: string, message: string): string {
  const isTold = TOLD.includes(message) || message === noFile(path);
  return isTold ? message : 'The file may be damaged or not a media file.';
}
