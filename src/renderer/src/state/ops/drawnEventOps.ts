// Editing what highlights and shapes look like at a time: the value goes into the event that has started there, or
// into the clip's own document before its first event, and reaches no further than the next event.

import { paramAtOffset } from '#shared/drawnParams';
import type { Clip, MediaAsset, ParamValue, Project } from '#shared/types/project';
import { currentEvent, nextEventAfter } from './eventOps';

/** The value that an edit at this time changes; inside a glide it is the one the glide goes to. */
export function editParamAt(
  clip: Clip,
  key: string,
  own: ParamValue,
  timelineSec: number,
  eps: number,
): ParamValue {
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  if (!event) return own;
  return event.params?.[key] ?? paramAtOffset(clip, key, own, event.atSec);
}

/** `setOwn` puts the value into the clip's own document. True when that is a change. */
export function setParamAt(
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

type DrawnKind = 'highlight' | 'shape';
type DrawnDoc<Kind extends DrawnKind> = NonNullable<Clip[Kind]>;

/** Changes the highlights or the shapes among the clips; `docOf` answers null for a clip of another kind. */
export function setDrawnAt<Kind extends DrawnKind>(
  { assets, canvas }: Project,
  clips: readonly Clip[],
  kind: Kind,
  docOf: (
    clip: Clip,
    asset: MediaAsset | undefined,
    canvasW: number,
    canvasH: number,
  ) => DrawnDoc<Kind> | null,
  change: Partial<DrawnDoc<Kind>>,
  timelineSec: number,
  eps: number,
): boolean {
  let changed = false;
  for (const clip of clips) {
    const asset = assets.find(({ id }) => id === clip.assetId);
    const doc = docOf(clip, asset, canvas.width, canvas.height);
    const own = doc && setDocAt(clip, doc, change, timelineSec, eps);
    if (!own) continue;
    clip[kind] = own;
    changed = true;
  }
  return changed;
}

/** Sets numbers and colours of a document at this time. Answers the clip's own document then, null for no change. */
function setDocAt<Doc extends object>(
  clip: Clip,
  doc: Doc,
  change: Partial<Doc>,
  timelineSec: number,
  eps: number,
): Doc | null {
  let own = doc;
  let changed = false;
  for (const key of Object.keys(change) as (keyof Doc & string)[]) {
    const [before, value] = [own[key], change[key]] as [ParamValue, ParamValue];
    const setOwn = () => {
      own = { ...own, [key]: value };
    };
    if (setParamAt(clip, key, before, value, timelineSec, eps, setOwn)) changed = true;
  }
  return changed ? own : null;
}

function isSame(a: ParamValue, b: ParamValue): boolean {
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) < 1e-9;
  return String(a).toLowerCase() === String(b).toLowerCase();
}
