/** What is drawn on, in the window and on its threads. */
export type Surface = Omit<OffscreenCanvasRenderingContext2D, 'canvas'>;
