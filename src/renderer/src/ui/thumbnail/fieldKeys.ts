/** Keys typed in the field go no further; Escape and Enter end the typing. */
export function keepKeysInField(
  field: HTMLInputElement,
  onEnter: () => void,
  onEscape: () => void = () => field.blur(),
): void {
  field.addEventListener('keydown', (event) => {
    event.stopPropagation();
    if (event.isComposing) return;
    if (event.key === 'Enter') onEnter();
    if (event.key === 'Escape') onEscape();
  });
}
