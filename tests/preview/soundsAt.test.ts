/*
 * Checks which sounds an edit plays at a given second and which ones start soon after it. The
 * first test feeds one clip with varied settings through soundsAt and compares the seconds read
 * from the file. The second builds overlapping clips and asks upcomingSounds for a window of time.
 */
import { expect, test } from 'vitest';
import { soundsAt, upcomingSounds } from '#shared/compose/soundsAt';
import type { Clip, Project } from '#shared/types/project';
import { aClip, aProject } from '../support/documents';

/** Seconds 5 to 15 of a minute of sound, from the start of the edit. */
function edit(changes: Partial<Clip> = {}, change: (project: Project) => void = () => {}): Project {
  const clip = { assetId: 'song', trackId: 'a1', sourceInSec: 5, sourceOutSec: 15, ...changes };
  const project = aProject([aClip(clip)]);
  change(project);
  return project;
}

const muteTracks = ({ tracks }: Project) => {
  for (const track of tracks) track.muted = true;
};

// Expected seconds follow source in + time x speed: 5 + 2 x 2 = 9. The end is exclusive, so second
// 10 is silent. At speed 30 a one-second sample starts at each whole second and runs at normal
// pace: 5 + 30 + 0.5 = 35.5.
test.each<[string, Project, atSec: number, heardSec: number[]]>([
  ['plays its piece of the file', edit(), 2, [7]],
  ['plays faster', edit({ speed: 2 }), 2, [9]],
  ['is over at its end', edit(), 10, []],
  ['is silent when muted', edit({ muted: true }), 2, []],
  ['is silent on a muted track', edit({}, muteTracks), 2, []],
  ['is silent without its file in the bin', edit({ assetId: 'lost' }), 2, []],
  ['is silent past the end of its file', edit({ sourceInSec: 55, sourceOutSec: 65 }), 6, []],
  ['plays samples when it is too fast', edit({ speed: 30, sourceOutSec: 55 }), 1.5, [35.5]],
])('a clip %s', (_name, project, atSec, heardSec) => {
  expect(soundsAt(project, atSec).map(({ sourceSec }) => sourceSec)).toEqual(heardSec);
});

test('what comes next is known with the second that it starts on', () => {
  const song = { assetId: 'song', trackId: 'a1', sourceInSec: 5 };
  const project = aProject([
    aClip({ ...song, timelineStartSec: 0, sourceOutSec: 8 }),
    aClip({
      ...song,
      timelineStartSec: 3,
      sourceOutSec: 10,
      transitionIn: { kind: 'crossfade', durationSec: 1 },
    }),
    aClip({ ...song, trackId: 'a2', timelineStartSec: 1.2, sourceOutSec: 65, speed: 30 }),
  ]);
  const next = (sec: number) =>
    upcomingSounds(project, sec, 1.5).map(({ startSec, startSourceSec }) => [startSec, startSourceSec]);
  // The window reaches 2.4, just short of the crossfade, which begins at 3 - 0.5 = 2.5.
  expect(next(0.9)).toEqual([[1.2, 5]]);
  expect(next(1.3)).toEqual([
    [2.5, 4.5],
    [2.2, 35],
  ]);
});
