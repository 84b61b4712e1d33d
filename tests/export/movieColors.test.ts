/*
 * Pins two decisions taken from a movie's colour fields: which FFmpeg filter, if any, brings it to
 * HD colours, and whether a window shows it right by itself, with and without a graphics card.
 * Both tables start from one plain H.264 movie of 1080 lines and override a few fields, so two
 * neighbouring rows show which field tips the answer. A null in the first table means that no
 * filter is given.
 */
import { expect, test } from 'vitest';
import { isShownRight, toHdColors } from '#main/colors/movieColors';

const hd = { codec_name: 'h264', pix_fmt: 'yuv420p', height: 1080 };
/**
 * Spread this first and a single field after it: the later one wins, which is how rows mix a
 * matrix, primaries and curve that disagree.
 */
const all = (way: string) => ({ color_space: way, color_primaries: way, color_transfer: way });

// As Chromium shows them: it believes a movie only when nothing is left open.
test.each([
  ['HD that says nothing', hd, null],
  ['HD that says what is usual', { ...hd, ...all('bt709'), color_range: 'tv' }, null],
  ['HD of the older kind', { ...hd, ...all('smpte170m') }, /ispace=smpte170m:irange=tv/],
  ['HD that says half of it', { ...hd, color_space: 'smpte170m' }, 'setparams=range=tv:colorspace=bt709'],
  ['few lines', { ...hd, height: 576 }, /ispace=smpte170m:irange=tv/],
  ['few lines of the newer kind', { ...hd, height: 576, ...all('bt709') }, null],
  ['a recording', { ...hd, ...all('bt709'), color_range: 'pc' }, 'setparams=range=pc:colorspace=bt709'],
  ['a camera that stores photos', { ...hd, color_range: 'pc' }, /ispace=smpte170m:irange=pc/],
  ['a range without the rest', { ...hd, color_space: 'bt470bg', color_range: 'pc' }, /range=tv/],
  [
    'Motion JPEG, which is copied for the player',
    { ...hd, codec_name: 'mjpeg', pix_fmt: 'yuvj422p', color_space: 'bt470bg', color_range: 'pc' },
    /ispace=bt470bg:irange=pc/,
  ],
  [
    'wide colours',
    { ...hd, ...all('bt2020'), color_space: 'bt2020nc' },
    /in_color_matrix=bt2020:.*light-bt2020-/,
  ],
  [
    'the curve of old television',
    { ...hd, ...all('bt709'), color_transfer: 'bt470bg' },
    /light-bt709-bt470bg/,
  ],
  [
    'wide colours without a curve',
    { ...hd, color_space: 'bt2020nc', color_primaries: 'bt2020' },
    'setparams=range=tv:colorspace=bt709',
  ],
  ['VP9 with few lines that says nothing', { ...hd, codec_name: 'vp9', height: 480 }, null],
  [
    'AV1 in 10 bits that says nothing',
    { ...hd, codec_name: 'av1', pix_fmt: 'yuv420p10le' },
    /ispace=smpte170m:irange=tv/,
  ],
  ['VP9, which has no more to say', { ...hd, codec_name: 'vp9', color_space: 'bt470bg' }, /ispace=bt470bg/],
])('%s', (_, movie, filter) => {
  // A pattern pins just the part of the filter that the row is about, while a string or null has
  // to match whole.
  if (filter instanceof RegExp) expect(toHdColors(movie)).toMatch(filter);
  else expect(toHdColors(movie)).toBe(filter);
});

/**
 * Matrix and primaries stay open here. The curve alone turns the answer without a card from true
 * to false, as the first and fourth row show.
 */
const hdr = { ...hd, color_transfer: 'arib-std-b67' };

// By the codec, where colours were measured in windows with and without a graphics card.
test.each([
  ['an HDR film', hdr, true, false],
  ['an HDR film of a phone', { ...hdr, codec_name: 'hevc', pix_fmt: 'yuv420p10le' }, true, false],
  ['an HDR film of a browser', { ...hdr, codec_name: 'vp9', pix_fmt: 'yuv420p10le' }, false, false],
  ['a film that says nothing', hd, true, true],
  ['a film of a browser that says nothing', { ...hd, codec_name: 'av1' }, true, false],
  ['a film of a browser that says all', { ...hd, codec_name: 'av1', ...all('bt709') }, true, true],
])('whether the window itself shows %s right', (_, movie, withCard, withoutCard) => {
  expect([isShownRight(movie, true), isShownRight(movie, false)]).toEqual([withCard, withoutCard]);
});
