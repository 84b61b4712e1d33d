import './inlineField.css';
import { directionOf } from '#shared/readingDirection';
import { make } from './make';

export interface InlineFieldOptions {
  /** What is edited, for those who cannot see where the field lies. */
  readonly name: string;
  readonly text: string;
  readonly placeholder?: string;
  readonly maxLength?: number;
  /** In the parent's own pixels. */
  readonly box: {
    readonly left: number;
    readonly top: number;
    readonly width: number;
    readonly height: number;
  };
  readonly onKeep: (text: string) => void;
}

/**
 * A line of text that is edited where it stands, all of it selected. Enter and leaving the field keep the text,
 * Escape drops it. Answers how to take the field away without keeping anything.
 */
export function openInlineField(parent: HTMLElement, options: InlineFieldOptions): () => void {
  const { name, text, placeholder = '', maxLength, box, onKeep } = options;
  const field = make('input', 'inline-field');
  field.spellcheck = false;
  field.ariaLabel = name;
  field.value = text;
  const turn = () => {
    field.dir = directionOf(field.value);
  };
  turn();
  field.addEventListener('input', turn);
  field.placeholder = placeholder;
  if (maxLength !== undefined) field.maxLength = maxLength;
  for (const [side, px] of Object.entries(box)) field.style.setProperty(side, `${px}px`);

  const ended = new AbortController();
  const end = (keeps: boolean) => {
    // Taking a field away that has the focus makes it lose it.
    if (ended.signal.aborted) return;
    ended.abort();
    field.remove();
    if (keeps) onKeep(field.value);
  };
  field.addEventListener('keydown', (event) => {
    event.stopPropagation();
    if (event.isComposing) return;
    if (event.key === 'Enter' || event.key === 'Escape') end(event.key === 'Enter');
  });
  field.addEventListener('blur', () => end(true));
  field.addEventListener('pointerdown', (event) => event.stopPropagation());
  // A press elsewhere may begin a drag, which any edit after it would end: the text is kept first.
  const leave = ({ target }: PointerEvent) => target !== field && end(true);
  document.addEventListener('pointerdown', leave, { signal: ended.signal, capture: true });
  parent.append(field);
  field.focus();
  field.select();
  // Else a line longer than its field would show its end.
  field.scrollLeft = 0;
  return () => end(false);
}

/** The field in which something inside this element is being typed. */
export function typedField(parent: HTMLElement): HTMLElement | null {
  const { activeElement } = document;
  return activeElement instanceof HTMLInputElement && parent.contains(activeElement) ? activeElement : null;
}
