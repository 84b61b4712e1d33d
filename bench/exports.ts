/*
 * Measures exports beside FFmpeg transcoding the same source at the same length: a short edit, the
 * same with a grade, a keyed clip, and a thousand cuts with their memory and their sound alone.
 * The video rows have bars that are multiples of FFmpeg's time from the same run, so they follow
 * the speed of the machine. Short exports take turns with FFmpeg for three rounds and the median
 * counts; the long ones run once. The results go to a temporary folder that is removed also after
 * an error.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { writeKeyTables } from '#main/grade/keyTables';
import { fillGrade } from '#shared/grade/cleanGrade';
import { writeCube } from '#shared/grade/cubeLut';
import { bakeGradeLut, GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import type { ExportSettings } from '#shared/types/exportJob';
import { type ChromaKey, defaultChromaKey } from '#shared/types/key';
import { createEmptyProject, type Project } from '#shared/types/project';
import { clip } from '../tests/support/clips';
import { aClip, anAsset } from '../tests/support/documents';
import { newExportRunner } from '../tests/support/exportRunner';
import { runFfmpeg } from '../tests/support/ffmpeg';
import { peakMemory } from './peakMemory';
import { median, type Row, type Subject } from './row';

const ROUNDS = 3;
const EDIT_SEC = 20;
const CUTS = 10;
const MANY_CUTS = 1000;
const MANY_SEC = 200;
const SOURCE_SEC = 1200;
const GRADE = fillGrade({ shadows: 30, vibrance: 20 });

/** How long an export takes beside FFmpeg alone, and what a thousand cuts need. */
export const exports: Subject = async () => {
  const source = await clip('h264', { seconds: SOURCE_SEC, width: 1920, height: 1080 });
  const folder = await mkdtemp(join(tmpdir(), 'velloc-bench-'));
  const plain = (durationSec: number) =>
    seconds(() => transcode(source, join(folder, 'plain.mp4'), durationSec));
  // The length is shared out evenly: 20 seconds with 10 cuts gives clips of 2 seconds, 200 with
  // 1000 gives 0.2. Without `sound` the spread below adds nothing and the export has pictures.
  const edit = (cuts: number, durationSec: number, sound?: { audioOnly: true }) => {
    const outputPath = join(folder, sound ? 'edit.m4a' : 'edit.mp4');
    return seconds(() => write(editOf(source, cuts, durationSec / cuts), { outputPath, crf: 20, ...sound }));
  };
  try {
    const times = { edit: [] as number[], plain: [] as number[] };
    for (let round = 0; round < ROUNDS; round += 1) {
      times.plain.push(await plain(EDIT_SEC));
      times.edit.push(await edit(CUTS, EDIT_SEC));
    }
    const best = median(times.plain);
    const manyBest = await plain(MANY_SEC);
    // `peakMemory` answers with the memory, so the export's time is brought out through this
    // variable.
    let many = 0;
    const peakMb = await peakMemory(async () => {
      many = await edit(MANY_CUTS, MANY_SEC);
    });
    const sound = await edit(MANY_CUTS, MANY_SEC, { audioOnly: true });
    const cuts = `${MANY_CUTS} cuts from a file of ${SOURCE_SEC / 60} minutes`;
    return [
      {
        what: `export of ${EDIT_SEC} seconds with ${CUTS} cuts`,
        figure: `${median(times.edit).toFixed(1)} s`,
        bar: `${(1.15 * best).toFixed(1)} s`,
        best: `${best.toFixed(1)} s`,
      },
      await gradedExport(source, folder),
      await keyedExport(source, folder, {}),
      await keyedExport(source, folder, { choke: 20, core: 60 }),
      {
        what: `export of ${cuts}`,
        figure: `${many.toFixed(0)} s`,
        bar: `${(1.3 * manyBest).toFixed(0)} s`,
        best: `${manyBest.toFixed(0)} s`,
      },
      { what: 'its memory', figure: `${(peakMb / 1024).toFixed(1)} GB`, bar: '2.5 GB', best: '' },
      { what: 'its sound alone', figure: `${sound.toFixed(0)} s`, bar: '60 s', best: '' },
    ];
  } finally {
    await rm(folder, { recursive: true });
  }
};

/** FFmpeg alone has the same colours to look up. */
async function gradedExport(source: string, folder: string): Promise<Row> {
  const table = join(folder, 'grade.cube');
  await writeFile(table, writeCube(bakeGradeLut(GRADE, null), GRADE_LUT_SIZE, 'grade'));
  const project = editOf(source, CUTS, EDIT_SEC / CUTS);
  // The grade is set on each track, as FFmpeg's filter also changes the whole picture.
  for (const track of project.tracks) track.grade = GRADE;
  const filter = ['-vf', `lut3d=file=${table}`];
  return await besideFfmpeg('the same edit with a graded track', project, 1.15, source, folder, filter);
}

/** FFmpeg alone has the same two tables: one for what stays of each colour, one for what that looks like. */
async function keyedExport(source: string, folder: string, edge: Partial<ChromaKey>): Promise<Row> {
  // An empty `edge` leaves the default key as it is.
  const key = { ...defaultChromaKey(), ...edge };
  const tables = { matte: 'matte.cube', color: 'colour.cube' };
  await writeKeyTables(folder, key, tables);
  const project = editOf(source, 1, EDIT_SEC);
  // The clip on a1 is the sound of the pair that `editOf` makes, so it gets no key.
  for (const one of project.clips) if (one.trackId !== 'a1') one.key = key;
  const look = (table: string) => `lut3d=file=${join(folder, table)}`;
  // The picture is split in two. One copy goes through the matte table and its red plane becomes
  // the mask, the other goes through the colour table. Both are merged into a picture with
  // transparency, which is laid over black for the length of the edit.
  const graph = [
    `format=gbrap16le,split[a][b];[a]${look(tables.matte)},extractplanes=r[m];[b]${look(tables.color)}[c]`,
    `[c][m]alphamerge,format=yuva420p[p];color=c=black:s=1920x1080:r=30:d=${EDIT_SEC}[k];[k][p]overlay`,
  ];
  const what = `a keyed clip of ${EDIT_SEC} seconds${edge.core ? ' with the widest edge' : ''}`;
  // A `core` other than zero marks the row with the wide edge and allows 2.3 times FFmpeg's time
  // instead of 1.15.
  const bar = edge.core ? 2.3 : 1.15;
  return await besideFfmpeg(what, project, bar, source, folder, ['-filter_complex', graph.join(';')]);
}

async function besideFfmpeg(
  what: string,
  project: Project,
  bar: number,
  source: string,
  folder: string,
  filter: readonly string[],
): Promise<Row> {
  const times = { edit: [] as number[], plain: [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    times.plain.push(await seconds(() => transcode(source, join(folder, 'plain.mp4'), EDIT_SEC, filter)));
    times.edit.push(await seconds(() => write(project, { outputPath: join(folder, 'edit.mp4'), crf: 20 })));
  }
  // With a plain median of 10 seconds, a `bar` of 1.15 reads "11.5 s".
  const best = median(times.plain);
  return {
    what,
    figure: `${median(times.edit).toFixed(1)} s`,
    bar: `${(bar * best).toFixed(1)} s`,
    best: `${best.toFixed(1)} s`,
  };
}

async function write(project: Project, settings: ExportSettings): Promise<void> {
  const { status, message } = await newExportRunner().start(project, settings, () => {});
  // The runner reports a failure as a status, so it is thrown here; otherwise an export that broke
  // off early would count as a fast one.
  if (status !== 'done') throw new Error(message);
}

/** Clips from all over the source, one after another, seen and heard; cuts fall anywhere between its key frames. */
function editOf(path: string, clips: number, clipSec: number): Project {
  const project = createEmptyProject('Bench', 'landscape_1080p');
  project.assets.push(anAsset({ path, durationSec: SOURCE_SEC }));
  for (let at = 0; at < clips; at += 1) {
    // Starts lie 7.31 seconds apart and wrap at 1195: clip 163 starts at 1191.53 and clip 164 at
    // 3.84. The 5 seconds held back keep clips of up to that length inside the source. The keyed
    // edit is longer, but its single clip starts at 0.
    const sourceInSec = (at * 7.31) % (SOURCE_SEC - 5);
    const stretch = { timelineStartSec: at * clipSec, sourceInSec, sourceOutSec: sourceInSec + clipSec };
    // The same stretch goes in twice, once for the picture and once on a1 for the sound.
    project.clips.push(aClip(stretch), aClip({ ...stretch, trackId: 'a1' }));
  }
  return project;
}

function transcode(
  source: string,
  target: string,
  durationSec: number,
  filter: readonly string[] = [],
): Promise<unknown> {
  // The same crf of 20 as in the exports, so that both sides aim at the same quality.
  const codecs = '-c:v libx264 -preset medium -crf 20 -pix_fmt yuv420p -r 30 -c:a aac -b:a 192k';
  // Before `-i`, `-t` limits how much of the source is read, so FFmpeg takes one stretch from its
  // start without cuts.
  return runFfmpeg(['-y', '-t', `${durationSec}`, '-i', source, ...filter, ...codecs.split(' '), target]);
}

async function seconds(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return (performance.now() - start) / 1000;
}
