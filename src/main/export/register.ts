import { requireAwake } from '#desktop/host/mediaDisks';
import { finishBeforeEnd } from '../closing';
import type { Program } from '../program';
import { ExportRunner } from './exportRunner';
import {
  makeHighlightDir,
  removeHighlightFrames,
  repeatHighlightFrames,
  writeCaptionFrames,
  writeHighlightFrames,
} from './frameFolders';
import { freeFilePath, freeVideoPath } from './freeNames';
import { renderFrame } from './renderFrame';

/** An export gets a free name. */
const replacesNothing = true;
const VIDEO_FILE = { filters: [{ name: 'MP4 video', extensions: ['mp4'] }], replacesNothing };
const AUDIO_FILE = {
  filters: [
    { name: 'MP3 audio', extensions: ['mp3'] },
    { name: 'WAV audio', extensions: ['wav'] },
    { name: 'M4A audio', extensions: ['m4a'] },
  ],
  replacesNothing,
};

export function registerExportIpc({ bridge, desktop, cleanCopies, effectStems }: Program): void {
  const runner = new ExportRunner({ cleanCopies, effectStems });

  bridge.install({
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
    writeCaptionFrames: (_caller, ...captions) => writeCaptionFrames(...captions),
    makeHighlightDir: (_caller, neededBytes) => makeHighlightDir(neededBytes),
    writeHighlightFrames: (_caller, dir, index, first, pngs) => writeHighlightFrames(dir, index, first, pngs),
    repeatHighlightFrames: (_caller, dir, from, index, frames) =>
      repeatHighlightFrames(dir, from, index, frames),
    removeHighlightFrames: (_caller, dir) => removeHighlightFrames(dir),
  });
}

async function awake(path: string): Promise<string> {
  await requireAwake(path);
  return path;
}
