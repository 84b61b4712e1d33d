import type { Project } from '../types/project';
import { TINT_AMOUNTS, type TintLook, type TintTrack } from '../types/tint';

/** Whatever its colours: without an amount they show nowhere. */
export function isNeutralLook(look: TintLook): boolean {
  return TINT_AMOUNTS.every((amount) => look[amount] === 0);
}

/** The tint track that is seen: null while there is none, it is off, or all of its looks are neutral. */
export function activeTint({ tint }: Pick<Project, 'tint'>): TintTrack | null {
  if (!tint?.enabled) return null;
  return [tint.base, ...tint.events.map(({ look }) => look)].every(isNeutralLook) ? null : tint;
}
