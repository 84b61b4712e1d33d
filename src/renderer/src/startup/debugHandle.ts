import type { ActionContext } from '../input/dispatcher';
import type { AudioPlayer } from '../playback/audioPlayer';

interface WindowParts extends ActionContext {
  readonly player: AudioPlayer;
}

declare global {
  /** For the developer tools: the parts of the running window. */
  var vellocDebug: WindowParts;
}

export function publishDebugHandle(parts: WindowParts): void {
  globalThis.vellocDebug = parts;
}
