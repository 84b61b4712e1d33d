import { build, type Rollup } from 'vite';
import { fillGrade } from '#shared/grade/cleanGrade';
import { type ColorGrade, neutralCurves, neutralWheels } from '#shared/types/grade';
import { clip } from '../tests/support/clips';
import { aClip, anAsset, aProject } from '../tests/support/documents';
import type { RunningProgram } from '../tests/support/program';
import { median, ms, type Row, type Subject } from './row';

const FILM = { width: 1080, height: 1920 };
const ROUNDS = 3;
const MEASURED_MS = 2000;

/** What a dragged ruler does in one display refresh, as a function of the page. */
const DRAGS = {
  'graded by the basic amounts':
    '(step, { track }) => { track.grade = { enabled: true, exposure: (step % 40) / 20 - 1 }; }',
  'graded by its table':
    '(step, { track }) => { track.grade = { enabled: true, exposure: (step % 40) / 20 - 1, vibrance: 30 }; }',
  keyed: `(step, { clip }) => {
    clip.key = { enabled: true, color: '#00b140', tolerance: 20 + step % 40, softness: 20, spill: 50 };
  }`,
};

const EVERYTHING: Partial<ColorGrade> = {
  camera: 'sony-slog3',
  exposure: 0.5,
  saturation: 20,
  shadows: 30,
  vibrance: 20,
  skin: 50,
  curves: { ...neutralCurves(), red: [0, 0.4, 1].map((x) => ({ x, y: x ** 0.8 })) },
  wheels: { ...neutralWheels(), lift: { x: 0.2, y: 0.1, level: 10 } },
};

/** How fluid the window stays while the colours of a film are changed as it plays. */
export const grades: Subject = async (program) => {
  const { bakeGradeLut } = await built<typeof import('#shared/grade/gradeLut')>(
    'src/shared/grade/gradeLut.ts',
  );
  const bakes = Array.from({ length: 20 }, () => {
    const start = performance.now();
    bakeGradeLut(fillGrade(EVERYTHING), null);
    return performance.now() - start;
  });
  const rows = [
    { what: 'a whole grade made into a table', figure: ms(median(bakes)), bar: ms(16), best: '' },
  ];

  const project = aProject([aClip({ assetId: 'film' })]);
  const path = await clip('h264', { seconds: 10, sound: 'none', ...FILM });
  project.assets.push(anAsset({ id: 'film', path, durationSec: 10, ...FILM }));
  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  const plain: number[] = [];
  const dragged = Object.keys(DRAGS).map((way) => ({
    way,
    refreshes: [] as number[],
    pictures: [] as number[],
  }));
  for (let round = 0; round < ROUNDS; round += 1) {
    plain.push((await play(program, '() => {}')).refreshes);
    for (const { way, refreshes, pictures } of dragged) {
      const rates = await play(program, DRAGS[way as keyof typeof DRAGS]);
      refreshes.push(rates.refreshes);
      pictures.push(rates.pictures);
    }
  }
  for (const { way, refreshes, pictures } of dragged) {
    rows.push({
      what: `refreshes a second while a film is ${way}`,
      figure: median(refreshes).toFixed(0),
      bar: '50',
      best: median(plain).toFixed(0),
    });
    if (median(pictures) > 0) {
      rows.push({
        what: 'pictures a second then',
        figure: median(pictures).toFixed(0),
        bar: '',
        best: '30',
      });
    }
  }
  rows.push(await scopes(program));
  return rows;
};

/** A module joined with what it imports, as the program has it: calls from file to file would take most of the time. */
async function built<Module>(entry: string): Promise<Module> {
  const output = { write: false, ssr: entry };
  const made = (await build({ configFile: false, logLevel: 'error', build: output })) as Rollup.RollupOutput;
  return await import(/* @vite-ignore */ `data:text/javascript,${encodeURIComponent(made.output[0].code)}`);
}

/** The panel with the scopes open and closed by turns: both find the machine in the same mood. */
async function scopes(program: RunningProgram): Promise<Row> {
  const refreshes = { open: [] as number[], closed: [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const state of ['open', 'closed'] as const) {
      await program.page.click('[aria-label="Video 1"] [aria-label^="Color Grade"]');
      refreshes[state].push((await play(program, '() => null')).refreshes);
    }
  }
  return {
    what: 'refreshes a second while scopes follow a film',
    figure: median(refreshes.open).toFixed(0),
    bar: '60',
    best: median(refreshes.closed).toFixed(0),
  };
}

/** Plays the film while a ruler is dragged, and answers what the window managed in a second. */
function play({ page }: RunningProgram, drag: string): Promise<{ refreshes: number; pictures: number }> {
  return page.evaluate(`(async () => {
    const { store, clock } = vellocDebug;
    const { prototype } = ImageBitmapRenderingContext;
    const { transferFromImageBitmap } = prototype;
    let pictures = 0;
    prototype.transferFromImageBitmap = function (picture) {
      if (picture) pictures += 1;
      transferFromImageBitmap.call(this, picture);
    };
    let refreshes = 0;
    store.setPlayhead(0);
    clock.play();
    const start = performance.now();
    while (performance.now() - start < ${MEASURED_MS}) {
      await new Promise(requestAnimationFrame);
      refreshes += 1;
      store.edit(() => {
        const track = store.project.tracks.find(({ id }) => id === 'v1');
        const [clip] = store.project.clips;
        delete track.grade;
        delete clip.key;
        (${drag})(refreshes, { track, clip });
        return true;
      }, false);
    }
    const seconds = (performance.now() - start) / 1000;
    clock.pause();
    prototype.transferFromImageBitmap = transferFromImageBitmap;
    return { refreshes: refreshes / seconds, pictures: pictures / seconds };
  })()`) as Promise<{ refreshes: number; pictures: number }>;
}
