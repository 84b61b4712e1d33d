/*
 * Reads `version` from the program folder's `package.json` anew at each call.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { programFolder } from './folders';

export function programVersion(): string {
  return JSON.parse(readFileSync(join(programFolder, 'package.json'), 'utf8')).version;
}
