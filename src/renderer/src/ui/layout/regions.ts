export type RegionId =
  | 'menubar'
  | 'app'
  | 'media-bin'
  | 'inspector'
  | 'preview'
  | 'deck'
  | 'toolbar'
  | 'transport'
  | 'deck-output'
  | 'timeline'
  | 'footer'
  | 'footer-status';

/** One of the page's fixed regions, on which the views are mounted. */
export function region(id: RegionId): HTMLElement {
  const element = document.getElementById(id);
  if (!element) throw new Error(`Missing #${id}`);
  return element;
}
