import { voiceShare } from '#shared/captions/voiceRuns';
import type { TimeRange } from '#shared/project/time';
import { soundStream } from '../ffmpeg/streams';
import { clockOf, movieInput } from '../media/movieInput';
import { findReadable } from '../standIns/readable';
import { heardLevels } from './heardLevels';

/** Listens to these stretches of a file; answers the share of their sound that is speech, 0 to 1. */
export async function speechShare(path: string, ranges: readonly TimeRange[]): Promise<number> {
  const answer = await findReadable(path);
  const clock = await clockOf(answer, soundStream(answer.streams ?? []));
  const inputs = ranges.map(({ startSec, endSec }) => [
    ...['-t', (endSec - startSec).toFixed(3)],
    ...movieInput(answer.readPath, startSec, clock),
  ]);
  return voiceShare(await heardLevels(inputs));
}
