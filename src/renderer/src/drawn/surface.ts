/** What is drawn on, in the window and beside it. */
export type Surface = Omit<OffscreenCanvasRenderingContext2D, 'canvas'>;
