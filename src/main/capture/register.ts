/*
 * Connects the page's capture calls to the files of takes and to the hidden pages that record
 * screens. The raw path that opening a file answers is the key for appending, saving and
 * discarding. Screen pages append to the same recordings directly, through the callback given to
 * them.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { InOrder } from '../files/inOrder';
import type { Program } from '../program';
import { setTakePriority } from './priority';
import { isStamp, Recordings, recordingsFolder } from './recordings';
import { Screens } from './screens';

export function registerCaptureIpc({ bridge, desktop, dataFolder }: Program): void {
  const recordings = new Recordings(join(dataFolder, 'takes'));
  const priorities = new InOrder();
  const screens = new Screens(desktop, (rawPath, data) => recordings.append(rawPath, data));

  bridge.install({
    captureListSources: (_caller, screenCount) => screens.list(screenCount),
    captureSetSource: (_caller, id) => screens.choose(id),
    captureScreenStart: (_caller, rawPath, startAtMs) => screens.start(rawPath, startAtMs),
    captureScreenState: () => screens.state(),
    captureScreenStop: () => screens.stop(),
    captureCloseScreens: () => screens.close(),
    captureOpenFile: (_caller, kind, takeStamp) => recordings.open(kind, takeStamp),
    captureAppend: (_caller, rawPath, data) => recordings.append(rawPath, data),
    captureSave: (_caller, ...recording) => recordings.finish(...recording),
    captureDiscard: (_caller, rawPath) => recordings.discard(rawPath),
    captureFinishLost: async () => {
      // Started before the screens close: it takes the open recordings off the list at once, so a
      // late piece from a screen page is refused.
      const finished = recordings.finishLost();
      await screens.close();
      return finished;
    },
    captureSaveLog: async (_caller, text, takeStamp) => {
      // Only digits and hyphens pass, so a stamp can't lead to another folder.
      const name = `Log ${isStamp(takeStamp) ? takeStamp : 'unknown'}.txt`;
      const path = join(await recordingsFolder(), name);
      await writeFile(path, text);
      return path;
    },
    captureSetPriority: (_caller, on) =>
      priorities.run(async () => setTakePriority(await desktop.processes(), on)),
  });
}
