// A clip's speed at a time. One such edit changes the clip's length, the places of its events, its linked
// partners and the clips after it, in this order from the inside out: the events return to their frames, the
// partners take over the result, and only then do the tracks see how much longer or shorter the clips became.

import { findClips } from '#shared/project/clips';
import { isTrackLocked } from '#shared/project/tracks';
import { isSampled } from '#shared/speed/sampledSpeed';
import { hasSpeedRamp, speedAtOffset } from '#shared/speed/speedRamp';
import { type Clip, type ClipEvent, MIN_SPEED, type Project } from '#shared/types/project';
import { SAMPLE_ABOVE_SPEED } from '#shared/types/timing';
import { shortNumber } from '#shared/words';
import { keepingEventFrames } from '../clips/eventFrames';
import { currentEvent, pinNextEvent } from '../clips/eventValues';
import { linkGroups, ownerOf, withLinked } from '../clips/links';
import { changePace } from '../time/changePace';
import type { Retimed } from '../time/timeChange';

export interface SpeedEditResult {
  changed: boolean;
  /** Only when nothing changed. */
  refused?: string;
  /** A remark for the status line. */
  note?: string;
}

/** The speed that an edit at this time changes. */
export function editSpeedAt(clip: Clip, timelineSec: number, eps: number): number {
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  return event ? (event.speed ?? speedAtOffset(clip, event.atSec)) : clip.speed;
}

export function setSpeedAt(
  project: Project,
  clipIds: readonly string[],
  timelineSec: number,
  eps: number,
  speed: number,
  maxSpeed: number,
): Retimed<SpeedEditResult> {
  const open = findClips(project, clipIds).filter(({ trackId }) => !isTrackLocked(project, trackId));
  const groups = linkGroups(project);
  const owners = [...new Set(open.map((clip) => ownerOf(project, clip, groups)))];
  const linked = owners.map((owner) => withLinked(project, owner, groups));
  return changePace(project, linked, () => {
    let changed = false;
    let refused: string | undefined;
    let note: string | undefined;
    for (const [at, owner] of owners.entries()) {
      const event = currentEvent(owner, timelineSec - owner.timelineStartSec, eps);
      if (event && isSampled(owner.speed)) {
        refused =
          `Speed: this clip plays at ${shortNumber(owner.speed)}x, which is sampled. Speed changes inside a clip` +
          " work up to 16x: set the clip's own speed (before its first event) to 16x or less first.";
        continue;
      }
      const wanted = Math.min(maxSpeed, Math.max(MIN_SPEED, speed));
      const limits = [
        { speed: oneFrameSpeed(project, linked[at] as Clip[]), why: 'a clip lasts a frame at least' },
      ];
      if (event || hasSpeedRamp(owner)) {
        limits.push({ speed: SAMPLE_ABOVE_SPEED, why: 'a clip with speed events goes up to 16x' });
      }
      const limit = limits.reduce((lowest, next) => (next.speed < lowest.speed ? next : lowest));
      if (wanted > limit.speed) note = `Speed: ${limit.why}, so it is set to ${shortNumber(limit.speed)}x.`;
      if (writeSpeed(owner, event, Math.min(limit.speed, wanted))) changed = true;
    }
    return {
      changed,
      ...(refused !== undefined && !changed && { refused }),
      ...(note !== undefined && { note }),
    };
  });
}

/** At this speed the shortest of the clips lasts one frame. */
function oneFrameSpeed({ canvas }: Project, clips: readonly Clip[]): number {
  return Math.min(...clips.map(({ sourceInSec, sourceOutSec }) => (sourceOutSec - sourceInSec) * canvas.fps));
}

function writeSpeed(owner: Clip, event: ClipEvent | undefined, speed: number): boolean {
  const target = event ?? owner;
  if (target.speed !== undefined && Math.abs(target.speed - speed) <= 1e-9) return false;
  pinNextEvent(owner, event, 'speed', (offsetSec) => speedAtOffset(owner, offsetSec));
  const change = () => {
    target.speed = speed;
  };
  keepingEventFrames(owner, change, new Set(event && [event.id]));
  return true;
}
