/*
 * Opens the program's page in a second browser that is denied the kit's script, and checks that
 * menu and media bin still come up.
 */
import { expect, onTestFinished, test } from 'vitest';
import { launchBrowser } from '../support/browser';
import { startProgram } from '../support/program';

test('the window opens without its kit, and says what went wrong', async () => {
  await using program = await startProgram();
  const browser = await launchBrowser();
  onTestFinished(() => browser.close());
  // The new browser starts without the cookies of the first, so they are copied before the page is
  // asked for.
  await browser.setCookie(...(await program.page.browser().cookies()));
  const page = await browser.newPage();
  const said: string[] = [];
  page.on('console', (message) => said.push(message.text()));
  await page.setRequestInterception(true);
  // Once interception is on, a request hangs until it is answered, so the others must be
  // continued.
  page.on('request', (asked) => void (/kit-[^/]*\.js$/.test(asked.url()) ? asked.abort() : asked.continue()));
  await page.goto(program.page.url());
  await page.waitForFunction(() => 'vellocDebug' in globalThis);
  await page.click('#menubar button');
  expect(await page.$('[role="menu"]')).not.toBeNull();
  expect(await page.$('#media-bin button')).not.toBeNull();
  expect(said.join()).toMatch(/Faywick did not load.*Failed to fetch/);
});
