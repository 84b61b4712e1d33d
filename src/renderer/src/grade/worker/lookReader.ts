// Reads one look's text on a thread of its own: the largest take seconds.

import { moved } from '#desktop/page/threads/messages';
import { serve } from '#desktop/page/threads/serve';
import { type CubeReading, parseCube } from '#shared/grade/cubeLut';

const jobs = {
  read(text: string): CubeReading {
    const reading = parseCube(text);
    return reading.ok ? moved(reading, [reading.lut.data.buffer]) : reading;
  },
};
export type LookReaderJobs = typeof jobs;

serve(jobs);
