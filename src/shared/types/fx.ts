// An audio track's chain of plug-ins, what a plug-in scan finds, and the records of stems and plug-in editors.

/** A plug-in class as a scan reports it; modulePath and classId together identify it. */
export interface FxPlugin {
  /** Absolute path of the .vst3 file or bundle folder. */
  modulePath: string;
  classId: string;
  name: string;
  /** Empty when the plug-in gives none, as are version and category. */
  vendor: string;
  version: string;
  /** Sub-categories are joined by "|". */
  category: string;
}

export interface FxSlot {
  id: string;
  /** As scanned when the slot was added; kept when the plug-in is no longer installed. */
  plugin: FxPlugin;
  /** The plug-in's two saved states as Base64 text; empty means its own defaults. */
  component: string;
  controller: string;
  /** Off is bypassed, with its state kept. */
  on: boolean;
}

export interface TrackFx {
  /** Off plays the track as it is and keeps every slot. */
  on: boolean;
  /** In processing order, at most MAX_FX_SLOTS. */
  slots: FxSlot[];
}

export const MAX_FX_SLOTS = 8;

/** A module that could not be scanned. */
export interface FailedPluginModule {
  modulePath: string;
  why: string;
}

export interface PluginScan {
  /** False when the plug-in host program is missing; nothing was searched then. */
  hostReady: boolean;
  /** Why there are no plug-ins; empty when there are some. */
  why: string;
  /** Sorted by name. */
  plugins: FxPlugin[];
  failed: FailedPluginModule[];
  /** The folders searched, standard ones first. */
  folders: string[];
}

/** A stem is a track's whole sound, rendered through its chain into one file. */
export type StemResult =
  | { ok: true; key: string; path: string }
  | {
      ok: false;
      /** Empty when there was nothing to render. */
      key: string;
      why: string;
    };

export interface FxRenderProgress {
  trackId: string;
  /** 0 to 1. */
  fraction: number;
}

export interface FxEditorRequest {
  trackId: string;
  slotId: string;
  plugin: FxPlugin;
  component: string;
  controller: string;
  /** The title of the editor's window. */
  title: string;
}

export type FxEditorResult = { ok: true } | { ok: false; why: string };

export interface FxEditorState {
  trackId: string;
  slotId: string;
  component: string;
  controller: string;
}

export interface FxEditorClosed {
  trackId: string;
  slotId: string;
  /** Empty when the editor closed normally. */
  why: string;
}
