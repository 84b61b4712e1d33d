/*
 * Sets the rule by which each field of a stored media asset is mended: what is accepted and what
 * stands in for the rest. The table of rules is fixed except for the sound flag, whose fallback
 * depends on the stored kind, so the record mend is put together anew for each asset.
 */
import { isRecord } from '../../checks';
import type { CaptionCue, FillerMark } from '../../types/captions';
import type { MediaAsset } from '../../types/project';
import { storyboard, title } from './mendPictures';
import {
  FAR_SEC,
  flag,
  id,
  LOST,
  listOf,
  type Mend,
  type Mends,
  oneOf,
  optional,
  orNull,
  otherwise,
  record,
  seconds,
  text,
  within,
} from './mends';

export const sidePx = within(1, 100_000);

/** Stands for a lost length until the clips tell how long the file is at least. */
export const UNKNOWN_SEC = 0;

export const cue = record<CaptionCue>({ startSec: seconds, endSec: seconds, text: text('') });

const assetMends: Mends<MediaAsset> = {
  id: id('asset'),
  // Has no fallback: anything but a string is lost, while an empty string passes.
  path: (stored) => (typeof stored === 'string' ? stored : LOST),
  name: text(''),
  kind: oneOf('video', ['audio', 'image']),
  durationSec: otherwise(within(0.001, FAR_SEC), () => UNKNOWN_SEC),
  width: orNull(sidePx),
  height: orNull(sidePx),
  fps: orNull(within(0.001, 1_000_000)),
  hasVideo: flag(true),
  hasAudio: flag(false),
  captions: optional(listOf(cue)),
  captionsLanguage: optional(text('')),
  fillers: optional(
    listOf(
      record<FillerMark>({
        startSec: seconds,
        endSec: seconds,
        kind: oneOf('gap', ['heard']),
        text: text(''),
      }),
    ),
  ),
  storyboard: optional(storyboard),
  title: optional(title),
};
/** Most files that are no pictures have sound. */
export const asset: Mend<MediaAsset> = (stored) => {
  // A missing or unknown kind falls back to sound as well.
  const hasAudio = flag(isRecord(stored) && stored.kind !== 'image');
  return record<MediaAsset>({ ...assetMends, hasAudio })(stored);
};
