import type { BrowserPage } from './browserPages';
import { onScriptCall, runInEveryDocument } from './pageScripts';

export interface DevTools {
  isOpen(): Promise<boolean>;
  toggle(): Promise<void>;
}

export function devToolsOf(page: BrowserPage): DevTools {
  let openId: string | null = null;

  async function isOpen(): Promise<boolean> {
    const { targetInfos } = await page.browser.send('Target.getTargets', { filter: [{}] });
    return targetInfos.some(({ targetId }) => targetId === openId);
  }

  return {
    isOpen,
    async toggle() {
      if (openId && (await isOpen())) {
        await page.browser.send('Target.closeTarget', { targetId: openId });
        openId = null;
      } else {
        openId = (await page.browser.send('Target.openDevTools', { targetId: page.id })).targetId;
      }
    },
  };
}

/** Takes F12 and Ctrl+Shift+I, or Cmd+Shift+I, before the page hears of them. */
export async function takeDevToolsKeys(page: BrowserPage, devTools: DevTools): Promise<void> {
  await Promise.all([
    onScriptCall(page.session, 'toggleDevTools', () => void devTools.toggle().catch(console.error)),
    runInEveryDocument(page.session, TAKE_KEYS),
  ]);
}

const TAKE_KEYS = `
  addEventListener('keydown', (event) => {
    const isLetter = event.code === 'KeyI' && event.shiftKey && (event.ctrlKey || event.metaKey);
    if (event.code !== 'F12' && !isLetter) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!event.repeat) toggleDevTools('');
  }, true);
`;
