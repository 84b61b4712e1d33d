import type { ActionId } from '#shared/actions/actionIds';
import type { PlaybackClock } from '../playback/playbackClock';
import type { EditContext, EditedTimeline } from '../state/editContext';
import { finishDelete } from '../state/ops/cut/deleteCommands';

/** What actions ask of the timeline on screen. */
export interface ActionTimeline extends EditedTimeline {
  /** Zooms about a horizontal place, by default the middle of the lanes. */
  zoomBy(factor: number, aboutX?: number): void;
  /** Moves the view and the playhead by one visible width. */
  pagePlayhead(forward: boolean): void;
  /** Brings the playhead into view. */
  showPlayhead(): void;
  /** Brings the first selected clip into view. */
  revealSelection(): void;
}

/** What every action runs with. */
export interface ActionContext extends EditContext {
  readonly clock: PlaybackClock;
  readonly timeline: ActionTimeline;
}

/** A handler that takes time answers a promise; the user is told by the action itself how it ended. */
export type ActionHandler = (context: ActionContext) => unknown;
export type Actions = Readonly<Partial<Record<ActionId, ActionHandler>>>;

/** How views ask for an action. */
export type ActionRunner = (id: ActionId) => void;

let offered: Actions = {};

/** Called once, before any view is built. */
export function offerActions(actions: Actions): void {
  offered = actions;
}

/** Whether there is anything behind an action: menus, keys and lists show only those that have. */
export function isOffered(id: ActionId): boolean {
  return offered[id] !== undefined;
}

/** Pressed again, these actions do nothing as long as the first press shows its warning. */
const DELETES: ReadonlySet<ActionId> = new Set(['edit.delete', 'edit.rippleDelete']);

/** Answers what the action does, for whoever waits until it is done. */
export function runAction(id: ActionId, context: ActionContext): unknown {
  if (!DELETES.has(id)) finishDelete();
  return offered[id]?.(context);
}
