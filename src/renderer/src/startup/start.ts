/*
 * Builds the window once and joins its parts. The first calls need no project; then come the one
 * ProjectStore, the clock and the player, which the views below share instead of making their own.
 * Views given `run` may be built early, because it does nothing until startActions receives the
 * context. Callbacks between views are tied only when both sides exist, and hotkeys, the Claude
 * link, autosave and the offers come last, over a finished window.
 */
import { ALL_ACTIONS } from '../actions/allActions';
import { clearShuttleWords } from '../actions/playbackActions';
import { registerVellocIcons } from '../faywick/icons/vellocIcons';
import { offerActions } from '../input/dispatcher';
import { HotkeyController } from '../input/hotkeys/hotkeyController';
import { startClaudeLink } from '../mcp/claudeLink';
import { AudioPlayer } from '../playback/audioPlayer';
import { prepareFilmSounds } from '../playback/filmSounds';
import { watchPlayback } from '../playback/playableCopies';
import { PlaybackClock } from '../playback/playbackClock';
import { startAutosave } from '../project/autosave';
import { attachCloseGuard } from '../project/closeGuard';
import { attachDropTargets } from '../project/dropTargets';
import { offerLostTakes } from '../project/lostTakes';
import { watchMedia } from '../project/missingMedia';
import { offerRecovery } from '../project/recovery';
import { watchUiScale } from '../state/appSettingsStore';
import { initCleanAudio } from '../state/cleanAudio';
import { loadDevToolsOffered } from '../state/devTools';
import { linkFxEditors } from '../state/fxEditors';
import { initFxStems } from '../state/fxStems';
import { keepGuidesShown } from '../state/guidesView';
import { resetOnLoad } from '../state/loadResets';
import { keepMadePictures } from '../state/madePictures';
import { ProjectStore } from '../state/projectStore';
import { ExportPage } from '../ui/export/exportPage';
import { attachFooterStatus } from '../ui/footer/footerStatus';
import { clearStaleStatus } from '../ui/footer/staleStatus';
import { InspectorView } from '../ui/inspector/inspectorView';
import { showInspectorWhenAsked } from '../ui/inspector/showWhenAsked';
import { watchCanvasLayout } from '../ui/layout/canvasLayout';
import { attachPanelModes } from '../ui/layout/panelModes';
import { PanelSplitters } from '../ui/layout/panelSplitters';
import { initPreviewSide } from '../ui/layout/previewSide';
import { region } from '../ui/layout/regions';
import { MediaBinView } from '../ui/mediaBin/mediaBinView';
import { requestRemoveAsset, showMediaItemMenu } from '../ui/mediaBin/menus';
import { MenuBarView } from '../ui/menubar/menuBarView';
import { recentProjectItems } from '../ui/menubar/recentProjects';
import { watchOnionKeys } from '../ui/preview/onionSkin/onionKeys';
import { attachPageOpening } from '../ui/preview/pointer/openPage';
import { attachPreviewEdits } from '../ui/preview/previewEdits';
import { PreviewView } from '../ui/preview/previewView';
import { RecordPage } from '../ui/record/recordPage';
import { SettingsView } from '../ui/settings/settingsView';
import { openStoryboardEditor } from '../ui/storyboard/storyboardEditor';
import { requestDeleteTrack } from '../ui/timeline/deleteTrack';
import { TimelineView } from '../ui/timeline/timelineView';
import { ToolbarView } from '../ui/toolbar/toolbarView';
import { TransportView } from '../ui/transport/transportView';
import { offerUnfinishedUpload } from '../ui/youtube/unfinishedUpload';
import { publishDebugHandle } from './debugHandle';
import { applyClickSounds, sayReady } from './kit';
import { run, startActions } from './run';
import { installWindowPorts } from './windowPorts';

/**
 * Brings the window up, one step a line. The order carries behaviour: what subscribes to the store first
 * hears of a change first, and a view may only use what was made above it.
 */
export function start(): void {
  // Has to be first: applyClickSounds, two lines down, already reads its setting through
  // ports.storage, and watchUiScale reaches the main process through the ports too.
  installWindowPorts();
  registerVellocIcons();
  applyClickSounds();
  offerActions(ALL_ACTIONS);
  initPreviewSide();

  const store = new ProjectStore();
  keepMadePictures(store);
  // Applies the stored zoom at once, before a view is built, and again whenever the store notifies
  // and the factor differs.
  watchUiScale(store);
  keepGuidesShown(store);
  watchCanvasLayout(store);
  const clock = new PlaybackClock(store);
  resetOnLoad(() => clock.pause());
  initFxStems(store);
  // cleanAudio() gives null until this line has run, so it stands above the player and the views.
  initCleanAudio(store);
  linkFxEditors(store);
  const player = new AudioPlayer(store, clock);

  // The recent projects go in as a function, so the list is made when the menu bar asks for it and
  // not while the window starts.
  new MenuBarView(region('menubar'), store, run, () => recentProjectItems(store));
  attachFooterStatus(region('footer-status'));
  clearStaleStatus(store);
  clearShuttleWords(clock);
  new ToolbarView(region('toolbar'), region('deck-output'), store, run);
  const mediaBin = new MediaBinView(region('media-bin'), store, run);
  showInspectorWhenAsked(store);
  new InspectorView(region('inspector'), store);
  // Kept in a record because the pages are needed twice: attachPanelModes takes all three, and the
  // Claude link exports through pages.export.
  const pages = {
    settings: new SettingsView(store),
    export: new ExportPage(store, clock),
    record: new RecordPage(store, run),
  };
  attachPanelModes(region('inspector'), pages, run);
  watchOnionKeys();
  const preview = new PreviewView(region('preview'), store, clock);
  attachPreviewEdits(region('preview'), preview, store, run);
  new TransportView(region('transport'), store, clock, run);
  const timeline = new TimelineView(region('timeline'), store, clock);
  new PanelSplitters(region('app'), region('preview'), region('deck'));

  // These callbacks are set from outside because their handlers need parts made at different
  // times: the media bin's handlers, for example, use the timeline, which is built after it.
  // `void` drops the result, so nothing here waits for a handler.
  timeline.onDeleteTrack = (trackId) => void requestDeleteTrack(store, timeline, trackId);
  // One function for both ways in, the timeline and the preview, so the two open the same editor
  // with the same store and clock.
  const openStoryboard = (assetId: string) => openStoryboardEditor(store, clock, assetId);
  timeline.onOpenStoryboard = openStoryboard;
  attachPageOpening(preview, store, openStoryboard);
  mediaBin.onItemMenu = (assetId, x, y) => void showMediaItemMenu(store, timeline, assetId, x, y);
  store.onClipArrived = (clipId) => timeline.revealClip(clipId);
  mediaBin.onItemDelete = (assetId) => void requestRemoveAsset(store, timeline, assetId);
  attachDropTargets(store, region('media-bin'), region('preview'));

  // Menus, hotkeys and the Claude link get this same object, so an action works on the same store,
  // clock and timeline whichever way it was asked for.
  const parts = { store, clock, timeline };
  startActions(parts);
  new HotkeyController(parts);
  startClaudeLink(store, { ctx: parts, exportVideo: () => pages.export.exportForPublish('Export') });
  sayReady();
  attachCloseGuard(store);
  startAutosave(store);
  watchPlayback(store);
  prepareFilmSounds(store);
  watchMedia(store);
  // Reads from the inside out: offerRecovery is called first, its result goes to offerLostTakes,
  // and that one's result to offerUnfinishedUpload. start() itself waits for none of them.
  void offerUnfinishedUpload(offerLostTakes(store, offerRecovery(store)));
  void loadDevToolsOffered();
  // Spreads into a new object, so the player is added for the developer tools without becoming
  // part of the context that actions get.
  publishDebugHandle({ ...parts, player });
}
