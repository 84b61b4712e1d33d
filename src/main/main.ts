import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { startDesktop } from '#desktop/host/desktop';
import { hasScreen } from '#desktop/host/screen';
import type { Desktop } from '#desktop/host/types';
import { Bridge } from './bridge';
import { CloseGuard, registerCloseIpc } from './closing';
import { devToolsAllowed, registerDevToolsIpc } from './devTools';
import { dataFolder, isPackaged, programFolder } from './folders';
import type { Program } from './program';
import { registerWebsiteIpc } from './website';

declare const __BUILD_STAMP__: string;

/** Installed in this order, before the window is made, so that the page's first calls are always answered. */
const GROUPS: readonly ((program: Program) => void)[] = [
  registerWebsiteIpc,
  registerDevToolsIpc,
  registerCloseIpc,
];

const devServer = isPackaged ? undefined : process.env.VELLOC_DEV_SERVER;
const debugPort = isPackaged ? 0 : Number(process.env.VELLOC_DEBUG_PORT ?? 0);

function windowTitle(): string {
  return `Sorvane  ${devServer ? 'dev' : __BUILD_STAMP__}`;
}

/** An error in one place must not take the window and the user's work with it. */
function surviveErrors(): void {
  process.on('uncaughtException', (error) => console.error('Velloc: unexpected error:', error));
  process.on('unhandledRejection', (reason) => console.error('Velloc: unexpected error:', reason));
}

async function start(): Promise<void> {
  surviveErrors();
  if (!hasScreen()) console.log('Sorvane: there is no screen here, so its window stays invisible.');
  const folder = dataFolder();
  mkdirSync(folder, { recursive: true });

  const bridge = new Bridge(() => desktop.windows);
  const end = async () => {
    await desktop.stop();
    process.exit(0);
  };
  const closeGuard = new CloseGuard(() => void end());

  const desktop: Desktop = await startDesktop({
    title: windowTitle(),
    backgroundColor: '#040507',
    size: { width: 1680, height: 950 },
    minSize: { width: 1100, height: 700 },
    pageFolder: join(programFolder, 'build/renderer'),
    dataFolder: folder,
    devToolsAllowed,
    ...(devServer ? { devServer } : {}),
    ...(debugPort ? { debugPort } : {}),
    events: {
      call: (window, name, args) => bridge.answer(window, name, args),
      closeRequested: (window) => closeGuard.closeRequested(window),
      pageGone: (window, reason) => {
        console.warn(`Velloc: the window's page has gone: ${reason}`);
        window.allowClose();
      },
      closed: () => closeGuard.closed(),
      activated: () => void desktop.openWindow(),
      quitRequested: () => closeGuard.quitRequested(desktop.windows[0]),
      processGone: (kind, reason) => console.warn(`[${kind}] ${kind.toUpperCase()} process gone: ${reason}`),
    },
  });

  for (const register of GROUPS) register({ bridge, desktop, dataFolder: folder });
  endOnSignals(() => closeGuard.quitRequested(desktop.windows[0]), end);
  await desktop.openWindow();
}

/** The first signal asks as the close key does; the second ends the program at once. */
function endOnSignals(ask: () => void, end: () => Promise<void>): void {
  let asked = false;
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      if (asked) void end();
      else ask();
      asked = true;
    });
  }
}

start().catch((error: Error) => {
  console.error(`Velloc: could not start: ${error.message}`);
  process.exit(1);
});
