import './stripFrame.css';

export interface StripFrame {
  readonly frame: HTMLElement;
  /** Its text may change while the frame is shown. */
  readonly title: HTMLElement;
}

/** A page of the side panel: a title that stays, and under it bodies that scroll down, never sideways. */
export function stripFrame(title: string, className: string, ...bodies: readonly HTMLElement[]): StripFrame {
  const frame = document.createElement('section');
  frame.className = `strip-frame ${className}`;
  const heading = document.createElement('h2');
  heading.className = 'fw-h strip-frame__title';
  heading.textContent = title;
  for (const body of bodies) body.classList.add('strip-frame__body');
  frame.append(heading, ...bodies);
  return { frame, title: heading };
}
