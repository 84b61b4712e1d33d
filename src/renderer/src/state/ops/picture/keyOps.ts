// The keys of clips on video tracks. A key is never changed in place: clips that were cut from one may share it. Every
// operation answers whether it changed the project.

import { isHexColor } from '#shared/colors';
import { tooGreyForChroma } from '#shared/key/chromaKeyMath';
import { clampKeyAmount, keyAmountOf, keyModeOf, withKeyMode } from '#shared/key/keyAmounts';
import { findClips } from '#shared/project/clips';
import { findTrack } from '#shared/project/tracks';
import {
  type ChromaKey,
  defaultChromaKey,
  KEY_AMOUNTS,
  KEY_EDGE_AMOUNTS,
  type KeyAmount,
  type KeyMode,
} from '#shared/types/key';
import type { Clip, Project } from '#shared/types/project';

/** The clips among these that have a picture to key, in the same order. */
export function keyableClips(project: Project, clipIds: readonly string[]): Clip[] {
  return findClips(project, clipIds).filter((clip) => findTrack(project, clip.trackId)?.kind === 'video');
}

export function setKeyAmount(
  project: Project,
  clipIds: readonly string[],
  amount: KeyAmount,
  value: number,
): boolean {
  const clamped = clampKeyAmount(amount, value);
  return changeKeys(project, clipIds, (key) => {
    const changed = { ...key, [amount]: clamped };
    // As in a key that never had one: a ruler that is dragged back has then changed nothing.
    if (clamped === 0 && (amount === 'choke' || amount === 'core')) delete changed[amount];
    return changed;
  });
}

/** A grey, black or white is keyed by its brightness. */
export function setKeyColor(project: Project, clipIds: readonly string[], color: string): boolean {
  if (!isHexColor(color)) return false;
  const isGrey = tooGreyForChroma(color);
  return changeKeys(project, clipIds, (key) => {
    const picked = { ...key, color: color.toLowerCase() };
    return isGrey ? withKeyMode(picked, 'luma') : picked;
  });
}

export function setKeyMode(project: Project, clipIds: readonly string[], mode: KeyMode): boolean {
  return changeKeys(project, clipIds, (key) => withKeyMode(key, mode));
}

export function setKeyEnabled(project: Project, clipIds: readonly string[], on: boolean): boolean {
  if (on) return changeKeys(project, clipIds, (key) => key);
  const keyed = keyableClips(project, clipIds).filter(({ key }) => key?.enabled);
  for (const clip of keyed) clip.key = { ...(clip.key as ChromaKey), enabled: false };
  return keyed.length > 0;
}

export function removeKey(project: Project, clipIds: readonly string[]): boolean {
  const keyed = keyableClips(project, clipIds).filter(({ key }) => key);
  for (const clip of keyed) delete clip.key;
  return keyed.length > 0;
}

/** Every change switches the key on, and a clip without one gets one. */
function changeKeys(
  project: Project,
  clipIds: readonly string[],
  change: (key: ChromaKey) => ChromaKey,
): boolean {
  let isChanged = false;
  for (const clip of keyableClips(project, clipIds)) {
    const key = { ...change(clip.key ?? defaultChromaKey()), enabled: true };
    if (clip.key && isSameKey(clip.key, key)) continue;
    clip.key = key;
    isChanged = true;
  }
  return isChanged;
}

/** An amount that an older project lacks is 0. */
function isSameKey(one: ChromaKey, other: ChromaKey): boolean {
  return (
    one.enabled === other.enabled &&
    one.color === other.color &&
    keyModeOf(one) === keyModeOf(other) &&
    [...KEY_AMOUNTS, ...KEY_EDGE_AMOUNTS].every(
      (amount) => keyAmountOf(one, amount) === keyAmountOf(other, amount),
    )
  );
}
