import type { VoiceRises } from '#shared/captions/voiceRises';
import { answerJob } from '../process/thread';
import { wavRises } from './wavRises';

// A thread that hears where the sounds of one file are: for an hour that takes seconds.

void answerJob<string, VoiceRises, never>(wavRises);
