import './footer.css';
import { showStatusDialog } from './statusDialog';

/** A click on the status line shows its message in full; so does Enter. */
export function attachFooterStatus(line: HTMLElement): void {
  const show = () => {
    const message = line.textContent.trim();
    if (message) showStatusDialog(message, line.classList.contains('is-refusal'));
  };
  line.tabIndex = 0;
  line.addEventListener('click', show);
  line.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter') return;
    // Else it would press the dialog's key too.
    event.preventDefault();
    show();
  });
}
