import type { Dialogs } from './types';

export function systemDialogs(): Dialogs {
  throw new Error('not built');
}
