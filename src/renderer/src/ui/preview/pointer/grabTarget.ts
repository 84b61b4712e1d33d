import { pictureLayersAt } from '#shared/compose/pictureLayers';
import type { ClipIndex } from '#shared/project/clipIndex';
import type { Clip, Project } from '#shared/types/project';

/** What the pointer edits act on, wherever in the frame it is: the topmost selected picture, else the topmost. */
export function grabTargetAt(
  project: Project,
  selectedIds: readonly string[],
  sec: number,
  index?: ClipIndex,
): Clip | null {
  const pictures = pictureLayersAt(project, sec, index);
  const target = pictures.findLast(({ clip }) => selectedIds.includes(clip.id)) ?? pictures.at(-1);
  return target?.clip ?? null;
}
