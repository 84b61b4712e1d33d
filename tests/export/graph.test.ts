/*
 * Checks the filter texts that are handed to FFmpeg for an edit, without running FFmpeg. Clips are
 * put into a project, `buildExportPlan` makes a plan of it, and from that come the graph for the
 * picture, cut into slices, and the one for the sound. Most tests look only for the telling piece
 * of a long text, so the rest of a graph may change freely. The numbers follow from a canvas of
 * 1080 × 1920 at 30 frames a second.
 */
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import { buildAudioGraph } from '#main/export/audioGraph';
import { loudnormApplyFilter, parseLoudnormReport } from '#main/export/loudnorm';
import { layerInput } from '#main/export/pictureInputs';
import { tempoSteps } from '#main/export/rampFilters';
import { pictureSlices } from '#main/export/slices';
import { atempoChain, cutFilters } from '#main/export/soundFilters';
import { tintFilters } from '#main/export/tintFilters';
import { buildVideoGraph } from '#main/export/videoGraph';
import { ffColor, num } from '#main/ffmpeg/ffmpegFormat';
import { withDrawnFrames } from '#shared/export/drawnFrames';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { DrawnFramesJob } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { defaultChromaKey } from '#shared/types/key';
import { type Clip, defaultTransform, type Project } from '#shared/types/project';
import { neutralLook, newTintTrack } from '#shared/types/tint';
import { defaultTitle } from '#shared/types/title';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { usualFiles } from '../support/usualFiles';
import { wholeEdit } from './render';

/**
 * `change` runs before the plan is built, since the plan is made from the project as it is at that
 * moment.
 */
function planOf(clips: Clip[], change: (project: Project) => void = () => {}): ExportPlan {
  const project = aProject(clips);
  change(project);
  return buildExportPlan(project);
}

/**
 * Takes the edit as one single slice. `captionsInput` is the number of the FFmpeg input that holds
 * the captions, or null without any.
 */
function pictureGraph(plan: ExportPlan, captionsInput: number | null = null): string {
  return buildVideoGraph(wholeEdit(usualFiles(plan)), { captionsInput }).join(';\n');
}

// No exponents, at most six decimals, and no minus sign before a zero: 1e-7 and -1e-9 both become
// 0.
test.each([
  [2, '2'],
  [1.05, '1.05'],
  [1e-7, '0'],
  [1e-6, '0.000001'],
  [-1e-9, '0'],
  [-2.5, '-2.5'],
  [100, '100'],
])('%d is written for FFmpeg as %s', (value, text) => expect(num(value)).toBe(text));

test('a colour is written for FFmpeg, and what is none as black', () => {
  expect([' #1A2b3C ', '1A2b3C', 'red'].map(ffColor)).toEqual(['0x1a2b3c', '0x1a2b3c', '0x000000']);
});

describe('the picture graph', () => {
  const fade = (kind: 'crossfade' | 'fadeBlack') => ({ transitionIn: { kind, durationSec: 2 } });
  const rolling = { ...defaultTitle(true), motion: 'roll' as const };
  // The card is 3000 high on a canvas of 1920, so it rolls from 1920, just below the canvas, to
  // -3000, just above it. That is the way of -4920 in the expected text, covered in the clip's 10
  // seconds.
  const titled = ({ assets }: Project) => {
    assets.push(anAsset({ id: 'title', kind: 'image', width: 1080, height: 3000, title: rolling }));
  };

  // A 16:9 movie that fills the canvas keeps a strip 1080 × 9 / 16 = 607.5, so 608 wide, starting
  // at (1920 - 608) / 2 = 656. For the keyed one the first crop is 4 pixels wider on each side,
  // 616 from 652, and the second takes those off again after keying. Fitted, the same numbers are
  // its height and its distance from the top. At 30 times its speed, 600 s of source last 20 s.
  test.each<[string, Clip, string[], ((project: Project) => void)?]>([
    [
      'a still',
      aClip({ assetId: 'photo', timelineStartSec: 2, sourceOutSec: 5 }),
      ["enable='between(t,2,7)'", 'setpts=PTS+2/TB[p0]'],
    ],
    ['a movie that fills the canvas', aClip(), ['pad=1920:1080', 'crop=608:1080:656:0,scale=1080:1920']],
    [
      'a keyed movie, of which only what shows is keyed',
      aClip({ key: defaultChromaKey() }),
      ['crop=616:1080:652:0,', 'crop=608:1080:4:0,scale=1080:1920'],
    ],
    [
      'a movie that fits',
      aClip({ transform: defaultTransform('fit') }),
      ['scale=1080:608', 'overlay=x=0:y=656:eof_action=pass'],
    ],
    ['a fade in from nothing', aClip(fade('crossfade')), ['fade=t=in:st=0:d=2:alpha=1,']],
    ['a fade in from black', aClip(fade('fadeBlack')), ['fade=t=in:st=0:d=2,']],
    [
      'a clip at 30 times its speed',
      aClip({ sourceOutSec: 600, speed: 30 }),
      ["select='lt(t,0)+lt(mod((t-0),30),1)'", 'trim=end=20'],
    ],
    [
      'an event',
      aClip({ events: [anEvent(0, 4, { scale: 2 })] }),
      ['perspective=', 'if(lt(((in-1)/30),0),1,if(lt(((in-1)/30),4),'],
    ],
    [
      'a rolling title card',
      aClip({ assetId: 'title' }),
      [
        '1920+(-4920)*clip((round(t*30)/30-0)/10,0,1)',
        'color=c=0x000000:s=1080x1920:r=30:d=10,format=yuva420p',
      ],
      titled,
    ],
  ])('of %s', (_, clip, texts, change) => {
    const graph = pictureGraph(planOf([clip], change));
    for (const text of texts) expect(graph).toContain(text);
  });

  test('lays on the frames of a drawn clip, and leaves it out without any', () => {
    const light = aClip({ assetId: 'light', trackId: 'v2', timelineStartSec: 1, sourceOutSec: 4 });
    const plan = planOf([aClip(), light], ({ assets }) => {
      assets.push(anAsset({ id: 'light', kind: 'image', highlight: true }));
    });
    // 120 frames are the clip's 4 seconds. The picture is placed by x and y of the frames, and
    // shown from 1 to 5 s.
    const frames = { pattern: 'drawn0_%05d.png', count: 120, x: 300, y: 700, w: 200, h: 100 };
    const graphWith = (layers: DrawnFramesJob['layers']) =>
      pictureGraph(withDrawnFrames(plan, { dir: '/f', layers }, join));
    expect(graphWith([])).not.toContain('[p1]');
    const graph = graphWith([{ clipId: light.id, frames }]);
    expect(graph).toContain("[p1]overlay=x=300:y=700:eof_action=pass:enable='between(t,1,5)'");
  });

  test('leaves out what lies beside the canvas', () => {
    const away = { ...defaultTransform(), x: 5000 };
    // The second clip does show, but under a label of its own, so a missing `[p0]` tells that the
    // first was left out.
    expect(pictureGraph(planOf([aClip({ transform: away }), aClip({ trackId: 'v2' })]))).not.toContain(
      '[p0]',
    );
  });

  test('ends in the captions', () => {
    // With no clips the captions lie right on the empty base. They come from input 3, as the
    // number passed in says, and the chain after them makes the final output.
    expect(
      pictureGraph({ ...planOf([]), durationSec: 2 }, 3)
        .split(';\n')
        .slice(-3),
    ).toEqual([
      '[3:v:0]fps=30,scale=out_color_matrix=bt709,format=yuva420p[caps]',
      '[base0][caps]overlay=0:0:eof_action=pass[base1]',
      '[base1]format=yuv420p[vout]',
    ]);
  });
});

test('only the stretch that is tinted goes through the mixer', () => {
  const look = { ...neutralLook(), wash: 20 };
  const plan = planOf([aClip({ sourceOutSec: 20 })], (project) => {
    project.tint = { ...newTintTrack(), events: [{ id: 'warm', atSec: 8, durSec: 1, ease: 'linear', look }] };
  });
  // The tint starts at 8 s, which is frame 240. There the look is still neutral, so that frame
  // belongs to the plain slice, which ends before frame 241.
  const slices = pictureSlices(usualFiles(plan)).map((slice) => [
    slice.end,
    tintFilters(slice).filters.length > 0,
  ]);
  expect(slices).toEqual([
    [241, false],
    [600, true],
  ]);
});

test('a film that takes long is made in several stretches, but not where each would read it from its start', () => {
  const endsOf = (clip: Clip) => {
    // The key makes each frame slow enough to be worth splitting: 13 s are 390 frames, in three
    // stretches of 130. The glide in speed keeps the same film in one piece.
    const plan = planOf([{ ...clip, key: defaultChromaKey() }]);
    return pictureSlices(usualFiles(plan)).map(({ end }) => end);
  };
  const film = aClip({ sourceOutSec: 13 });
  expect(endsOf(film)).toEqual([130, 260, 390]);
  expect(endsOf({ ...film, events: [anEvent(2, 11, { speed: 1.1 })] })).toHaveLength(1);
});

test('a short edit is cut into as many even slices as are made at once', () => {
  const clips = Array.from({ length: 10 }, (_, at) => aClip({ timelineStartSec: 2 * at, sourceOutSec: 2 }));
  // Even thirds of 600 frames would end at 200 and 400. The cuts go to the nearest starts of clips
  // instead, which lie 60 frames apart: 180 and 420.
  expect(pictureSlices(usualFiles(planOf(clips))).map(({ end }) => end)).toEqual([180, 420, 600]);
});

test('a name with a number pattern is taken as it is, and others are opened as ever', () => {
  const inputs = (path: string) => {
    const plan = planOf([aClip({ assetId: 'still', sourceOutSec: 5 })], ({ assets }) => {
      assets.push(anAsset({ id: 'still', kind: 'image', path }));
    });
    const slice = wholeEdit(usualFiles(plan));
    return slice.pictures.flatMap((layer) => layerInput(layer, slice)).join(' ');
  };
  // '% o' is no number pattern, but '%20d' in the next name is one to FFmpeg's image reader, which
  // would look for numbered files. Through `concat:` the name is opened as it stands.
  expect(inputs('/a/50% off.png')).toBe('-framerate 30 -i /a/50% off.png');
  expect(inputs('/a/red%20dress.png')).toBe('-framerate 30 -i concat:/a/red%20dress.png|');
});

describe('the sound graph', () => {
  const song = (changes: Partial<Clip> = {}) => aClip({ assetId: 'song', trackId: 'a1', ...changes });
  const graph = (clips: Clip[]) => buildAudioGraph(planOf(clips));

  test('without sounds is silence', () => {
    expect(graph([])).toContain('[sil]amix=inputs=1:duration=first:normalize=0:dropout_transition=0[aout]');
  });

  // In the volume line the event starts at 2 s and lasts 1 s: the volume is 1 until then, climbs
  // to 2 by 3 s and stays there. `adelay` counts in milliseconds, so 2.5 s become 2500.
  test.each<[string, Clip, string]>([
    ['a late sound', song({ timelineStartSec: 2.5 }), 'adelay=2500:all=1'],
    ['a quiet sound', song({ volume: 0.5 }), ',volume=0.5,'],
    [
      'a volume line',
      song({ events: [anEvent(2, 1, { volume: 2 })] }),
      "volume=volume='if(lt(t,2),1,if(lt(t,3),1+(1)*(t-(2))/1,2))':eval=frame",
    ],
    ['a very fast sound', song({ sourceOutSec: 60, speed: 30 }), "aselect='lt(mod((t-0),30),1)'"],
  ])('holds %s', (_, clip, text) => expect(graph([clip]).join('\n')).toContain(text));
});

test.each([
  [1, []],
  [3, ['atempo=2', 'atempo=1.5']],
  [16, Array(4).fill('atempo=2')],
  [0.1, [...Array(3).fill('atempo=0.5'), 'atempo=0.8']],
])('a tempo of %d takes %j', (speed, filters) => expect(atempoChain(speed)).toEqual(filters));

test('a cut-off frequency glides in commands, and costs nothing while it is off', () => {
  // A line that rises from 0 at 1 s to `hz` at 2 s.
  const line = (hz: number) => [
    { atSec: 1, value: 0 },
    { atSec: 2, value: hz },
  ];
  const [commands, filter] = cutFilters('lowCutHz', 0, line(400), 3);
  // The commands address the filter by its name `highpass@lc3`, so both texts must use the same
  // one. While the value is 0 the filter rests at 20 Hz, and it reaches 400 at 2 s.
  expect(commands).toMatch(/^asendcmd=c='0 highpass@lc3 f 20;.*;2 highpass@lc3 f 400'$/);
  expect(filter).toBe('highpass@lc3=f=20');
  // A line that stays at 0 gives no filters at all, and a fixed frequency gives a plain filter
  // without commands.
  expect(cutFilters('lowCutHz', 0, line(0), 3)).toEqual([]);
  expect(cutFilters('highCutHz', 900, null, 3)).toEqual(['lowpass=f=900']);
});

test('the steps of a glide in speed join without gaps and fill the clip', () => {
  const { sounds } = planOf([aClip({ trackId: 'a1', events: [anEvent(1, 3, { speed: 3 })] })]);
  const { ramp, durSec } = sounds[0] as ExportPlan['sounds'][number];
  const steps = tempoSteps(ramp ?? [], durSec);
  let endSec = 0;
  // The last step is left out, as it has no next one to join. The others must add up to 4 s, where
  // the event that starts at 1 s and lasts 3 s is over.
  for (const [index, step] of steps.slice(0, -1).entries()) {
    expect(steps[index + 1]?.fromSourceSec).toBeCloseTo(step.toSourceSec, 9);
    // A step lasts as long as its piece of the source divided by its tempo; otherwise the sound
    // would drift away from the picture.
    expect((step.toSourceSec - step.fromSourceSec) / step.tempo).toBeCloseTo(step.timelineSec, 9);
    endSec += step.timelineSec;
  }
  expect(steps.length).toBeGreaterThan(10);
  expect(endSec).toBeCloseTo(4, 9);
});

test('the measured loudness is read from the end of what FFmpeg says', () => {
  // The braces in front and the text behind make sure that the last block is taken, and not all
  // from the first brace on.
  const report = (loudness: string) =>
    `{old}\n[Parsed_loudnorm] {"input_i": "${loudness}", "input_tp": "-9.37", "input_lra": "6.20",` +
    ' "input_thresh": "-38.07", "target_offset": "0.32"}\n';
  const measure = parseLoudnormReport(report('-27.61'));
  expect(measure && loudnormApplyFilter(-14, measure, 10)).toBe(
    'loudnorm=I=-14:TP=-1.5:LRA=11:measured_I=-27.61:measured_TP=-9.37:measured_LRA=6.2' +
      ':measured_thresh=-38.07:offset=0.32:linear=true:print_format=none',
  );
  // Too short for that filter: a plain gain, as far as the peaks allow it.
  expect(measure && loudnormApplyFilter(-14, measure, 2)).toBe('volume=7.87dB');
  // From -27.61 to -14 would take 13.61 dB, but the peak of -9.37 may only rise to -1.5, which
  // leaves the 7.87 above. To -24 it is 3.61 dB, which fits.
  expect(measure && loudnormApplyFilter(-24, measure, 2)).toBe('volume=3.61dB');
  // Silence is reported as -inf, and -70.5 is treated like it. In '}{' the braces are the wrong
  // way round and enclose nothing. Each must give null rather than a filter with useless numbers.
  for (const text of [report('-inf'), report('-70.5'), 'no report', '}{']) {
    expect(parseLoudnormReport(text)).toBeNull();
  }
});
