import type { Protocol, ProtocolSession } from './protocol';

/** One window or tab, whoever opened it. */
export interface BrowserPage {
  readonly id: string;
  /** Where it was when it opened. */
  readonly address: string;
  readonly session: ProtocolSession;
  /** The browser that it belongs to. */
  readonly browser: ProtocolSession;
  readonly isClosed: boolean;
  onCrashed(listener: (reason: string) => void): void;
  /** Also called when the browser itself has ended. */
  onClosed(listener: () => void): void;
  /** Closes without asking, even when the page hangs. */
  close(): Promise<void>;
}

/** Tells of every page that is there and of every new one. The browser's own helpers and tools are no pages. */
export async function followPages(protocol: Protocol, onPage: (page: BrowserPage) => void): Promise<void> {
  const { root } = protocol;
  root.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    if (targetInfo.type === 'page') onPage(browserPage(protocol, sessionId, targetInfo));
  });
  await Promise.all([
    root.send('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] }),
    root.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true }),
  ]);
}

function browserPage(
  protocol: Protocol,
  sessionId: string,
  { targetId, url }: { readonly targetId: string; readonly url: string },
): BrowserPage {
  const { root } = protocol;
  let isClosed = false;
  const closed = new Promise<void>((resolve) => {
    const close = () => {
      isClosed = true;
      resolve();
    };
    root.on('Target.detachedFromTarget', (detached) => {
      if (detached.sessionId === sessionId) close();
    });
    protocol.closed.then(close);
  });

  return {
    id: targetId,
    address: url,
    session: protocol.session(sessionId),
    browser: root,
    get isClosed() {
      return isClosed;
    },
    onCrashed(listener) {
      root.on('Target.targetCrashed', (crash) => {
        if (crash.targetId === targetId) listener(`${crash.status} (exit ${crash.errorCode})`);
      });
    },
    onClosed: (listener) => void closed.then(listener),
    async close() {
      // With its last window the browser may end before it answers.
      await Promise.race([root.send('Target.closeTarget', { targetId }), closed]).catch(() => {});
      await closed;
    },
  };
}
