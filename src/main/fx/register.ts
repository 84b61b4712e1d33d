/*
 * Connects the window's requests about effects to the code that carries them out. Scans and added
 * folders go to the plug-in list, and editor requests to one shared `PluginEditors`, so a later
 * show or close finds the window that an earlier open made. Renders are run and given up through
 * one `AskedRenders`, by window and stem key.
 */
import { buildExportPlan } from '#shared/export/exportPlan';
import { stemKey } from '#shared/fx/stemKey';
import { findTrack } from '#shared/project/tracks';
import type { StemResult } from '#shared/types/fx';
import type { Project } from '#shared/types/project';
import type { Caller } from '../bridge';
import { AskedRenders } from '../media/askedRenders';
import { reasonOf } from '../process/lastLines';
import type { Program } from '../program';
import { PluginEditors } from './editors';
import type { EffectStems } from './effectStems';

export function registerFxIpc({ bridge, desktop, plugins, effectStems }: Program): void {
  const asked = new AskedRenders();
  const editors = new PluginEditors(plugins, desktop);

  bridge.install({
    fxScan: (_caller, rescan) => plugins.scan(rescan),
    fxAddFolder: async ({ window }) => {
      const folder = await desktop.dialogs.pickFolder({ title: 'Add Plug-in Folder' }, window);
      // This only saves the folder. Unless a scan is running already, its plug-ins turn up with
      // the next `fxScan`.
      if (folder !== null) await plugins.addFolder(folder);
      return folder;
    },
    fxRender: (caller, project, trackId) => renderTrackStem(effectStems, asked, caller, project, trackId),
    fxGiveUp: ({ window }, key) => asked.giveUp(window, key),
    fxOpenEditor: (caller, request) => editors.open(caller, request),
    fxShowStates: (_caller, slotId, component, controller) => editors.show(slotId, component, controller),
    fxCloseEditor: (_caller, slotId) => editors.close(slotId),
  });
}

async function renderTrackStem(
  stems: EffectStems,
  asked: AskedRenders,
  { window, push }: Caller,
  project: Project,
  trackId: string,
): Promise<StemResult> {
  const track = findTrack(project, trackId);
  const plan = buildExportPlan(project);
  const key = track ? stemKey(plan, track) : null;
  if (!track || key === null) {
    return { ok: false, key: '', why: 'This track has no sound and effects to render.' };
  }
  // `fxGiveUp` has to name this same key, which is not the hash that `EffectStems` files the stem
  // under.
  return await asked.run(window, key, async (signal) => {
    try {
      const onProgress = (fraction: number) => push('onFxRenderProgress', { trackId, fraction });
      const path = await stems.get(plan, track, { signal, onProgress, holder: `${window.id} ${trackId}` });
      return { ok: true, key, path };
    } catch (error) {
      // A render that was given up throws the signal's reason here, so it isn't answered as a
      // failed one.
      signal.throwIfAborted();
      return { ok: false, key, why: reasonOf(error as Error) };
    }
  });
}
