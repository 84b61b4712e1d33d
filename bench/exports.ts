import { execFile } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { ExportRunner } from '#main/export/exportRunner';
import { createEmptyProject, type Project } from '#shared/types/project';
import { clip } from '../tests/support/clips';
import { aClip, anAsset } from '../tests/support/documents';
import { runFfmpeg } from '../tests/support/ffmpeg';
import { median, type Subject } from './row';

const ROUNDS = 3;
const EDIT_SEC = 20;
const CUTS = 10;
const MANY_CLIPS = 500;
const SOURCE_SEC = 60;
const LOOK_EVERY_MS = 100;

/** How long an export takes beside FFmpeg alone, and what hundreds of clips need. */
export const exports: Subject = async () => {
  const source = await clip('h264', { seconds: SOURCE_SEC, width: 1920, height: 1080 });
  const folder = await mkdtemp(join(tmpdir(), 'velloc-bench-'));
  const write = async (project: Project) => {
    const settings = { outputPath: join(folder, 'edit.mp4'), crf: 20 };
    const { status, message } = await new ExportRunner().start(project, settings, () => {});
    if (status !== 'done') throw new Error(message);
  };
  try {
    const times = { edit: [] as number[], plain: [] as number[] };
    for (let round = 0; round < ROUNDS; round += 1) {
      times.plain.push(await seconds(() => transcode(source, join(folder, 'plain.mp4'))));
      times.edit.push(await seconds(() => write(editOf(source, CUTS, EDIT_SEC / CUTS))));
    }
    const plain = median(times.plain);

    const peakMb = await peakMemory(() => write(editOf(source, MANY_CLIPS, 0.2)));
    return [
      {
        what: `export of ${EDIT_SEC} seconds with ${CUTS} cuts`,
        figure: `${median(times.edit).toFixed(1)} s`,
        bar: `${(1.15 * plain).toFixed(1)} s`,
        best: `${plain.toFixed(1)} s`,
      },
      {
        what: `memory of an export with ${MANY_CLIPS} clips`,
        figure: `${(peakMb / 1024).toFixed(1)} GB`,
        bar: '2.5 GB',
        best: '',
      },
    ];
  } finally {
    await rm(folder, { recursive: true });
  }
};

/** Clips from all over the source, one after another, seen and heard. */
function editOf(path: string, clips: number, clipSec: number): Project {
  const project = createEmptyProject('Bench', 'landscape_1080p');
  project.assets.push(anAsset({ path, durationSec: SOURCE_SEC }));
  for (let at = 0; at < clips; at += 1) {
    const sourceInSec = (at * 7) % (SOURCE_SEC - 5);
    const stretch = { timelineStartSec: at * clipSec, sourceInSec, sourceOutSec: sourceInSec + clipSec };
    project.clips.push(aClip(stretch), aClip({ ...stretch, trackId: 'a1' }));
  }
  return project;
}

function transcode(source: string, target: string): Promise<unknown> {
  const codecs = '-c:v libx264 -preset medium -crf 20 -pix_fmt yuv420p -r 30 -c:a aac -b:a 192k';
  return runFfmpeg(['-y', '-t', `${EDIT_SEC}`, '-i', source, ...codecs.split(' '), target]);
}

async function seconds(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return (performance.now() - start) / 1000;
}

/** Of the programs that run meanwhile, together, in MB. */
async function peakMemory(work: () => Promise<unknown>): Promise<number> {
  let peakKb = 0;
  const look = async () => {
    const { stdout } = await promisify(execFile)('ps', ['-A', '-o', 'ppid=,rss=,comm=']);
    const running = [...stdout.matchAll(/^\s*(\d+)\s+(\d+)\s.*ffmpeg/gm)];
    const own = running.filter(([, ppid]) => Number(ppid) === process.pid);
    peakKb = Math.max(
      peakKb,
      own.reduce((sum, [, , kb]) => sum + Number(kb), 0),
    );
  };
  const timer = setInterval(() => void look(), LOOK_EVERY_MS);
  try {
    await work();
  } finally {
    clearInterval(timer);
  }
  return peakKb / 1024;
}
