/*
 * Builds the description of a sound-only export, from its texts to its settings. The plan's sounds
 * and length decide whether there is anything to write, and the mixed sound is then asked for by a
 * flag in the settings.
 */
import { plural } from '#shared/words';
import { ports } from '../../state/ports';
import { outputStem } from './destination';
import { exportLoudnessLufs, formatLength, loudnessWords, progressSentence } from './exportWords';
import type { FileExport } from './fileExportCard';

/** The mixed sound alone. */
export function soundFile(crf: () => number): FileExport {
  return {
    label: 'Audio',
    icon: 'export-audio',
    name: 'Export Audio Only...',
    feature: 'Export Audio',
    desc:
      'Write just the sound of the edit (every clip you can hear, mixed) to an MP3, WAV or M4A. No picture. ' +
      'Asks where first. Press again while it runs to cancel.',
    contentOf: ({ sounds, durationSec }) => {
      if (sounds.length === 0 || durationSec <= 0) return null;
      // Splits the worded length at its space into a figure and a unit. A missing part becomes an
      // empty text.
      const [figure = '', unit = ''] = formatLength(durationSec).split(' ');
      return { figure, unit, note: `${plural(sounds.length, 'sound clip')}, mixed. ${loudnessWords()}` };
    },
    emptyNote: 'Nothing on the timeline can be heard.',
    emptyRefusal:
      'Export Audio: nothing on the timeline can be heard. Unmute a track or put a clip with sound on it.',
    // The last path is offered again whole, with its file type. Only the first time is an MP3 name
    // made from the project's stem.
    pick: (store, last) => ports.main.pickAudioExportPath(last ?? `${outputStem(store)}.mp3`),
    // Quality and loudness are read at each call, so changes made after this object was built
    // still count.
    settings: () => ({ crf: crf(), audioOnly: true, loudnessLufs: exportLoudnessLufs() }),
    progressNote: progressSentence,
    savedNote: (name) => `Saved as ${name}.`,
    canceledNote: (name) => `Cancelled. ${name} was not written or changed.`,
    doneStatus: (name) => `Exported the audio to ${name}`,
  };
}
