import type { TimelineCaptionRef } from '#shared/types/captions';
import type { Clip, ClipEvent, Track } from '#shared/types/project';
import type { ProjectStore } from '../../../state/projectStore';
import { tileOf, tileRow } from '../clipRows';
import {
  lanesTop,
  TimelineLayout,
  type TimelineViewport,
  timeToX,
  trackHeightOf,
  trackIndexAtY,
  trackTop,
  xToTime,
} from '../layout';
import type { FadeHandle } from '../overlay';
import { isOnScrollbar } from '../scrollbarGeometry';
import { captionAtPoint } from './captions';
import { eventHitAt } from './clipEvents';
import { crossfadeHandleAt } from './crossfadeHandles';
import { audioLineBox, hitLine, type LineGrab, type SoundBox } from './soundLines';
import type { BandPart } from './timedBands';
import { type TintHit, tintHitAt } from './tints';

const { headerWidth, edgeGrabPx, rowEdgeGrabPx, trackGap } = TimelineLayout;

/** What lies under a point of the timeline. Cursor, lit edges, presses and double clicks all go by it. */
export type TimelineHit = PlainHit | MarkHit;

/** Nothing drawn on the clips is looked at. */
export type PlainHit =
  | { readonly zone: 'scrollbar' }
  /** The ruler and the captions below it, and all left of the strips. */
  | { readonly zone: 'ruler'; readonly caption?: TimelineCaptionRef }
  | TintHit
  /** The line under a track's header. */
  | { readonly zone: 'rowEdge'; readonly track: Track }
  /** No track in the headers of the new-track rows. */
  | { readonly zone: 'header'; readonly track: Track | null }
  /** No track in the new-track rows. */
  | { readonly zone: 'empty'; readonly track: Track | null }
  | ClipHit;

export interface ClipHit {
  readonly zone: 'leftEdge' | 'rightEdge' | 'body';
  readonly track: Track;
  readonly clip: Clip;
}

/** What is drawn on clips and can be taken; never on a locked track. */
export type MarkHit =
  | { readonly zone: 'fadeHandle'; readonly track: Track; readonly handle: FadeHandle }
  | {
      readonly zone: 'clipEvent';
      readonly track: Track;
      readonly clip: Clip;
      readonly event: ClipEvent;
      readonly part: BandPart;
    }
  | {
      readonly zone: 'soundLine';
      readonly track: Track;
      readonly clip: Clip;
      readonly line: LineGrab;
      readonly box: SoundBox;
    };

export interface HitPlace {
  readonly store: ProjectStore;
  readonly viewport: TimelineViewport;
  readonly height: number;
}

export function hitTest(place: HitPlace, x: number, y: number): TimelineHit {
  const plain = plainHitTest(place, x, y);
  if (!('track' in plain) || !plain.track || plain.track.locked || x < headerWidth) return plain;
  return markHit(place, plain as ClipHit | { zone: 'empty'; track: Track }, x, y) ?? plain;
}

export function plainHitTest({ store, viewport, height }: HitPlace, x: number, y: number): PlainHit {
  if (isOnScrollbar(x, y, height)) return { zone: 'scrollbar' };
  if (y < lanesTop(viewport)) {
    const tint = tintHitAt(store.project.tint, viewport, x, y);
    if (tint) return tint;
    const caption = captionAtPoint(store.captionRefs(), viewport, x, y);
    return { zone: 'ruler', ...(caption && { caption }) };
  }
  const { tracks } = store.project;
  const track = tracks[trackIndexAtY(y, tracks, viewport)] ?? null;
  if (x < headerWidth) {
    const edge = tracks[rowEdgeAt(tracks, viewport, y)];
    return edge ? { zone: 'rowEdge', track: edge } : { zone: 'header', track };
  }
  return (track && clipHit(store, viewport, track, x)) ?? { zone: 'empty', track };
}

/** The first track whose lower line is this near; -1 for none. */
function rowEdgeAt(tracks: readonly Track[], vp: TimelineViewport, y: number): number {
  return tracks.findIndex(({ id }, at) => {
    const lineY = trackTop(tracks, at, vp) + trackHeightOf(id, vp) + trackGap / 2;
    return Math.abs(y - lineY) <= rowEdgeGrabPx;
  });
}

/** At a join the pixel right of it still takes the earlier clip. */
function clipHit(store: ProjectStore, vp: TimelineViewport, track: Track, x: number): ClipHit | null {
  const index = store.index();
  const near = index.clipsBetween(track.id, xToTime(x - 1, vp), xToTime(x + 1, vp));
  for (const { clip, startSec, endSec } of near) {
    const x1 = timeToX(startSec, vp);
    const x2 = timeToX(endSec, vp);
    if (x < x1 - 1 || x > x2 + 1) continue;
    const grabPx = Math.min(edgeGrabPx, (x2 - x1) / 4);
    if (x - x1 <= grabPx) return { zone: 'leftEdge', track, clip };
    return { zone: x2 - x <= grabPx ? 'rightEdge' : 'body', track, clip };
  }
  return null;
}

function markHit(
  { store, viewport }: HitPlace,
  under: ClipHit | { zone: 'empty'; track: Track },
  x: number,
  y: number,
): MarkHit | null {
  const { track } = under;
  const index = store.index();
  const handle = crossfadeHandleAt(index, track, viewport, x);
  if (handle) return { zone: 'fadeHandle', track, handle };
  const { tracks } = store.project;
  const row = tileRow(tracks, tracks.indexOf(track), viewport);
  if (under.zone === 'empty' || !row) return null;

  const { clip } = under;
  const hit = eventHitAt(tileOf(clip, row, viewport, index.endSec(clip)), viewport, x, y);
  if (hit) return { zone: 'clipEvent', track, clip, ...hit };
  const box = track.kind === 'audio' && under.zone === 'body' ? audioLineBox(row.top, row.height) : null;
  const line = box && hitLine(clip, box, y, xToTime(x, viewport) - clip.timelineStartSec);
  return box && line ? { zone: 'soundLine', track, clip, line, box } : null;
}
