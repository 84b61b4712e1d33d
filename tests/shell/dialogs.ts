import { installPorts, type Ports } from '#window/state/ports';

/** What the tests of the dialogs open by hand inside the window. */
export { showDestructiveConfirm } from '#window/parts/dialogs/confirm';
export { showExportComplete } from '#window/parts/dialogs/exportComplete';
export { showContextMenu } from '#window/parts/menus/contextMenu';

// These copies know nothing of what the window has installed for its own.
installPorts({ main: velloc } as Ports);
