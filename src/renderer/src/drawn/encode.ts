export const PNG: ImageEncodeOptions = { type: 'image/png' };

/** A surface as a file, PNG unless told otherwise. For threads: the window has `encodeAside`. */
export async function encode(surface: OffscreenCanvas, options = PNG): Promise<Blob> {
  const blob = await surface.convertToBlob(options);
  if (blob.size === 0) throw new Error('The picture could not be made.');
  return blob;
}
