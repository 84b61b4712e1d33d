/*
 * Answers the window's export calls by passing them on to the code that does the work. One runner
 * serves both start and cancel, so a cancel names no export and goes to the runner that the starts
 * share. The save dialogs and the next free name first need the disk of the wanted path to pass a
 * check; the calls for drawn frames go straight through.
 */
import { requireAwake } from '#desktop/host/mediaDisks';
import { finishBeforeEnd } from '../closing';
import { freeFilePath, freeVideoPath } from '../files/freeNames';
import type { Program } from '../program';
import { ExportRunner } from './exportRunner';
import { makeDrawnFolder, removeDrawnFrames, repeatDrawnFrames, writeDrawnFrames } from './frameFolders';
import { renderFrame } from './renderFrame';
import { AUDIO_FORMATS } from './soundFormats';

/** An export gets a free name. */
const replacesNothing = true;
const VIDEO_FILE = { filters: [{ name: 'MP4 video', extensions: ['mp4'] }], replacesNothing };
/**
 * Each entry of AUDIO_FORMATS becomes a filter with its key as the file ending, so a format added
 * there appears in the dialog too.
 */
const AUDIO_FILE = {
  filters: Object.entries(AUDIO_FORMATS).map(([ending, { name }]) => ({ name, extensions: [ending] })),
  replacesNothing,
};

export function registerExportIpc({ bridge, desktop, cleanCopies, effectStems }: Program): void {
  const runner = new ExportRunner({ cleanCopies, effectStems });

  bridge.install({
    // Without a wanted path the spread adds nothing, and the dialog gets no `startPath`.
    pickExportPath: async ({ window }, wanted) =>
      desktop.dialogs.saveFile(
        { ...VIDEO_FILE, ...(wanted && { startPath: freeVideoPath(await awake(wanted)) }) },
        window,
      ),
    pickAudioExportPath: async ({ window }, wanted) =>
      desktop.dialogs.saveFile(
        { ...AUDIO_FILE, ...(wanted && { startPath: freeFilePath(await awake(wanted)) }) },
        window,
      ),
    pickFramesFolder: ({ window }, startFolder) =>
      desktop.dialogs.pickFolder(
        { title: 'Folder for the PNG Frames', ...(startFolder && { startPath: startFolder }) },
        window,
      ),
    nextExportPath: async (_caller, path) => freeVideoPath(await awake(path)),
    exportStart: (caller, project, settings) =>
      finishBeforeEnd(
        runner.start(project, settings, (progress) => caller.push('onExportProgress', progress)),
      ),
    renderFrame: (_caller, project, frame, drawn) => renderFrame(project, frame, drawn),
    exportCancel: () => runner.cancel(),
    makeDrawnFolder: (_caller, neededBytes) => makeDrawnFolder(neededBytes),
    writeDrawnFrames: (_caller, dir, index, first, pngs) => writeDrawnFrames(dir, index, first, pngs),
    repeatDrawnFrames: (_caller, dir, from, index, frames) => repeatDrawnFrames(dir, from, index, frames),
    removeDrawnFrames: (_caller, dir) => removeDrawnFrames(dir),
  });
}

/**
 * Hands the path back so that the check fits inside a call: when it fails, no free name is looked
 * for.
 */
async function awake(path: string): Promise<string> {
  await requireAwake(path);
  return path;
}
