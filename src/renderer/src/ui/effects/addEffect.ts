/*
 * Lets the user choose an installed plug-in from a menu and puts it on a track. showAddEffect
 * checks that the chain has room, waits for the plug-in list and opens the menu; the chosen item
 * then runs addEffect, which changes the track, picks the new slot and reports it.
 */
import { type FxPlugin, MAX_FX_SLOTS } from '#shared/types/fx';
import { clearStatus, complete, refuse, status } from '../../faywick/fw';
import { showContextMenu } from '../../parts/menus/contextMenu';
import { addTrackFx } from '../../state/ops/sound/fxCommands';
import { pickFxSlot } from '../../state/panelRouting';
import { loadPlugins, pluginLabel } from '../../state/pluginList';
import type { ProjectStore } from '../../state/projectStore';

const MENU_GAP_PX = 4;

/** Offers the installed plug-ins under the key. The first time they have to be looked for. */
export async function showAddEffect(store: ProjectStore, trackId: string, key: HTMLElement): Promise<void> {
  const track = store.getTrack(trackId);
  if (!track) return;
  // A track without an fx record counts as having no slots.
  if ((track.fx?.slots.length ?? 0) >= MAX_FX_SLOTS) {
    refuse(key, `Add Effect: ${track.name} already has ${MAX_FX_SLOTS} effects, the most a track takes.`);
    return;
  }
  status('Looking for installed VST3 effects...');
  // Held from before the wait, so that a project closed during the search is noticed below and no
  // menu opens for it.
  const { opened } = store;
  const { hostReady, plugins, why } = await loadPlugins();
  if (opened.isClosed) return;
  if (!hostReady || plugins.length === 0) {
    refuse(key, `Add Effect: ${why}`);
    return;
  }
  clearStatus();
  const items = plugins.map((plugin) => ({
    icon: 'track-fx',
    label: pluginLabel(plugin),
    onPick: () => addEffect(store, trackId, plugin, key),
  }));
  const { left, bottom } = key.getBoundingClientRect();
  showContextMenu(items, { x: left, y: bottom + MENU_GAP_PX }, 'ctx-menu--long');
}

function addEffect(store: ProjectStore, trackId: string, plugin: FxPlugin, key: HTMLElement): void {
  const name = store.getTrack(trackId)?.name ?? 'the track';
  // The room was checked before the menu opened, and the chain may have filled up since, so a null
  // answer is still handled here.
  const slotId = addTrackFx(store, trackId, plugin);
  if (slotId === null) {
    refuse(key, `Add Effect: ${name}'s chain is full.`);
    return;
  }
  // Picking the new slot makes the chain's keys act on it straight away.
  pickFxSlot(store, slotId);
  complete(key, 'fw-pop');
  status(
    `${plugin.name} added to ${name}. Press Edit to open its controls; the preview hears it once it has rendered.`,
  );
}
