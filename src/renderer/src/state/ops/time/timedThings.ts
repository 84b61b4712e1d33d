import { tintEventEnd } from '#shared/tint/cleanTintTrack';
import { type CaptionCue, MIN_CUE_SEC } from '#shared/types/captions';
import { type Project, TIME_EPS } from '#shared/types/project';
import { setClipField } from '../clips/fields';

type TimeAfter = (sec: number) => number;
type Move<Field extends keyof Project> = (
  value: NonNullable<Project[Field]>,
  timeAfter: TimeAfter,
) => NonNullable<Project[Field]>;

/** What lies in timeline seconds besides the clips. A new kind joins here, with how it goes through a change of time. */
const MOVES: { readonly [Field in 'markers' | 'captionFiles' | 'captions' | 'tint']: Move<Field> } = {
  /** Of markers that come to lie on one moment the last one stays: nothing is left of what the others began. */
  markers(markers, timeAfter) {
    const moved = markers.map((marker) => ({ ...marker, atSec: timeAfter(marker.atSec) }));
    return moved.filter(({ atSec }, at) => (moved[at + 1]?.atSec ?? Infinity) > atSec + TIME_EPS);
  },

  captionFiles: (files, timeAfter) =>
    files.map((file) => ({ ...file, cues: file.cues.flatMap((cue) => movedCue(cue, timeAfter)) })),

  captions: (cues, timeAfter) => cues.flatMap((cue) => movedCue(cue, timeAfter)),

  /** A look whose glide was taken out is there at once. */
  tint(tint, timeAfter) {
    let freeFromSec = 0;
    const events = tint.events.flatMap((event, at) => {
      const next = tint.events[at + 1];
      const startSec = timeAfter(event.atSec);
      if (next && timeAfter(tintEventEnd(next)) <= startSec + TIME_EPS) return [];
      const atSec = Math.max(freeFromSec, startSec);
      const durSec = Math.max(MIN_TINT_SEC, timeAfter(tintEventEnd(event)) - atSec);
      freeFromSec = atSec + durSec;
      return { ...event, atSec, durSec };
    });
    return { ...tint, events };
  },
};

type TimedField = keyof typeof MOVES;

const MIN_TINT_SEC = 0.001;

/** After a change of the whole edit's time: everything stays with the pictures that it was laid on. */
export function moveTimedThings(project: Project, timeAfter: TimeAfter): void {
  for (const field of Object.keys(MOVES) as TimedField[]) moveField(project, field, timeAfter);
}

function moveField<Field extends TimedField>(project: Project, field: Field, timeAfter: TimeAfter): void {
  const value = project[field];
  if (value) project[field] = MOVES[field](value, timeAfter);
}

/** A line that is left too short to be read goes. */
function movedCue(cue: CaptionCue, timeAfter: TimeAfter): CaptionCue[] {
  const startSec = timeAfter(cue.startSec);
  const endSec = timeAfter(cue.endSec);
  const isCut = endSec - startSec < cue.endSec - cue.startSec - TIME_EPS;
  return isCut && endSec - startSec < MIN_CUE_SEC ? [] : [{ ...cue, startSec, endSec }];
}

/** Answers what puts everything that lies in timeline seconds back, while no clip has come or gone. */
export function noteTimes(project: Project): () => void {
  const things = Object.keys(MOVES).map((field) => [field, project[field as TimedField]] as const);
  const clips = project.clips.map(({ timelineStartSec, linkGroupId, cutAway }) => ({
    times: { timelineStartSec, linkGroupId },
    cutAway,
  }));
  return () => {
    for (const [field, value] of things) if (value) Object.assign(project, { [field]: value });
    for (const [at, clip] of project.clips.entries()) {
      const was = clips[at];
      Object.assign(clip, was?.times);
      if (was?.cutAway) setClipField(clip, 'cutAway', was.cutAway);
      else delete clip.cutAway;
    }
  };
}
