/*
 * Builds the two texts that ask for a thumbnail: the instructions for the picture, and the
 * transcript those instructions say to read "below". The prompt doesn't hold the transcript
 * itself, so the text from transcriptPart has to come after it. The aspect picks both the format
 * asked for and the size at which the words must stay readable.
 */
import type { ThumbnailAspect } from '../types/thumbnail';
import { plural } from '../words';

/** A longer transcript is sent without its middle. */
const MAX_SRT_CHARS = 60_000;

function thumbnailSize(aspect: ThumbnailAspect): string {
  return aspect === '16:9' ? '16:9 landscape, 1280 x 720 or larger' : '9:16 portrait, 1080 x 1920 or larger';
}

/** How small it is seen in a list of videos. */
function thumbnailFeedSize(aspect: ThumbnailAspect): string {
  return aspect === '16:9' ? '168 x 94' : '108 x 192';
}

/**
 * Notes of nothing but white space count as none: they trim to an empty string, and the direction
 * section drops out together with its blank line.
 */
export function buildThumbnailPrompt(aspect: ThumbnailAspect, shotCount: number, notes: string): string {
  const direction = notes.trim();
  return [
    'Make one finished video thumbnail image.',
    '',
    `FORMAT: ${thumbnailSize(aspect)}. Output only the image.`,
    '',
    'WHAT THE VIDEO IS ABOUT: read the transcript (an .srt file) below. Work out the single most',
    'clickable idea in it, five words or fewer. Prefer a result or a transformation over a feature name.',
    '',
    `SCREENSHOTS: ${plural(shotCount, 'reference image')} of the app, numbered in the order given.`,
    'The screenshot content is the hero of the thumbnail; the design serves it. Keep what is on',
    'screen recognisable and faithful. Do not invent interface, buttons or features that are not in',
    'the screenshots or the transcript. You may crop, enlarge, angle and light the screenshots.',
    '',
    'TEXT: three or four words at most, huge and bold, high contrast, spelled exactly. It must be',
    `readable when the whole thumbnail is shown at ${thumbnailFeedSize(aspect)} pixels. ASCII letters only.`,
    '',
    'STYLE: bold, clean, one clear focal point, strong contrast between subject and background.',
    'No stock face with an open mouth, no arrows pointing at nothing, no clutter.',
    '',
    'HONESTY: the thumbnail may provoke but must not lie. Promise nothing the transcript and the',
    'screenshots do not show.',
    ...(direction ? ['', `DIRECTION FROM THE CREATOR (follow this first): ${direction}`] : []),
  ].join('\n');
}

export function transcriptPart(srtText: string): string {
  const text = srtText.trim();
  if (text.length <= MAX_SRT_CHARS) return `TRANSCRIPT (.srt):\n${text}`;
  // Each end keeps 30,000 characters, so a text of 100,000 loses the 40,000 in its middle, while
  // one of exactly 60,000 goes whole. The cut counts characters and can fall inside a subtitle.
  const half = MAX_SRT_CHARS / 2;
  const [start, end] = [text.slice(0, half), text.slice(-half)];
  return `TRANSCRIPT (.srt, the middle left out):\n${start}\n...\n${end}`;
}
