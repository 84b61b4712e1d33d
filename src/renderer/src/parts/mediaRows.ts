import { uiEl } from '../faywick/uiRegistry';
import { mediaBinNarrow } from '../state/mediaBinNarrow';

/** The rows of media, by their ids. */
export function assetRows(list: ParentNode): Map<string, HTMLElement> {
  const rows = list.querySelectorAll<HTMLElement>('[data-asset-id]');
  return new Map([...rows].map((row) => [row.dataset.assetId ?? '', row]));
}

export function binRow(assetId: string): HTMLElement | null {
  const bin = uiEl('mediaBin');
  return (bin && assetRows(bin).get(assetId)) ?? null;
}

/** Brings what has just come into the bin into sight: a medium, or whatever is last. */
export function showNewRow(assetId?: string): Element | null {
  const last = () => uiEl('mediaBin')?.querySelector('.media-item:last-of-type') ?? null;
  const row = (assetId && binRow(assetId)) || last();
  // Folded to icons, the bin would scroll its keys away.
  if (!mediaBinNarrow()) row?.scrollIntoView({ block: 'nearest' });
  return row;
}
