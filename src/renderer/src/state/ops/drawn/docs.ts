// Reading and setting the documents of drawn clips.

import { clampTo } from '#shared/amounts';
import { isHexColor } from '#shared/colors';
import { traitsOf } from '#shared/compose/clipKinds';
import { drawnDoc } from '#shared/compose/clipPicture';
import { DRAWN_RULES } from '#shared/drawn/drawnKinds';
import { docWith, paramAtOffset } from '#shared/drawnParams';
import { assetOf } from '#shared/project/clips';
import { isTrackLocked } from '#shared/project/tracks';
import type { DrawnDocs, DrawnKind } from '#shared/types/drawn';
import type { AmountLimit } from '#shared/types/grade';
import type { Clip, ParamValue, Project } from '#shared/types/project';
import { currentEvent, nextEventAfter } from '../clips/eventValues';
import { pictureClips } from '../picture/placement';
import type { ClipEdit } from './clipEdits';

/** The clips of this kind among these that can be set. */
export function drawnClips(project: Project, clipIds: readonly string[], kind: DrawnKind): Clip[] {
  const assets = project.assets.filter((asset) => traitsOf(asset).drawnFrom === kind);
  const assetIds = new Set(assets.map(({ id }) => id));
  const { isLockedWithTrack } = DRAWN_RULES[kind];
  return pictureClips(project, clipIds).filter(
    ({ assetId, trackId }) =>
      assetIds.has(assetId) && !(isLockedWithTrack && isTrackLocked(project, trackId)),
  );
}

/** The document as an edit at this time sees it; null for a clip of another kind. */
export function editDrawnAt<Kind extends DrawnKind>(
  project: Project,
  clip: Clip,
  kind: Kind,
  timelineSec: number,
  eps: number,
): DrawnDocs[Kind] | null {
  const doc = ownDoc(project, clip, kind);
  return doc && editDocAt(doc, clip, DRAWN_RULES[kind].eventKeys, timelineSec, eps);
}

/**
 * Sets the clips of this kind. Amounts go onto their steps and into their limits, and what is no colour changes none.
 * A clip gets a document of its own with its first real change.
 */
export function drawnEdit<Kind extends DrawnKind>(kind: Kind, change: Partial<DrawnDocs[Kind]>): ClipEdit {
  const eventKeys: readonly string[] = DRAWN_RULES[kind].eventKeys;
  const limits: Readonly<Record<string, AmountLimit | undefined>> = DRAWN_RULES[kind].limits;
  const settings = Object.entries(change as Readonly<Record<string, ParamValue>>).flatMap(([key, value]) => {
    const limit = limits[key];
    if (!limit && eventKeys.includes(key) && !isHexColor(value)) return [];
    return { key, value: limit ? clampTo(limit, Number(value)) : String(value).toLowerCase() };
  });

  return (project, clipIds, timelineSec, eps) => {
    const changed = drawnClips(project, clipIds, kind).filter((clip) => {
      const doc: Record<string, ParamValue> = { ...ownDoc<DrawnKind>(project, clip, kind) };
      const changes = settings.filter(({ key, value }) => {
        const own = doc[key] as ParamValue;
        const setOwn = () => {
          doc[key] = value;
        };
        if (eventKeys.includes(key)) return setParamAt(clip, key, own, value, timelineSec, eps, setOwn);
        setOwn();
        return !isSame(own, value);
      });
      if (changes.length > 0) Object.assign(clip, { [kind]: doc });
      return changes.length > 0;
    });
    return changed.length > 0;
  };
}

function ownDoc<Kind extends DrawnKind>(project: Project, clip: Clip, kind: Kind): DrawnDocs[Kind] | null {
  const { width, height } = project.canvas;
  return drawnDoc(kind, clip, assetOf(project, clip), width, height);
}

/** The value that an edit at this time changes. Inside a glide that is the value at the glide's end. */
function editParamAt(clip: Clip, key: string, own: ParamValue, timelineSec: number, eps: number): ParamValue {
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  if (!event) return own;
  return event.params?.[key] ?? paramAtOffset(clip, key, own, event.atSec);
}

/** The document with the values that an edit at this time changes. */
function editDocAt<Doc extends object>(
  doc: Doc,
  clip: Clip,
  keys: readonly (keyof Doc & string)[],
  timelineSec: number,
  eps: number,
): Doc {
  return docWith(doc, clip, keys, (key, own) => editParamAt(clip, key, own, timelineSec, eps));
}

/** `setOwn` puts the value into the clip's own document. True when that is a change. */
function setParamAt(
  clip: Clip,
  key: string,
  own: ParamValue,
  value: ParamValue,
  timelineSec: number,
  eps: number,
  setOwn: () => void,
): boolean {
  if (isSame(value, editParamAt(clip, key, own, timelineSec, eps))) return false;
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  const next = nextEventAfter(clip, event);
  if (next && next.params?.[key] === undefined) {
    next.params = { ...next.params, [key]: paramAtOffset(clip, key, own, next.atSec) };
  }
  if (event) event.params = { ...event.params, [key]: value };
  else setOwn();
  return true;
}

function isSame(a: ParamValue, b: ParamValue): boolean {
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) < 1e-9;
  return String(a).toLowerCase() === String(b).toLowerCase();
}
