// Makes the files of pictures on a thread of its own.

import { serve } from '#desktop/page/threads/serve';
import { encode } from './encode';

const jobs = {
  encode(picture: ImageBitmap, options: ImageEncodeOptions): Promise<Blob> {
    const surface = new OffscreenCanvas(picture.width, picture.height);
    surface.getContext('bitmaprenderer')?.transferFromImageBitmap(picture);
    return encode(surface, options);
  },
};
export type EncoderJobs = typeof jobs;

serve(jobs);
