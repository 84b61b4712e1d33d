import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inRunFolder } from '#desktop/host/runFolders';
import { ExportPasses } from '#main/export/passes';
import { layerInput } from '#main/export/pictureInputs';
import { type PictureSlice, sliceOf } from '#main/export/pictureSlice';
import { makeSoundMix } from '#main/export/soundMix';
import { buildVideoGraph } from '#main/export/videoGraph';
import { graphFileOption } from '#main/ffmpeg/programs';
import { frameFrom } from '#shared/project/frameSpan';
import type { ReadyPlan, SoundPlan } from '#shared/types/exportPlan';
import { runFfmpeg } from '../support/ffmpeg';

export function wholeEdit(plan: ReadyPlan): PictureSlice {
  return sliceOf(plan, { first: 0, end: frameFrom(plan.durationSec, plan.fps) });
}

/**
 * What FFmpeg makes of a plan's pictures, written without loss. `output` are its options for the result. Tables for
 * colours are looked for in the working folder.
 */
export async function renderPicture(
  plan: ReadyPlan,
  output: readonly string[],
  { withAlpha = false, workingFolder = tmpdir() } = {},
): Promise<Buffer> {
  return await renderSlice(wholeEdit(plan), output, { withAlpha, workingFolder });
}

/** What FFmpeg makes of the pictures of a slice, written without loss. */
export async function renderSlice(
  slice: PictureSlice,
  output: readonly string[],
  { withAlpha = false, workingFolder = tmpdir() } = {},
): Promise<Buffer> {
  const args = slice.pictures.flatMap((layer) => layerInput(layer, slice));
  const graph = buildVideoGraph(slice, { withAlpha });
  return await render(args, graph, ['-map', '[vout]', '-r', `${slice.fps}`, ...output], workingFolder);
}

/** The mix as stereo samples at 48 kHz, without the limiter. */
export async function renderSound(plan: SoundPlan): Promise<Float32Array> {
  const { signal } = new AbortController();
  const pieces: Buffer[] = [];
  const take = async (piece: Buffer) => void pieces.push(piece);
  await inRunFolder('velloc-export', async (folder) => {
    await using passes = new ExportPasses(folder, plan.durationSec, signal);
    await makeSoundMix(passes, plan, take, signal);
  });
  const bytes = Buffer.concat(pieces);
  return new Float32Array(bytes.buffer, bytes.byteOffset, bytes.length / 4);
}

async function render(
  inputs: string[],
  graph: string[],
  output: string[],
  workingFolder?: string,
): Promise<Buffer> {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  try {
    const script = join(folder, 'graph.txt');
    await writeFile(script, graph.join(';\n'));
    // Pictures this small take longer to share out among threads than to work on.
    const small = inputs.flatMap((arg) => (arg === '-i' ? ['-threads', '1', arg] : arg));
    const graphArgs = ['-filter_complex_threads', '1', await graphFileOption(), script];
    return await runFfmpeg([...small, ...graphArgs, ...output], undefined, workingFolder);
  } finally {
    await rm(folder, { recursive: true });
  }
}
