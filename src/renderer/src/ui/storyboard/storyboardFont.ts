const STORYBOARD_FONT = '"Chakra Petch", "Segoe UI", "Inter", "Noto Color Emoji", sans-serif';

/** In font sizes. */
export const TEXT_LINE_HEIGHT = 1.2;

/** All text on storyboard pages. */
export function storyboardFont(sizePx: number): string {
  return `600 ${sizePx}px ${STORYBOARD_FONT}`;
}
