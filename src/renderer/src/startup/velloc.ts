import type { Connection } from '#desktop/page/connection';
import { pathForFile } from '#desktop/page/files';
import { setPageZoom } from '#desktop/page/zoom';
import { BRIDGE, type LocalMembers, type Velloc } from '#shared/bridge';

/** The window's `velloc` object: one member for each line of the bridge's table, and the local ones. */
export function createVelloc(connection: Connection, platform: string): Velloc<File> {
  const local: LocalMembers<File> = {
    platform,
    pathForFile: (file) => pathForFile(connection, file),
    setUiScale: setPageZoom,
  };
  const remote = Object.entries(BRIDGE).map(([name, { kind }]) => [
    name,
    kind === 'call'
      ? (...args: unknown[]) => connection.call(name, args)
      : (listener: (payload: unknown) => void) => connection.listen(name, listener),
  ]);
  return Object.freeze({
    ...local,
    ...Object.fromEntries(remote),
    onCloseRequested: closeRequests(connection),
  });
}

/** While the page does not listen, as when its start failed, every close is confirmed for it. */
function closeRequests(connection: Connection): (listener: () => void) => () => void {
  const confirmAlone = () => connection.listen('onCloseRequested', () => connection.call('confirmClose', []));
  let stopConfirming = confirmAlone();
  return (listener) => {
    stopConfirming();
    const stopListening = connection.listen('onCloseRequested', listener);
    return () => {
      stopListening();
      if (!connection.hasListeners('onCloseRequested')) stopConfirming = confirmAlone();
    };
  };
}
