/*
 * Works out which media the timeline uses and paints that on the bin's rows as two classes. A
 * medium with a selected clip carries both of them, one with unselected clips only the first.
 */
import type { Clip } from '#shared/types/project';
import { assetRows } from '../../parts/mediaRows';
import type { ProjectStore } from '../../state/projectStore';

/** How the timeline uses each medium. Those that no clip is made from are missing. */
export function assetUsage(
  clips: readonly Clip[],
  selectedClipIds: readonly string[],
): Map<string, 'used' | 'selected'> {
  const selected = new Set(selectedClipIds);
  const usage = new Map<string, 'used' | 'selected'>();
  for (const { id, assetId } of clips) {
    // Selected beats used in whatever order the clips come. If the first of two clips of a medium
    // is selected, the second finds an entry and leaves it; if the second is selected, it
    // overwrites the `used` of the first.
    if (selected.has(id)) usage.set(assetId, 'selected');
    else if (!usage.has(assetId)) usage.set(assetId, 'used');
  }
  return usage;
}

export function paintMediaUsage(list: HTMLElement, { project, selectedClipIds }: ProjectStore): void {
  const usage = assetUsage(project.clips, selectedClipIds);
  for (const [assetId, row] of assetRows(list)) {
    // Undefined for a medium without clips, which takes both classes off again.
    const use = usage.get(assetId);
    setClass(row, 'media-item--used', use !== undefined);
    setClass(row, 'media-item--selected', use === 'selected');
  }
}

function setClass(element: HTMLElement, name: string, on: boolean): void {
  // This runs for each row at each render, so the class list is written to only when something
  // changes.
  if (element.classList.contains(name) !== on) element.classList.toggle(name, on);
}
