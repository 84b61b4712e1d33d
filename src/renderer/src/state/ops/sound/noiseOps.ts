/*
 * Writes and removes the noise reduction settings that clips carry. Most setters widen the given
 * ids through noiseClips and hand a partial record to change, which completes it, replaces the
 * clip's record where it differs and answers whether anything did. setNoisePrints goes straight to
 * the clips named in its map, and removeNoise deletes the records instead.
 */
import { clampTo } from '#shared/amounts';
import { sameDenoise } from '#shared/denoise/liveDenoise';
import { findClips } from '#shared/project/clips';
import {
  DENOISE_AMOUNT_LIMIT,
  type Denoise,
  type DenoiseMode,
  defaultDenoise,
  type NoisePrint,
} from '#shared/types/denoise';
import type { Clip, Project } from '#shared/types/project';

/** The clips with a sound of their own among these, and then those linked to any of them. */
export function noiseClips(project: Project, clipIds: readonly string[]): Clip[] {
  const soundTracks = new Set(project.tracks.filter(({ kind }) => kind === 'audio').map(({ id }) => id));
  const sounding = new Set(project.assets.filter(({ hasAudio }) => hasAudio).map(({ id }) => id));
  const named = findClips(project, clipIds);
  // Clips without a link group add nothing here, so they pull in no others.
  const groups = new Set(named.flatMap(({ linkGroupId }) => linkGroupId ?? []));
  const linked = groups.size > 0 ? project.clips.filter((clip) => groups.has(clip.linkGroupId ?? '')) : [];
  const hasSound = ({ trackId, assetId }: Clip) => soundTracks.has(trackId) && sounding.has(assetId);
  // Named clips come first, and one that is also linked appears once. Filtering comes last, so a
  // picture clip drops out itself but still brings in its linked sound.
  return [...new Set([...named, ...linked])].filter(hasSound);
}

export function setNoiseOn(project: Project, clipIds: readonly string[], on: boolean): boolean {
  const clips = noiseClips(project, clipIds);
  // Switching off touches only clips that are on; otherwise a clip without settings would gain a
  // default record just to be off.
  return change(on ? clips : clips.filter(({ denoise }) => denoise?.on), { on });
}

export function setNoiseAmount(project: Project, clipIds: readonly string[], amount: number): boolean {
  // Setting an amount, like a mode, declick or hum, also switches the reduction on.
  return change(noiseClips(project, clipIds), { on: true, amount: clampNoiseAmount(amount) });
}

export function setNoiseMode(project: Project, clipIds: readonly string[], mode: DenoiseMode): boolean {
  return change(noiseClips(project, clipIds), { on: true, mode });
}

export function setNoiseDeclick(project: Project, clipIds: readonly string[], declick: boolean): boolean {
  return change(noiseClips(project, clipIds), { on: true, declick });
}

export function setNoiseHum(project: Project, clipIds: readonly string[], hum: boolean): boolean {
  return change(noiseClips(project, clipIds), { on: true, hum });
}

/** By clip id. */
export function setNoisePrints(project: Project, prints: ReadonlyMap<string, NoisePrint>): boolean {
  let changed = false;
  for (const clip of findClips(project, [...prints.keys()])) {
    // Several clips can arrive with one shared print object, so each gets its own copy.
    const print = { ...(prints.get(clip.id) as NoisePrint) };
    // The call stands before the "or", so a change in an earlier clip does not skip the later
    // ones.
    changed = change([clip], { on: true, mode: 'learned', print }) || changed;
  }
  return changed;
}

export function removeNoise(project: Project, clipIds: readonly string[]): boolean {
  const clips = noiseClips(project, clipIds).filter(({ denoise }) => denoise);
  for (const clip of clips) delete clip.denoise;
  return clips.length > 0;
}

/** On the nearest step of the ruler. */
function clampNoiseAmount(amount: number): number {
  return clampTo(DENOISE_AMOUNT_LIMIT, amount);
}

/** Both halves of a cut hold one record: a changed one takes its place, so that each half changes alone. */
function change(clips: readonly Clip[], changes: Partial<Denoise>): boolean {
  let changed = false;
  for (const clip of clips) {
    // Later parts win: defaults serve only a clip without a record, and the changes go over
    // either.
    const denoise = { ...(clip.denoise ?? defaultDenoise()), ...changes };
    // An equal result keeps the old record and does not count as a change.
    if (sameDenoise(clip.denoise, denoise)) continue;
    clip.denoise = denoise;
    changed = true;
  }
  return changed;
}
