/*
 * Maps names to the inner SVG markup of the icons for effects on a track, their slots and their
 * chain. On and off are told apart by shape as well as by strength, so the pairs have to be
 * changed together.
 */
import { TRASH } from './pieces';

/**
 * The knobs of `track-fx-on` have radius 2.5 and sit in gaps of 6 in their lines: the left line
 * stops at 10 and resumes at 16, around a knob from 10.5 to 15.5. In `fx-chain-off` the line runs
 * straight through the faded box, while `fx-chain-on` stops it at both edges.
 */
export const FX_ICONS = {
  'track-fx': '<path d="M10 8h4M12 21v-9M12 8V3M17 16h4M19 12V3M19 21v-5M3 14h4M5 10V3M5 21v-7"/>',
  'track-fx-on':
    '<path d="M5 3v7M5 16v5M12 3v3M12 12v9M19 3v9M19 18v3"/><path d="M7.5 13a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0zM14.5 9a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0zM21.5 15a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0z" fill="currentColor"/>',
  'fx-add': '<path d="M16 5H3M11 12H3M16 19H3M18 9v6M21 12h-6"/>',
  'fx-edit': '<path d="M10 5H3M12 19H3M14 3v4M16 17v4M21 12h-9M21 19h-5M21 5h-7M8 10v4M8 12H3"/>',
  'fx-slot-on': '<path d="M12 2v10M18.4 6.6a9 9 0 1 1-12.77.04"/>',
  'fx-slot-off':
    '<path d="M18.36 6.64A9 9 0 0 1 20.77 15M6.16 6.16a9 9 0 1 0 12.68 12.68M12 2v4M2 2l20 20"/>',
  'fx-chain-on':
    '<path d="M2 12h4M18 12h4"/><rect x="6" y="6" width="12" height="12" rx="2" fill="currentColor"/>',
  'fx-chain-off': '<rect x="6" y="6" width="12" height="12" rx="2" opacity=".45"/><path d="M2 12h20"/>',
  'fx-up': '<path d="M5 12l7-7 7 7M12 19V5"/>',
  'fx-down': '<path d="M12 5v14M19 12l-7 7-7-7"/>',
  'fx-remove': TRASH,
  'fx-defaults': '<path d="M3 12a9 9 0 1 0 9-9 9.75 9.75 0 0 0-6.74 2.74L3 8M3 3v5h5"/>',
  'fx-rescan':
    '<path d="M9 20H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h3.9a2 2 0 0 1 1.69.9l.81 1.2a2 2 0 0 0 1.67.9H20a2 2 0 0 1 2 2v.5M12 10v4h4M12 14l1.53-1.6a5 5 0 0 1 8 1.5M22 22v-4h-4M22 18l-1.53 1.6a5 5 0 0 1-8-1.5"/>',
  'fx-folder':
    '<path d="M12 10v6M9 13h6M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-7.9a2 2 0 0 1-1.69-.9L9.6 3.9A2 2 0 0 0 7.93 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2Z"/>',
};
