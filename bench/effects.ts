/*
 * Times how long a minute of audio takes through a test plug-in, once after a changed volume and
 * once after a changed knob, beside FFmpeg decoding the same file to stereo. `render` builds a new
 * project with one clip each time and asks the stems for its track. Over the five rounds no pair
 * of volume and knob comes twice, so no render repeats an earlier request.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { EffectStems } from '#main/fx/effectStems';
import { PluginList } from '#main/fx/pluginList';
import { installMissing } from '#main/setup/setup';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { Track } from '#shared/types/project';
import { clip } from '../tests/support/clips';
import { aClip, anAsset, aProject } from '../tests/support/documents';
import { runFfmpeg } from '../tests/support/ffmpeg';
import { testPluginFolder, testSlot } from '../tests/support/testPlugin';
import { median, ms, type Subject, timed } from './row';

const TRACK_SEC = 60;
const ROUNDS = 5;

/** How long it takes until a minute of track has gone through a plug-in that does next to nothing. */
export const effects: Subject = async () => {
  // Installed ahead of the rounds, so that setting up the compiler is in none of the times.
  await installMissing(['hostCompiler'], (install) => install());
  const path = await clip('m4a', { seconds: TRACK_SEC });
  const folder = await mkdtemp(join(tmpdir(), 'velloc-bench-'));
  try {
    const plugins = new PluginList(folder);
    const pluginFolder = await testPluginFolder();
    // The folder has to be in the list before the first render, whose slot names a plug-in from
    // it.
    await plugins.addFolder(pluginFolder);
    const stems = new EffectStems(folder, plugins, new CleanCopies(folder, () => {}));
    const asset = anAsset({ id: 'talk', path, kind: 'audio', hasVideo: false, durationSec: TRACK_SEC });
    const render = async (volume: number, knob: number) => {
      const cut = { assetId: 'talk', trackId: 'a1', sourceOutSec: TRACK_SEC, volume };
      const project = { ...aProject([aClip(cut)]), assets: [asset] };
      const track = project.tracks.find(({ id }) => id === 'a1') as Track;
      // `find` gives the project's own track, not a copy, so the plan built next sees the effects
      // too.
      track.fx = { on: true, slots: [testSlot(pluginFolder, 'gain', knob)] };
      await stems.get(buildExportPlan(project), track, {});
    };
    const times = { edit: [] as number[], knob: [] as number[], decode: [] as number[] };
    for (let round = 1; round <= ROUNDS; round += 1) {
      times.edit.push(await timed(() => render(round / 10, 0.5)));
      // Round 3 renders volume 0.3 with knob 0.5 and then 0.3 with 0.4, so the second differs from
      // the first by the knob alone.
      times.knob.push(await timed(() => render(round / 10, 0.4)));
      times.decode.push(
        await timed(() => runFfmpeg(['-i', path, '-ac', '2', '-y', join(folder, 'plain.wav')])),
      );
    }
    const best = ms(median(times.decode));
    return [
      {
        what: 'a minute of track through a plug-in, after an edit',
        figure: ms(median(times.edit)),
        bar: '1100 ms',
        best,
      },
      { what: 'the same after a turned knob', figure: ms(median(times.knob)), bar: '', best: '' },
    ];
  } finally {
    await rm(folder, { recursive: true });
  }
};
