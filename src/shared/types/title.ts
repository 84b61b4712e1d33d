// A title: words over the picture or on a coloured card, still or moving.

export interface TitleDoc {
  /** Lines are separated by a line feed. */
  text: string;
  /** Font size in canvas pixels, from TITLE_MIN_SIZE to TITLE_MAX_SIZE. */
  size: number;
  /** #rrggbb. */
  color: string;
  bold: boolean;
  align: TitleAlign;
  /** Where the words sit, or the lane of a crawl. */
  place: TitlePlace;
  /** A dark edge round each letter. */
  outline: boolean;
  /** A dark band behind the words. */
  box: boolean;
  /** The card's colour as #rrggbb; null lets the picture below show through. */
  background: string | null;
  motion: TitleMotion;
}

export type TitleAlign = 'left' | 'center' | 'right';

export type TitlePlace = 'top' | 'middle' | 'bottom';

/** "roll" rises like end credits, "crawl" runs through in one line, its first word ahead. */
export type TitleMotion = 'still' | 'roll' | 'crawl';

export const TITLE_MIN_SIZE = 16;
export const TITLE_MAX_SIZE = 400;

/** The length of a new title clip. */
export const TITLE_SEC = 5;

/** The colours offered for the words, and for the card behind them. */
export const WORD_COLORS = ['#ffffff', '#f5c518', '#ff4d5e', '#34e068', '#3fb8ff', '#000000'];
export const CARD_COLORS = ['#000000', '#ffffff', '#1d2a44', '#5a1820', '#f5c518'];

export function defaultTitle(card: boolean): TitleDoc {
  return {
    text: card ? 'Title Card' : 'Title',
    size: card ? 120 : 96,
    color: '#ffffff',
    bold: true,
    align: 'center',
    place: card ? 'middle' : 'bottom',
    outline: !card,
    box: false,
    background: card ? '#000000' : null,
    motion: 'still',
  };
}

export function cloneTitle(doc: TitleDoc): TitleDoc {
  return { ...doc };
}
