/*
 * Cuts clips in two and lays clips over others, then checks that what remains looks and sounds as
 * before. The first tests go through the editor's cut command. The later ones work on a bare
 * project, whose linked picture and sound carry events that change speed, picture and volume, and
 * compare sampled values before and after. Links, transitions and per-clip event values are
 * checked as well, since each piece needs its own correct share of them.
 */
import { expect, test } from 'vitest';
import { docAtOffset } from '#shared/drawnParams';
import { eventTransform } from '#shared/lines/placementLines';
import { clipContains } from '#shared/project/clips';
import { SOUND_KEYS, soundAtOffset } from '#shared/sound/soundLines';
import { sourceTimeAt } from '#shared/speed/clipTime';
import { defaultHighlight } from '#shared/types/highlight';
import type { Clip, Project } from '#shared/types/project';
import { defaultShape, type ShapeDoc } from '#shared/types/shape';
import { splitClipsAt } from '#window/state/ops/clips/split';
import { editEventsLinked } from '#window/state/ops/events/commands';
import { layClips } from '#window/state/ops/lay/overwrite';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

test('both halves of a cut movie keep picture and sound together', () => {
  const edit = newEditor();
  edit.insert('movie', 10);
  edit.playhead(4);
  edit.cut();
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-4 4-10', '0-4 4-10']);
  expect(edit.said()).toEqual(['Cut 2 clips at the playhead.']);
  // After a cut the right-hand pieces are selected, and both start 4 seconds into their source, so
  // picture and sound stay in step.
  expect(edit.store.selectedClips().map(({ sourceInSec }) => sourceInSec)).toEqual([4, 4]);

  const groupsFrom = (startSec: number) => {
    const clips = edit.store.project.clips.filter((clip) => clip.timelineStartSec === startSec);
    return [...new Set(clips.map(({ linkGroupId }) => linkGroupId))];
  };
  expect([groupsFrom(0).length, groupsFrom(4).length]).toEqual([1, 1]);
  // Each half needs a link group of its own. With a shared one, the two halves would still count
  // as one linked clip.
  expect(groupsFrom(0)).not.toEqual(groupsFrom(4));
});

test('everything under the playhead can be cut at once, but no locked track and no clip at its edge', () => {
  const edit = newEditor();
  edit.insert('movie', 10, 0);
  edit.insert('photo', 5, 1, 'v2');
  edit.insert('song', 20, 0, 'a2');
  // Locks a2 and unlocks all the others.
  for (const track of edit.store.project.tracks) track.locked = track.id === 'a2';
  edit.playhead(3);
  edit.cut('all');
  const layouts = () => ['v2', 'v1', 'a1', 'a2'].map((id) => edit.layout(id));
  expect(layouts()).toEqual(['1-3 3-6', '0-3 3-10', '0-3 3-10', '0-20']);
  const before = edit.text();
  // The pieces now meet at the playhead, which is an edge and not an inside. The song does still
  // lie under it, but its track is locked.
  edit.cut('all');
  expect(edit.text()).toBe(before);
});

/** A shape with sound, on which events change everything that they can. It has a light's settings, too. */
function aRestlessPair(): Project {
  const events = [
    anEvent(1, 4, { scale: 3, x: 100, speed: 2, opacity: 0.2, volume: 2, params: { corner: 80 } }),
    anEvent(7, 2, { speed: 0.5, opacity: 1, lowCutHz: 400, highCutHz: 3000, params: { corner: 10 } }),
  ];
  // Both clips get their own copy of the events; shared objects would let a change to one clip
  // show up in the other.
  const pair = ['v1', 'a1'].map((trackId) =>
    aClip({
      trackId,
      linkGroupId: 'pair',
      sourceOutSec: 20,
      assetId: 'shape',
      shape: { ...defaultShape(), corner: 20 },
      highlight: defaultHighlight(),
      events: structuredClone(events),
    }),
  );
  const project = aProject(pair);
  project.assets.push(anAsset({ id: 'shape', shape: 'rect' }));
  return project;
}

function valuesAt(project: Project, trackId: string, sec: number): number[] {
  // Looks the clip up anew for each moment, so the same call works on the whole clip and on its
  // pieces.
  const clip = project.clips.find((one) => one.trackId === trackId && clipContains(one, sec)) as Clip;
  const offsetSec = sec - clip.timelineStartSec;
  const { scale, x, opacity } = eventTransform(clip, sec);
  const { corner } = docAtOffset(clip.shape as ShapeDoc, clip, ['corner'], offsetSec);
  const sound = SOUND_KEYS.map((key) => soundAtOffset(clip, key, offsetSec));
  // Rounding to six decimals keeps tiny floating-point differences, which splitting a glide can
  // bring, from failing the comparison.
  return [sourceTimeAt(clip, sec), scale, x, opacity, corner, ...sound].map((value) =>
    Number(value.toFixed(6)),
  );
}

const aPhoto = (trackId: string, startSec: number, endSec: number) =>
  aClip({ assetId: 'photo', trackId, timelineStartSec: startSec, sourceOutSec: endSec - startSec });

/**
 * 2.9 and 3.1 lie on either side of the cut at 3, and 8.1 comes right after the one at 8.
 */
const MOMENTS = [0.5, 1.5, 2.9, 3.1, 4.9, 6, 7.5, 8.1, 9, 10];

test('a cut changes nothing that is seen or heard, even in the middle of glides', () => {
  const project = aRestlessPair();
  // One track is enough as the reference, because the two clips start out with equal values.
  const before = MOMENTS.map((sec) => valuesAt(project, 'a1', sec));
  const ids = project.clips.map(({ id }) => id);
  const pieces = splitClipsAt(project, ids, 3);
  // The second cut goes to the pieces answered by the first. Each cut adds one clip per track: 2 +
  // 2 + 2 = 6.
  splitClipsAt(project, pieces, 8);
  expect(project.clips).toHaveLength(6);
  for (const trackId of ['v1', 'a1']) {
    expect(MOMENTS.map((sec) => valuesAt(project, trackId, sec))).toEqual(before);
  }
});

test('making room in the middle of glides leaves what is around it as it was', () => {
  const project = aRestlessPair();
  // Moments between 2 and 4 are left out, since the photos cover them; 2.9 and 3.1 fall away.
  const moments = MOMENTS.filter((sec) => sec < 2 || sec > 4);
  const before = moments.map((sec) => valuesAt(project, 'v1', sec));
  layClips(
    project,
    ['v1', 'a1'].map((trackId) => aPhoto(trackId, 2, 4)),
  );
  for (const trackId of ['v1', 'a1']) {
    expect(moments.map((sec) => valuesAt(project, trackId, sec))).toEqual(before);
  }
  expect(project.clips[2]?.linkGroupId).toBe(project.clips[3]?.linkGroupId);
  expect(project.clips[2]?.linkGroupId).not.toBe('pair');
});

test('what is put into the middle of a clip has plain cuts on both sides, and so has what is laid over a join', () => {
  const fade = { kind: 'fadeBlack', durationSec: 1 } as const;
  const clip = aClip({ transitionIn: fade, transitionOut: fade });
  const next = aClip({ timelineStartSec: 10, transitionIn: { kind: 'crossfade', durationSec: 1 } });
  const project = aProject([clip, next]);
  layClips(project, [aPhoto('v1', 4, 5)]);
  // The photo takes the place of source second 4 to 5, so the right-hand piece is the one that
  // starts at 5 in its source.
  const [right] = project.clips.filter(({ sourceInSec }) => sourceInSec === 5);
  // The fades stay at the outer ends of the old clip. The new inner edges get none, or the picture
  // would go black beside the photo.
  expect(clip).toMatchObject({ sourceOutSec: 4, transitionIn: fade, transitionOut: null });
  expect(right).toMatchObject({ transitionIn: null, transitionOut: fade });
  layClips(project, [aPhoto('v1', 8, 10)]);
  // The photo ends exactly where `next` begins and does not overlap it, yet the crossfade goes,
  // because the clip that it came from no longer reaches the join.
  expect(next.transitionIn).toBeNull();
});

test('a sound keeps its own volume when an event of its picture is deleted after a cut', () => {
  // Splitting and making room both leave a right-hand piece that starts at 3, so the same checks
  // fit both.
  const cuts: ((project: Project) => unknown)[] = [
    (project) => splitClipsAt(project, [project.clips[0]?.id ?? ''], 3),
    (project) => layClips(project, [aPhoto('v1', 2, 3)]),
  ];
  for (const cut of cuts) {
    const project = aRestlessPair();
    const [picture, sound] = project.clips as [Clip, Clip];
    // From here on the linked events differ: the picture's carry no volume, while the sound's have
    // 2 and 0.5.
    for (const event of picture.events) delete event.volume;
    sound.events[1] = { ...(sound.events[1] as Clip['events'][0]), volume: 0.5 };
    cut(project);
    // New pieces are added behind the two original clips, which keep their places as the left-hand
    // ones.
    const [right, rightSound] = project.clips.slice(2) as [Clip, Clip];
    editEventsLinked(project, right.id, () => right.events.pop());
    // Removing the picture's last event takes the matching one, with 0.5, from the sound. The 2
    // must survive, though the picture has no such value to copy.
    expect(rightSound.events.map(({ volume }) => volume)).toEqual([2]);
  }
});
