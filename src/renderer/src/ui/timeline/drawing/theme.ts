/** The colours and faces of everything drawn on the timeline. */
export interface TimelineTheme {
  /** Behind lanes, ruler and captions. */
  wellTop: string;
  wellBottom: string;
  /** The column of track headers. */
  housingTop: string;
  housingBottom: string;
  tileTop: string;
  tileBottom: string;
  /** Selected clips. */
  tileLitTop: string;
  tileLitBottom: string;
  laneVideo: string;
  laneAudio: string;
  rim: string;
  lip: string;
  text: string;
  textMid: string;
  /**
   * Also strokes the cut lines at rest; a dragged one takes the text colour.
   */
  textDim: string;
  textFaint: string;
  tick: string;
  accent: string;
  accentGlow: string;
  accentSoft: string;
  lineHover: string;
  danger: string;
  /**
   * Fills the bar at the top of a video tile and lightly tints its body; the image and audio tints
   * do the same for their kinds.
   */
  tintVideo: string;
  tintImage: string;
  tintAudio: string;
  tintCaption: string;
  tintFiller: string;
  tintMarker: string;
  tintTrack: string;
  /** Levels of sound, quiet to loud. */
  waveBands: readonly string[];
  fontUi: string;
  fontNumeral: string;
}

/**
 * A complete theme, in use until the first refresh and wherever a design value is empty. The
 * lanes, tick, tints and waveBands have no entry in TOKENS, so a change to them has to be made
 * here.
 */
const FALLBACK: TimelineTheme = {
  wellTop: '#050608',
  wellBottom: '#0b0e12',
  housingTop: '#151920',
  housingBottom: '#0f1217',
  tileTop: '#1f242c',
  tileBottom: '#14171c',
  tileLitTop: '#2a303a',
  tileLitBottom: '#1d2129',
  laneVideo: '#080a0d',
  laneAudio: '#07090b',
  rim: 'rgba(0, 0, 0, 0.70)',
  lip: 'rgba(255, 255, 255, 0.06)',
  text: '#e6e9ef',
  textMid: '#c2c7d0',
  textDim: '#8a91a0',
  textFaint: '#6b7280',
  tick: '#4a515c',
  accent: '#2ee6c9',
  accentGlow: 'rgba(46, 230, 201, 0.45)',
  accentSoft: 'rgba(46, 230, 201, 0.14)',
  lineHover: '#353c49',
  danger: '#ff6b78',
  tintVideo: '#5b7fb4',
  tintImage: '#9a7cc8',
  tintAudio: '#5f9a7f',
  tintCaption: '#b4865b',
  tintFiller: '#e3c76a',
  tintMarker: '#e0894a',
  tintTrack: '#b07aa8',
  waveBands: ['#4f8cff', '#41d6ff', '#62d96b', '#ffd84d', '#ff4d4d'],
  fontUi: '"Segoe UI", system-ui, sans-serif',
  fontNumeral: '"Chakra Petch", "Bahnschrift", sans-serif',
};

/** The kit's design values that take the place of a fallback. */
const TOKENS = {
  wellTop: '--fw-well-top',
  wellBottom: '--fw-well-bottom',
  housingTop: '--fw-housing-top',
  housingBottom: '--fw-housing-bottom',
  tileTop: '--fw-key-top',
  tileBottom: '--fw-key-bottom',
  tileLitTop: '--fw-tile-lit-top',
  tileLitBottom: '--fw-tile-lit-bottom',
  rim: '--fw-rim',
  lip: '--fw-lip',
  text: '--text',
  textMid: '--text-mid',
  textDim: '--text-dim',
  textFaint: '--text-faint',
  accent: '--accent',
  accentGlow: '--accent-glow',
  accentSoft: '--accent-soft',
  lineHover: '--line-hover',
  danger: '--danger',
  fontUi: '--fw-font-ui',
  fontNumeral: '--fw-font-numeral',
} as const satisfies Partial<Record<keyof TimelineTheme, string>>;

/**
 * Replaced as a whole by a refresh, not edited in place, so code that holds the earlier object
 * keeps a consistent set of colours.
 */
let theme: Readonly<TimelineTheme> = FALLBACK;

/**
 * Cheap enough for each drawing, since no styles are read here. Ask again after a refresh: an
 * object fetched before it still has the old values.
 */
export function timelineTheme(): Readonly<TimelineTheme> {
  return theme;
}

/** Reads the kit's design values anew. */
export function refreshTimelineTheme(): void {
  // Without a DOM there are no styles to read, and the current theme stays.
  if (typeof document === 'undefined') return;
  const style = getComputedStyle(document.documentElement);
  // Starts from the fallback and not from the current theme, so a design value that has since been
  // removed doesn't linger. The copy is shallow: waveBands remains the same array.
  const next = { ...FALLBACK };
  for (const [name, token] of Object.entries(TOKENS)) {
    // A custom property that isn't set reads as an empty string, and one that is set may carry
    // spaces around its value.
    const value = style.getPropertyValue(token).trim();
    if (value) next[name as keyof typeof TOKENS] = value;
  }
  theme = next;
}
