/*
 * Starts another browser process with the executable and switches of the program's own browser,
 * and opens one page in it from a plain server, so that figures can be taken beside the program's.
 * The HTML comes from the program's page unless other HTML is handed in, and the command line
 * comes from the running browser's debugger. The caller owns the result: disposing of it ends the
 * connection, the process, the server and the profile folder, in that order.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { connectBrowser, endProcess, freePort } from '../tests/support/processes';
import type { RunningProgram } from '../tests/support/program';
import { startPlainServer } from './plainServer';

export interface BareBrowser extends AsyncDisposable {
  readonly page: Page;
  readonly process: ChildProcess;
  readonly startedAtMs: number;
}

/** The program's browser with the same switches, on a plain server with the program's page or another. */
export async function startBareBrowser(program: RunningProgram, otherPage?: string): Promise<BareBrowser> {
  const html = otherPage ?? (await program.page.evaluate(async () => (await fetch(location.href)).text()));
  const server = await startPlainServer(html);
  const profile = await mkdtemp(join(tmpdir(), 'velloc-bench-'));
  const port = await freePort();
  const [executable = '', ...switches] = await commandLine(program.page);
  // The new process gets a profile, a debugging port and an address of its own, so the switches
  // that carry the program's are dropped.
  const kept = switches.filter((one) => !/^--(app|user-data-dir|remote-debugging-\w+)\b/.test(one));

  // Read before the spawn, so that times counted from here include the start of the process.
  const startedAtMs = Date.now();
  const browser = spawn(
    executable,
    [...kept, `--user-data-dir=${profile}`, `--remote-debugging-port=${port}`, `--app=${server.origin}/`],
    { stdio: 'ignore' },
  );
  const connection = await connectBrowser(port, browser);
  const target = await connection.waitForTarget((one) => one.url().startsWith(server.origin));
  const page = await target.page();
  if (!page) throw new Error('The bare browser has no page.');
  await page.waitForFunction('document.readyState === "complete"');
  return {
    page,
    process: browser,
    startedAtMs,
    [Symbol.asyncDispose]: async () => {
      await connection.disconnect();
      // The process ends before its profile folder goes, as a running browser still writes there.
      await endProcess(browser);
      server.stop();
      await rm(profile, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

async function commandLine(page: Page): Promise<string[]> {
  const session = await page.browser().target().createCDPSession();
  const { commandLine } = await session.send('SystemInfo.getInfo');
  await session.detach();
  // Splits only where two dashes follow the space, so values may hold spaces: "browser --a=b c
  // --d" gives "browser", "--a=b c" and "--d".
  const switches = commandLine.split(/ (?=--)/);
  // The last switch is followed by the address that the browser opened.
  return switches.map((one) => one.replace(/ (http|about:)\S*$/, ''));
}
