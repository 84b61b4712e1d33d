/*
 * Builds a montage of short shots, loads it into the editor, and measures for what share of the
 * time the right picture was seen and sound was heard while it plays. The same shots can be played
 * by the editor or by bare video elements. Either way hands four pieces of script to one shared
 * loop, which samples once a refresh, so the two results can be compared. The editor's way plays
 * whatever project is loaded, so the montage has to be opened before it.
 */
import type { Page } from 'puppeteer-core';
import { aClip, anAsset, aProject } from '../tests/support/documents';

/** One piece of a montage: its film, and the second with which it begins there. */
export interface Shot {
  readonly path: string;
  readonly inSec: number;
}

/** Shares of the time in which the right picture was seen, and anything was heard. */
export interface Showing {
  readonly seen: number;
  readonly heard: number;
  /** Shots of which at least one picture was seen. */
  readonly shotsSeen: number;
  readonly refreshesASec: number;
}

/** Shots with no second in common, so that the time of a picture tells to which of them it belongs. */
export function shotsOf(paths: readonly string[], count: number, filmSec: number): Shot[] {
  // Holding back a second leaves film after the latest start: 5 shots of an 11 s film lie 2 s
  // apart, the last at 0.25 + 4 * 2 = 8.25 s. Shots longer than this step would overlap in the
  // film.
  const stepSec = (filmSec - 1) / count;
  // Films are handed out in turn. Steps of 7 mix the starts and use each once unless the count is
  // a multiple of 7: 5 shots take the places 0, 2, 4, 1, 3.
  return Array.from({ length: count }, (_, at) => ({
    path: paths[at % paths.length] as string,
    inSec: 0.25 + ((at * 7) % count) * stepSec,
  }));
}

/**
 * Each shot becomes two clips with the same times, one on v1 and one on a1. The path serves as the
 * asset's id, and the set keeps a film that several shots use from being added twice.
 */
export async function openMontage(page: Page, shots: readonly Shot[], shotSec: number): Promise<void> {
  const pieces = shots.flatMap(({ path, inSec }, at) => {
    const piece = { assetId: path, timelineStartSec: at * shotSec, sourceInSec: inSec };
    return ['v1', 'a1'].map((trackId) => aClip({ ...piece, trackId, sourceOutSec: inSec + shotSec }));
  });
  const project = aProject(pieces);
  for (const path of new Set(shots.map((shot) => shot.path))) {
    project.assets.push(anAsset({ id: path, path, width: 3840, height: 2160 }));
  }
  await page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
}

/** How long the playhead rests before it plays, as it mostly has before a press of Space. */
const REST_MS = 1000;

/** Plays the montage in the editor. */
export function playMontage(page: Page, shots: readonly Shot[], shotSec: number): Promise<Showing> {
  // The picture is the video of the topmost layer that is more than half opaque. While there is
  // none, the lateness comes out as NaN and the refresh counts as not seen.
  return watch(page, shots, shotSec, {
    start: `
      // Players that waited there already would be out of hearing.
      vellocDebug.store.setPlayhead(1);
      vellocDebug.store.setPlayhead(0);
      await new Promise((rested) => setTimeout(rested, ${REST_MS}));
      vellocDebug.clock.play()`,
    playheadSec: 'vellocDebug.store.playheadSec',
    picture: `[...document.querySelectorAll('.preview-layer')]
      .filter(({ style }) => Number(style.opacity) > 0.5)
      .sort((a, b) => b.style.zIndex - a.style.zIndex)[0]?.querySelector('video')`,
    stop: 'vellocDebug.clock.pause()',
  });
}

/** Plays the montage with a bare player for each film, which is sent to the next shot when that begins. */
export function playMontageBare(page: Page, shots: readonly Shot[], shotSec: number): Promise<Showing> {
  // All players are ready before the clock starts, so opening is not measured. The turn looks
  // every 5 ms but seeks only when the shot's number changes: with shots of 0.5 s, 1.2 s is in
  // shot 2. Appending a player again moves it above the others. The sound goes through an
  // AudioContext because the loop listens there.
  return watch(page, shots, shotSec, {
    start: `
      const context = new AudioContext();
      const players = new Map(shots.map(({ path }) => [path, document.createElement('video')]));
      const opened = [...players].map(([path, video]) => {
        video.style.cssText = 'position: fixed; inset: 0; width: 270px';
        video.src = '/' + encodeURIComponent(path);
        document.body.append(video);
        context.createMediaElementSource(video).connect(context.destination);
        return new Promise((ready) => { video.oncanplay = ready; });
      });
      await Promise.all(opened);
      const startMs = performance.now();
      let shown = -1;
      let player;
      const turn = () => {
        const at = Math.floor((performance.now() - startMs) / 1000 / shotSec);
        if (at === shown || !shots[at]) return;
        shown = at;
        player?.pause();
        player = players.get(shots[at].path);
        document.body.append(player);
        player.currentTime = shots[at].inSec;
        void player.play().catch(() => {});
      };
      const turning = setInterval(turn, 5);
      turn()`,
    playheadSec: '(performance.now() - startMs) / 1000',
    picture: 'player',
    stop: `clearInterval(turning);
      for (const video of players.values()) {
        video.removeAttribute('src');
        video.load();
        video.remove();
      }
      await context.close()`,
  });
}

/**
 * All four run inside one function in the page: what the start declares, the others can use. The
 * playhead and the picture must be expressions, as they are worked out anew at each refresh.
 */
interface Player {
  readonly start: string;
  readonly playheadSec: string;
  readonly picture: string;
  readonly stop: string;
}

/**
 * Counts both ways: 0.3 s into a shot that begins at 4 s, a picture between 4.15 and 4.45 s is
 * right.
 */
const LATE_SEC = 0.15;

/**
 * The connect method is replaced before the start script runs, so that sound sent to the speakers
 * also reaches an analyser; without one the wave stays at zero and counts as silence. Each refresh
 * is weighted by the time since the last, so a long stall weighs more than a short one. Sampling
 * ends 0.1 s before the montage does.
 */
function watch(page: Page, shots: readonly Shot[], shotSec: number, player: Player): Promise<Showing> {
  return page.evaluate(`(async () => {
    const shots = ${JSON.stringify(shots)};
    const shotSec = ${shotSec};
    const connect = AudioNode.prototype.connect;
    let ear = null;
    AudioNode.prototype.connect = function (target, ...rest) {
      if (target instanceof AudioDestinationNode) {
        ear ??= new AnalyserNode(this.context, { fftSize: 1024 });
        connect.call(this, ear);
      }
      return connect.call(this, target, ...rest);
    };
    const wave = new Float32Array(1024);
    const shownSecs = new WeakMap();
    const follow = (video) => video.requestVideoFrameCallback((_now, { mediaTime }) => {
      shownSecs.set(video, mediaTime);
      follow(video);
    });
    const sums = { seen: 0, heard: 0, all: 0, refreshes: 0 };
    const seen = new Set();
    ${player.start};
    let lastMs = performance.now();
    for (;;) {
      const nowMs = await new Promise(requestAnimationFrame);
      const sec = ${player.playheadSec};
      const shot = shots[Math.floor(sec / shotSec)];
      if (!shot || sec > shots.length * shotSec - 0.1) break;
      for (const video of document.querySelectorAll('video')) {
        if (shownSecs.has(video)) continue;
        // Of a picture that is there already nobody tells.
        const isThere = video.readyState >= video.HAVE_CURRENT_DATA && !video.seeking;
        shownSecs.set(video, isThere ? video.currentTime : NaN);
        follow(video);
      }
      const passedMs = Math.max(0, nowMs - lastMs);
      lastMs = nowMs;
      sums.all += passedMs;
      sums.refreshes += 1;
      const lateSec = shot.inSec + (sec % shotSec) - shownSecs.get(${player.picture});
      if (Math.abs(lateSec) < ${LATE_SEC}) {
        sums.seen += passedMs;
        seen.add(shot);
      }
      ear?.getFloatTimeDomainData(wave);
      if (wave.some((sample) => Math.abs(sample) > 0.02)) sums.heard += passedMs;
    }
    ${player.stop};
    AudioNode.prototype.connect = connect;
    return {
      seen: sums.seen / sums.all,
      heard: sums.heard / sums.all,
      shotsSeen: seen.size,
      refreshesASec: (sums.refreshes / sums.all) * 1000,
    };
  })()`) as Promise<Showing>;
}
