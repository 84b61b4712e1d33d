import { isEstimated, remuxPlan } from '#shared/media/playability';
import { copyFolder, findCopy } from '../files/copyFolder';
import { FileReplaced } from '../files/replaced';
import { factsOf } from './facts';
import { copyPathOf, writeCopy } from './writeCopy';

/**
 * The file in which FFmpeg finds every moment of this one: itself, or a copy with an index, which the preview may
 * have made already. One that cannot be copied has to do as it is.
 */
export async function indexedCopy(path: string, signal: AbortSignal): Promise<string> {
  const found = await factsOf(path);
  if (!isEstimated(found.facts)) return found.readPath;
  const plan = remuxPlan(found.facts);
  const copyPath = await copyPathOf(copyFolder(), path, found, plan);
  if (await findCopy(copyPath)) return copyPath;
  try {
    await writeCopy(found, plan, copyPath, { signal });
    return copyPath;
  } catch (error) {
    signal.throwIfAborted();
    if (error instanceof FileReplaced) return await indexedCopy(path, signal);
    return found.readPath;
  }
}
