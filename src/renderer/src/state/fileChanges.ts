// Other programs write media files anew while the window shows them, and disks go and come back.

import { traitsOf } from '#shared/compose/clipKinds';
import type { MediaProbe } from '#shared/types/media';
import type { MediaAsset } from '#shared/types/project';
import { plural, sentences } from '#shared/words';
import { isUpToDate, KIND_WORDS, shortWords, takeFacts } from './fileFacts';
import { ports } from './ports';
import type { ProjectStore } from './projectStore';

/** A file as it was at the last look. */
interface KnownFile {
  /** Null when it was gone. */
  readonly mark: string | null;
  /** What it held, for the project may tell of an earlier state of the file. "unread" when nobody needed to know. */
  readonly content: MediaProbe | 'unread' | 'unreadable';
}

/** What has become of a file since the last look. */
type Change = 'none' | 'changed' | 'gone' | 'back';

/** What the user has to know of a file. */
interface Report {
  readonly news: Change;
  readonly warning: string;
}

const NOTHING: Report = { news: 'none', warning: '' };
const LOOK_AGAIN_MS = 3000;
/** Files often change together, as when all shots are rendered anew: the project follows them together, too. */
const CATCH_UP_MS = 200;
/** Differs from the mark of every file, so that the file is read. */
const NO_MARK = '';

const known = new Map<string, KnownFile>();
/** Media with their paths: a medium that was imported anew may have another file than before. */
const lookedAt = new Set<string>();
/** Files that are gone or not whole yet, which are looked at again and again. */
const unsettled = new Set<string>();
let isLookDue = false;
/** Files that have changed or come back, of which the listeners have not heard yet. */
const changed = new Set<string>();
let catchingUp: Promise<void> | null = null;
const versions = new Map<string, number>();
const listeners: ((path: string) => void)[] = [];

/** Another number whenever the file has changed or come back, so that it is loaded anew; undefined before that. */
export function fileVersion(path: string): number | undefined {
  return versions.get(path);
}

/** Hears of every file that has changed or come back. */
export function onFileChanged(listener: (path: string) => void): void {
  listeners.push(listener);
}

/** Whether a file has changed since the last look. */
export async function isOutdated(path: string): Promise<boolean> {
  const before = known.get(path);
  const now = before && (await ports.main.mediaNow(path, before.mark ?? NO_MARK).catch(() => null));
  return now ? now.mark !== before.mark : false;
}

/** From now on changes of the project's new files are noticed. */
export function noteNewFiles(store: ProjectStore): void {
  const media = store.project.assets.filter((asset) => isFile(asset) && !lookedAt.has(lookOf(asset)));
  if (media.length > 0) void follow(store, media, false);
}

/** An undo brings back what the project told of its files before. Answers whether the project was behind. */
export function catchUp(store: ProjectStore): boolean {
  const facts = store.project.assets.flatMap((asset) => {
    const probe = probeOf(known.get(asset.path));
    return probe?.kind === asset.kind && !isUpToDate(asset, probe) ? [{ asset, probe }] : [];
  });
  if (facts.length === 0) return false;
  store.followUp(() => {
    for (const { asset, probe } of facts) takeFacts(asset, probe);
  }, 'document');
  return true;
}

/** Brings the window up to date with the files of these media, or of all, as they are now. */
export function followFiles(store: ProjectStore, media = store.project.assets): Promise<void> {
  return follow(store, media, false);
}

/** For media that the project describes as they were when it was saved, or by another file: all files are read. */
export function readFilesAnew(store: ProjectStore, media = store.project.assets): Promise<void> {
  return follow(store, media, true);
}

/** With `readsAnew` files that have not changed since the last look are read, too. */
async function follow(store: ProjectStore, media: readonly MediaAsset[], readsAnew: boolean): Promise<void> {
  for (const asset of media) lookedAt.add(lookOf(asset));
  const files = [...new Map(media.filter(isFile).map((asset) => [asset.path, asset])).values()];
  const reports = await Promise.all(files.map((asset) => lookAt(store, asset, readsAnew)));
  // Another look may have found something to catch up with.
  await catchingUp;
  const { feedback } = ports;
  const warnings = sentences(...reports.map(({ warning }) => warning));
  const those = (news: Change) => files.filter((_, index) => reports[index]?.news === news);
  const news = sentences(
    newsText(those('changed'), 'has changed', 'have changed'),
    newsText(those('back'), 'is there again', 'are there again'),
  );
  if (warnings) feedback.refuse(feedback.uiEl('mediaBin'), warnings);
  else if (news) feedback.news(news);
  void lookAgain(store);
}

function lookOf({ id, path }: MediaAsset): string {
  return `${id} ${path}`;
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

/** Pictures that the program draws are files that it writes itself. */
function isFile(asset: MediaAsset): boolean {
  const { isRemade, drawnFrom } = traitsOf(asset);
  return !isRemade && drawnFrom === null;
}

function probeOf(file: KnownFile | undefined): MediaProbe | null {
  return file && typeof file.content !== 'string' ? file.content : null;
}

/** The main process reads the file if its mark is another one than this; for null it reads nothing. */
function markToCompare(asked: KnownFile | undefined, readsAnew: boolean): string | null {
  if (readsAnew) return NO_MARK;
  return asked ? (asked.mark ?? NO_MARK) : null;
}

async function lookAt(store: ProjectStore, asset: MediaAsset, readsAnew: boolean): Promise<Report> {
  const { path, kind } = asset;
  const { opened } = store;
  const asked = known.get(path);
  const now = await ports.main.mediaNow(path, markToCompare(asked, readsAnew)).catch(() => null);
  const before = known.get(path);
  // The disk does not answer, or another look was quicker.
  if (!now || (before !== asked && !readsAnew)) return NOTHING;
  const { mark, isBeingWritten } = now;
  const change = changeOf(before, mark);
  const wasToBeRead = readsAnew || change !== 'none';
  if (isBeingWritten) unsettled.add(path);
  if (isBeingWritten && wasToBeRead) {
    // So that the next look reads the file, also when nothing more is written until then.
    if (readsAnew) known.set(path, { mark: NO_MARK, content: 'unread' });
    return NOTHING;
  }

  const read = now.probe?.kind === kind ? now.probe : null;
  const kept = (change === 'none' && before?.content) || 'unread';
  const content = read ?? (kept === 'unread' && wasToBeRead ? 'unreadable' : kept);
  const file: KnownFile = { mark, content };
  known.set(path, file);
  if (mark === null || content === 'unreadable') unsettled.add(path);
  if (!wasToBeRead || mark === null) return NOTHING;
  const probe = probeOf(file);
  if (probe && change !== 'none') changed.add(path);
  const wasBehind = probe !== null && !isUpToDate(asset, probe);
  if (wasBehind || changed.has(path)) catchingUp ??= catchUpAtRest(store);
  return opened.isClosed ? NOTHING : reportOf(store, asset, probe, change, wasBehind);
}

function changeOf(before: KnownFile | undefined, mark: string | null): Change {
  if (!before || before.mark === mark) return 'none';
  if (mark === null) return 'gone';
  return before.mark === null ? 'back' : 'changed';
}

/** Not during a drag: a drag that goes back to its start would seem to have changed something. */
async function catchUpAtRest(store: ProjectStore): Promise<void> {
  do await ports.wait(CATCH_UP_MS);
  while (store.gesture.isHeld);
  catchingUp = null;
  for (const path of changed) {
    versions.set(path, store.nowMs());
    for (const listener of listeners) listener(path);
  }
  changed.clear();
  // Views that show these files have to load them anew.
  if (!catchUp(store)) store.notify();
}

function reportOf(
  { project }: ProjectStore,
  asset: MediaAsset,
  probe: MediaProbe | null,
  news: Change,
  wasBehind: boolean,
): Report {
  const subject = news === 'changed' ? `${asset.name} has changed and` : asset.name;
  if (!probe) {
    const why = `can't be read as a ${KIND_WORDS[asset.kind]}. It may not be written whole yet.`;
    return { news: 'none', warning: news === 'none' ? '' : `${subject} ${why}` };
  }
  // A file that was unplugged for a while is as short as it was.
  const short = news === 'back' && !wasBehind ? '' : shortWords(project, asset, probe);
  return { news, warning: short && `${subject} ${short}.` };
}
