import type { PublishTextResult } from '../types/publish';

/** How the writing of the texts beside a video went, as a sentence that follows others: it begins with a blank. */
export function describePublish(result: PublishTextResult | null): string {
  if (result === null) return '';
  const { status, message, chapterNote } = result;
  const note = chapterNote ? ` The markers were not made into chapters: ${chapterNote}` : '';
  switch (status) {
    case 'done':
      return ` Wrote the YouTube and Facebook summaries, the hooks and the tags.${note}`;
    case 'chapters':
      return ` Wrote the YouTube chapters from the markers (summaries skipped: ${message ?? 'no captions'}).`;
    case 'nokey':
      return ` Summaries, titles and tags were skipped: save a Google API key in Settings first.${note}`;
    case 'failed':
      if (note && message === NOTHING_WRITTEN) return note;
      return ` Summaries, titles and tags were not written: ${message ?? 'unknown error'}${note}`;
  }
}

/** The message when there was nothing to ask the model for. */
export const NOTHING_WRITTEN = 'nothing was written';
