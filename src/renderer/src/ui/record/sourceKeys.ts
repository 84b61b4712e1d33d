/*
 * Gives each kind of capture the name under which its key is registered.
 */
import type { CaptureKind } from '#shared/types/capture';
import type { UiTarget } from '../../state/ports';

export const SOURCE_KEY: Readonly<Record<CaptureKind, UiTarget>> = {
  screen: 'recordScreen',
  camera: 'recordCamera',
  voice: 'recordVoice',
};
