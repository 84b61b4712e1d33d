/*
 * Adds, moves and removes guide lines in an array that the caller owns and that is changed in
 * place. A guide's place is a fraction from 0 to 1 along its axis, and becomes pixels only in
 * `guidePx`.
 */
import { newId } from '#shared/ids';
import type { Guide } from '#shared/types/project';

/** Where a new guide goes: the first that no other takes. */
const NEW_GUIDE_SPOTS = [0.5, 1 / 3, 2 / 3, 0.25, 0.75, 0.1, 0.9];
const SAME_SPOT = 5e-3;

export function addGuide(guides: Guide[], axis: Guide['axis']): Guide {
  // Only guides on the same axis count. One at 0.334 takes the spot 1/3, being less than 0.005
  // away.
  const isFree = (spot: number) =>
    !guides.some((guide) => guide.axis === axis && Math.abs(guide.at - spot) < SAME_SPOT);
  // With all spots taken the new guide lands on 0.5, over another.
  const guide = { id: newId('guide'), axis, at: NEW_GUIDE_SPOTS.find(isFree) ?? 0.5 };
  guides.push(guide);
  return guide;
}

export function moveGuide(guides: readonly Guide[], id: string, at: number): boolean {
  const guide = guides.find((one) => one.id === id);
  const to = Math.min(1, Math.max(0, at));
  if (!guide || Math.abs(guide.at - to) < 1e-9) return false;
  guide.at = to;
  return true;
}

export function removeGuides(guides: Guide[], ids: readonly string[]): boolean {
  const left = guides.filter(({ id }) => !ids.includes(id));
  if (left.length === guides.length) return false;
  guides.splice(0, guides.length, ...left);
  return true;
}

/** The line's place on the canvas. */
export function guidePx({ axis, at }: Guide, canvasW: number, canvasH: number): number {
  return at * (axis === 'h' ? canvasH : canvasW);
}
