export const SPECTRUM_SAMPLE_RATE = 44100;
export const SPECTRUM_FFT_SIZE = 2048;
export const SPECTRUM_COLS_PER_SEC = 40;
export const SPECTRUM_BANDS = 96;
export const SPECTRUM_MIN_HZ = 20;
export const SPECTRUM_MAX_HZ = 20000;
export const SPECTRUM_FLOOR_DB = -84;

/** Where band b begins: the bands are evenly spaced in pitch. */
export function bandEdgeHz(b: number, bands: number, minHz: number, maxHz: number): number {
  return minHz * (maxHz / minHz) ** (b / bands);
}

/** 0 at the floor and below, 255 at full scale. */
export function dbToLevel(db: number, floorDb: number): number {
  return Math.min(255, Math.max(0, Math.round(((db - floorDb) / -floorDb) * 255)));
}

/** The power that each level stands for, as a share of full scale. */
export function levelPowers(floorDb: number): Float64Array {
  return Float64Array.from({ length: 256 }, (_, level) =>
    level === 0 ? 0 : 10 ** (((1 - level / 255) * floorDb) / 10),
  );
}
