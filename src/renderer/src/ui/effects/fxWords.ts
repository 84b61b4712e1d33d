/*
 * Puts the state of effects, slots and plug-in scans into words for the panel's parts. The
 * functions change nothing and work from their arguments alone, so the order of the checks inside
 * them decides which message wins when several would fit.
 */
import { liveSlots } from '#shared/fx/liveSlots';
import { fileNameOf } from '#shared/paths';
import type { FxPlugin, FxSlot, PluginScan } from '#shared/types/fx';
import type { Track } from '#shared/types/project';
import { plural } from '#shared/words';
import type { RenderStatus } from '../../state/renderTracker';

/** What is heard of a track's effects at the moment. */
export function fxStateLine({ muted, fx }: Track, status: RenderStatus<string>): string {
  // Muting comes first, because it makes the state of the effects and of the render beside the
  // point.
  if (muted) return 'The track is hidden (muted): nothing to render.';
  if (liveSlots(fx).length === 0) {
    // Tells a track whose effects are all passed by from one that has no fx record yet.
    return fx
      ? 'No effect is on: the track is heard as it is.'
      : "Add an effect to shape this track's sound.";
  }
  switch (status.kind) {
    case 'none':
      return 'No sound on this track yet.';
    case 'ready':
      return 'Rendered: the preview and export hear the effects.';
    case 'making': {
      // The fraction becomes a whole percent: 0.456 gives 46%.
      const done = Math.round(status.fraction * 100);
      return `Rendering through the effects: ${done}%. Until then the track plays without them.`;
    }
    case 'failed':
      return `Could not render: ${status.why}`;
    case 'waiting':
      return 'Changed: renders again in a moment. Until then the track plays without its effects.';
  }
}

/** What stands beside an effect's name. */
export function slotNote({ plugin, on }: FxSlot, isEditorOpen: boolean, isMissing: boolean): string {
  // Missing outranks the open editor, and that outranks on and off. A working effect that is on
  // shows its vendor.
  if (isMissing) return 'not installed here';
  if (isEditorOpen) return 'editor open';
  return on ? plugin.vendor : 'off';
}

export function isMissing({ modulePath, classId }: FxPlugin, scan: PluginScan | null): boolean {
  // Without a finished look by a ready host nothing is known, so no effect is called missing.
  if (!scan?.hostReady) return false;
  // Both the module path and the class id have to match, since one module can hold several
  // plug-ins.
  return !scan.plugins.some((one) => one.modulePath === modulePath && one.classId === classId);
}

export function installedLines(scan: PluginScan | null, isScanning: boolean): string[] {
  if (isScanning) return ['Looking for VST3 effects...'];
  if (!scan) return ['Not looked yet. Add Effect or Rescan looks for your VST3 effects.'];
  if (!scan.hostReady) return [scan.why];
  // An empty list joins to an empty string, which leaves out the last line below.
  const failed = scan.failed.map(({ modulePath }) => fileNameOf(modulePath)).join(', ');
  return [
    `${plural(scan.plugins.length, 'effect')} found in:`,
    ...scan.folders,
    ...(failed ? [`${scan.failed.length} would not load: ${failed}`] : []),
  ];
}
