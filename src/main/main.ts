/*
 * Starts the program and brings it to its end. The start opens the data folder, starts the
 * desktop, builds the services that the groups share, lets each group install its calls on the
 * bridge, and opens the window last. Closing the window, a request to quit and a first signal go
 * through one close guard; its callback finishes work, stops the desktop and child programs,
 * cleans up and leaves the process. A second signal skips the guard and goes straight to that end.
 */
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { startDesktop } from '#desktop/host/desktop';
import { hasScreen } from '#desktop/host/screen';
import type { Desktop } from '#desktop/host/types';
import { Bridge } from './bridge';
import { registerCaptionsIpc } from './captions/register';
import { registerPrompterIpc } from './capture/prompter';
import { registerCaptureIpc } from './capture/register';
import { CloseGuard, cleanUpWork, finishWork, registerCloseIpc } from './closing';
import { CleanCopies } from './denoise/cleanCopies';
import { registerDenoiseIpc } from './denoise/register';
import { devToolsAllowed, registerDevToolsIpc } from './devTools';
import { registerExportIpc } from './export/register';
import { registerFeedbackIpc } from './feedback/register';
import { registerAutosaveIpc } from './files/autosave';
import { registerPictureIpc, registerStoryboardIpc, registerTitleIpc } from './files/pictures';
import { registerProjectIpc } from './files/projectFiles';
import { ProjectVersions } from './files/projectVersions';
import { registerRelinkIpc } from './files/relink';
import { buildFolder, holdBuild, isPackaged, openDataFolder } from './folders';
import { EffectStems } from './fx/effectStems';
import { PluginList } from './fx/pluginList';
import { registerFxIpc } from './fx/register';
import { GoogleApiKey } from './google/apiKey';
import { registerGradeIpc } from './grade/register';
import { registerImageSequenceIpc } from './imageSequence/register';
import { registerMcpIpc } from './mcp/register';
import { registerMediaIpc } from './media/register';
import { endAllPrograms } from './process/runProgram';
import type { Program } from './program';
import { registerPublishIpc } from './publish/register';
import { registerRevealIpc } from './reveal';
import { Sealer } from './secrets/sealer';
import { registerThumbnailIpc } from './thumbnail/register';
import { registerWebsiteIpc } from './website';
import { registerYouTubeIpc } from './youtube/register';

declare const __BUILD_STAMP__: string;

const END_LIMIT_MS = 5000;
const FILES_LIMIT_MS = 500;

/** Installed in this order, before the window is made, so that the page's first calls are always answered. */
const GROUPS: readonly ((program: Program) => void)[] = [
  registerMediaIpc,
  registerProjectIpc,
  registerStoryboardIpc,
  registerTitleIpc,
  registerPictureIpc,
  registerRevealIpc,
  registerGradeIpc,
  registerCaptionsIpc,
  registerExportIpc,
  registerImageSequenceIpc,
  registerAutosaveIpc,
  registerRelinkIpc,
  registerWebsiteIpc,
  registerDevToolsIpc,
  registerFxIpc,
  registerDenoiseIpc,
  registerMcpIpc,
  registerPublishIpc,
  registerThumbnailIpc,
  registerYouTubeIpc,
  registerFeedbackIpc,
  registerCaptureIpc,
  registerPrompterIpc,
  registerCloseIpc,
];

/**
 * A packaged program ignores both environment variables.
 */
const devServer = isPackaged ? undefined : process.env.VELLOC_DEV_SERVER;
/**
 * Text that is no number gives NaN, which is falsy like 0, so no debug port is passed on.
 */
const debugPort = isPackaged ? 0 : Number(process.env.VELLOC_DEBUG_PORT ?? 0);

/**
 * With a dev server the declared stamp is never evaluated, so it need not exist then.
 */
const buildStamp = devServer ? 'dev' : __BUILD_STAMP__;

/** An error in one place must not take the window and the user's work with it. */
function surviveErrors(): void {
  // Without a listener, writing to the console of a closed terminal is an error, and so is reporting that one.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  // Having a listener is what keeps Node.js from ending the process on such an error.
  process.on('uncaughtException', (error) => console.error('Velloc: unexpected error:', error));
  process.on('unhandledRejection', (reason) => console.error('Velloc: unexpected error:', reason));
}

/** Node.js itself would wait for files on a disk that has stopped answering. */
async function leave(): Promise<void> {
  // File requests still under way get 500 ms, looked at every 10 ms. After that the process kills
  // itself, because a normal exit could hang on them.
  const untilMs = performance.now() + FILES_LIMIT_MS;
  while (process.getActiveResourcesInfo().some((name) => name.startsWith('FSReq'))) {
    if (performance.now() > untilMs) process.kill(process.pid, 'SIGKILL');
    await setTimeout(10);
  }
  process.exit(0);
}

async function start(): Promise<void> {
  surviveErrors();
  holdBuild();
  if (!hasScreen()) console.log('Sorvane: there is no screen here, so its window stays invisible.');
  const folder = openDataFolder();

  // Asked for later, as `desktop` has no value yet: reading it before startDesktop has answered
  // would throw.
  const bridge = new Bridge(() => desktop.windows);
  const end = async () => {
    // Stopping gets 5 seconds at most, so a desktop or program that hangs cannot keep the cleaning
    // up from its turn.
    await Promise.race([Promise.all([desktop.stop(), endAllPrograms()]), setTimeout(END_LIMIT_MS)]);
    await cleanUpWork();
    await leave();
  };
  const signals = new EndSignals();
  const closeGuard = new CloseGuard(async () => {
    // When a signal came within the last minute, unfinished work is not waited for.
    if (!signals.cameLately) await finishWork();
    await end();
  });

  const desktop: Desktop = await startDesktop({
    name: 'Sorvane',
    title: `Sorvane  ${buildStamp}`,
    backgroundColor: '#040507',
    size: { width: 1680, height: 950 },
    minSize: { width: 1100, height: 700 },
    pageFolder: join(buildFolder, 'renderer'),
    dataFolder: folder,
    devToolsAllowed,
    ...(devServer ? { devServer } : {}),
    ...(debugPort ? { debugPort } : {}),
    events: {
      call: (window, name, args) => bridge.answer(window, name, args),
      closeRequested: (window) => closeGuard.closeRequested(window),
      pageGone: (_window, reason) => console.warn(`Velloc: the window's page has gone: ${reason}`),
      closed: () => closeGuard.closed(),
      quitRequested: () => closeGuard.quitRequested(desktop.windows[0]),
      processGone: (kind, reason) => console.warn(`[${kind}] ${kind.toUpperCase()} process gone: ${reason}`),
    },
  });

  const sealer = new Sealer();
  // The same copies go to the program and to the effect stems below, so both work on one state.
  const cleanCopies = new CleanCopies(folder, (progress) =>
    bridge.pushToEveryWindow('onCleanProgress', progress),
  );
  const plugins = new PluginList(folder);
  const program: Program = {
    bridge,
    desktop,
    dataFolder: folder,
    buildStamp,
    projectVersions: new ProjectVersions(),
    cleanCopies,
    sealer,
    apiKey: new GoogleApiKey(folder, sealer),
    plugins,
    effectStems: new EffectStems(folder, plugins, cleanCopies),
  };
  for (const register of GROUPS) register(program);
  // Has to follow the loop, since the groups fill the bridge one by one.
  bridge.requireWhole();
  // Listening starts once the calls are installed, so a signal that asks to quit finds them there.
  // The end is handed over as well, for the second signal.
  signals.listen(() => closeGuard.quitRequested(desktop.windows[0]), end);
  await desktop.openWindow();
}

/** Who logs out or closes a terminal sends two signals at once, and npm hands on one that the program has as well. */
const SAME_WISH_MS = 250;

/** The first signal asks as the close key does; the second ends the program at once. */
class EndSignals {
  /**
   * Makes the time since the last signal infinite, so the first one is neither dropped as a repeat
   * nor taken for a second.
   */
  #lastMs = -Infinity;

  /** Long after a signal the user has kept the program, and goes on working. */
  get cameLately(): boolean {
    return performance.now() - this.#lastMs < 60_000;
  }

  listen(ask: () => void, end: () => Promise<void>): void {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
      process.on(signal, () => {
        // Signals at 0, 100 and 3000 ms: the first asks, the next is dropped without moving the
        // time, the third ends the program. Had the third come after 70 seconds, it would ask
        // again.
        if (performance.now() - this.#lastMs < SAME_WISH_MS) return;
        // Read before the time is renewed; afterwards it would be true for every signal.
        const isSecond = this.cameLately;
        this.#lastMs = performance.now();
        if (isSecond) void end();
        else ask();
      });
    }
  }
}

// Without this catch a failed start would reach the listener for rejections, which merely logs it,
// and the process could stay on without a window.
start().catch((error: Error) => {
  console.error(`Velloc: could not start: ${error.message}`);
  process.exit(1);
});
