/*
 * Fetches one fixed version of an npm package, compares its checksum, builds whisper-cli from the
 * C++ source inside and copies the result to the engine folder. setUpSpeechEngine makes sure of
 * the compiler and works out the target path; buildSpeechEngine does the work in a run folder. Its
 * steps depend on each other's files, so the first one that fails throws and ends the build.
 */
import { createHash } from 'node:crypto';
import { copyFile, readFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { sweepHalfMade } from '#desktop/host/halfMade';
import { inRunFolder } from '#desktop/host/runFolders';
import { engineFolder } from '../captions/engine';
import { fillFile } from '../files/partFile';
import { openDataFolder } from '../folders';
import { lastLines } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { type Alone, installMissing } from './setup';

/** This package carries the program's whole source. */
const PACKAGE = { name: 'nodejs-whisper', version: '0.3.1', sources: 'package/cpp/whisper.cpp' };
/**
 * Belongs to exactly the version above, as hex digits in lower case; a new version needs a new
 * sum, or the build stops at the comparison.
 */
const PACKAGE_SHA512 =
  '71ea2295456b691b91e459cdc97a46413d9ab80478f0e7370100449a45e75694' +
  'a7f6237ac95473401142a954c659b93a59d8bde4d86fc1737316fb91edeacb5b';
const PROGRAM = 'whisper-cli';
/**
 * Only the one program file is copied out of the build, so its libraries must be linked into it:
 * hence no shared ones. GGML_NATIVE=OFF keeps the build from being tuned to this machine's
 * processor.
 */
const BUILD_OPTIONS = [
  ...['-DCMAKE_BUILD_TYPE=Release', '-DBUILD_SHARED_LIBS=OFF', '-DGGML_NATIVE=OFF'],
  ...['-DWHISPER_BUILD_TESTS=OFF', '-DWHISPER_BUILD_SERVER=OFF'],
  // Its parts needn't wait for each other, which takes half the time.
  '-DCMAKE_OPTIMIZE_DEPENDENCIES=ON',
];

/** Builds the program that hears speech, in about a minute, and puts it where the editor finds it. */
export async function setUpSpeechEngine(alone: Alone): Promise<void> {
  const missing = await installMissing(['compiler'], alone);
  if (missing.length > 0) throw new Error('The caption engine could not be built.');
  const folder = openDataFolder();
  await sweepHalfMade(join(folder, 'unfinished'));
  console.log('Building the caption engine, which takes a minute or two ...');
  const path = join(engineFolder(join(folder, 'whisper')), PROGRAM);
  await buildSpeechEngine(path);
  console.log(`Sorvane can make captions now. The caption engine is ${path}`);
}

export function buildSpeechEngine(path: string): Promise<void> {
  return inRunFolder('sorvane-whisper', async (folder) => {
    // A program that ends with another code than 0 doesn't reject by itself here, so the code is
    // turned into an error with the last lines of its output.
    const run = async (program: string, ...args: readonly string[]) => {
      const { exitCode, errorText } = await runProgram(program, args, { folder });
      if (exitCode !== 0) throw new Error(`${program} stopped: ${lastLines(errorText)}`);
    };
    // The name npm pack gives the file it downloads, here nodejs-whisper-0.3.1.tgz.
    const archive = `${PACKAGE.name}-${PACKAGE.version}.tgz`;
    await run('npm', 'pack', `${PACKAGE.name}@${PACKAGE.version}`);
    // Compared before tar and cmake touch the archive, so nothing from a different file is
    // unpacked or run.
    const sum = createHash('sha512').update(await readFile(join(folder, archive)));
    if (sum.digest('hex') !== PACKAGE_SHA512) throw new Error(`${archive} is not the expected file.`);
    await run('tar', '-xzf', archive);
    await run('cmake', '-S', PACKAGE.sources, '-B', 'build', ...BUILD_OPTIONS);
    // Naming the target builds just this program and what it depends on, with as many jobs at once
    // as the machine can run in parallel.
    await run('cmake', '--build', 'build', '-j', `${availableParallelism()}`, '--target', PROGRAM);
    await fillFile(path, (partPath) => copyFile(join(folder, 'build/bin', PROGRAM), partPath));
  });
}
