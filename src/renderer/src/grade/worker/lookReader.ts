import { parseCube } from '#shared/grade/cubeLut';

// Reads one look's text on a thread of its own: the largest take seconds.

addEventListener('message', ({ data }: MessageEvent<string>) => {
  const reading = parseCube(data);
  postMessage(reading, reading.ok ? [reading.lut.data.buffer] : []);
});
