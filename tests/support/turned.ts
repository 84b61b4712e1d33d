import { readFile, writeFile } from 'node:fs/promises';

/** Cameras store a picture as the sensor saw it and note in the file how to turn it for showing. */

/** Notes in an MP4 or MOV file that its first track is shown a quarter turn clockwise. */
export async function noteVideoTurn(path: string, storedHeight: number): Promise<void> {
  const file = await readFile(path);
  const header = file.indexOf('tkhd', file.lastIndexOf('moov'));
  // Behind the name: version, times, id, duration, layer and volume.
  const matrix = header + 44;
  const one = 0x10000;
  const values = [0, one, 0, -one, 0, 0, storedHeight * one, 0, 0x40000000];
  for (const [index, value] of values.entries()) file.writeInt32BE(value, matrix + index * 4);
  await writeFile(path, file);
}

/** Notes in a JPEG file that it is shown a quarter turn clockwise. */
export async function notePhotoTurn(path: string): Promise<void> {
  const file = await readFile(path);
  const exif = Buffer.from(
    // An EXIF segment of 34 bytes: one entry, "orientation" (0x0112), a short whose value is 6.
    'ffe10022' + '457869660000' + '4d4d002a00000008' + '0001' + '011200030000000100060000' + '00000000',
    'hex',
  );
  await writeFile(path, Buffer.concat([file.subarray(0, 2), exif, file.subarray(2)]));
}
