import { fw } from './fw';

/** Shows on a switch what it stands for. It may be asked at every display refresh: only a change touches the key. */
export function showSwitch(key: HTMLElement, isOn: boolean): void {
  if (key.getAttribute('aria-pressed') === String(isOn)) return;
  key.setAttribute('aria-pressed', String(isOn));
  fw()?.refreshTip(key);
}
