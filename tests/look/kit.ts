import type { CDPSession } from 'puppeteer-core';
import { openSamplePage } from '../support/samplePage';

const FORCED: Record<string, readonly string[]> = {
  hover: ['hover'],
  pressed: ['hover', 'active'],
  focus: ['focus', 'focus-visible'],
};

/** Saves a picture of every part of the kit in every state. */
export async function saveKit(path: `${string}.png`, deviceScaleFactor = 1): Promise<readonly string[]> {
  await using sample = await openSamplePage(deviceScaleFactor);
  const { page, errors } = sample;
  await page.waitForSelector('.fw-on');
  const session = await page.createCDPSession();
  await forceStates(session);
  await page.screenshot({ path, fullPage: true });
  return errors;
}

/** Makes the browser believe that keys are hovered, pressed or focused, all at once. */
async function forceStates(session: CDPSession): Promise<void> {
  await session.send('DOM.enable');
  await session.send('CSS.enable');
  const { root } = await session.send('DOM.getDocument');
  for (const [state, forcedPseudoClasses] of Object.entries(FORCED)) {
    const selector = `[data-state="${state}"]`;
    const { nodeIds } = await session.send('DOM.querySelectorAll', { nodeId: root.nodeId, selector });
    for (const nodeId of nodeIds) {
      await session.send('CSS.forcePseudoState', { nodeId, forcedPseudoClasses: [...forcedPseudoClasses] });
    }
  }
}
