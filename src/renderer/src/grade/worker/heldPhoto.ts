/** How long a photo is kept after it was last read. */
const KEEP_MS = 10_000;

let held: { readonly address: string; readonly photo: Promise<ImageBitmap> } | null = null;
let letGoTimer = 0;

/** A whole photo. It is kept for a while: a large one takes long to decode, and is read again and again. */
export function holdPhoto(address: string): Promise<ImageBitmap> {
  if (held?.address !== address) {
    letGo();
    held = { address, photo: readPhoto(address) };
    // The next reader tries again.
    held.photo.catch(letGo);
  }
  clearTimeout(letGoTimer);
  letGoTimer = setTimeout(letGo, KEEP_MS);
  return held.photo;
}

function letGo(): void {
  held?.photo.then((photo) => photo.close()).catch(() => {});
  held = null;
}

async function readPhoto(address: string): Promise<ImageBitmap> {
  const response = await fetch(address);
  return await createImageBitmap(await response.blob());
}
