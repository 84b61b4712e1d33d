import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { findBrowser } from '#desktop/host/programs';

/** Chromium works as with a graphics card, which the processor emulates. */
const SWITCHES =
  '--use-gl=angle --use-angle=swiftshader --enable-unsafe-swiftshader --ignore-gpu-blocklist --enable-gpu-rasterization';

/** The environment in which the program's window is drawn by a graphics card, as nearly everybody has one. */
export async function withGraphicsCard(folder: string): Promise<NodeJS.ProcessEnv> {
  const browser = join(folder, 'browser-with-card');
  await writeFile(browser, `#!/bin/sh\nexec "${findBrowser()}" ${SWITCHES} "$@"\n`, { mode: 0o755 });
  return { VELLOC_BROWSER: browser };
}
