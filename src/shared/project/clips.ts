import { clipEndSec } from '../speed/clipTime';
import { type Clip, type ClipEvent, type MediaAsset, type Project, TIME_EPS } from '../types/project';

export function findClip(project: Project, clipId: string): Clip | undefined {
  return project.clips.find((clip) => clip.id === clipId);
}

export function assetOf({ assets }: Project, { assetId }: Clip): MediaAsset | undefined {
  return assets.find(({ id }) => id === assetId);
}

/** A picture from no film: it can last as long as anybody wants. */
export function isStill(project: Project, clip: Clip): boolean {
  return assetOf(project, clip)?.kind === 'image';
}

/** In the order of the ids, without those that name no clip. */
export function findClips(project: Project, clipIds: readonly string[]): Clip[] {
  const wanted = new Set(clipIds);
  const clips = new Map<string, Clip>();
  for (const clip of project.clips) {
    if (clips.size === wanted.size) break;
    if (wanted.has(clip.id)) clips.set(clip.id, clip);
  }
  return clipIds.flatMap((id) => clips.get(id) ?? []);
}

/** Sorted by start. */
export function clipsOnTrack(project: Project, trackId: string): Clip[] {
  return project.clips
    .filter((clip) => clip.trackId === trackId)
    .sort((a, b) => a.timelineStartSec - b.timelineStartSec);
}

/** The clip lies under that time; its end belongs to whatever follows. */
export function clipContains(clip: Clip, sec: number): boolean {
  return clip.timelineStartSec - TIME_EPS <= sec && sec < clipEndSec(clip) - TIME_EPS;
}

export function eventEndSec(event: ClipEvent): number {
  return event.atSec + event.durSec;
}

export function sortEvents(events: ClipEvent[]): void {
  events.sort((a, b) => a.atSec - b.atSec);
}
