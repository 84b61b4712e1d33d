/*
 * Builds a project in Node.js from media that FFmpeg makes, then hands it to the page's store in
 * one step. A browser renders each landscape to a picture, which is piped to FFmpeg and becomes a
 * film or a photo; voices and music are computed from formulas. Every asset goes through lay,
 * which changes the one project object, so the order of those calls decides ids and places. The
 * page sees nothing of it until the project is complete.
 */
import type { Page } from 'puppeteer-core';
import { keepFile } from '#main/files/keepFile';
import { probeMedia } from '#main/media/probe';
import { fillGrade } from '#shared/grade/cleanGrade';
import { createEmptyProject, type MediaAsset } from '#shared/types/project';
import { defaultTitle } from '#shared/types/title';
import type {} from '#window/startup/debugHandle';
import { insertAsset } from '#window/state/ops/lay/insert';
import { setEdgeTransition } from '#window/state/ops/transitions/edges';
import { launchBrowser } from '../support/browser';
import { anAsset } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { keptFolder } from '../support/keptFolder';
import { drawScene, SCENE, type SceneName } from './scenes';

const FOLDER = keptFolder('velloc-look');
const FPS = 30;
/** FFmpeg is handed a landscape. */
const DRAWN = ['-f', 'image2pipe', '-i', 'pipe:0'];
/** Blue in the shadows, orange in the light. */
const GRADE = fillGrade({
  contrast: 6,
  vibrance: 15,
  wheels: {
    lift: { x: 0.1, y: -0.15, level: 0 },
    gamma: { x: 0, y: 0, level: 0 },
    gain: { x: -0.12, y: 0.12, level: 0 },
  },
});

/** A short edit with a little of everything. The film under the playhead is selected. */
export async function arrangeSampleEdit(page: Page): Promise<void> {
  const project = createEmptyProject('A day by the sea', 'portrait_1080p');
  // The id is the number of assets so far, which keeps ids apart as long as assets are only added.
  // It is read before the push.
  const lay = (asset: Partial<MediaAsset>, atSec: number, trackId: string) => {
    const whole = anAsset({ id: `${project.assets.length}`, ...asset });
    project.assets.push(whole);
    return insertAsset(project, whole, atSec, trackId);
  };
  // The films follow one another without a gap: 0 to 3.5, 3.5 to 8 and 8 to 12, where the photo
  // begins. Each is awaited before the next is laid, so ids and order are the same every time.
  lay(await film('Dawn', 3.5, 'We leave before sunrise.'), 0, 'v1');
  lay(await film('Harbour', 4.5, 'The harbour wakes slowly, boat by boat.'), 3.5, 'v1');
  const evening = lay(await film('Evening', 4, 'And then the light comes on.'), 8, 'v1');
  lay(await photo('Harbour'), 12, 'v1');
  lay(await song(), 0, 'a2');
  lay(title('A day by the sea'), 4, 'v2');
  lay(title('See you tomorrow'), 8.5, 'v2');
  setEdgeTransition(project, evening, 'in', { kind: 'crossfade', durationSec: 0.5 });
  for (const track of project.tracks) if (track.id === 'v1') track.grade = GRADE;
  // The page receives a serialised copy, so changes to project after this call would not reach it.
  await page.evaluate((opened) => {
    const { store } = vellocDebug;
    store.loadProject(opened, null);
    // 5.4 s lies within the second film, which starts at 3.5, and within the first title, which
    // starts at 4 and has 3 s of media.
    store.setPlayhead(5.4);
    store.selectClip(store.clipsOnTrack('v1')[1]?.id ?? null);
  }, project);
}

/** Pans over a landscape while somebody says this. */
async function film(scene: SceneName, seconds: number, text: string): Promise<Partial<MediaAsset>> {
  // A film of 3.5 s is spoken over from 0.4 to 2.9 s. The caption and the voice use the same two
  // times, so they stay together.
  const said = { startSec: 0.4, endSec: seconds - 0.6, text };
  // A slow, uneven loudness for the tone below. The length of the film is part of it, so films of
  // different lengths sound different.
  const syllables = `abs(sin(13*t)*sin(3.7*t+${seconds})+0.4*sin(47*t))`;
  const voice = `between(t,${said.startSec},${said.endSec})*0.4*${syllables}*sin(880*t)`;
  const frames = seconds * FPS;
  // The 420 spare pixels are spread over the frames: 3.5 s are 105 frames, so the crop moves 4
  // pixels a frame and is at 416 on the last, still inside the picture.
  const pan = `crop=1080:1920:${(SCENE.width - 1080) / frames}*n:0`;
  // The single picture is repeated and its copies are numbered at 30 a second. The -t below ends
  // the film.
  const picture = ['-vf', `loop=${frames}:1,setpts=N/${FPS}/TB,${pan},format=yuv420p`, '-r', `${FPS}`];
  const args = [...DRAWN, ...heard(voice), ...picture, '-t', `${seconds}`];
  return { ...(await made(`${scene}.mp4`, args, scene)), captions: [said] };
}

const photo = (scene: SceneName) => made(`${scene}.jpg`, [...DRAWN, '-q:v', '2'], scene);

/** A beat under a chord that swells. */
function song(): Promise<Partial<MediaAsset>> {
  const chord = '(1.5+sin(1.5*t))*(1+0.3*sin(37*t))*(sin(1646*t)+sin(2073*t))';
  return made('Song.wav', [...heard(`0.3*exp(-6*mod(t,0.5))*sin(400*t)+0.06*${chord}`), '-t', '17']);
}

/** The program draws it once it is there. */
function title(text: string): Partial<MediaAsset> {
  const words = { ...defaultTitle(false), text, place: 'top' } as const;
  return { name: text, path: '', kind: 'image', hasAudio: false, durationSec: 3, title: words };
}

/**
 * The quotes keep the commas of the formula from ending the filter. The wave has no end of its
 * own, so each caller sets one with -t.
 */
const heard = (wave: string) => ['-f', 'lavfi', '-i', `aevalsrc='${wave}':s=48000`];

/** Has FFmpeg make a file, from a landscape where one is named. */
async function made(name: string, args: readonly string[], scene?: SceneName): Promise<Partial<MediaAsset>> {
  const svg = scene ? drawScene(scene) : '';
  // The drawing belongs to the recipe: the arguments only say pipe:0 and would read the same after
  // a scene was redrawn.
  const making = { program: 'ffmpeg', options: [...args, svg] };
  const path = await keepFile(FOLDER, name, making, async (part) =>
    runFfmpeg([...args, '-y', part], svg ? await pictureOf(svg) : undefined),
  );
  // The name given here replaces whatever name probing found.
  return { ...(await probeMedia(path)), name };
}

async function pictureOf(svg: string): Promise<Uint8Array> {
  const browser = await launchBrowser({ defaultViewport: SCENE });
  try {
    const page = await browser.newPage();
    // With the usual body margin the drawing would be shifted and cut off at the right and the
    // bottom.
    await page.setContent(`<body style="margin: 0">${svg}`);
    return await page.screenshot();
  } finally {
    await browser.close();
  }
}
