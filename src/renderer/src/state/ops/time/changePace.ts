// What a change of speed inside some clips means for all others: linked partners go on playing what they played
// beside the changed clip, and what follows keeps its distance.

import { clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { timelineOffsetFor } from '#shared/speed/speedRamp';
import type { Clip, Project } from '#shared/types/project';
import { copyOf } from '../../copyOf';
import { inPointBeside, startFor } from './clipEdges';
import { Followers } from './followers';
import { isSliver, lastOneFrame } from './slivers';
import { keepingStillRuns } from './stillPieces';
import type { Retimed } from './timeChange';

/** Linked clips. The first one is edited, the others follow it. */
type Led = readonly Clip[];

/** Runs a change of the speeds or events of the leading clips and moves all that follows them. */
export function changePace<T>(project: Project, groups: readonly Led[], change: () => T): Retimed<T> {
  return keepingStillRuns(project, () => keepingRoom(project, groups, change));
}

function keepingRoom<T>(project: Project, groups: readonly Led[], change: () => T): Retimed<T> {
  const followers = new Followers(project);
  const before = groups.flatMap((group) =>
    group.map((clip, at) => ({
      clip,
      startSec: clip.timelineStartSec,
      endSec: clipEndSec(clip),
      was: at === 0 ? { ...clip, events: clip.events.map((event) => ({ ...event })) } : null,
    })),
  );
  const result = leadingPartners(groups, change);
  const stretches = before.map(({ clip, startSec, endSec, was }) => {
    if (isSliver(clip, project)) lastOneFrame(clip, project);
    // From where the clip is now: it may still move with what lies before it.
    const fromSec = clip.timelineStartSec;
    const inside = was
      ? (sec: number) => fromSec + timelineOffsetFor(clip, sourceTimeAt(was, sec) - clip.sourceInSec)
      : undefined;
    return { clip, trackId: clip.trackId, startSec, endSec, bySec: clipEndSec(clip) - endSec, inside };
  });
  return { result, time: followers.follow(stretches) };
}

/** Runs a change of the speeds or events of the leading clips; their partners follow those that it changed. */
function leadingPartners<T>(groups: readonly Led[], change: () => T): T {
  const before = groups.map(([leader, ...partners]) => ({
    leader: leader as Clip,
    pace: paceOf(leader as Clip),
    eventIds: (leader as Clip).events.map(({ id }) => id),
    partners: partners.map((partner) => ({
      partner,
      inSec: inPointBeside(leader as Clip, partner),
    })),
  }));
  const result = change();
  for (const { leader, pace, eventIds, partners } of before) {
    if (paceOf(leader) === pace) continue;
    for (const { partner, inSec } of partners) follow(partner, leader, startFor(leader, inSec), eventIds);
  }
  return result;
}

function paceOf({ speed, events }: Clip): string {
  return events.length === 0 ? String(speed) : JSON.stringify([speed, events]);
}

/**
 * Gives a partner the leader's speed and the moments and speeds of its events; all else stays its own. It knows an
 * event by its id or, where its events go by other ids, by its place among the leader's, as these were before.
 */
function follow(partner: Clip, leader: Clip, startSec: number, eventIds: readonly string[]): void {
  const own = partner.events;
  const earlierSec = leader.timelineStartSec - startSec;
  partner.timelineStartSec = startSec;
  partner.speed = leader.speed;
  partner.events = leader.events.map((event) => {
    const samePlace = own.length === eventIds.length ? own[eventIds.indexOf(event.id)] : undefined;
    const match = own.find(({ id }) => id === event.id) ?? samePlace ?? event;
    const mirrored = { ...copyOf(match), atSec: event.atSec + earlierSec, durSec: event.durSec };
    if (event.speed === undefined) delete mirrored.speed;
    else mirrored.speed = event.speed;
    return mirrored;
  });
}
