/*
 * Gives track headers a key that opens the track's color grade or effects in the inspector, and
 * carries out the press. A video track gets the grade key and other kinds get the effects key,
 * each only if its panel is registered. The key's icon and tip are worked out from the current
 * track, while the open functions work as toggles: they look at what the inspector shows, change
 * the view, then report what happened in the status line.
 */
import type { TipData } from '#faywick/tips';
import { liveSlots } from '#shared/fx/liveSlots';
import { activeGrade } from '#shared/grade/activeGrade';
import type { Track, TrackKind } from '#shared/types/project';
import { plural } from '#shared/words';
import { complete, status } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import { fxTrackOpen, gradeTrackOpen, openFxFor } from '../../state/panelRouting';
import type { ProjectStore } from '../../state/projectStore';
import { panelMode } from '../layout/panelModes';
import type { LayerKey } from './keyLayer';

// A video track's color grade and an audio track's effects open in the inspector, which shows one thing at a time.

/** The key in the track's header; none while the inspector has no such panel. */
export function trackPanelKey(store: ProjectStore, trackId: string, kind: TrackKind): LayerKey | null {
  // Looked up at each call instead of being kept, so the face follows edits to the track. A track
  // that is gone gives undefined, which the tips treat as having no grade or effects.
  const track = () => store.getTrack(trackId);
  if (kind === 'video') {
    if (!uiEl('gradePanel')) return null;
    return {
      face: () => ({
        icon: activeGrade(track()?.grade) ? 'track-graded' : 'track-grade',
        ...gradeTip(track()),
      }),
      onPress: () => openGrade(store, trackId),
    };
  }
  // Reached by each kind other than video.
  if (!uiEl('fxPanel')) return null;
  return {
    face: () => ({
      icon: liveSlots(track()?.fx).length > 0 ? 'track-fx-on' : 'track-fx',
      ...fxTip(track()),
    }),
    onPress: () => openFx(store, trackId),
  };
}

/** Opens the grade of a track, or closes it when that is what the inspector shows. */
export function openGrade(store: ProjectStore, trackId: string): void {
  // Read before the view changes, as the answer also picks the message below. Both parts must
  // hold: with another track's grade open, a press switches to this track instead of closing the
  // panel.
  const isOpen = panelMode() === 'editor' && gradeTrackOpen(store)?.id === trackId;
  store.changeView({ panel: isOpen ? null : { kind: 'grade', trackId } });
  const name = store.getTrack(trackId)?.name ?? 'the track';
  if (isOpen) {
    complete(null, null, 'settle');
    status(`Color grade for ${name} closed.`);
  } else {
    complete(uiEl('gradePanel'), 'fw-drop');
    status(`Color grade for ${name}: drag the rulers in the panel above. Every clip on this track follows.`);
  }
}

/** Opens the effects of an audio track, or closes them when that is what the inspector shows. */
export function openFx(store: ProjectStore, trackId: string): void {
  const isOpen = panelMode() === 'editor' && fxTrackOpen(store)?.id === trackId;
  // The same toggle as for the grade, except that opening goes through the panel routing.
  if (isOpen) store.changeView({ panel: null });
  else openFxFor(store, trackId);
  const name = store.getTrack(trackId)?.name ?? 'the track';
  if (isOpen) {
    complete(null, null, 'settle');
    status(`Effects for ${name} closed.`);
  } else {
    complete(uiEl('fxPanel'), 'fw-drop');
    status(
      `Effects for ${name}: add VST3 plug-ins in the panel above. Every clip on this track goes through them.`,
    );
  }
}

const GRADE_DESC =
  "Press to open this track's color grade in the inspector: exposure, contrast, midtones, saturation, warmth and " +
  'tint, for every clip on the track. Other tracks are not changed.';

function gradeTip(track: Track | undefined): TipData {
  const grade = track?.grade;
  // Three states in order: no grade at all, a grade that is kept but switched off, and one that is
  // on. Only the first two add a sentence to the description.
  if (!grade) {
    const desc = `${GRADE_DESC} This track is not graded yet: its clips look as shot.`;
    return { name: 'Color Grade: Not Graded', desc };
  }
  if (!grade.enabled) return { name: 'Color Grade: Off', desc: `${GRADE_DESC} Its grade is switched off.` };
  return { name: 'Color Grade: Graded', desc: GRADE_DESC };
}

const FX_DESC =
  "Press to open this track's plug-in effects (VST3) in the inspector: reverb, compressor, EQ and the rest, for " +
  'every clip on the track.';

function fxTip(track: Track | undefined): TipData {
  // Counts the slots that are switched off too. With three slots and one live the name reads
  // "Effects: 3"; with none live it reads "Effects: Off" and the description still tells that
  // there are three.
  const count = track?.fx?.slots.length ?? 0;
  if (count === 0) return { name: 'Effects: None', desc: `${FX_DESC} This track has none yet.` };
  if (liveSlots(track?.fx).length === 0) {
    const are = count === 1 ? 'is' : 'are';
    return { name: 'Effects: Off', desc: `${FX_DESC} Its ${plural(count, 'effect')} ${are} switched off.` };
  }
  return { name: `Effects: ${count}`, desc: FX_DESC };
}
