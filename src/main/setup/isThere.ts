/*
 * Answers whether a need is met on this machine, from a table that has one check for each Need.
 * Nothing is remembered here, so asking again after an install runs the check again.
 */
import { existsSync } from 'node:fs';
import { findBrowser, findDialogProgram, findProgram } from '#desktop/host/programs';
import { hasScreen } from '#desktop/host/screen';
import { findFfmpeg, findFfprobe } from '../ffmpeg/programs';
import type { Need } from './packages';
import { hasTypefaces } from './typefaces';

const X11_HEADER = '/usr/include/X11/Xlib.h';

const ANSWERS: Readonly<Record<Need, () => boolean>> = {
  browser: () => findBrowser() !== null,
  ffmpeg: () => findFfmpeg() !== null && findFfprobe() !== null,
  // Without a screen no dialog program is asked for.
  dialogs: () => !hasScreen() || findDialogProgram() !== null,
  typefaces: hasTypefaces,
  compiler: () => findProgram('cmake') !== null && findProgram('c++') !== null,
  // Only on Linux must the X11 header be there as well.
  hostCompiler: () =>
    findProgram('g++', 'c++') !== null && (process.platform !== 'linux' || existsSync(X11_HEADER)),
  hiddenScreen: () => findProgram('Xvfb') !== null,
};

export function isThere(need: Need): boolean {
  return ANSWERS[need]();
}
