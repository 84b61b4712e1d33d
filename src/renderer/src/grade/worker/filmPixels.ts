// Most films keep their pictures as brightness (Y) and, for each four pixels, two differences of colour (U and V). The
// browser turns whole pictures into RGB before it makes them smaller, and strong blues only roughly.

/** The weights of red and blue in the brightness, by the name that the browser gives the way of keeping colours. */
const WEIGHTS: Readonly<Record<string, readonly [red: number, blue: number]>> = {
  bt709: [0.2126, 0.0722],
  smpte170m: [0.299, 0.114],
  bt470bg: [0.299, 0.114],
};

/** What pure colours look like in pictures that the browser has to convert. */
const WIDE = ['bt2020', 'smpte432'];

/** One pixel of a smaller picture is made of up to so many, across and down. */
const MAX_TAPS = 4;

/** A film's picture in RGB and in a smaller size. Null for one that is kept in another way, or has to be turned. */
export async function filmPixels(
  frame: VideoFrame,
  width: number,
  height: number,
): Promise<ImageData | null> {
  const { format, visibleRect, displayWidth, displayHeight, colorSpace } = frame;
  const weights = WIDE.includes(colorSpace.primaries ?? '') ? undefined : WEIGHTS[colorSpace.matrix ?? ''];
  const isTurned = Boolean((frame as { rotation?: number }).rotation);
  if (format !== 'I420' || !weights || isTurned) return null;
  if (visibleRect?.width !== displayWidth || visibleRect.height !== displayHeight) return null;

  const data = new Uint8Array(frame.allocationSize());
  const layout = await frame.copyTo(data);
  const [y, u, v] = layout as [PlaneLayout, PlaneLayout, PlaneLayout];
  const taps = Math.min(MAX_TAPS, Math.max(1, Math.round(displayWidth / width)));
  const columns = tapsAlong(displayWidth, width, taps);
  const rows = tapsAlong(displayHeight, height, taps);

  const [redWeight, blueWeight] = weights;
  const greenWeight = 1 - redWeight - blueWeight;
  const [black, range, colorRange] = colorSpace.fullRange ? [0, 255, 255] : [16, 219, 224];
  const brightness = 255 / range / taps ** 2;
  const redOfV = (2 * (1 - redWeight) * 255) / colorRange / taps;
  const blueOfU = (2 * (1 - blueWeight) * 255) / colorRange / taps;
  const greenOfV = (-redWeight / greenWeight) * redOfV;
  const greenOfU = (-blueWeight / greenWeight) * blueOfU;

  const [darkest, grey] = [-black * taps ** 2, -128 * taps];
  const pixels = new Uint8ClampedArray(width * height * 4);
  const [lines, blueLines, redLines] = [new Uint32Array(taps), new Uint32Array(taps), new Uint32Array(taps)];
  for (let row = 0, at = 0; row < height; row++) {
    for (let down = 0; down < taps; down++) {
      const line = rows[row * taps + down] as number;
      lines[down] = y.offset + line * y.stride;
      blueLines[down] = u.offset + (line >> 1) * u.stride;
      redLines[down] = v.offset + (line >> 1) * v.stride;
    }
    for (let column = 0, first = 0; column < width; column++, first += taps, at += 4) {
      let bright = darkest;
      let blueness = grey;
      let redness = grey;
      for (let down = 0; down < taps; down++) {
        const start = lines[down] as number;
        for (let across = first; across < first + taps; across++) {
          bright += data[start + (columns[across] as number)] as number;
        }
        // Neighbours share their colour, so those on the diagonal tell enough.
        const shared = (columns[first + down] as number) >> 1;
        blueness += data[(blueLines[down] as number) + shared] as number;
        redness += data[(redLines[down] as number) + shared] as number;
      }
      pixels[at] = brightness * bright + redOfV * redness;
      pixels[at + 1] = brightness * bright + greenOfV * redness + greenOfU * blueness;
      pixels[at + 2] = brightness * bright + blueOfU * blueness;
      pixels[at + 3] = 255;
    }
  }
  return new ImageData(pixels, width);
}

/** For each pixel of the smaller picture, the places of those that it is made of. */
function tapsAlong(sourceLength: number, length: number, taps: number): Uint32Array {
  const step = sourceLength / length / taps;
  return Uint32Array.from({ length: length * taps }, (_, tap) => Math.floor((tap + 0.5) * step));
}
