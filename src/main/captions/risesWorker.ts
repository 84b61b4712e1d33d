import { answerJob } from '../process/thread';
import { wavRisesDb } from './wavRises';

// A thread that hears where the sounds of one file are: for an hour that takes seconds.

void answerJob<string, Float32Array, never>(wavRisesDb);
