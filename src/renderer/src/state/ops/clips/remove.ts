import { ClipIndex } from '#shared/project/clipIndex';
import type { Clip, Project } from '#shared/types/project';

/** A transition belongs to the two clips that it joins: it goes with either of them. */
export function removeClips(project: Project, clips: ReadonlySet<Clip>): void {
  if (clips.size === 0) return;
  if (project.clips.some(({ transitionIn }) => transitionIn)) {
    const index = new ClipIndex(project);
    for (const clip of clips) loseJoin(index.touchingAfter(clip));
  }
  project.clips = project.clips.filter((clip) => !clips.has(clip));
}

/** The clip before it is another one now, or none. */
export function loseJoin(clip: Clip | undefined): void {
  if (clip?.transitionIn) clip.transitionIn = null;
}
