/*
 * Drives the running program through an upload that is interrupted twice: by closing the window,
 * and by a broken connection after the restart. A local server takes Google's place and counts the
 * bytes, captions and tags that arrive. The second program starts on the data folder of the first,
 * which is how it learns of the unfinished upload. Sign-ins are written straight into that folder,
 * before the dialog that needs them and again before the restart.
 */
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createEmptyProject } from '#shared/types/project';
import type {} from '#window/startup/debugHandle';
import { clip } from '../support/clips';
import { aClip, anAsset } from '../support/documents';
import { StandInGoogle, standInBrowser } from '../support/google';
import { type RunningProgram, startProgram } from '../support/program';

const LIMIT = { timeout: 60_000 };

/** A computer without a key store uses a sign-in in clear from an earlier version. */
async function leaveSignIn(dataFolder: string, refreshToken: string): Promise<void> {
  await mkdir(dataFolder, { recursive: true });
  const client = { clientId: 'the-client', clientSecret: 'the-secret', channelTitle: 'Paint & Robots' };
  await writeFile(
    join(dataFolder, 'youtube.json'),
    JSON.stringify({ encrypted: false, ...client, refreshToken }),
  );
}

test('an upload that is cut off by closing the window goes on at the next start', async () => {
  // Disposal runs in reverse order, so the programs end before the server that they talk to.
  await using google = await new StandInGoogle().start();
  await using first = await startProgram({ VELLOC_GOOGLE: google.address });
  const { page, dataFolder, dialogs, folder } = first;
  await standInBrowser(dialogs.folder);
  // Waits for the button before clicking it, since a dialog may follow only after an export or an
  // answer of the server.
  const pressIn = async ({ page }: RunningProgram, label: string) =>
    (await page.waitForSelector(`.dialog__keys ::-p-text(${label})`, LIMIT))?.click();

  const captions = [{ startSec: 0.1, endSec: 0.9, text: 'Zehn bemalte Roboter.' }];
  const project = createEmptyProject('Roboter', 'landscape_1080p');
  Object.assign(project.canvas, { width: 320, height: 180 });
  project.assets.push(
    anAsset({ path: await clip('h264', { seconds: 1 }), durationSec: 1, captions, captionsLanguage: 'de' }),
  );
  project.clips.push(aClip({ sourceOutSec: 1 }), aClip({ sourceOutSec: 1, trackId: 'a1' }));
  // The project is passed as an argument because the function runs inside the page and cannot see
  // the variables of the test.
  await page.evaluate((opened) => vellocDebug.store.loadProject(opened, null), project);

  // Google ends the sign-ins of test users after a week: that is told before the export.
  await leaveSignIn(dataFolder, 'of last week');
  await page.locator('[aria-label="Panel: Export"]').click();
  await page.locator('[aria-label="Publish to YouTube..."]').click();
  await page.waitForSelector('.dialog ::-p-text(Google has ended the sign-in to Paint & Robots.)', LIMIT);
  // The path for the exported video is laid ready before the press that sets the export going.
  await dialogs.answer(join(folder, 'Roboter.mp4'));
  await pressIn(first, 'Sign In');

  // Claims the request without answering it, so the upload hangs at its first piece and is surely
  // still running when the window closes.
  google.fault = ({ url }) => url?.startsWith('/session');
  // 499 characters, and more than YouTube takes: it counts quotation marks around them.
  const phrases = Array.from({ length: 25 }, (_, index) => `my painted robot ${10 + index}`);
  await page.waitForSelector('.publish-form', LIMIT);
  await page.type('[aria-label="Tags"]', phrases.join(', '));
  await pressIn(first, 'Upload as Private');
  await expect.poll(() => google.asked.at(-1)).toContain('/session');
  // Runs the page's beforeunload handler, which lets the program ask first. The first answer keeps
  // the window open, the second ends the program.
  await page.close({ runBeforeUnload: true });
  await pressIn(first, 'Keep Uploading');
  await page.close({ runBeforeUnload: true });
  // Listens before the press: an exit that came between the press and the listener would be
  // missed, and the test would hang.
  const ended = once(first.process, 'exit');
  await pressIn(first, 'Stop And Close');
  expect(await ended).toEqual([0, null]);
  expect(google.videos[0]?.received).toBe(0);

  let isBroken = false;
  // Cuts only the first upload request. The later ones pass, so the upload must recover by itself.
  google.fault = ({ url, socket }) => {
    if (isBroken || !url?.startsWith('/session')) return false;
    isBroken = true;
    return Boolean(socket.destroy());
  };
  // This time the token is the one that the server accepts, so the upload can go on without a new
  // sign-in.
  await leaveSignIn(dataFolder, google.refreshToken);
  await using second = await startProgram({ VELLOC_GOOGLE: google.address, VELLOC_DATA_DIR: dataFolder });
  await pressIn(second, 'Go On');
  await second.page.waitForSelector('.dialog ::-p-text(Open in YouTube Studio)', LIMIT);
  const video = google.videos.at(-1);
  // The flag proves that the connection really broke; without it an undisturbed upload would pass
  // too.
  expect([video?.received, isBroken]).toEqual([video?.total, true]);
  expect([...(video?.captions.keys() ?? [])]).toEqual(['de']);
  // Each phrase has 19 characters, 21 with its quotation marks. 22 of them and 21 commas make 483;
  // a 23rd would make 505, over the 500 allowed.
  expect(video?.resource.snippet.tags).toHaveLength(22);
}, 180_000);
