/*
 * Runs the plug-in host on one module and turns the last JSON line it prints into a list of
 * effects. A failed run or an unreadable answer comes back as `why` with no effects, so the scan
 * of the other modules goes on.
 */
import type { FxPlugin } from '#shared/types/fx';
import { runHost } from './runHost';

const SCAN_TIMEOUT_MS = 30_000;

/** Asks a module for its effects. One that fails has none, and says why. */
export async function scanModule(modulePath: string): Promise<{ plugins: FxPlugin[]; why: string }> {
  const signal = AbortSignal.timeout(SCAN_TIMEOUT_MS);
  let answer = '';
  try {
    await runHost('scan', modulePath, {
      signal,
      onLine: (line) => {
        if (line.kind === 'json') answer = line.text;
      },
    });
    return { plugins: readPlugins(answer, modulePath), why: '' };
  } catch (error) {
    const why = signal.aborted ? 'It did not answer within 30 seconds.' : (error as Error).message;
    // `PluginList` stores this too, so a module that timed out isn't asked again until it changes
    // or a full rescan.
    return { plugins: [], why };
  }
}

function readPlugins(answer: string, modulePath: string): FxPlugin[] {
  const found = pluginsIn(answer);
  if (!found) throw new Error('Its answer could not be read.');
  const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
  return found
    .map((one) => ({
      modulePath,
      classId: textOf(one?.classId),
      name: textOf(one?.name),
      vendor: textOf(one?.vendor),
      version: textOf(one?.version),
      category: textOf(one?.category),
    }))
    .filter(({ classId, name }) => classId !== '' && name !== '');
}

function pluginsIn(answer: string): (Record<string, unknown> | null)[] | null {
  try {
    // The text `null` parses, but destructuring it throws, so that ends in the catch as well.
    const { plugins } = JSON.parse(answer);
    return Array.isArray(plugins) ? plugins : null;
  } catch {
    return null;
  }
}
