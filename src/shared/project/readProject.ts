import { isRecord, listOf, recordWith } from '#shared/checks';
import { migrateProject } from '#shared/migrations/migrateProject';
import type { Project } from '#shared/types/project';

const records = listOf(recordWith<object>({}));
const projectDocument = recordWith<Project>({
  canvas: recordWith<object>({}),
  assets: records,
  tracks: records,
  clips: records,
});

/** A stored document as a project of today's format. Fails with a message for the user where it is none. */
export function readProject(raw: unknown): Project {
  const project = isRecord(raw) ? migrateProject(raw) : raw;
  if (!projectDocument.accepts(project)) throw new Error('This file is not a Velloc project.');
  return project;
}
