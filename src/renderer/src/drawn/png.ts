/*
 * Encodes a surface as PNG bytes, and turns a blob into bare base64 text.
 */
import { encodeAside } from './encodeAside';

/** A surface as a PNG file. */
export async function pngBytes(surface: OffscreenCanvas): Promise<Uint8Array> {
  return new Uint8Array(await (await encodeAside(surface)).arrayBuffer());
}

export async function base64Of(blob: Blob): Promise<string> {
  const reader = new FileReader();
  const read = new Promise((resolve, reject) => {
    reader.onload = resolve;
    reader.onerror = () => reject(reader.error);
  });
  reader.readAsDataURL(blob);
  await read;
  // Everything up to the comma is the data URL's header: `data:image/png;base64,iVBO` leaves
  // `iVBO`.
  return (reader.result as string).replace(/^.*,/, '');
}
