/**
 * What an edit touched: the clips on these tracks and nothing else, each in the same record and place of the project's
 * list as before; only how tracks look and sound (their colours, their effects, the guides over the picture); or
 * anything.
 */
export type Touched = ReadonlySet<string> | 'look' | 'document';

/** What listeners hear of: an edit, a change of what belongs to the window alone, or a playhead that moved. */
export type Change = Touched | 'window' | 'playhead';
