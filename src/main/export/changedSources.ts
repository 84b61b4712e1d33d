import { statsSoon } from '#desktop/host/mediaDisks';
import { fileNameOf } from '#shared/paths';
import type { ExportPlan } from '#shared/types/exportPlan';
import { contentMark } from '../media/mediaNow';

/**
 * An export reads its files piece by piece. The answered function says which of them have changed since: what was
 * written is then made of both. Empty when none has.
 */
export function noteSources({ pictures, sounds }: ExportPlan): () => Promise<string> {
  const files = pictures.filter((layer) => layer.kind !== 'strip');
  const paths = [...new Set([...files, ...sounds].map(({ path }) => path))];
  const look = () => Promise.all(paths.map(markOf));
  const atStart = look();
  return async () => {
    const [before, now] = [await atStart, await look()];
    const changed = paths.filter((_, index) => before[index] && now[index] && before[index] !== now[index]);
    if (changed.length === 0) return '';
    return `Changed during the export: ${changed.map(fileNameOf).join(', ')}. Export again to have it as it is now.`;
  };
}

/** Null when the file is gone or its disk does not answer. */
async function markOf(path: string): Promise<string | null> {
  const stats = await statsSoon(path);
  return stats && stats !== 'asleep' ? contentMark(stats) : null;
}
