import './stripFrame.css';
import { make } from './make';

export interface StripFrame {
  readonly frame: HTMLElement;
  /** Its text may change while the frame is shown. */
  readonly title: HTMLElement;
}

/** A page of the side panel: a title that stays, and under it bodies that scroll down, never sideways. */
export function stripFrame(title: string, className: string, ...bodies: readonly HTMLElement[]): StripFrame {
  for (const body of bodies) body.classList.add('strip-frame__body');
  const heading = make('h2', 'fw-h strip-frame__title', title);
  return { frame: make('section', `strip-frame ${className}`, heading, ...bodies), title: heading };
}
