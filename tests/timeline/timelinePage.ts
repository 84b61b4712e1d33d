import { existsSync } from 'node:fs';
import type { Page, Viewport } from 'puppeteer-core';
import { afterAll, beforeAll } from 'vitest';
import type { MediaAsset, Project } from '#shared/types/project';
import { clip } from '../support/clips';
import { aProject } from '../support/documents';
import { type Point, placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

/** The running program with this edit on its timeline, for all tests of a file. */
export function timelineForAll(project = aProject()): TimelinePage {
  const timeline = runForAll(new TimelinePage({ width: 1680, height: 950 }));
  beforeAll(() => timeline.load(project));
  return timeline;
}

/** The program starts before the first test of the file and ends after the last. */
export function runForAll<Window extends TimelinePage>(window: Window): Window {
  beforeAll(() => window.start());
  afterAll(() => window.stop());
  return window;
}

const FILES = { video: 'h264', audio: 'wav', image: 'png' } as const;

function fileFor({ kind }: MediaAsset): Promise<string> {
  return clip(FILES[kind]);
}

export class TimelinePage {
  readonly #size: Viewport;
  #program: RunningProgram | undefined;

  constructor(size: Viewport) {
    this.#size = size;
  }

  async start(): Promise<void> {
    this.#program = await startProgram();
    await this.page.setViewport(this.#size);
  }

  async stop(): Promise<void> {
    await this.#program?.stop();
  }

  get program(): RunningProgram {
    if (!this.#program) throw new Error('The program runs only during tests.');
    return this.#program;
  }

  get page(): Page {
    return this.program.page;
  }

  /** The status line. */
  readonly said = () => this.page.$eval('#footer-status', (line) => line.textContent);

  readonly undoSteps = () => this.run<number>('store.history.undoStack.length');

  /** Assets without a file get a small one of their kind. */
  async load(project: Project): Promise<void> {
    for (const asset of project.assets) if (!existsSync(asset.path)) asset.path = await fileFor(asset);
    await this.run(`store.loadProject(${JSON.stringify(project)}, null)`);
    await this.drawn();
  }

  /** Runs an expression over the window's parts: store, clock and timeline. */
  run<Answer>(expression: string): Promise<Answer> {
    return this.page.evaluate(
      `(({ store, clock, timeline }) => (${expression}))(vellocDebug)`,
    ) as Promise<Answer>;
  }

  /** The next display refresh has passed. */
  async drawn(): Promise<void> {
    await this.page.evaluate(
      'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))',
    );
  }

  /** Where a time shows on a track; without one on the ruler. `down` is the share of the track's height. */
  async place(sec: number, trackId?: string, down = 0.5): Promise<Point> {
    const corner = await placeIn(this.page, '#timeline', { x: 0, y: 0 });
    const { x, y } = (await this.page.evaluate(
      `(() => {
        const { store, timeline: { viewport: vp } } = vellocDebug;
        const rowHeight = (id) => vp.emptyTracks.has(id) ? 42 : vp.trackHeights?.get(id) ?? vp.defaultTrackHeight;
        const x = 120 + (${sec} - vp.scrollX) * vp.pixelsPerSecond;
        let y = 26 + (vp.captionRow ?? 0) + (vp.tintRow ?? 0) - vp.scrollY + 44;
        for (const { id } of store.project.tracks) {
          if (id === ${JSON.stringify(trackId)}) return { x, y: y + rowHeight(id) * ${down} };
          y += rowHeight(id) + 2;
        }
        return { x, y: 13 };
      })()`,
    )) as Promise<Point> extends Promise<infer At> ? At : never;
    return { x: corner.x + x, y: corner.y + y };
  }
}
