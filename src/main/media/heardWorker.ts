import { heardMoments } from '#shared/sound/heardMoments';
import type { SpectrumLevels } from '#shared/types/media';
import { answerJob } from '../process/thread';

// A thread that tells when somebody is heard in a file: for an hour that takes a tenth of a second.

void answerJob(async (spectrum: SpectrumLevels) => heardMoments(spectrum));
