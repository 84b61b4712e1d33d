import { bezel, make, setText } from '../../parts/make';

/** A well with a name and a line of text, such as the camera of a track; with a figure instead it is a readout. */
export class TextWell {
  readonly el: HTMLElement;
  readonly line: HTMLElement;

  constructor(name: string, text = '', lineClass: 'grade-text' | 'fw-readout' = 'grade-text') {
    this.line = make('div', lineClass, text);
    this.el = bezel('grade-well', make('div', 'fw-well low-well', make('div', 'fw-label', name), this.line));
  }

  /** A colour shows beside the text. */
  show(text: string, color: string | null = null): void {
    setText(this.line, text);
    this.line.classList.toggle('has-swatch', color !== null);
    if (color) this.line.style.setProperty('--swatch', color);
  }
}
