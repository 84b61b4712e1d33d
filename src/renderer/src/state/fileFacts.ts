import type { MediaProbe } from '#shared/types/media';
import type { MediaAsset, MediaKind, Project } from '#shared/types/project';

export const KIND_WORDS: Readonly<Record<MediaKind, string>> = {
  video: 'movie',
  audio: 'sound',
  image: 'picture',
};

/** The same film, written anew, may be a few frames shorter. */
const SHORT_SEC = 0.2;

/** What a medium says of its file. */
function factsFor({ kind }: MediaAsset, probe: MediaProbe): Partial<MediaAsset> {
  const { width, height, fps, hasAudio, durationSec } = probe;
  return { width, height, fps, hasAudio, ...(kind !== 'image' && { durationSec }) };
}

export function isUpToDate(asset: MediaAsset, probe: MediaProbe): boolean {
  const facts = factsFor(asset, probe);
  return (Object.keys(facts) as (keyof MediaAsset)[]).every((name) => facts[name] === asset[name]);
}

/** Clips stay as long as they are, also where the file ends before them. */
export function takeFacts(asset: MediaAsset, probe: MediaProbe): void {
  Object.assign(asset, factsFor(asset, probe));
}

/** What a sentence says of a file that ends before its clips do; empty for others. */
export function shortWords(
  { clips }: Project,
  { id, kind }: MediaAsset,
  { durationSec }: MediaProbe,
): string {
  const usedSecs = clips.filter(({ assetId }) => assetId === id).map(({ sourceOutSec }) => sourceOutSec);
  const missingSec = kind === 'image' ? 0 : Math.max(0, ...usedSecs) - durationSec;
  return missingSec > SHORT_SEC ? `ends ${missingSec.toFixed(1)} s before its clips do` : '';
}
