/*
 * Runs the logic of the export page against a desktop side made of plain functions, where the disk
 * is a set of paths and an export just adds its output path. VideoExport is started or asked for a
 * video to publish, and the tests look at the projects that reached exportStart, the words that
 * were said and the paths that are remembered. The meanwhile hook acts in the middle of an export,
 * before its file exists, to bring in edits, another project or a second export.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Velloc } from '#shared/bridge';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { ExportResult, ExportSettings } from '#shared/types/exportJob';
import { createEmptyProject, type Project } from '#shared/types/project';
import { setAppChoice } from '#window/state/appSettingsStore';
import { currentDestination, relatedVideo } from '#window/ui/export/destination';
import { runExportJob } from '#window/ui/export/exportJob';
import { describeExport, formatLength, progressDetail } from '#window/ui/export/exportWords';
import { RemainingTime } from '#window/ui/export/remainingTime';
import { type ExportScreen, VideoExport } from '#window/ui/export/videoExport';
import { type Editor, newEditor } from '../support/editor';

/**
 * A picked path of null stands for a file dialog that was closed without a choice.
 */
const disk = { files: new Set<string>(), picked: '/videos/Movie.mp4' as string | null };
/** Runs while the main process writes. */
let meanwhile: () => unknown;
const exportStart = vi.fn(
  async (_project: Project, { outputPath }: ExportSettings): Promise<ExportResult> => {
    await meanwhile();
    disk.files.add(outputPath);
    return { status: 'done', outputPath, elapsedSec: 1 };
  },
);

const publishMake = vi.fn<Velloc['publishMake']>(async () => ({ status: 'failed', paths: [] }));

let edit: Editor;
let video: VideoExport;
const screen = {
  key: {},
  crf: 20,
  refresh: vi.fn(),
  begin: vi.fn(),
  progress: vi.fn(),
  drawing: vi.fn(),
  end: vi.fn(),
} satisfies ExportScreen;

beforeEach(() => {
  // Forgets the calls but keeps the implementations, so exportStart goes on writing to the disk.
  vi.clearAllMocks();
  Object.assign(disk, { files: new Set(), picked: '/videos/Movie.mp4' });
  meanwhile = () => {};
  screen.crf = 20;
  edit = newEditor({
    pickExportPath: async () => disk.picked,
    // A taken Movie.mp4 becomes Movie-1.mp4, but a taken Movie-1.mp4 gives the same name again, so
    // no test can count on a third one.
    nextExportPath: async (path) => (disk.files.has(path) ? path.replace(/(-\d)?\.mp4/, '-1.mp4') : path),
    mediaMissing: async (paths) =>
      paths.filter((path) => path.startsWith('/videos/') && !disk.files.has(path)),
    onExportProgress: () => () => {},
    exportStart,
    publishMake,
  });
  video = new VideoExport(edit.store, edit.clock, screen);
  edit.store.loadProject(createEmptyProject('Talk: one', 'portrait_1080p'), null);
});

test('a finished video is published again only as long as it shows the very same edit', async () => {
  edit.insert('movie', 4);
  expect(await video.forPublishing()).toBe('/videos/Movie.mp4');
  // The changes add up: each is held against the video that the ones before it left behind. The
  // last touches the disk alone, with the edit still the same.
  const changes: [string, () => unknown][] = [
    ['nothing', () => {}],
    [
      'a marker',
      () => edit.store.edit(() => edit.store.project.markers.push({ id: 'm', atSec: 1, name: '' }) > 0),
    ],
    ['the quality', () => Object.assign(screen, { crf: 23 })],
    ['the loudness', () => setAppChoice('exportLoudness', '-14')],
    ['the captions', () => setAppChoice('burnCaptions', 'burn')],
    ['the file is gone', () => disk.files.clear()],
  ];
  const exported: string[] = [];
  for (const [what, change] of changes) {
    // Without this, exports made for earlier changes would count for this one too.
    exportStart.mockClear();
    change();
    expect(await video.forPublishing()).toMatch(/^\/videos\/Movie/);
    if (exportStart.mock.calls.length > 0) exported.push(what);
  }
  expect(exported).toEqual(['a marker', 'the quality', 'the loudness', 'the captions', 'the file is gone']);
});

test('edits during an export are not in its video, and the next publishing writes a new one', async () => {
  edit.insert('movie', 4);
  meanwhile = () => edit.insert('movie', 6);
  await video.start();
  // The mock keeps the very object it was given. Were that the live project, the clips inserted
  // meanwhile would be in it as well and make 4. One insert of the movie gives two clips, a
  // picture and a sound.
  expect(exportStart.mock.calls[0]?.[0].clips).toHaveLength(2);
  meanwhile = () => {};
  await video.forPublishing();
  expect(exportStart.mock.calls[1]?.[0].clips).toHaveLength(4);
});

test('the texts beside a video tell of the edit that it shows, and publishing waits for them', async () => {
  edit.insert('movie', 60);
  const mark = (atSec: number) =>
    edit.store.edit(
      () => edit.store.project.markers.push({ id: String(atSec), atSec, name: `At ${atSec}` }) > 0,
    );
  mark(20);
  mark(40);
  meanwhile = () => mark(50);
  // Gets its real body when publishMake is called, which the poll below waits for. Calling it
  // sooner would do nothing and leave the publishing pending.
  let finish = () => {};
  publishMake.mockImplementation(
    () =>
      new Promise((answer) => {
        finish = () => answer({ status: 'chapters', paths: [] });
      }),
  );
  // Undefined means no answer yet, since null is one of the answers of forPublishing.
  let path: string | null | undefined;
  const published = video.forPublishing().then((answer) => {
    path = answer;
  });
  await expect.poll(() => publishMake).toHaveBeenCalled();
  // The marker at 50 s was set while the video was being written, so it has no chapter here. The
  // list starts at 0:00 although the first marker is at 20 s.
  expect(publishMake.mock.calls[0]?.[0]).toMatchObject({
    videoPath: '/videos/Movie.mp4',
    transcript: '',
    durationSec: 60,
    chapters: 'Chapters\n0:00 Intro\n0:20 At 20\n0:40 At 40',
  });
  expect(path).toBeUndefined();
  finish();
  await published;
  expect(path).toBe('/videos/Movie.mp4');
});

test('another project starts without the destination and the video of the one before', async () => {
  const next = () =>
    edit.store.loadProject(createEmptyProject('Next', 'portrait_1080p'), '/next.velloc.json');
  edit.insert('movie', 4);
  await video.start();
  expect([relatedVideo(), currentDestination()]).toEqual(['/videos/Movie.mp4', '/videos/Movie-1.mp4']);
  next();
  expect([relatedVideo(), currentDestination(), video.writtenPath]).toEqual([null, null, null]);

  edit.insert('movie', 4);
  // The project is replaced while its video is being written. The export still ends as done, but
  // its path is neither handed out nor remembered for the new project.
  meanwhile = next;
  expect(await video.forPublishing()).toBeNull();
  expect([relatedVideo(), currentDestination(), video.writtenPath]).toEqual([null, null, null]);
  expect(screen.end).toHaveBeenLastCalledWith(expect.objectContaining({ status: 'done' }), true, null);
});

test('nothing is exported without clips or a place, nor twice at a time', async () => {
  await video.start();
  // Takes away what the first start said, so that the list below holds the words of publishing
  // alone.
  edit.said();
  expect([await video.forPublishing(), await video.forPublishing('Export')]).toEqual([null, null]);
  const empty = 'the timeline is empty. Put a clip on it first.';
  expect(edit.said()).toEqual([`Publish: ${empty}`, `Export: ${empty}`]);
  edit.insert('movie', 4);
  disk.picked = null;
  await video.start();
  expect(exportStart).not.toHaveBeenCalled();

  disk.picked = '/videos/Movie.mp4';
  const sound = { outputPath: '/videos/Movie.mp3', crf: 20, audioOnly: true } as const;
  const second = vi.fn();
  // Four ways to begin while an export runs: start stays silent, choose and forPublishing say why
  // they can't, and runExportJob answers its caller with a failure.
  meanwhile = () =>
    Promise.all([
      video.start(),
      video.choose(),
      video.forPublishing(),
      runExportJob(edit.store.project, sound, () => {}).then(second),
    ]);
  await video.start();
  expect(second.mock.calls).toMatchObject([[{ status: 'failed', message: 'An export is already running.' }]]);
  expect(exportStart).toHaveBeenCalledTimes(1);
  expect(edit.said()).toEqual([
    'Exporting. Press Cancel to stop it before choosing another file.',
    'Publish: an export is running. Wait for it, or cancel it.',
  ]);
});

test('the page says in words what will be written and how far it is', () => {
  const plan = () => buildExportPlan(edit.store.project);
  expect(describeExport(plan(), null)).toBe('Nothing to write: the timeline is empty.');
  edit.insert('movie', 10);
  const what = 'one 1080 x 1920 MP4 at 30 fps, 10.0 s long, from 1 picture clip and 1 sound clip.';
  expect(describeExport(plan(), null)).toBe(`Asks where to save, then writes ${what}`);
  expect(describeExport(plan(), 'D:\\Films\\Movie.mp4', 3, true)).toBe(
    `Writes Movie.mp4: ${what} Its 3 caption lines are burned into the picture and go beside it as an .srt.`,
  );
  expect(describeExport(plan(), null, 1)).toBe(
    `The captions won't be in the picture: Settings can burn them in. Asks where to save, then writes ${what} ` +
      'Its 1 caption line goes beside it as an .srt.',
  );
  edit.insert('song', 25, 0, 'a2');
  edit.insert('shape', 20, 0, 'v2');
  expect(describeExport(plan(), null)).toMatch(
    /from 2 picture clips and 2 sound clips\. No picture after 10\.0 s\.$/,
  );
  // Below a minute there is one decimal, so 59.96 becomes 60.0 s and not 1:00. Above it there are
  // no hours: 4503 s is 75 * 60 + 3.
  expect([59.96, 60, 65, 4503].map(formatLength)).toEqual(['60.0 s', '1:00', '1:05', '75:03']);

  const at = { outSec: 5, totalSec: 10, elapsedSec: 3, fraction: 0.29, phase: 'write' } as const;
  expect(progressDetail(at, null)).toBe('5.0 s of 10.0 s written');
  expect(progressDetail(at, 9)).toBe('5.0 s of 10.0 s written, about 9.0 s left');
  expect(progressDetail({ ...at, phase: 'noise' }, null)).toBe('Noise reduction: 29% cleaned');
});

test('the remaining time is told after a few seconds, and not by how long the sound took before', () => {
  const remaining = new RemainingTime();
  // The columns are phase, seconds written, fraction and seconds elapsed. The fraction is already
  // 0.2 when writing starts, so the time before must not count. Measured from the first output at
  // 61 s, step six has 20 s written in 10 s, a rate of 2, and the other 1980 s need 990. At 63 s
  // it is too early to tell, and at the end nothing remains.
  const steps = [
    ['noise', 0, 0.9, 50],
    ['loudness', 1000, 0.1, 58],
    ['write', 0, 0.2, 60],
    ['write', 0.000016, 0.2, 61],
    ['write', 2, 0.2008, 63],
    ['write', 20, 0.208, 71],
    ['write', 1000, 0.6, 561],
    ['write', 2000, 1, 1061],
  ] as const;
  const told = steps.map(([phase, outSec, fraction, elapsedSec]) =>
    remaining.after({ phase, outSec, totalSec: 2000, fraction, elapsedSec }),
  );
  expect(told.map((sec) => sec && Math.round(sec))).toEqual([null, null, null, null, null, 990, 500, null]);
});
