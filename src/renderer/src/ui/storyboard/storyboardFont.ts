/** All text on storyboard pages, in weight 600. */
export const STORYBOARD_FONT = '"Chakra Petch", "Segoe UI", sans-serif';
