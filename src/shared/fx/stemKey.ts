import { textHash } from '../textHash';
import type { SoundPlan } from '../types/exportPlan';
import type { Project, Track } from '../types/project';
import { liveSlots } from './liveSlots';

/** Another number makes all stems anew. */
const STEM_VERSION = 1;

/** The tracks that are heard through plug-ins. */
export function fxTracks({ tracks }: Project): Track[] {
  return tracks.filter(({ kind, muted, fx }) => kind === 'audio' && !muted && liveSlots(fx).length > 0);
}

/**
 * Stands for all that shapes a track's sound after its plug-ins, but for what its files hold. Null when there is
 * nothing to render.
 */
export function stemKey(plan: SoundPlan, { id, fx }: Track): string | null {
  const chain = liveSlots(fx).map(({ plugin, component, controller }) => [
    plugin.modulePath,
    plugin.classId,
    component,
    controller,
  ]);
  const heard = heardOn(plan, id);
  return chain.length > 0 && heard ? textHash(JSON.stringify({ v: STEM_VERSION, ...heard, chain })) : null;
}

/** Stands for what shapes a track's sound before its plug-ins, which stays when only a knob is turned. */
export function dryKey(plan: SoundPlan, trackId: string): string {
  return textHash(JSON.stringify({ v: STEM_VERSION, ...heardOn(plan, trackId) }));
}

function heardOn({ durationSec, sounds }: SoundPlan, trackId: string) {
  const heard = sounds.filter((sound) => sound.trackId === trackId).map(({ clipId, ...sound }) => sound);
  return heard.length > 0 && durationSec > 0 ? { dur: durationSec, heard } : null;
}
