/*
 * Raises a stored project document to the current format by running, in ascending order, each step
 * whose version is above the document's own. The steps change the document in place and lean on
 * one another: step 3 gives clips a keyframes list, which step 7 turns into events and deletes.
 * The other steps only fill in fields that are missing or of the wrong type.
 */
import { isRecord } from '../checks';
import { cleanTintTrack } from '../tint/cleanTintTrack';
import { HIGH_CUT_OFF, LOW_CUT_OFF, PROJECT_FORMAT_VERSION } from '../types/project';
import { keyframesToEvents, type Placement } from './keyframes';

type Stored = Record<string, unknown>;

/** What each version of the format added to older documents, in the order in which it came. */
const STEPS: readonly { version: number; upgrade(project: Stored): void }[] = [
  {
    version: 2,
    upgrade: eachClip((clip) => {
      if (typeof clip.speed !== 'number') clip.speed = 1;
      if (!('linkGroupId' in clip)) clip.linkGroupId = null;
    }),
  },
  {
    version: 3,
    upgrade: eachClip((clip) => listIn(clip, 'keyframes')),
  },
  {
    version: 4,
    upgrade: eachClip((clip) => {
      if (typeof clip.lowCutHz !== 'number') clip.lowCutHz = LOW_CUT_OFF;
      if (typeof clip.highCutHz !== 'number') clip.highCutHz = HIGH_CUT_OFF;
    }),
  },
  { version: 5, upgrade: (project) => listIn(project, 'guides') },
  { version: 6, upgrade: (project) => listIn(project, 'captionFiles') },
  {
    version: 7,
    upgrade: eachClip((clip) => {
      // Where the clip has a transform, base is that very object, so keyframesToEvents writes the
      // first keyframe's scale and position straight into the clip.
      const base = isRecord(clip.transform)
        ? (clip.transform as Stored & Placement)
        : { scale: 1, x: 0, y: 0 };
      clip.events = keyframesToEvents(clip.keyframes, base, (count) => `ev-${clip.id ?? 'clip'}-${count}`);
      delete clip.keyframes;
    }),
  },
  { version: 8, upgrade: (project) => listIn(project, 'markers') },
];

/** Brings a stored document of any earlier format to today's, in place. */
export function migrateProject<Document extends object>(raw: Document): Document {
  const project = raw as Stored;
  // A document without a version counts as format 1 and goes through all steps; one of format 6
  // goes only through 7 and 8.
  const version = Number(project.formatVersion ?? 1);
  if (version > PROJECT_FORMAT_VERSION) {
    throw new Error(`Project was saved by a newer version of Velloc (format ${project.formatVersion}).`);
  }
  for (const step of STEPS) {
    if (version < step.version) step.upgrade(project);
  }
  // Runs for a document of any accepted version, even one that needed no step.
  if ('tint' in project) project.tint = cleanTintTrack(project.tint);
  project.formatVersion = PROJECT_FORMAT_VERSION;
  return raw;
}

function eachClip(upgrade: (clip: Stored) => void): (project: Stored) => void {
  return ({ clips }) => {
    if (Array.isArray(clips)) clips.filter(isRecord).forEach(upgrade);
  };
}

function listIn(record: Stored, field: string): void {
  if (!Array.isArray(record[field])) record[field] = [];
}
