import { connect, readBootData } from '#desktop/page/connection';
import { takeBrowserHabits } from '#desktop/page/habits';
import { createStorage } from '#desktop/page/storage';
import { HOST_CALLS } from '#desktop/wire/messages';
import type { Velloc } from '#shared/bridge';
import { createVelloc } from './startup/velloc';

declare global {
  /** The window's one way to the main process; there before any other script runs. */
  var velloc: Velloc<File>;
}

const boot = readBootData();
const connection = connect(boot);

/** What the window remembers from run to run: settings and layout choices, as text by key. */
export const storage = createStorage(boot, connection);

globalThis.velloc = createVelloc(connection, boot.platform);

takeBrowserHabits(() => connection.call(HOST_CALLS.quit, []));
