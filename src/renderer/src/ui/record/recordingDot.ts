import './record.css';
import { make } from '../../parts/make';

/** Over everything, in the window's corner, for as long as a take runs. */
export function showRecordingDot(): void {
  hideRecordingDot();
  document.body.append(make('div', 'recording-dot'));
}

export function hideRecordingDot(): void {
  document.querySelector('.recording-dot')?.remove();
}
