/*
 * Builds the five keys of the thumbnail column and ties them to the card that is passed in. Four
 * of them call a method of that card; the console key acts on the shared console window instead.
 * No key checks whether its action is possible now: that is left to the card, which refuses or
 * ignores a press.
 */
import { MAX_THUMBNAIL_SHOTS } from '#shared/types/thumbnail';
import { fw } from '../../faywick/fw';
import { toggleThumbnailConsole } from './thumbnailConsole';

/**
 * The part of the card that the keys need. The results are unknown because some of these methods
 * return promises and the keys make no use of the answer here.
 */
interface Presses {
  snapshot(): unknown;
  clear(): unknown;
  press(): unknown;
  useOwn(): unknown;
}

/** The keys of the Thumbnail column, in their order. */
export function buildThumbnailKeys(card: Presses) {
  // Each entry is undefined when fw() gives nothing, so callers have to test a key before using
  // it.
  return {
    snapshot: fw()?.iconKey({
      icon: 'thumb-snapshot',
      name: 'Snapshot Frame',
      size: 'sm',
      // The card is called only on a press, not while the keys are built, so a card still under
      // construction can be passed in.
      onPress: () => card.snapshot(),
      desc:
        'Add the frame under the playhead, as the preview shows it without guides or captions, at full size (up to ' +
        `${MAX_THUMBNAIL_SHOTS}). Move the playhead and press again for more. The first is treated as the main one.`,
    }),
    clear: fw()?.iconKey({
      icon: 'thumb-shots-clear',
      name: 'Clear Screenshots',
      size: 'sm',
      finish: 'danger',
      desc: 'Forget the picked screenshots. Asks first. The files are not touched.',
      onPress: () => card.clear(),
    }),
    make: fw()?.iconKey({
      icon: 'thumb-make',
      name: 'Make Thumbnail...',
      size: 'sm',
      onPress: () => card.press(),
      desc:
        "Send the edit's captions (as an .srt) and the screenshots to Nano Banana and save the picture it makes. " +
        'Asks where first. Shape and API key are in Settings. Press again while it runs to cancel.',
    }),
    own: fw()?.iconKey({
      icon: 'thumb-own',
      name: 'Use My Own Thumbnail...',
      size: 'sm',
      onPress: () => card.useOwn(),
      desc:
        'Pick a picture you made yourself (PNG, JPG, WebP...). Publish to YouTube then uses it and skips Nano ' +
        'Banana. A picture over 2 MB is made into a smaller JPEG for YouTube; your file is not changed.',
    }),
    console: fw()?.iconKey({
      icon: 'thumb-console',
      name: 'Thumbnail Console',
      size: 'sm',
      onPress: toggleThumbnailConsole,
      desc:
        'Open or close the console: what was sent to Google and its full answer, including error details. It opens ' +
        'by itself when a thumbnail fails.',
    }),
  };
}
