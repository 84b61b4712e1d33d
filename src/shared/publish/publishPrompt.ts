/*
 * Builds the instructions for the text model, one line per array entry, ending in "Transcript:"
 * without a line break after it. The field names asked for must match PUBLISH_SCHEMA and
 * parsePublishText, which throws when youtube or facebook is no string. What is said about
 * chapters depends on the video's length and on whether the editor has its own list.
 */
import { clock } from './clock';

const HOOK_COUNT = 10;

/** Shorter videos need no chapters. */
const CHAPTERS_FROM_SEC = 180;

/** Asks the text model for the texts beside a video; the transcript follows it. */
export function publishPrompt(videoName: string, durationSec: number, ownChapters = false): string {
  return [
    `You are writing the text that goes with a video when it is published. The video file is "${videoName}" and runs ${clock(durationSec)}.`,
    'Below is its transcript, one caption per line with its time in the video. Use only what is said in it; do not invent facts, links, prices or names.',
    'Write in the same voice as the speaker. Plain text only: no markdown, no asterisks, no emoji unless the speaker would use them.',
    'Return JSON with these fields:',
    `- youtube: a YouTube description. The first two lines are a hook that makes people want to watch. Then a short summary of what the video covers. ${chaptersSentence(durationSec, ownChapters)}`,
    '- facebook: a Facebook post for the video, shorter and more conversational than the YouTube description, two or three short paragraphs. It may end with three to five relevant hashtags.',
    `- hooks: ${HOOK_COUNT} possible titles for the video. Each under 70 characters, each a different angle, written to make someone click. No numbering, no quotes.`,
    '- tags: 15 to 25 YouTube tags, most specific first. Single words or short phrases. No # mark.',
    'Transcript:',
  ].join('\n');
}

function chaptersSentence(durationSec: number, ownChapters: boolean): string {
  // Comes before the length check, so even an hour-long video gets no second list from the model.
  if (ownChapters) return 'Do not add chapters: the editor adds its own list after your description.';
  // A video of exactly 180 s is not short and goes on to the request below.
  if (durationSec < CHAPTERS_FROM_SEC) return 'Do not add chapters (the video is short).';
  return 'After the summary, add a "Chapters" list: the first line is 0:00, at least three chapters, each at least 10 seconds long, times taken from the transcript, in the form "m:ss Title".';
}
