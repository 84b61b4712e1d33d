// Draws the frames of an export on a thread of its own.

import { ClipIndex } from '#shared/project/clipIndex';
import { createEmptyProject } from '#shared/types/project';
import { drawFrame, planFrames } from './clipFrames';
import type { FromDrawer, ToDrawer } from './messages';

let index = new ClipIndex(createEmptyProject('', 'portrait_1080p'));
let image: ImageBitmap | null = null;

addEventListener('message', ({ data }: MessageEvent<ToDrawer>) => {
  if (data.kind === 'project') {
    index = new ClipIndex(data.project);
  } else if (data.kind === 'image') {
    image?.close();
    image = data.image;
  } else {
    void answer(data).then((message: FromDrawer) => postMessage(message));
  }
});

async function answer(asked: Extract<ToDrawer, { id: number }>): Promise<FromDrawer> {
  const { id, clipId } = asked;
  try {
    if (asked.kind === 'plan') return { id, answer: planFrames(index, clipId) };
    return { id, answer: await drawFrame(index, clipId, asked.frame, asked.box, image) };
  } catch (error) {
    return { id, failure: (error as Error).message };
  }
}
