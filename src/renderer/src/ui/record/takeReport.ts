/*
 * Tells the user how a take ended, once for all its sources. The results are split into the files
 * the project has and the problems, to which too large picture losses are added. A single problem
 * turns the whole report into a refusal that still names what was kept; otherwise the new media
 * row pops and the status line gives the length.
 */
import { type CaptureKind, type LostPictures, SOURCE_NAME } from '#shared/types/capture';
import type { MediaAsset } from '#shared/types/project';
import { formatDuration, sentences } from '#shared/words';
import { complete, refuse, status } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import { showNewRow } from '../../parts/mediaRows';

/** What became of one source's file. */
export interface Kept {
  readonly kind: CaptureKind;
  /** Null when the project does not have it. */
  readonly asset: MediaAsset | null;
  readonly problem: string | null;
  readonly lost: LostPictures | null;
}

/** Fewer lost pictures hardly anybody sees. */
const SEEN_LOSS = 1 / 30;

export function reportTake(results: readonly Kept[]): void {
  const kept = results.filter(({ asset }) => asset !== null);
  const names = kept.map(({ kind }) => SOURCE_NAME[kind]).join(', ');
  const problems = [...results.flatMap(({ problem }) => problem ?? []), ...lossesOf(results)];
  if (problems.length > 0) {
    refuse(uiEl('recordGo'), `Record: ${sentences(...problems, names && `Kept: ${names}.`)}`);
    return;
  }
  // The longest file stands for the take: 12 s of one source and 15 s of another are reported as
  // 15 s.
  const length = formatDuration(Math.max(...kept.map(({ asset }) => asset?.durationSec ?? 0)));
  const files = kept.length > 1 ? `${names}, each its own file,` : names;
  complete(showNewRow(kept.at(-1)?.asset?.id), 'fw-pop', 'confirm');
  status(`Recorded ${length}: ${files} in the media bin and on the timeline where it started.`);
}

/** What is missing from the recordings, and what to do about it. */
function lossesOf(results: readonly Kept[]): string[] {
  const losses = results.flatMap(({ kind, lost }) => {
    // With 900 pictures, 30 lost are passed over and 31 are reported. Nothing lost of nothing
    // counts as no loss.
    if (!lost || lost.count <= lost.of * SEEN_LOSS) return [];
    return `${SOURCE_NAME[kind]} lost ${lost.count} of its ${lost.of} pictures.`;
  });
  if (losses.length === 0) return [];
  return [...losses, 'This computer was too busy: close other programs, then record again.'];
}
