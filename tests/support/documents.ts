import {
  type Clip,
  type ClipEvent,
  createEmptyProject,
  defaultTransform,
  HIGH_CUT_OFF,
  LOW_CUT_OFF,
  type MediaAsset,
  type Project,
} from '#shared/types/project';
import type { PublishJob } from '#shared/types/youtube';

// Whole records for tests that care about two or three of their fields.

let made = 0;

/** Ten seconds of the "movie" on the upper video track, from its start. */
export function aClip(changes: Partial<Clip> = {}): Clip {
  made += 1;
  return {
    id: `clip-${made}`,
    assetId: 'movie',
    trackId: 'v1',
    timelineStartSec: 0,
    sourceInSec: 0,
    sourceOutSec: 10,
    speed: 1,
    linkGroupId: null,
    volume: 1,
    muted: false,
    lowCutHz: LOW_CUT_OFF,
    highCutHz: HIGH_CUT_OFF,
    transform: defaultTransform(),
    events: [],
    ...changes,
  };
}

export function anEvent(atSec: number, durSec: number, changes: Partial<ClipEvent> = {}): ClipEvent {
  made += 1;
  return { id: `event-${made}`, atSec, durSec, scale: 1, x: 0, y: 0, ...changes };
}

export function anAsset(changes: Partial<MediaAsset> = {}): MediaAsset {
  return {
    id: 'movie',
    name: 'movie.mp4',
    path: '/media/movie.mp4',
    kind: 'video',
    durationSec: 60,
    width: 1920,
    height: 1080,
    fps: 30,
    hasVideo: true,
    hasAudio: true,
    ...changes,
  };
}

/** The bin holds a "movie", a "song" and a "photo". */
export function aProject(clips: Clip[] = []): Project {
  const project = createEmptyProject('Test', 'portrait_1080p');
  project.assets.push(
    anAsset(),
    anAsset({
      id: 'song',
      path: '/media/song.wav',
      kind: 'audio',
      hasVideo: false,
      width: null,
      height: null,
    }),
    anAsset({ id: 'photo', path: '/media/photo.png', kind: 'image', hasAudio: false, durationSec: 5 }),
  );
  project.clips.push(...clips);
  return project;
}

/** Asks for nothing but the video. */
export function aPublishJob(videoPath: string): PublishJob {
  return {
    videoPath,
    title: 'Robots',
    description: '',
    tags: [],
    categoryId: '22',
    madeForKids: false,
    thumbnailPath: null,
    captionsPath: null,
    captionsLanguage: 'en',
  };
}
