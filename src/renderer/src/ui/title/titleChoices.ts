/*
 * Holds the fixed choices for a title clip as plain data: how the words move, how they line up,
 * where they sit, and three on/off looks. Each entry pairs the value to be stored with the icon
 * and words that present it.
 */
import type { IconOption } from '#faywick/iconDropdown';
import type { TitleAlign, TitleMotion, TitlePlace } from '#shared/types/title';

/**
 * The type rejects a value that is not a motion, but it does not notice a motion left out: a new
 * one has to be added here by hand.
 */
export const MOTIONS: readonly IconOption<TitleMotion>[] = [
  {
    value: 'still',
    icon: 'title-still',
    name: 'Still',
    desc: 'The words sit on the frame for the whole clip.',
  },
  {
    value: 'roll',
    icon: 'title-roll',
    name: 'Roll',
    desc: 'The words move up from below the frame to above it, like end credits. A longer clip rolls slower.',
  },
  {
    value: 'crawl',
    icon: 'title-crawl',
    name: 'Crawl',
    desc:
      'The words run as one line from the right edge to the left, like a news ticker. A longer clip crawls ' +
      'slower.',
  },
];

export const ALIGNS: readonly IconOption<TitleAlign>[] = [
  {
    value: 'left',
    icon: 'align-left',
    name: 'Left',
    desc: 'Line up the words on the left of the safe area.',
  },
  { value: 'center', icon: 'align-center', name: 'Centre', desc: 'Centre each line.' },
  {
    value: 'right',
    icon: 'align-right',
    name: 'Right',
    desc: 'Line up the words on the right of the safe area.',
  },
];

/**
 * The place matters for a crawl too, as it sets the height at which the line runs.
 */
export const PLACES: readonly IconOption<TitlePlace>[] = [
  {
    value: 'top',
    icon: 'place-top',
    name: 'Top',
    desc: 'Near the top of the frame. A crawl runs along the top.',
  },
  { value: 'middle', icon: 'place-middle', name: 'Middle', desc: 'In the middle of the frame.' },
  {
    value: 'bottom',
    icon: 'place-bottom',
    name: 'Bottom',
    desc: 'Near the bottom of the frame (a lower third). A crawl runs along the bottom.',
  },
];

/**
 * One on/off look of a title. It has a description for each state, so the text can tell what is
 * seen now.
 */
export interface Switch {
  /**
   * The name of the setting that is switched. A new switch needs its name added here first, or its
   * entry below will not compile.
   */
  readonly field: 'bold' | 'outline' | 'box';
  readonly icon: string;
  readonly name: string;
  readonly descOn: string;
  readonly descOff: string;
}

/**
 * The three are separate settings, not a choice of one: a title may have an outline and a box
 * together.
 */
export const SWITCHES: readonly Switch[] = [
  { field: 'bold', icon: 'title-bold', name: 'Bold', descOn: 'Heavy letters.', descOff: 'Regular letters.' },
  {
    field: 'outline',
    icon: 'title-outline',
    name: 'Outline',
    descOn: 'A dark edge round each letter, readable over any picture.',
    descOff: 'No edge round the letters.',
  },
  {
    field: 'box',
    icon: 'title-box',
    name: 'Box',
    descOn: 'A dark band behind the words.',
    descOff: 'No band behind the words.',
  },
];
