/*
 * Checks how a project's clips become an export plan: which layers are kept, in what order, and
 * with which source stretches, looks and volume lines. The tests hand clips, and often a function
 * that edits the project, to one helper that builds the document and returns its plan. The support
 * documents fill in the remaining fields, so a test spells out just those it is about. Nothing is
 * rendered here; the expectations compare plain values of the plan.
 */
import { describe, expect, test } from 'vitest';
import { buildExportPlan } from '#shared/export/exportPlan';
import { layerSourceAt, layerTimeAt } from '#shared/speed/speedRamp';
import { defaultDenoise } from '#shared/types/denoise';
import { neutralGrade } from '#shared/types/grade';
import { defaultChromaKey } from '#shared/types/key';
import type { Clip, MediaAsset, Project } from '#shared/types/project';
import { newTintTrack } from '#shared/types/tint';
import { defaultTitle } from '#shared/types/title';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';

/**
 * `change` runs when the clips are already in the project and before the plan is built, so it can
 * alter assets, tracks or the tint that the plan reads.
 */
function planOf(clips: Clip[], change: (project: Project) => void = () => {}) {
  const project = aProject(clips);
  change(project);
  return buildExportPlan(project);
}

function aTrack({ tracks }: Project, id: string) {
  return tracks.find((track) => track.id === id) as Project['tracks'][number];
}

test('the bottom track comes first, and only what is seen and heard is written', () => {
  // "silent" drops out for its volume of 0 and "lost" because no asset has its id.
  const clips = [
    aClip({ id: 'top', trackId: 'v2', sourceOutSec: 4 }),
    aClip({ id: 'bottom' }),
    aClip({ id: 'sound', trackId: 'a1' }),
    aClip({ id: 'silent', trackId: 'a2', volume: 0 }),
    aClip({ id: 'lost', assetId: 'gone', timelineStartSec: 20 }),
  ];
  const names = (plan: ReturnType<typeof buildExportPlan>) =>
    [...plan.pictures, ...plan.sounds].map(({ clipId }) => clipId);
  const plan = planOf(clips);
  expect(names(plan)).toEqual(['bottom', 'top', 'sound']);
  // The lost clip still counts for the length: it starts at 20 and lasts the default 10 seconds,
  // which makes 30.
  expect(plan).toMatchObject({ width: 1080, height: 1920, durationSec: 30, tint: null });
  const hidden = planOf(clips, (project) => {
    aTrack(project, 'v2').hidden = true;
    aTrack(project, 'a1').muted = true;
  });
  expect(names(hidden)).toEqual(['bottom']);
  expect(planOf([])).toMatchObject({ pictures: [], sounds: [], durationSec: 0 });
});

describe('a cross fade', () => {
  // The fade lies evenly about the join, so each clip needs one more second of its file than its
  // own cut has.
  const fade = { kind: 'crossfade', durationSec: 2 } as const;
  const short = ({ assets }: Project) => {
    (assets[0] as MediaAsset).durationSec = 10;
  };

  test('reads both files past the join', () => {
    const { pictures } = planOf(
      [
        aClip({ sourceInSec: 2, sourceOutSec: 8 }),
        aClip({ timelineStartSec: 6, sourceInSec: 2, sourceOutSec: 8, transitionIn: fade }),
      ],
      short,
    );
    // The join is at second 6 and the fade runs from 5 to 7. The first clip reads on from 8 to 9
    // in its file, the second starts at 1 instead of 2, and `leadSec` holds that extra second.
    expect(pictures).toMatchObject([
      { startSec: 0, durSec: 7, stretch: { startSec: 0, durSec: 7, sourceInSec: 2, sourceDurSec: 7 } },
      {
        ...{ startSec: 5, durSec: 7 },
        stretch: { startSec: 5, durSec: 7, sourceInSec: 1, sourceDurSec: 7, leadSec: 1 },
      },
    ]);
  });

  test('holds the last picture, but no sound, where a file has no more', () => {
    // The first clip already ends at second 10 of a file of 10 seconds, so nothing is left to read
    // for the fade.
    const clips = ['v1', 'a1'].flatMap((trackId) => [
      aClip({ trackId, sourceInSec: 2 }),
      aClip({ trackId, timelineStartSec: 8, sourceInSec: 2, sourceOutSec: 8, transitionIn: fade }),
    ]);
    const { pictures, sounds } = planOf(clips, short);
    // The layer lasts 9 seconds but its stretch just 8: the last second shows a held picture. A
    // sound cannot be held, so it ends at 8.
    expect(pictures[0]).toMatchObject({ durSec: 9, stretch: { durSec: 8, sourceDurSec: 8 } });
    expect(sounds[0]).toMatchObject({ durSec: 8, sourceDurSec: 8 });
  });
});

test('pieces of a sound that are cleaned alike are one sound, others are not', () => {
  const soundsAt = (amount: number) => {
    const piece = { trackId: 'a1', sourceOutSec: 4, denoise: { ...defaultDenoise(), on: true, amount: 40 } };
    // The second piece goes on where the first stops, both on the timeline and in the file. Only
    // the amount of cleaning can keep the two apart.
    const next = { ...piece, timelineStartSec: 4, sourceInSec: 4, sourceOutSec: 8 };
    return planOf([aClip(piece), aClip({ ...next, denoise: { ...piece.denoise, amount } })]).sounds;
  };
  expect([soundsAt(40).length, soundsAt(60).length]).toEqual([1, 2]);
});

test('a changing speed is followed to the end of the file that is read', () => {
  const events = [anEvent(1, 2, { speed: 3, volume: 0.5 })];
  const clips = [aClip({ speed: 2, events }), aClip({ trackId: 'a1', speed: 2, events })];
  const plan = planOf(clips);
  const films = plan.pictures.flatMap((layer) => (layer.kind === 'film' ? layer.stretch : []));
  // Without this check an empty list would let the loop below pass without testing any film.
  expect(films).toHaveLength(1);
  for (const stretch of [...films, ...plan.sounds]) {
    // Both directions must meet at the end: the whole length leads to the end of the source, and
    // the end of the source back to the whole length.
    expect(layerSourceAt(stretch, stretch.durSec)).toBeCloseTo(stretch.sourceDurSec, 9);
    expect(layerTimeAt(stretch, stretch.sourceDurSec)).toBeCloseTo(stretch.durSec, 9);
  }
  expect(plan.sounds[0]?.volumeLine).toEqual([
    { atSec: 1, value: 1 },
    { atSec: 3, value: 0.5 },
  ]);
});

test('a rolling title slides from below the canvas to above it, over its card', () => {
  const title = { ...defaultTitle(true), motion: 'roll' as const };
  const { pictures } = planOf([aClip({ assetId: 'title' })], ({ assets }) => {
    assets.push(anAsset({ id: 'title', kind: 'image', width: 1080, height: 3000, title }));
  });
  // The roll starts at the canvas height, 1920, just below the edge, and ends at minus its own
  // height, 3000, when its last row has left at the top.
  expect(pictures[0]).toMatchObject({
    backdrop: '#000000',
    motion: { x0: 0, y0: 1920, x1: 0, y1: -3000, w: 1080, h: 3000, startSec: 0, durSec: 10 },
  });
});

test('looks that are off or change nothing leave no trace', () => {
  const key = defaultChromaKey();
  const denoise = { ...defaultDenoise(), amount: 40 };
  // The amount of 40 is set in both cases, so the sound is left uncleaned because of its switch.
  // Grade and tint have no switch here and count as off when their values are 0.
  const look = (isOn: boolean) =>
    planOf(
      [
        aClip({ key: { ...key, enabled: isOn } }),
        aClip({ trackId: 'a1', denoise: { ...denoise, on: isOn } }),
      ],
      (project) => {
        aTrack(project, 'v1').grade = { ...neutralGrade(), exposure: isOn ? 0.5 : 0 };
        project.tint = newTintTrack();
        project.tint.base.fill = isOn ? 10 : 0;
      },
    );
  const on = look(true);
  expect(on.pictures[0]).toMatchObject({ key, grade: { exposure: 0.5 } });
  expect(on.sounds[0]?.denoise).toEqual(denoise);
  expect(on.tint?.base.fill).toBe(10);
  const off = look(false);
  expect(off.pictures[0]).toMatchObject({ key: null, grade: null });
  expect(off.sounds[0]).not.toHaveProperty('denoise');
  expect(off.tint).toBeNull();
});

test('a picture that the program draws is a strip of frames, and takes no grade', () => {
  // The shake alone makes the difference: both clips show the same photo on the same graded track,
  // yet only the still one carries the grade.
  const motion = { shake: { amount: 5, speed: 1 } };
  const { pictures } = planOf(
    [aClip({ assetId: 'photo', motion }), aClip({ assetId: 'photo', timelineStartSec: 10 })],
    (project) => {
      aTrack(project, 'v1').grade = { ...neutralGrade(), exposure: 1 };
    },
  );
  expect(pictures[0]).toMatchObject({ kind: 'strip' });
  expect(pictures[0]).not.toHaveProperty('grade');
  expect(pictures[1]).toMatchObject({ kind: 'still', grade: { exposure: 1 } });
});
