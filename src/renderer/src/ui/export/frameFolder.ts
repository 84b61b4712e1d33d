/*
 * Describes the export of a picture as a folder of PNG frames, as one object of texts and
 * callbacks. The plan gives the figure and note to show, or null when there is nothing to write.
 * The pick callback settles a path for a new folder, and the settings carry the flag that asks for
 * PNG frames. The remaining callbacks turn progress and the outcome into words.
 */
import { fileNameOf, folderOf, joinPath } from '#shared/paths';
import { frameFrom } from '#shared/project/frameSpan';
import type { ExportPlan } from '#shared/types/exportPlan';
import { percent, plural } from '#shared/words';
import { ports } from '../../state/ports';
import { outputStem } from './destination';
import type { FileExport } from './fileExportCard';

/** The picture as a folder of PNG frames, see-through where nothing is drawn. */
export const frameFolder: FileExport = {
  label: 'Frames',
  icon: 'export-frames',
  name: 'Export PNG Frames (Alpha)...',
  feature: 'Export PNG Frames',
  desc:
    'Write the picture as 32-bit PNG frames (RGBA, one file per frame, no sound) into a new folder. Where no clip ' +
    'is drawn the frame is see-through, so chroma-keyed clips keep their key as the alpha. Asks for a folder ' +
    'first. Press again while it runs to cancel.',
  contentOf: (plan) => {
    const { pictures, durationSec, fps, width, height } = plan;
    // Null stands for an empty export: no picture layers, or a length of zero or less.
    if (pictures.length === 0 || durationSec <= 0) return null;
    return {
      figure: String(frameFrom(durationSec, fps)),
      unit: 'frames',
      note: `32-bit PNG frames, ${width} x ${height}. ${alphaWords(plan)}`,
    };
  },
  emptyNote: 'Nothing on the timeline is seen.',
  emptyRefusal:
    'Export PNG Frames: nothing on the timeline is seen. Show a video track or put a clip on one.',
  pick: async (store, last) => {
    const stem = outputStem(store);
    // The last destination wins over the project's own stem as the place to start. An empty folder
    // name is passed as undefined, not as a path.
    const folder = await ports.main.pickFramesFolder(folderOf(last ?? stem) || undefined);
    // A pick that gave no folder is handed on as it is. Otherwise a stem ending in "trip" gives a
    // "trip_frames" folder inside the picked one.
    return folder && joinPath(folder, `${fileNameOf(stem)}_frames`);
  },
  settings: () => ({ crf: 0, pngFrames: true }),
  progressNote: ({ fraction }) => `Writing frames: ${percent(fraction)}.`,
  savedNote: (name) => `Saved in ${name}.`,
  canceledNote: () => 'Cancelled. No frames were kept.',
  doneStatus: (name) => `Exported PNG frames to ${name}`,
};

function alphaWords({ pictures }: ExportPlan): string {
  // Strip layers are ruled out before their key is looked at, so they never count as keyed.
  const keyed = pictures.filter((layer) => layer.kind !== 'strip' && layer.key).length;
  return keyed > 0
    ? `${plural(keyed, 'keyed clip')} to alpha.`
    : 'No keyed clips: alpha only where nothing is drawn.';
}
