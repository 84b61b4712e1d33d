/*
 * Checks the size and place of a clip's picture on the canvas, how stored settings of highlights
 * and shapes are brought into range, and which clips count as moving or drawn. The functions get
 * plain clips and assets, without an editor. Damaged settings are passed on purpose, with casts
 * where the types would refuse them.
 */
import { expect, test } from 'vitest';
import { drawnDoc, isDrawnClip, motionOf, placeClipPicture } from '#shared/compose/clipPicture';
import { defaultTransform, type FitMode } from '#shared/types/project';
import { defaultShape } from '#shared/types/shape';
import { aClip, anAsset, anEvent } from '../support/documents';

/**
 * A landscape picture on a portrait canvas, so that filling and fitting give clearly different
 * sizes.
 */
const place = (fitMode: FitMode, changes = {}) =>
  placeClipPicture(aClip(), anAsset(), 1080, 1920, { ...defaultTransform(fitMode), ...changes });

test('a picture fills the canvas, fits into it or is sized by hand', () => {
  // Filling takes the full height: 1920 × 16 / 9 = 3413.33, wider than the canvas. Fitting takes
  // the full width: 1080 × 9 / 16 = 607.5.
  expect(place('fill')).toEqual({
    width: expect.closeTo(3413.33, 2),
    height: 1920,
    centerX: 540,
    centerY: 960,
  });
  expect(place('fit')).toMatchObject({ width: 1080, height: 607.5 });
  // Scale counts from the fitted size: 1080 × 1.5 = 1620. The offsets move the centre from 540,
  // 960 to 640, 760.
  expect(place('custom', { scale: 1.5, x: 100, y: -200 })).toEqual({
    width: 1620,
    height: 911.25,
    centerX: 640,
    centerY: 760,
  });
  // Without an asset there is no shape to keep, so the picture takes the whole canvas.
  const unknownSize = placeClipPicture(aClip(), undefined, 1080, 1920, defaultTransform('fit'));
  expect(unknownSize).toMatchObject({ width: 1080, height: 1920 });
});

test('a highlight is placed by its own box, which its events change', () => {
  const entry = anAsset({ kind: 'image', highlight: true, width: 256, height: 256 });
  const transform = { ...defaultTransform('fill'), scale: 2, x: 100, y: -50 };
  // Neither the 256 pixels of the asset nor the fill mode decides the size, but x and y still move
  // the centre.
  expect(placeClipPicture(aClip(), entry, 1080, 1920, transform)).toEqual({
    width: 864,
    height: 864,
    centerX: 640,
    centerY: 910,
  });
  const clip = aClip({
    events: [anEvent(0, 0, { params: { boxW: 200 } }), anEvent(1, 2, { params: { boxW: 400 } })],
  });
  expect(placeClipPicture(clip, entry, 1080, 1920, transform, 2).width).toBe(600);
  // Without a time the events are left out, and the width is that of the clip without events.
  expect(placeClipPicture(clip, entry, 1080, 1920, transform).width).toBe(864);
});

test('stored settings of drawn clips are brought within their limits', () => {
  const light = { strength: 52.5, thickness: 'wide', boxW: 9000, color: '#ABCDEF', look: 'disco' };
  const clip = aClip({ highlight: light as never });
  const highlight = drawnDoc('highlight', clip, anAsset({ highlight: true }), 1080, 1920);
  // A word that is not known or no number falls back to a default, as does the missing speed. A
  // number too large is cut to the limit, 9000 to 4000, and a valid colour is only put in lower
  // case.
  expect(highlight).toMatchObject({
    look: 'ring',
    color: '#abcdef',
    strength: 52.5,
    thickness: 2,
    speed: 0.6,
    boxW: 4000,
  });
  const box = {
    kind: 'star',
    fillOpacity: 900,
    strokeWidth: -4,
    fillColor: 'red',
    strokeColor: '#ABCDEF',
    extra: 1,
  };
  const shape = drawnDoc('shape', aClip({ shape: box as never }), anAsset({ shape: 'rect' }), 1920, 1080);
  // Compared as a whole: apart from the two values named here, each field must equal the default,
  // so the unknown kind and the colour red are replaced and the extra field is gone.
  expect(shape).toEqual({ ...defaultShape(1920, 1080), fillOpacity: 100, strokeColor: '#abcdef' });
});

test('only still pictures from files move, and only while an effect is on', () => {
  const photo = anAsset({ kind: 'image', path: '/media/photo.png' });
  const moving = aClip({ motion: { pulse: { amount: 400, speed: 2.03 } } });
  // The amount is cut from 400 to 100, and the speed of 2.03 moves to the nearest step, 2.05.
  expect(motionOf(moving, photo)).toEqual({ pulse: { amount: 100, speed: 2.05 } });
  // An effect that is present but empty counts as on and gets default values; with no effect at
  // all the answer is null.
  expect(motionOf(aClip({ motion: { pulse: {} } as never }), photo)).toEqual({
    pulse: { amount: 40, speed: 1 },
  });
  expect(motionOf(aClip({ motion: {} }), photo)).toBeNull();
  expect(motionOf(moving, anAsset())).toBeNull();
  // A GIF moves by itself. It is known by its ending, in capitals too.
  expect(motionOf(moving, { ...photo, path: '/media/DANCE.GIF' })).toBeNull();
  expect([moving, aClip()].map((clip) => isDrawnClip(clip, photo))).toEqual([true, false]);
  expect(isDrawnClip(aClip(), { ...photo, shape: 'rect' })).toBe(true);
});
