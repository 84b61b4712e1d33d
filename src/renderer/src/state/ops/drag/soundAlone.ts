import { findTrack } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { linkGroups } from '../clips/links';
import { startFor } from '../time/clipEdges';
import type { TrimEdge } from './trim';

// Sounds that are dragged or trimmed without their pictures, and what the status line tells then.

/** How much later than beside its picture the first of these sounds plays; null when none has left its picture. */
export function lateSound(project: Project, soundIds: readonly string[]): number | null {
  const [pair] = pairsOf(project, soundIds);
  return pair ? pair[0].timelineStartSec - startFor(pair[1], pair[0].sourceInSec) : null;
}

export function slidText(project: Project, soundIds: readonly string[]): string | null {
  const lateSec = lateSound(project, soundIds);
  if (lateSec === null) return null;
  return Math.abs(lateSec) <= TIME_EPS
    ? 'The sound is in step with its picture.'
    : `The sound now plays ${apart(lateSec)} its picture.`;
}

export function trimmedText(project: Project, soundIds: readonly string[], edge: TrimEdge): string | null {
  const edgeSec = (clip: Clip) => (edge === 'start' ? clip.timelineStartSec : clipEndSec(clip));
  const [pair] = pairsOf(project, soundIds);
  const lateSec = pair ? edgeSec(pair[0]) - edgeSec(pair[1]) : 0;
  return Math.abs(lateSec) <= TIME_EPS ? null : `The sound now ${edge}s ${apart(lateSec)} its picture.`;
}

function apart(lateSec: number): string {
  return `${Math.abs(lateSec).toFixed(2)} s ${lateSec > 0 ? 'after' : 'before'}`;
}

/** Each of these sounds whose linked picture is not among them, with that picture. */
function pairsOf(project: Project, clipIds: readonly string[]): [sound: Clip, picture: Clip][] {
  const isOn = (kind: string) => (clip: Clip) => findTrack(project, clip.trackId)?.kind === kind;
  const groups = linkGroups(project);
  const ids = new Set(clipIds);
  return project.clips
    .filter((clip) => ids.has(clip.id) && clip.linkGroupId !== null && isOn('audio')(clip))
    .flatMap((sound) => {
      const picture = groups.get(sound.linkGroupId)?.find(isOn('video'));
      return picture && !ids.has(picture.id) ? [[sound, picture] as [Clip, Clip]] : [];
    });
}
