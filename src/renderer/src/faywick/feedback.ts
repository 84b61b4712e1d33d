/*
 * Binds the feedback port to the window's kit functions, narrowing each opaque control to a DOM
 * element on the way.
 */
import type { Control, Feedback } from '../state/ports';
import { bump, complete, news, progress, refuse, status } from './fw';
import { uiEl } from './uiRegistry';

/** How the editing state answers the user in this window. */
export const feedback: Feedback = {
  status,
  news,
  progress,
  bump,
  uiEl,
  refuse: (control, message) => refuse(elementOf(control), message),
  complete: (control, animation, sound, hapticMs) => complete(elementOf(control), animation, sound, hapticMs),
};

function elementOf(control: Control | null | undefined): Element | null {
  // Anything but an element becomes null, so a refusal is still told.
  return control instanceof Element ? control : null;
}
