import { finiteNumber, isRecord, listOf, recordWith, text } from '#shared/checks';
import { migrateProject } from '#shared/migrations/migrateProject';
import type { CaptionFile } from '#shared/types/captions';
import type { Canvas, Clip, MediaAsset, Project } from '#shared/types/project';

const record = recordWith<object>({});
const records = listOf(record);
/** What every view takes for granted. Without it the window could neither show the project nor leave it. */
const projectDocument = recordWith<Project>({
  canvas: recordWith<Canvas>({ width: finiteNumber, height: finiteNumber, fps: finiteNumber }),
  assets: listOf(recordWith<MediaAsset>({ path: text })),
  tracks: records,
  clips: listOf(recordWith<Clip>({ transform: record, events: records })),
  guides: records,
  captionFiles: listOf(recordWith<CaptionFile>({ cues: records })),
  markers: records,
});

/** A stored document as a project of today's format. Fails with a message for the user where it is none. */
export function readProject(raw: unknown): Project {
  const stored = isRecord(raw) ? migrateProject(raw) : {};
  const { guides = [], captionFiles = [], markers = [] } = stored;
  const project = { ...stored, guides, captionFiles, markers };
  if (!projectDocument.accepts(project)) throw new Error('This file is damaged or not a Velloc project.');
  return project;
}
