// Makes the files of pictures on a thread of its own.

import { type Encoded, type EncodeTask, encode } from './encode';

addEventListener('message', async ({ data }: MessageEvent<EncodeTask>) => {
  const answer: Encoded = await fileOf(data).catch(({ message }: Error) => message);
  data.answerTo.postMessage(answer);
});

async function fileOf({ picture, options }: EncodeTask): Promise<Blob> {
  const surface = new OffscreenCanvas(picture.width, picture.height);
  surface.getContext('bitmaprenderer')?.transferFromImageBitmap(picture);
  return await encode(surface, options);
}
