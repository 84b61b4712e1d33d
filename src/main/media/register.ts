/*
 * Wires the windows' requests about media files to the code that answers them. One registration
 * builds a single set of caches and copy makers, which the handlers then share whichever window
 * asks. Two requests reach across: a spectrum may draw on the sound kept for a film, and a
 * waveform can set off a check of the preview copy. Progress of copies goes the other way, pushed
 * to every window.
 */
import { join } from 'node:path';
import type { ProxyProgress } from '#shared/types/media';
import { copyFolder, soundFolder, sweepCopies } from '../files/copyFolder';
import type { Program } from '../program';
import { findAnimation } from './animation';
import { FilmSounds } from './filmSounds';
import { Filmstrips } from './filmstrip';
import { mediaNow } from './mediaNow';
import { partOf } from './partialFiles';
import { PreviewCopies } from './previewCopies';
import { probeMedia } from './probe';
import { requirePicture } from './requirePicture';
import { Spectra } from './spectrum';
import { isSilentForAWhile, Waveforms } from './waveform';

const MEDIA_FILTERS = [
  {
    name: 'Media',
    extensions: (
      'mp4 m4v mov webm mkv avi wmv asf flv mts m2ts ts mxf mpg mpeg vob 3gp ogv dv mp3 wav m4a aac ogg oga opus ' +
      'flac aif aiff wma ac3 eac3 caf amr mka png jpg jpeg heic heif webp gif bmp avif tif tiff tga jp2 srt'
    ).split(' '),
  },
  { name: 'All files', extensions: ['*'] },
];

export function registerMediaIpc({ bridge, desktop, dataFolder }: Program): void {
  const tell = (progress: ProxyProgress) => bridge.pushToEveryWindow('onProxyProgress', progress);
  const copies = new PreviewCopies(swept(copyFolder()), tell, {
    hasGraphicsCard: () => desktop.hasGraphicsCard(),
  });
  // The mark comes after the spread, so it wins over whatever the progress brings along.
  const tellStored = (progress: ProxyProgress) => tell({ ...progress, isStored: true });
  // Shares its folder with the copies above, which have started the sweep already.
  const storedCopies = new PreviewCopies(copyFolder(), tellStored, 'stored');
  const sounds = new FilmSounds(swept(soundFolder()));
  const filmstrips = new Filmstrips(swept(join(dataFolder, 'filmstrips')));
  const waveforms = new Waveforms(swept(join(dataFolder, 'waveforms')));
  const spectra = new Spectra(swept(join(dataFolder, 'spectra')), (path) => sounds.find(path));

  bridge.install({
    pickMediaFiles: ({ window }) => desktop.dialogs.openFiles({ filters: MEDIA_FILTERS }, window),
    probeMedia: async (_caller, path) => {
      const probe = await probeMedia(path);
      // Decodes one frame, so a damaged picture fails the request here although its probe
      // succeeded.
      if (probe.kind === 'image') await requirePicture(path);
      return probe;
    },
    mediaPart: (_caller, path) => partOf(path),
    mediaNow: (_caller, path, knownMark) => mediaNow(path, knownMark),
    preparePlayback: (_caller, ...wish) => copies.prepare(...wish),
    prepareStoredColors: (_caller, ...wish) => storedCopies.prepare(...wish),
    hasGraphicsCard: () => desktop.hasGraphicsCard(),
    getFilmSound: (_caller, path) => sounds.get(path),
    getAnimation: (_caller, path) => findAnimation(path),
    getWaveform: async (_caller, path) => {
      const waveform = await waveforms.getWaveform(path);
      // Takes more than 20 zero peaks in a row: at 100 a second, 21 of them, or 0.21 seconds. The
      // window gets its waveform without waiting for the check.
      if (isSilentForAWhile(waveform)) void copies.checkSilence(path);
      return waveform;
    },
    getSpectrum: (_caller, path) => spectra.getSpectrum(path),
    getFilmstrip: (_caller, path, durationSec) => filmstrips.get(path, durationSec),
  });
}

/** A folder of what can be made again. */
function swept(folder: string): string {
  // Not awaited: registration goes on at once, and requests may come while the sweep still runs.
  void sweepCopies(folder);
  return folder;
}
