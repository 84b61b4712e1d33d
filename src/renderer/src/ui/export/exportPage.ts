/*
 * Builds the export page and keeps it in step with the edit and with a running video export.
 * #count() makes a fresh plan and passes it to the facts, the cards and refresh(), which words the
 * key and the sentence. Store changes lead there only while the page is visible and no video
 * export runs; shown() and end() count without that check, to catch up. VideoExport does the
 * writing and reports through begin(), drawing(), progress() and end(), while #isCancelling keeps
 * late reports from replacing the cancelling words.
 */
import './export.css';
import { buildExportPlan } from '#shared/export/exportPlan';
import { fileNameOf } from '#shared/paths';
import { describePublish } from '#shared/publish/describePublish';
import type { ExportProgress, ExportResult } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { PublishTextResult } from '#shared/types/publish';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { countOnce } from '../../parts/countOnce';
import { showExportComplete } from '../../parts/dialogs/exportComplete';
import { bezel, make, setText } from '../../parts/make';
import { attachPackedColumns, type PlaceColumns, placeColumns } from '../../parts/panel/packedColumns';
import type { PlaybackClock } from '../../playback/playbackClock';
import { resetOnLoad } from '../../state/loadResets';
import type { ProjectStore } from '../../state/projectStore';
import { burnCaptionsOn } from './captionBurn';
import { currentDestination } from './destination';
import { ExportDestinationWell } from './destinationWell';
import type { ExportCard } from './exportCard';
import { EXPORT_COLUMNS } from './exportCards';
import { describeExport, formatLength, progressSentence } from './exportWords';
import { ExportProgressView } from './progressView';
import { QualityControl } from './qualityControl';
import { type ExportScreen, type Feature, VideoExport } from './videoExport';

/** The side panel's page that writes the edit: what it will hold, where it goes, and how the writing goes. */
export class ExportPage implements ExportScreen {
  readonly el = make('div', 'export-page');
  readonly key = make('button', 'fw-key fw-key--small fw-key--wide');
  readonly #store: ProjectStore;
  readonly #clock: PlaybackClock;
  readonly #video: VideoExport;
  readonly #destination: ExportDestinationWell;
  readonly #facts = make('div', 'fw-well export-facts');
  readonly #quality = new QualityControl();
  readonly #cards: readonly ExportCard[];
  readonly #say = make('div', 'export-say');
  readonly #progress = new ExportProgressView();
  #isVisible = false;
  #isCancelling = false;
  /** What of the edit the page shows, as it was looked at last. */
  #seenText = '';
  #plan: ExportPlan;
  #captionCount = 0;

  constructor(store: ProjectStore, clock: PlaybackClock) {
    this.#store = store;
    this.#clock = clock;
    // Gives refresh() a plan to word before the first count, which waits until the page is shown.
    this.#plan = buildExportPlan(store.project);
    // The page is handed over half built: #destination and #cards are still unset, so the
    // VideoExport constructor must not call refresh() or end().
    this.#video = new VideoExport(store, clock, this);
    this.#destination = new ExportDestinationWell(
      () => void this.#choose(),
      () => this.#video.writtenPath,
    );
    // Where there is no reveal key, an empty span takes its place.
    this.#progress.addTrailing(this.#destination.makeRevealKey() ?? make('span'));
    this.#progress.el.hidden = true;
    this.key.type = 'button';
    countOnce(this.key).addEventListener('click', () => this.#press());

    // The nested list keeps the columns for the layout below; #cards is the flat one that #count()
    // goes through.
    const cards = EXPORT_COLUMNS.map((makeColumn) => makeColumn(store, this));
    this.#cards = cards.flat();
    const destination = make('div', 'export-group', this.#destination.el, bezel('', this.#facts));
    // The column with the Export key has to stay last here, since placeExportColumns picks it by
    // that position.
    this.el.append(
      make('div', 'export-column', section('Video', destination), section('Quality', this.#quality.el)),
      ...cards.map((column) =>
        make('div', 'export-column', ...column.map(({ label, el }) => section(label, el))),
      ),
      make('div', 'export-column', section('Export', this.key, this.#say, this.#progress.el)),
    );
    attachPackedColumns(this.el, placeExportColumns);
    fw()?.wireKeys(this.el);
    registerUi('exportPage', this.el);

    // These two kinds of change are dropped before #follow(), which would otherwise turn the
    // project into text for each of them.
    store.subscribe((change) => {
      if (change !== 'playhead' && change !== 'window') this.#follow();
    });
    // Another project shouldn't show how the last one's export went, but an export that is still
    // running stays in view.
    resetOnLoad(() => {
      this.#progress.el.hidden = !this.#video.isRunning;
    });
  }

  get crf(): number {
    return this.#quality.value;
  }

  /** The page has come on screen. */
  shown(): void {
    this.#isVisible = true;
    this.el.scrollTop = 0;
    this.#clock.pause();
    // Counts without comparing, because changes made while the page was hidden were passed over.
    this.#count();
  }

  hidden(): void {
    this.#isVisible = false;
  }

  /** The path of a video that shows the edit as it is now, or null when there is none. */
  exportForPublish(feature?: Feature): Promise<string | null> {
    return this.#video.forPublishing(feature);
  }

  refresh(): void {
    const { isRunning } = this.#video;
    const destination = currentDestination();
    this.#destination.refresh(destination);
    this.key.textContent = isRunning ? 'Cancel' : destination === null ? 'Export...' : 'Export';
    this.key.classList.toggle('fw-key--danger', isRunning);
    this.key.classList.toggle('fw-key--gateway', !isRunning);
    // During an export the sentence belongs to begin(), drawing() and progress(), so only the key
    // and the destination are brought up to date.
    if (!isRunning) {
      setText(this.#say, describeExport(this.#plan, destination, this.#captionCount, burnCaptionsOn()));
    }
  }

  begin(path: string, lengthSec: number, forPublishing: boolean): void {
    // A mark left from an export that was cancelled earlier would silence drawing() and progress()
    // for this one.
    this.#isCancelling = false;
    this.refresh();
    this.#progress.el.hidden = false;
    this.#progress.reset(lengthSec);
    setText(this.#say, `Writing ${fileNameOf(path)}...`);
    // Publishing tells its own steps there.
    if (!forPublishing) status('');
  }

  progress(progress: ExportProgress, path: string): void {
    this.#progress.update(progress);
    // The progress view goes on moving after a cancel, but the sentence stays at "Cancelling..."
    // until end() replaces it.
    if (!this.#isCancelling) setText(this.#say, progressSentence(progress, path));
  }

  drawing(words: string): void {
    if (!this.#isCancelling) setText(this.#say, words);
  }

  /**
   * Tells how the export went. The count has to come first: its refresh() may write the same
   * sentence and would wipe out the result if it came later.
   */
  async end(
    result: ExportResult,
    forPublishing: boolean,
    texts: Promise<PublishTextResult | null> | null,
  ): Promise<void> {
    // The edit may have gone on meanwhile.
    this.#count();
    const name = fileNameOf(result.outputPath);
    if (result.status === 'done') {
      // With captions the list has two paths, which read like "Wrote Movie.mp4 and Movie.srt in
      // 12.3 s."
      const files = [result.outputPath, ...(result.captionsPath ? [result.captionsPath] : [])];
      const length = formatLength(result.elapsedSec);
      const note = result.message ? ` ${result.message}` : '';
      const wrote = `Wrote ${files.map(fileNameOf).join(' and ')} in ${length}.${note}`;
      this.#progress.finish(`Written in ${length}.`, true);
      setText(this.#say, wrote);
      complete(this.#say, 'fw-pop', 'confirm');
      status(`Exported ${name}.`);
      // The dialog waits for the texts, so that it can list their files too. Without texts there
      // is no wait.
      if (texts) files.push(...(await this.#followTexts(wrote, texts)));
      if (!forPublishing) showExportComplete(files, result.message);
    } else if (result.status === 'canceled') {
      this.#progress.finish('Cancelled.', false);
      setText(this.#say, `Cancelled. ${name} was not written or changed.`);
    } else {
      this.#progress.finish('Failed.', false);
      setText(this.#say, `Not written. ${name} is unchanged.`);
      refuse(this.key, `Export failed: ${result.message ?? 'unknown error'}`);
    }
  }

  /** Answers the files written. */
  async #followTexts(wrote: string, texts: Promise<PublishTextResult | null>): Promise<readonly string[]> {
    setText(this.#say, `${wrote} Writing the summaries, titles, tags and chapters...`);
    // The sentence already tells of the video while this waits, and the Export key can start the
    // next export in the meantime.
    const written = await texts;
    // By now another export may be telling how far it is.
    if (!this.#video.isRunning) setText(this.#say, wrote + describePublish(written));
    // Null texts add no files.
    return written?.paths ?? [];
  }

  #follow(): void {
    // Nothing is lost by leaving here: shown() and end() count again without comparing.
    if (!this.#isVisible || this.#video.isRunning) return;
    if (this.#shownText() !== this.#seenText) this.#count();
  }

  /** What of the project the page tells about, as text. */
  #shownText(): string {
    const { clips, tracks, canvas, assets } = this.#store.project;
    // Of the assets only the captions go in, so a change to another field of an asset causes no
    // new count. Whatever else the page comes to tell about has to be added here, or it would go
    // stale.
    return JSON.stringify([clips, tracks, canvas, assets.map(({ captions }) => captions)]);
  }

  #count(): void {
    const { project } = this.#store;
    const plan = buildExportPlan(project);
    // Taken together with the plan, so that the next #follow() compares with what is really on the
    // page.
    this.#seenText = this.#shownText();
    this.#captionCount = this.#store.captions().length;
    this.#plan = plan;
    this.#facts.replaceChildren(...exportFacts(plan));
    // The cards get the same plan as the facts, so the figures on the page agree with each other.
    for (const card of this.#cards) card.refresh(plan);
    this.refresh();
  }

  async #choose(): Promise<void> {
    if (await this.#video.choose()) this.#destination.flash();
  }

  /**
   * One key starts and cancels; whether an export is running decides which.
   */
  #press(): void {
    if (!this.#video.isRunning) {
      void this.#video.start();
      return;
    }
    // Set before cancel(), so that reports still on their way can't overwrite the words below.
    this.#isCancelling = true;
    setText(this.#say, 'Cancelling...');
    this.#video.cancel();
  }
}

/** The last column holds the Export key. Where not all fit side by side it comes first: the key is always in view. */
const placeExportColumns: PlaceColumns = (columns, room) => {
  // The sum starts at minus one gap because columns have one gap fewer than their number: three of
  // 300 px with gaps of 20 need -20 + 3 * 320 = 940. In a room of 900, columns A, B, C are then
  // placed as C, A, B.
  const neededPx = columns.reduce((sum, { offsetWidth }) => sum + room.gapX + offsetWidth, -room.gapX);
  return placeColumns(
    neededPx > room.width ? [...columns.slice(-1), ...columns.slice(0, -1)] : columns,
    room,
  );
};

function section(label: string, ...content: readonly HTMLElement[]): HTMLElement {
  return make('section', 'export-group', make('h3', 'fw-label export-label', label), ...content);
}

function exportFacts({ width, height, fps, durationSec }: ExportPlan): HTMLElement[] {
  return [
    fact('Size', `${width} x ${height}`),
    fact('Rate', `${fps} fps`),
    fact('Length', formatLength(durationSec)),
    fact('Format', 'MP4, H.264 + AAC', 'export-fact--words'),
  ];
}

function fact(name: string, value: string, valueClass = ''): HTMLElement {
  return make('div', 'export-fact', make('span', 'export-fact__name', name), make('span', valueClass, value));
}
