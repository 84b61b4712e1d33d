import { ClipIndex } from '#shared/project/clipIndex';
import { findClip } from '#shared/project/clips';
import { type Project, TIME_EPS } from '#shared/types/project';

export type SelectionMode = 'replace' | 'add' | 'toggle';

/** Neighbours on a track that lie no further apart are one row for a double click. */
const TOUCHING_SEC = 10 * TIME_EPS;

/** The given clips and their linked partners, without repeats. */
export function expandLinked(project: Project, clipIds: Iterable<string>): string[] {
  const ids = new Set(clipIds);
  const groups = new Set<string>();
  for (const clip of project.clips) {
    if (clip.linkGroupId && ids.has(clip.id)) groups.add(clip.linkGroupId);
  }
  if (groups.size === 0) return [...ids];
  for (const clip of project.clips) {
    if (clip.linkGroupId && groups.has(clip.linkGroupId)) ids.add(clip.id);
  }
  return [...ids];
}

/** What a double click selects: the row of touching clips, and what lies beside the clip on other tracks. */
export function relatedClipIds(
  project: Project,
  clipId: string,
  index: ClipIndex = new ClipIndex(project),
): string[] {
  const clip = findClip(project, clipId);
  if (!clip) return [];
  const fromSec = clip.timelineStartSec + TIME_EPS;
  const toSec = index.endSec(clip) - TIME_EPS;
  const beside = project.clips.filter(
    (other) =>
      other.trackId !== clip.trackId && other.timelineStartSec < toSec && index.endSec(other) > fromSec,
  );

  const row = index.clipsOnTrack(clip.trackId);
  const at = row.indexOf(clip);
  const touches = (left: number) => {
    const [earlier, later] = [row[left], row[left + 1]];
    return earlier && later && later.timelineStartSec - index.endSec(earlier) <= TOUCHING_SEC;
  };
  let first = at;
  while (touches(first - 1)) first -= 1;
  let last = at;
  while (touches(last)) last += 1;

  const run = [...row.slice(first, at).reverse(), ...row.slice(at + 1, last + 1)];
  return [clip, ...beside, ...run].map(({ id }) => id);
}

export function combineSelection(
  base: readonly string[],
  picked: readonly string[],
  mode: SelectionMode,
): string[] {
  const chosen = new Set(picked);
  if (mode === 'replace') return [...chosen];
  if (mode === 'add') return [...new Set([...base, ...chosen])];
  const before = new Set(base);
  return [...base.filter((id) => !chosen.has(id)), ...[...chosen].filter((id) => !before.has(id))];
}
