// The ghost: one frame of the edit, held as an outline over the preview. It belongs to the window, not to the
// project, and there is at most one.

export interface GhostMask {
  width: number;
  height: number;
  /** One byte a pixel, in rows from the top left: 1 on the outline, else 0. */
  data: Uint8Array;
}

let ghost: { atSec: number; mask: GhostMask } | null = null;
let version = 0;

/** The timeline time of the held frame. */
export function currentGhostSec(): number | null {
  return ghost?.atSec ?? null;
}

export function currentGhostMask(): GhostMask | null {
  return ghost?.mask ?? null;
}

/** Raised by every change, so that drawings know when to redraw. */
export function ghostVersion(): number {
  return version;
}

export function hasGhost(): boolean {
  return ghost !== null;
}

export function setGhost(atSec: number, mask: GhostMask): void {
  ghost = { atSec, mask };
  version++;
}

export function moveGhost(atSec: number): void {
  if (ghost) setGhost(atSec, ghost.mask);
}

export function clearGhost(): void {
  if (!ghost) return;
  ghost = null;
  version++;
}
