import { join } from 'node:path';
import { removeAbandonedParts } from '../files/partFile';
import type { Program } from '../program';
import { Filmstrips } from './filmstrip';
import { PreviewCopies } from './previewCopies';
import { probeMedia } from './probe';
import { Spectra } from './spectrum';
import { Waveforms } from './waveform';

const MEDIA_FILTERS = [
  {
    name: 'Media',
    extensions: (
      'mp4 m4v mov webm mkv avi wmv asf flv mts m2ts ts mxf mpg mpeg vob 3gp ogv dv mp3 wav m4a aac ogg oga opus ' +
      'flac aif aiff wma ac3 eac3 caf amr mka png jpg jpeg webp gif bmp srt'
    ).split(' '),
  },
  { name: 'All files', extensions: ['*'] },
];

export function registerMediaIpc({ bridge, desktop, dataFolder }: Program): void {
  const copies = new PreviewCopies(join(dataFolder, 'proxies'), (progress) =>
    bridge.pushToEveryWindow('onProxyProgress', progress),
  );
  const filmstrips = new Filmstrips(join(dataFolder, 'filmstrips'));
  const waveforms = new Waveforms(join(dataFolder, 'waveforms'));
  const spectra = new Spectra(join(dataFolder, 'spectra'));
  for (const folder of ['proxies', 'filmstrips', 'waveforms', 'spectra']) {
    void removeAbandonedParts(join(dataFolder, folder));
  }

  bridge.install({
    pickMediaFiles: ({ window }) => desktop.dialogs.openFiles({ filters: MEDIA_FILTERS }, window),
    probeMedia: (_caller, path) => probeMedia(path),
    preparePlayback: (_caller, path, force) => copies.prepare(path, force === true),
    getWaveform: (_caller, path) => waveforms.getWaveform(path),
    getSpectrum: (_caller, path) => spectra.getSpectrum(path),
    getFilmstrip: (_caller, path, durationSec) => filmstrips.get(path, durationSec),
  });
}
