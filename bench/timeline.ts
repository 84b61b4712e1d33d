import { makeTrack } from '#shared/types/project';
import { aClip, aProject } from '../tests/support/documents';
import { median, ms, type Row, type Subject } from './row';

const TRACKS = 12;
const CLIPS = 5000;
const CLIP_SEC = 3;
const FRAMES = 60;

/** Script in a frame of the timeline, its drawing included. */
export const timeline: Subject = async ({ page }) => {
  const project = aProject();
  project.tracks = Array.from({ length: TRACKS }, (_, at) =>
    makeTrack(`track ${at}`, at < TRACKS / 2 ? 'video' : 'audio', at),
  );
  for (let at = 0; at < CLIPS; at += 1) {
    const timelineStartSec = Math.floor(at / TRACKS) * CLIP_SEC;
    project.clips.push(aClip({ trackId: `track ${at % TRACKS}`, timelineStartSec, sourceOutSec: CLIP_SEC }));
  }
  await page.setViewport({ width: 1680, height: 950 });
  await page.evaluate(`(() => {
    const { store, timeline } = vellocDebug;
    store.loadProject(${JSON.stringify(project)}, null);
    timeline.viewport.trackHeights = new Map(store.project.tracks.map(({ id }) => [id, 40]));
  })()`);

  const row = async (what: string, pixelsPerSecond: number, step: string): Promise<Row> => {
    const spent = (await page.evaluate(`(async () => {
      const { store, timeline } = vellocDebug;
      Object.assign(timeline.viewport, { pixelsPerSecond: ${pixelsPerSecond}, scrollX: 0 });
      const refresh = window.requestAnimationFrame;
      const spent = [];
      const measured = (task) => {
        const from = performance.now();
        task();
        spent[spent.length - 1] += performance.now() - from;
      };
      window.requestAnimationFrame = (draw) => refresh((nowMs) => measured(() => draw(nowMs)));
      for (let at = 0; at < ${FRAMES}; at += 1) {
        spent.push(0);
        measured(() => { ${step} });
        await new Promise((done) => refresh(() => setTimeout(done)));
      }
      window.requestAnimationFrame = refresh;
      return spent;
    })()`)) as number[];
    return { what: `timeline, ${CLIPS} clips: ${what}`, figure: ms(median(spent)), bar: '4 ms', best: '' };
  };
  return [
    await row('panning over all', 1, 'timeline.scrollTimeBy(at % 2 ? 5 : -5)'),
    await row('panning, 600 in view', 10, 'timeline.scrollTimeBy(7)'),
    await row('zooming, 600 in view', 10, 'timeline.zoomBy(at % 2 ? 1.05 : 1 / 1.05)'),
    await row('a moving playhead', 10, 'store.playheadSec = at / 60; store.notifyPlayhead()'),
    await row('an edit', 10, 'store.project.clips[0].timelineStartSec = at / 100; store.notify()'),
  ];
};
