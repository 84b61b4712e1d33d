import { drawCaptionMarks, drawCaptionRow } from './captions';
import { drawClips } from './clips';
import { drawEndWrap } from './endWrap';
import { drawFlags } from './flags';
import { drawGhost } from './ghostLine';
import { drawGuides } from './guides';
import { drawHeaders } from './headers';
import { drawLanes } from './lanes';
import { drawLineLabel } from './lineLabel';
import { drawMarkers } from './markers';
import { drawMarquee } from './marquee';
import type { Layer } from './picture';
import { drawPlayhead } from './playhead';
import { drawRuler } from './ruler';
import { drawTintRow } from './tints';
import { drawTrackDrop } from './trackDrop';

// Every layer joins here with one line; later ones cover earlier ones. The timeline has two surfaces, one over the
// other, so that whatever moves with the playhead never has the clips drawn again.

/** Drawn anew when the document, the view, the overlay or a loaded picture changes. */
export const GROUND_LAYERS: readonly Layer[] = [
  { area: 'lanes', draw: drawLanes },
  { area: 'lanes', draw: drawClips },
  { area: 'lanes', draw: drawEndWrap },
  { area: 'all', draw: drawRuler },
  { area: 'all', draw: drawHeaders },
  { area: 'all', draw: drawCaptionRow },
  { area: 'all', draw: drawTintRow },
];

/** Drawn anew at every refresh while playing: keep them cheap. */
export const MARK_LAYERS: readonly Layer[] = [
  { area: 'right', draw: drawCaptionMarks },
  { area: 'right', draw: drawGuides },
  { area: 'right', draw: drawMarkers },
  { area: 'right', draw: drawPlayhead },
  { area: 'lanes', draw: drawMarquee },
  { area: 'right', draw: drawLineLabel },
  { area: 'all', draw: drawTrackDrop },
  { area: 'lanes', draw: (picture) => picture.danger.draw(picture) },
  { area: 'right', draw: drawFlags },
  { area: 'right', draw: drawGhost },
  { area: 'all', draw: (picture) => picture.scrollbar.draw(picture) },
];
