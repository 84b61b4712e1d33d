/*
 * Maps names to the inner SVG markup of the motion icons. Each is a still picture that hints at a
 * movement, often by a second, fainter or offset shape: the pulse has a half-strength box around a
 * smaller one, the flip two triangles mirrored about a dashed line at x 12. Two of them build on
 * the shared frame, which spans 3 to 21 by 4 to 20, so their inner coordinates depend on it.
 */
import { ERASER, FRAME } from './pieces';

/**
 * The dots of `motion-glow` are lines .01 long and show as dots only where strokes have round
 * caps. In `motion-wipe` the filled part spans 4 to 10 by 5 to 19, one unit inside the frame.
 */
export const MOTION_ICONS = {
  'motion-pulse':
    '<rect x="8" y="8" width="8" height="8" rx="1"/><rect x="3" y="3" width="18" height="18" rx="3" opacity=".5"/>',
  'motion-heartbeat':
    '<path d="M2 9.5a5.5 5.5 0 0 1 9.59-3.68.56.56 0 0 0 .82 0A5.49 5.49 0 0 1 22 9.5c0 2.29-1.5 4-3 5.5l-5.49 5.31a2 2 0 0 1-3 .02L5 15c-1.5-1.5-3-3.2-3-5.5M3.22 13H9.5l.5-1 2 4.5 2-7 1.5 3.5h5.27"/>',
  'motion-float':
    '<path d="M12 16v1a2 2 0 0 0 2 2h1a2 2 0 0 1 2 2v1M12 6a2 2 0 0 1 2 2M18 8c0 4-3.5 8-6 8s-6-4-6-8a6 6 0 0 1 12 0"/>',
  'motion-spin': '<path d="M21 12a9 9 0 1 1-9-9c2.52 0 4.93 1 6.74 2.74L21 8M21 3v5h-5"/>',
  'motion-flip':
    '<path d="M12 14v2M12 20v2M12 2v2M12 8v2M20.29 16.7A1 1 0 0 0 22 16V8a1 1 0 0 0-1.71-.7l-3.99 3.99a1 1 0 0 0 0 1.42zM3.71 16.7A1 1 0 0 1 2 16V8a1 1 0 0 1 1.71-.7l3.99 3.99a1 1 0 0 1 0 1.42z"/>',
  'motion-shake':
    '<path d="M2 8l2 2-2 2 2 2-2 2M22 8l-2 2 2 2-2 2 2 2"/><rect x="8" y="5" width="8" height="14" rx="2"/>',
  'motion-shine':
    '<path d="M11.02 2.81a1 1 0 0 1 1.97 0l1.05 5.56a2 2 0 0 0 1.59 1.59l5.56 1.05a1 1 0 0 1 0 1.97l-5.56 1.05a2 2 0 0 0-1.59 1.59l-1.05 5.56a1 1 0 0 1-1.97 0l-1.05-5.56a2 2 0 0 0-1.59-1.59l-5.56-1.05a1 1 0 0 1 0-1.97l5.56-1.05a2 2 0 0 0 1.59-1.59zM20 2v4M22 4h-4"/><circle cx="4" cy="20" r="2"/>',
  'motion-glow':
    '<path d="M12 4h.01M20 12h.01M12 20h.01M4 12h.01M17.66 6.34h.01M17.66 17.66h.01M6.34 17.66h.01M6.34 6.34h.01"/><circle cx="12" cy="12" r="4"/>',
  'motion-glitch':
    '<path d="M4 9V6a2 2 0 0 1 2-2h9a2 2 0 0 1 2 2v3M7 15v3a2 2 0 0 0 2 2h9a2 2 0 0 0 2-2v-3M2 12h7M13 12h9"/>',
  'motion-flicker':
    '<path d="M15.91 4a1.5 1.5 0 0 0-2.47-1.56l-9 9A1.5 1.5 0 0 0 5.5 14h4a.5.5 0 0 1 .47.67L8.09 20a1.5 1.5 0 0 0 2.48 1.56l9-9A1.5 1.5 0 0 0 18.5 10h-4a.5.5 0 0 1-.47-.67z"/>',
  'motion-scanlines': `${FRAME}<path d="M3 8h18M3 12h18M3 16h18" opacity=".5"/>`,
  'motion-slam':
    '<rect x="9" y="9" width="6" height="6" rx="1" fill="currentColor"/><path d="M3 3l3 3M21 3l-3 3M3 21l3-3M21 21l-3-3"/>',
  'motion-wipe': `${FRAME}<path d="M4 5h6v14H4z" fill="currentColor" stroke="none"/><path d="M13 12h5M15.8 9.8L18 12l-2.2 2.2"/>`,
  'motion-clear': ERASER,
};
