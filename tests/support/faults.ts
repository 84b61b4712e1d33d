/*
 * Tests a project document against the rules that its editing must keep, and tells each breach as
 * a sentence. `faults` gathers them all: it hands one `check` callback to its helpers, which add
 * to the same list and go on after a breach. An empty list means that no rule tested here is
 * broken. `outOfStep` stands apart: it compares linked clips by the moment of the file they play,
 * and stops at the first pair that differs.
 */
import { clipsOnTrack, eventEndSec } from '#shared/project/clips';
import { clipDurationSec, clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { tintEventEnd } from '#shared/tint/cleanTintTrack';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';

/**
 * Takes the condition that has to hold: the fault is noted when `isSound` is false.
 */
type Check = (isSound: boolean, fault: string) => void;

/** What must never be in a document, whatever was done to it. */
export function faults(project: Project): string[] {
  const found: string[] = [];
  const check: Check = (isSound, fault) => {
    if (!isSound) found.push(fault);
  };
  // Assets, tracks, clips and markers share one pool of ids, so a clip named like an asset is a
  // fault too.
  const ids = [project.assets, project.tracks, project.clips, project.markers].flat().map(({ id }) => id);
  check(new Set(ids).size === ids.length, 'an id names two things');
  const kinds = project.tracks.map(({ kind }) => kind).join(' ');
  check(!kinds.includes('audio video'), 'an audio track lies above a video track');
  for (const [index, clip] of project.clips.entries()) checkClip(project, clip, `clip #${index}`, check);
  for (const { id, name } of project.tracks) {
    const row = clipsOnTrack(project, id);
    for (const [at, clip] of row.entries()) {
      const next = row[at + 1];
      // A gap gives a negative overlap and passes: an end at 4 s before a start at 5 s gives -1,
      // before a start at 3.5 s it gives 0.5 and fails.
      const overlapSec = next ? clipEndSec(clip) - next.timelineStartSec : 0;
      check(overlapSec <= 2 * TIME_EPS, `clips on ${name} overlap by ${overlapSec} s`);
    }
  }
  // A marker is a span without length, so two at the same moment pass, but they must be stored in
  // order of time.
  checkOrder(
    'marker',
    project.markers.map(({ atSec }) => [atSec, atSec]),
    check,
  );
  checkOrder(
    'look',
    (project.tint?.events ?? []).map((event) => [event.atSec, tintEventEnd(event)]),
    check,
  );
  for (const { cues } of project.captionFiles) {
    checkOrder(
      'caption',
      cues.map(({ startSec, endSec }) => [startSec, endSec]),
      check,
    );
  }
  return found;
}

/** Each span has to lie on the timeline and end before the next one starts. */
function checkOrder(what: string, spans: readonly (readonly [number, number])[], check: Check): void {
  // Starting at zero also refuses a first span that begins before the timeline.
  let freeFromSec = 0;
  for (const [startSec, endSec] of spans) {
    check(startSec >= freeFromSec - 1e-6 && endSec >= startSec, `a ${what} lies over another`);
    freeFromSec = endSec;
  }
}

function checkClip(project: Project, clip: Clip, name: string, check: Check): void {
  const asset = project.assets.find(({ id }) => id === clip.assetId);
  const track = project.tracks.find(({ id }) => id === clip.trackId);
  // A video track takes whatever is not pure sound; another track takes any file with sound, a
  // movie's included.
  const fits = track?.kind === 'video' ? asset?.kind !== 'audio' : asset?.hasAudio;
  check(Boolean(track && asset && fits), `${name} is on a wrong track`);
  check(clipDurationSec(clip) > 1 / project.canvas.fps - TIME_EPS, `${name} is shorter than a frame`);
  check(clip.timelineStartSec >= 0, `${name} starts before the timeline`);
  const isInFile = clip.sourceInSec >= 0 && clip.sourceOutSec <= (asset?.durationSec ?? 0) + 1e-6;
  check(asset?.kind === 'image' || isInFile, `${name} plays what its file does not have`);

  const eventIds = new Set(clip.events.map(({ id }) => id));
  check(eventIds.size === clip.events.length, `two events of ${name} share an id`);
  // Event times have no lower bound here; only their order and overlap count.
  let freeFromSec = Number.NEGATIVE_INFINITY;
  for (const event of clip.events) {
    check(event.atSec >= freeFromSec - 1e-6, `an event of ${name} starts inside the one before it`);
    freeFromSec = eventEndSec(event);
  }
}

/** A movie whose picture and sound play different moments of it at one time, for longer than a frame. */
export function outOfStep(project: Project): string | null {
  for (const clip of project.clips) {
    for (const partner of project.clips) {
      if (partner === clip || !clip.linkGroupId || partner.linkGroupId !== clip.linkGroupId) continue;
      const fromSec = Math.max(clip.timelineStartSec, partner.timelineStartSec);
      const toSec = Math.min(clipEndSec(clip), clipEndSec(partner));
      // The middle of the shared stretch stands for all of it. Clips that share 2 s to 6 s are
      // compared at 4 s; clips that never meet give a negative length and are passed over below.
      const sec = (fromSec + toSec) / 2;
      const apartSec = Math.abs(sourceTimeAt(clip, sec) - sourceTimeAt(partner, sec));
      if (toSec - fromSec > 1.5 / project.canvas.fps && apartSec > 0.001)
        return `picture and sound are ${apartSec} s apart at ${sec} s`;
    }
  }
  return null;
}
