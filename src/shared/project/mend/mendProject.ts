/*
 * Turns a stored project document into one with usable members, changing the same object in place.
 * The record mends run first and settle each member by itself; mendProject then does what needs
 * several lists at once: unique ids, track and marker order, clips checked against their assets
 * and tracks, and lengths for unmeasured assets. Clips that fail are removed and reported by name.
 */
import { isRecord } from '../../checks';
import { newId } from '../../ids';
import { fileNameOf } from '../../paths';
import type { CaptionFile } from '../../types/captions';
import type { ColorGrade } from '../../types/grade';
import {
  type Canvas,
  type Clip,
  type Guide,
  type Marker,
  makeCanvas,
  type Project,
  type Track,
} from '../../types/project';
import { asset, cue, sidePx, UNKNOWN_SEC } from './mendAsset';
import { mendClip } from './mendClip';
import { trackFx } from './mendFx';
import { color } from './mendPictures';
import {
  flag,
  id,
  LOST,
  listOf,
  type Mend,
  number,
  oneOf,
  optional,
  otherwise,
  record,
  text,
  timelineSec,
  within,
} from './mends';

/**
 * An fps outside 1 to 1000 is replaced by 30, not moved to the nearest limit.
 */
const canvas = record<Canvas>({
  presetId: oneOf('portrait_1080p', ['landscape_1080p']),
  width: sidePx,
  height: sidePx,
  fps: otherwise(within(1, 1000), () => 30),
  backgroundColor: color('#000000'),
});

const track: Mend<Track> = (stored) => {
  // Only a missing or unknown kind is guessed from this: "A1" gives audio, "V1" video. It is read
  // before the record runs, which may put a new id in place of a missing one.
  const name = isRecord(stored) ? `${stored.name ?? stored.id}` : '';
  return record<Track>({
    id: id('track'),
    kind: /^a/i.test(name) ? oneOf('audio', ['video']) : oneOf('video', ['audio']),
    name: text(''),
    muted: flag(false),
    hidden: flag(false),
    locked: flag(false),
    // Whoever reads it fills it.
    grade: optional((stored) => (isRecord(stored) ? (stored as unknown as ColorGrade) : LOST)),
    fx: optional(trackFx),
  })(stored);
};

const guide = record<Guide>({ id: id('guide'), axis: oneOf('h', ['v']), at: number(0.5, 0, 1) });
/**
 * A marker without a usable time is dropped; one at -2 moves to 0.
 */
const marker = record<Marker>({ id: id('mk'), atSec: timelineSec, name: optional(text('')) });
const captionFile = record<CaptionFile>({
  id: id('srt'),
  path: text(''),
  name: text(''),
  cues: listOf(cue),
});

const project = record<Project>({
  formatVersion: (stored) => stored as number,
  name: text('Untitled'),
  canvas: otherwise(canvas, () => makeCanvas('portrait_1080p')),
  assets: listOf(asset),
  tracks: listOf(track),
  // Those that can't be mended are told by name, so they are looked at one by one.
  clips: (stored) => stored as Clip[],
  guides: listOf(guide),
  captionFiles: listOf(captionFile),
  captions: optional(listOf(cue)),
  captionsLanguage: optional(text('')),
  markers: listOf(marker),
});

export interface MendedProject {
  readonly project: Project;
  /** The names of clips that nothing could be made of. */
  readonly lostClips: readonly string[];
}

/** A stored document with its lists as one that every view can show. */
export function mendProject(stored: Record<string, unknown>): MendedProject {
  // The cast holds because stored is a record and none of the project's members can come back
  // LOST.
  const mended = project(stored) as Project;
  const { assets, tracks, markers } = mended;
  for (const asset of assets) asset.name ||= fileNameOf(asset.path);
  // Ids must be settled before the lookups below are built. The first holder keeps a shared id, so
  // clips that name it belong to that one.
  giveOwnIds(assets, 'asset');
  giveOwnIds(tracks, 'track');
  giveOwnIds(markers, 'mk');
  giveOwnIds(
    tracks.flatMap(({ fx }) => fx?.slots ?? []),
    'fx',
  );
  // Video tracks go before audio tracks; the sort is stable, so each kind keeps its own order.
  tracks.sort((a, b) => Number(a.kind === 'audio') - Number(b.kind === 'audio'));
  markers.sort((a, b) => a.atSec - b.atSec);

  const unmeasured = assets.filter(({ durationSec }) => durationSec === UNKNOWN_SEC);
  const media = new Map(assets.map((asset) => [asset.id, asset]));
  const trackIds = new Set(tracks.map((track) => track.id));
  const lostClips: string[] = [];
  // The filter keeps the stored object, not mendClip's result, so it relies on mendClip working in
  // place.
  mended.clips = mended.clips.filter((stored: unknown) => {
    const clip = mendClip(stored);
    const { assetId } = isRecord(stored) ? stored : {};
    const asset = media.get(assetId as string);
    const isPlayable = clip !== LOST && asset !== undefined && trackIds.has(clip.trackId);
    if (!isPlayable) lostClips.push(asset?.name ?? 'a clip without a file');
    return isPlayable;
  });
  giveOwnIds(mended.clips, 'clip');
  for (const asset of unmeasured) {
    // Needs the surviving clips: ends at 12 and 30 give 30, and an asset without clips gets 1.
    const outs = mended.clips.map((clip) => (clip.assetId === asset.id ? clip.sourceOutSec : 0));
    asset.durationSec = outs.reduce((longest, sec) => Math.max(longest, sec), 1);
  }
  return { project: mended, lostClips };
}

function giveOwnIds(items: { id: string }[], prefix: string): void {
  const taken = new Set<string>();
  for (const item of items) {
    if (taken.has(item.id)) item.id = newId(prefix);
    taken.add(item.id);
  }
}
