// Other programs write media files anew while the window shows them, and disks go and come back.

import { traitsOf } from '#shared/compose/clipKinds';
import type { MediaProbe } from '#shared/types/media';
import type { MediaAsset, Project } from '#shared/types/project';
import { plural, sentences } from '#shared/words';
import { isUpToDate, KIND_WORDS, shortWords, takeFacts } from './ops/fileFacts';
import { ports } from './ports';
import type { ProjectStore } from './projectStore';

/** A file as it was at the last look. */
interface KnownFile {
  /** Null when it was gone. */
  readonly mark: string | null;
  /** What it held; null when it could not be read. */
  readonly probe: MediaProbe | null;
  /** The project may tell of an earlier state of it, also after an undo. */
  readonly isNews: boolean;
}

/** What the user has to know of a file. */
interface Report {
  readonly news: 'changed' | 'back' | null;
  readonly warning: string;
}

const NOTHING: Report = { news: null, warning: '' };
const LOOK_AGAIN_MS = 3000;
/** No file has it. */
const NO_MARK = '';

const known = new Map<string, KnownFile>();
const lookedAt = new Set<string>();
/** Gone, or not whole yet: these are looked at again and again. */
const unsettled = new Set<string>();
let isLookDue = false;
const versions = new Map<string, number>();
const listeners: ((path: string) => void)[] = [];

/** Another one whenever the file has changed or come back, so that it is loaded anew; none before. */
export function fileVersion(path: string): number | undefined {
  return versions.get(path);
}

/** Hears of every file that has changed or come back. */
export function onFileChanged(listener: (path: string) => void): void {
  listeners.push(listener);
}

/** Whether a file is another one than at the last look. */
export async function isOutdated(path: string): Promise<boolean> {
  const before = known.get(path);
  const now = before && (await ports.main.mediaNow(path, before.mark ?? NO_MARK).catch(() => null));
  return now ? now.mark !== before.mark : false;
}

/** Whether the project has files that were never looked at. */
export function hasNewFiles({ assets }: Project): boolean {
  return assets.some((asset) => isFile(asset) && !lookedAt.has(asset.path));
}

/** Brings the window up to date with the files of these media, or of all, as they are now. */
export function followFiles(store: ProjectStore, media = store.project.assets): Promise<void> {
  return follow(store, media, false);
}

/** The project tells of these media as they were when it was saved, or of another file. */
export function readFilesAnew(store: ProjectStore, media = store.project.assets): Promise<void> {
  return follow(store, media, true);
}

async function follow(store: ProjectStore, media: readonly MediaAsset[], isNews: boolean): Promise<void> {
  const files = [...new Map(media.filter(isFile).map((asset) => [asset.path, asset])).values()];
  const reports = await Promise.all(files.map((asset) => lookAt(store, asset, isNews)));
  const { feedback } = ports;
  const warnings = sentences(...reports.map(({ warning }) => warning));
  const those = (news: Report['news']) => files.filter((_, index) => reports[index]?.news === news);
  const news = sentences(
    newsText(those('changed'), 'has changed', 'have changed'),
    newsText(those('back'), 'is there again', 'are there again'),
  );
  if (warnings) feedback.refuse(feedback.uiEl('mediaBin'), warnings);
  else if (news) feedback.news(news);
  void lookAgain(store);
}

async function lookAgain(store: ProjectStore): Promise<void> {
  if (unsettled.size === 0 || isLookDue) return;
  isLookDue = true;
  await ports.wait(LOOK_AGAIN_MS);
  isLookDue = false;
  const media = store.project.assets.filter(({ path }) => unsettled.has(path));
  unsettled.clear();
  await follow(store, media, false);
}

function newsText([first, ...others]: readonly MediaAsset[], ofOne: string, ofMany: string): string {
  if (!first) return '';
  return others.length === 0
    ? `${first.name} ${ofOne}.`
    : `${plural(others.length + 1, 'media file')} ${ofMany}.`;
}

/** What the program draws itself it also writes itself. */
function isFile(asset: MediaAsset): boolean {
  const { isRemade, drawnFrom } = traitsOf(asset);
  return !isRemade && drawnFrom === null;
}

async function lookAt(store: ProjectStore, asset: MediaAsset, mayBeNews: boolean): Promise<Report> {
  const { path, kind } = asset;
  const { opened } = store;
  lookedAt.add(path);
  const asked = known.get(path);
  const knownMark = mayBeNews ? NO_MARK : asked ? (asked.mark ?? NO_MARK) : null;
  const now = await ports.main.mediaNow(path, knownMark).catch(() => null);
  const before = known.get(path);
  // Its disk does not answer, or another look was quicker.
  if (!now || (before !== asked && !mayBeNews)) return NOTHING;
  const { mark, isBeingWritten } = now;
  const isOther = before !== undefined && before.mark !== mark;
  if (isBeingWritten) unsettled.add(path);
  if (isOther && isBeingWritten) return NOTHING;

  const read = now.probe?.kind === kind ? now.probe : null;
  const probe = read ?? (isOther ? null : (before?.probe ?? null));
  const isNews = mayBeNews || isOther || before?.isNews === true;
  known.set(path, { mark, probe, isNews });
  if (mark === null || (isNews && !probe)) unsettled.add(path);
  if (isOther && probe) {
    versions.set(path, store.nowMs());
    for (const listener of listeners) listener(path);
  }
  if (opened.isClosed || !isNews || mark === null) return NOTHING;
  const wasBehind = probe !== null && bringFacts(store, probe, isOther);
  if (!isOther && !mayBeNews) return NOTHING;
  const news = isOther ? (before.mark === null ? 'back' : 'changed') : null;
  return reportOf(store, asset, probe, news, wasBehind);
}

/** Answers whether the project was behind. */
function bringFacts(store: ProjectStore, probe: MediaProbe, isOther: boolean): boolean {
  const media = store.project.assets.filter(({ path, kind }) => path === probe.path && kind === probe.kind);
  const behind = media.filter((asset) => !isUpToDate(asset, probe));
  const catchUp = () => {
    for (const asset of behind) takeFacts(asset, probe);
  };
  if (behind.length > 0) store.followUp(catchUp, 'document');
  else if (isOther) store.notify();
  return behind.length > 0;
}

function reportOf(
  { project }: ProjectStore,
  asset: MediaAsset,
  probe: MediaProbe | null,
  news: Report['news'],
  wasBehind: boolean,
): Report {
  const subject = news === 'changed' ? `${asset.name} has changed and` : asset.name;
  if (!probe) {
    const why = `can't be read as a ${KIND_WORDS[asset.kind]}. It may not be written whole yet.`;
    return { news: null, warning: news ? `${subject} ${why}` : '' };
  }
  // One that was unplugged for a while is as short as it was.
  const short = news === 'back' && !wasBehind ? '' : shortWords(project, asset, probe);
  return { news, warning: short && `${subject} ${short}.` };
}
