import { fw } from './fw';

/** A key of a panel that does one thing; without the kit there is none. */
export function smallKey(
  icon: string,
  name: string,
  desc: string,
  onPress: (key: HTMLElement) => void,
  finish?: 'danger',
): HTMLElement | '' {
  return fw()?.iconKey({ icon, name, desc, size: 'sm', finish, onPress }) ?? '';
}
