/*
 * Makes a single frame with the steps of an export: a plan for that frame, the drawn pictures put
 * into a run folder, the plan readied, and a slice one frame long sent through the passes. The
 * drawn files have to be written before the plan that names them is readied. The timed steps share
 * one AbortController, so a sleeping disk noticed during one of them fails the whole frame.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { statsSoon } from '#desktop/host/mediaDisks';
import { inRunFolder } from '#desktop/host/runFolders';
import { withDrawnFrames } from '#shared/export/drawnFrames';
import type { DrawnFrame } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { Project } from '#shared/types/project';
import { runFfprobe } from '../standIns/readable';
import { buildOneFrameJob } from './commandBuilder';
import { planOfFrame } from './oneFrame';
import { ExportPasses } from './passes';
import { numberedFiles } from './pictureInputs';
import { sliceOf } from './pictureSlice';
import { readyPlan } from './readyPlan';

const STEP_LIMIT_MS = 10_000;

/** Answers one frame of the edit as a PNG picture: the one that an export has there, over the canvas's colour. */
export async function renderFrame(
  project: Project,
  frame: number,
  drawn: readonly DrawnFrame[],
): Promise<Uint8Array> {
  const plan = planOfFrame(project, frame);
  const films = plan.pictures.filter((layer) => layer.kind === 'film');
  const stop = new AbortController();
  const paths = plan.pictures.flatMap((layer) => (layer.kind === 'strip' ? [] : layer.path));
  const step = <Result>(what: string, work: Promise<Result>) => inTime(stop, what, work, paths);
  return await inRunFolder('velloc-export', async (folder) => {
    // Disposed of when this callback ends, even by an error, and so before `inRunFolder` hears
    // that the work is over.
    await using passes = new ExportPasses(folder, 1 / plan.fps, stop.signal);
    await step('Loading the movie', Promise.all(films.map(({ path }) => requireMovie(path))));
    const whole = await withDrawn(plan, drawn, folder);
    // A look that is gone is missing from the preview, too.
    const ready = await step('Loading the picture', readyPlan(whole, folder, stop.signal, 'pass'));
    const pieces: Buffer[] = [];
    // The end is exclusive: frame 50 at 25 fps gives first 50, end 51 and a start at 2 seconds.
    const slice = sliceOf(ready, { first: frame, end: frame + 1 });
    const take = async (piece: Buffer) => void pieces.push(piece);
    await step('Finding the frame', passes.make(buildOneFrameJob(slice), take, stop.signal));
    return Buffer.concat(pieces);
  });
}

async function withDrawn(
  plan: ExportPlan,
  drawn: readonly DrawnFrame[],
  folder: string,
): Promise<ExportPlan> {
  const { width: w, height: h } = plan;
  // The index ties a layer to its file: with a count of 1, `drawn0_%d.png` stands for
  // `drawn0_0.png` alone, the name written below.
  const layers = drawn.map(({ clipId }, index) => ({
    clipId,
    frames: { pattern: `drawn${index}_%d.png`, count: 1, x: 0, y: 0, w, h },
  }));
  await Promise.all(drawn.map(({ png }, index) => writeFile(join(folder, `drawn${index}_0.png`), png)));
  return withDrawnFrames(plan, { dir: folder, layers }, numberedFiles);
}

async function requireMovie(path: string): Promise<void> {
  await runFfprobe(path).catch(() => {
    throw new Error('The movie could not be read.');
  });
}

/** Ends everything when a step hangs on a disk that no longer answers. Drawing itself may take as long as it needs. */
async function inTime<Result>(
  stop: AbortController,
  what: string,
  work: Promise<Result>,
  paths: readonly string[],
): Promise<Result> {
  // The limit says when to look, not when to stop: every 10 seconds the disks are asked, and only
  // an `asleep` one aborts. A slow step whose disks answer goes on.
  const timer = setInterval(async () => {
    const answers = await Promise.all(paths.map(statsSoon));
    if (answers.includes('asleep')) stop.abort(new Error(`${what} took too long.`));
  }, STEP_LIMIT_MS);
  const stopped = new Promise<never>((_, fail) => {
    stop.signal.addEventListener('abort', () => fail(stop.signal.reason), { once: true });
  });
  try {
    return await Promise.race([work, stopped]);
  } finally {
    // A timer left running could abort a later step.
    clearInterval(timer);
  }
}
