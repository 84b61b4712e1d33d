/*
 * Puts the desktop host together: storage, system dialogs, the page server, visible windows and
 * hidden pages. The server turns to the functions here for a page's boot data, its calls and its
 * new connections, and each is directed by window id, to the hidden pages first and otherwise to
 * an open window. The returned Desktop is a thin front over these parts, and stopping it ends them
 * all.
 */
import { join } from 'node:path';
import { HOST_CALLS } from '../wire/messages';
import { readClipboardPicture, writeClipboardPicture } from './clipboard';
import { systemDialogs } from './dialogs';
import { pathOfHeldFile } from './fileInfo';
import { sweepHalfMade } from './halfMade';
import { HiddenPages } from './hiddenPages';
import { openAddress, revealFile } from './outside';
import { startServer } from './server';
import { openStorage } from './storage';
import type { Desktop, DesktopOptions } from './types';
import type { HostWindow } from './window';
import { createWindows } from './windows';

export async function startDesktop(options: DesktopOptions): Promise<Desktop> {
  const { events, pageFolder, devServer, dataFolder } = options;
  const storage = openStorage(join(dataFolder, 'storage'));
  const dialogs = systemDialogs(storage);
  // Not awaited: the start doesn't depend on the sweep of this folder.
  void sweepHalfMade(join(dataFolder, 'unfinished'));

  // Throws for a closed window, so a late call to answer ends in an error instead of acting on a
  // window that is gone.
  function windowOf(id: number): HostWindow {
    const window = windows.open.find((one) => one.id === id);
    if (!window) throw new Error('This window has closed.');
    return window;
  }

  // The names in HOST_CALLS handled here never reach events.call; any other name goes to it with
  // the window itself, not its id.
  async function answer(windowId: number, name: string, args: readonly unknown[]): Promise<unknown> {
    if (hiddenPages.has(windowId)) return hiddenPages.answer(windowId, name, args);
    const window = windowOf(windowId);
    const [first, second] = args;
    switch (name) {
      case HOST_CALLS.store:
        // null is passed on as null: String(null) would store the text "null".
        return storage.write(String(first), second === null ? null : String(second));
      case HOST_CALLS.fileInfo:
        return pathOfHeldFile(window.page, String(first));
      case HOST_CALLS.quit:
        return events.quitRequested();
      default:
        return events.call(window, name, args);
    }
  }

  // The callbacks name hiddenPages and windows, which are made below because both need the server.
  // A callback that reached for them before then would throw.
  const server = await startServer({
    pageFolder,
    ...(devServer ? { devServer } : {}),
    bootData: (windowId) => ({ windowId, platform: process.platform, storage: storage.readAll() }),
    call: answer,
    connected: (windowId, connection) => {
      if (hiddenPages.has(windowId)) hiddenPages.connected(windowId);
      else windowOf(windowId).connect(connection);
    },
  });
  const hiddenPages = new HiddenPages(server);
  const windows = createWindows(options, server, dialogs);

  return {
    openWindow: windows.openWindow,
    // A copy, so a caller's loop isn't upset when a window opens or closes meanwhile.
    get windows() {
      return [...windows.open];
    },
    dialogs,
    clipboard: {
      read: (window) => readClipboardPicture(windowOf(window.id).page),
      write: (window, png) => writeClipboardPicture(windowOf(window.id).page, png),
    },
    openAddress,
    revealFile,
    openHiddenPage: (hidden) => hiddenPages.open(hidden),
    processes: async () => {
      const browsers = await Promise.all([windows.processes(), hiddenPages.processes()]);
      // This process comes first, followed by those of the browsers.
      return [{ id: process.pid, type: 'main' }, ...browsers.flat()];
    },
    hasGraphicsCard: () => windows.hasGraphicsCard(),
    async stop() {
      // An open dialog is ended as cancelled, so that its caller isn't left waiting during the
      // stop.
      dialogs.close();
      await Promise.all([windows.stop(), hiddenPages.stop(), server.stop()]);
    },
  };
}
