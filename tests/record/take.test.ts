/*
 * Records real takes in the running program and checks the clips in the project, the files on disk
 * and the line in the footer. One studio and one program serve all tests, so their order matters:
 * clips pile up in the project until the fourth test starts a new one, and files stay in the
 * videos folder throughout. Tests therefore look at the last three clips, or compare the folder
 * with how it was before. The last test kills the program and puts a new one in its place.
 */
import { execFile } from 'node:child_process';
import { readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { clip } from '../support/clips';
import type { RunningProgram } from '../support/program';
import { openRecordPage, openStudio, recorded, type Studio, startTake, told } from '../support/takes';

let studio: Studio;
let program: RunningProgram;

beforeAll(async () => {
  studio = await openStudio();
  program = await studio.start();
});

afterAll(async () => {
  await program.stop();
  await studio[Symbol.asyncDispose]();
});

/** The clips by their tracks: where they start, how long they are. */
function clips() {
  // The function runs in the page, where `vellocDebug` lives, and only plain data comes back.
  // Names are cut at the first space, which leaves "Screen" without the time in the file's name.
  return program.page.evaluate(() => {
    const { store } = vellocDebug;
    return store.project.clips.map((clip) => ({
      name: store.getAsset(clip.assetId)?.name.split(' ')[0],
      track: store.getTrack(clip.trackId)?.name,
      startSec: clip.timelineStartSec,
      sec: clip.sourceOutSec - clip.sourceInSec,
    }));
  });
}

/** The process id of the hidden browser that records the screen. */
async function screenBrowserId(): Promise<number> {
  // Without -ww a long command line could be cut before the part that is searched for.
  const { stdout } = await promisify(execFile)('ps', ['-ww', '-eo', 'pid,args']);
  const ofProgram = `velloc-browser-${program.process.pid}-`;
  // A browser runs as many processes. Its helpers carry --type=, so the line without it is the
  // main one, whose end takes the whole browser down.
  const line = stdout
    .split('\n')
    .find((one) => one.includes(ofProgram) && one.includes('/screen.html') && !one.includes('--type='));
  // The id comes first in the line, and parseInt stops at the space after it. When no line fits,
  // the result is NaN, which process.kill refuses with an error.
  return Number.parseInt(line ?? '', 10);
}

test('screen, camera and voice become clips that start together at the playhead, and end together', async () => {
  const { page } = program;
  // A playhead away from 0 shows that the clips start where it stands, not just at the start of
  // the timeline.
  await page.evaluate(() => vellocDebug.store.setPlayhead(2));
  await startTake(page);
  await recorded(studio, 2);
  await page.click('.record-go');
  // A busy machine may lose pictures, which is told instead.
  expect(await told(page, 'Record')).toMatch(
    /^(Recorded 0:0\d:|Record: .* lost .* Kept:) Screen, Camera, Voice/,
  );

  const placed = await clips();
  expect(placed.map(({ name, track, startSec }) => [name, track, startSec])).toEqual([
    ['Screen', 'Video 1', 2],
    ['Camera', 'Video 2', 2],
    ['Voice', 'Audio 1', 2],
  ]);
  // Each source starts and stops in its own time, yet the clips have to be of exactly the same
  // length. More than 2 s must be there, as that much was waited for.
  const lengths = placed.map(({ sec }) => sec);
  expect(Math.min(...lengths)).toBeGreaterThan(2);
  expect(Math.max(...lengths)).toBe(Math.min(...lengths));
  // The time in each name is taken out, eight digits, a dash and six digits, so that the names can
  // be compared. A take leaves four files: three recordings and a log.
  const files = await readdir(studio.videos);
  expect(files.map((name) => name.replace(/ \d{8}-\d{6}/, '')).sort()).toEqual([
    ...['Camera.mp4', 'Log.txt', 'Screen.mp4', 'Voice.webm'],
  ]);
  // A crash from now on costs nothing of it.
  expect(await readdir(join(studio.videos, '../../data/autosave'))).toContainEqual(
    expect.stringMatching(/\.json$/),
  );
  expect(program.errors).toEqual([]);
});

test('a source that goes ends the take, and what it recorded is kept', async () => {
  const { page } = program;
  await startTake(page);
  await recorded(studio, 1);
  // SIGKILL leaves the browser no time to end its share in order, so the program has to notice the
  // loss by itself.
  process.kill(await screenBrowserId(), 'SIGKILL');
  expect(await told(page, 'Record:')).toMatch(
    /^Record: Screen ended early: the screen share ended .*\. Kept: Screen, Camera, Voice\.$/,
  );
  // The three clips of the test before are still in the project, hence only the last three. The
  // source that was lost counts as well: its clip, too, must be longer than the second that was
  // waited for.
  const lengths = (await clips()).slice(-3).map(({ sec }) => sec);
  expect(Math.min(...lengths)).toBeGreaterThan(1);
});

test('of a take that can not start nothing stays', async () => {
  const { page } = program;
  // Files of earlier takes lie here, so the folder is compared with this list and not with an
  // empty one.
  const files = await readdir(studio.videos);
  await page.evaluate(() => {
    // Makes the recorder of the voice fail while the others work. A stream without a sound track
    // goes to the real start. The first one with sound puts the real method back before it throws,
    // so the failure happens once and later takes record as usual.
    const { start } = MediaRecorder.prototype;
    MediaRecorder.prototype.start = function (sliceMs) {
      if (this.stream.getAudioTracks().length === 0) {
        start.call(this, sliceMs);
        return;
      }
      MediaRecorder.prototype.start = start;
      // By then the screen has given its first second.
      for (const untilMs = performance.now() + 2000; performance.now() < untilMs; );
      throw new Error('the microphone is in use');
    };
  });
  await openRecordPage(page);
  await page.click('.record-go');
  await page.waitForSelector('.dialog .fw-key--gateway');
  await page.keyboard.press('Enter');
  expect(await told(page, 'Record:')).toBe('Record: could not start (the microphone is in use).');
  // The same names as before: neither a recording nor a log is left of the failed take.
  expect(await readdir(studio.videos)).toEqual(files);

  // The second failure comes earlier, as the microphone is opened and not as it is recorded.
  await page.evaluate(() => {
    const { mediaDevices } = navigator;
    // Bound to its object, since the browser refuses this method when it is called without it.
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wish) => {
      // Wishes without sound pass through. The first with sound puts the real method back and
      // fails, so again only this one take is hit.
      if (!wish?.audio) return await open(wish);
      mediaDevices.getUserMedia = open;
      throw new DOMException('Could not start audio source', 'NotReadableError');
    };
  });
  await page.click('.record-go');
  await page.waitForSelector('.dialog .fw-key--gateway');
  await page.keyboard.press('Enter');
  // The wait is for a longer beginning than above, because the message of the first failure also
  // starts with "Record: could not start (the microphone".
  expect(await told(page, 'Record: could not start (the microphone did')).toBe(
    'Record: could not start (the microphone did not open: Could not start audio source; close other programs that may be using it).',
  );
});

test('another project gets nothing of a running take, which is saved first', async () => {
  const { page } = program;
  // Only the count is kept, as the names of the new files carry a time that is not known
  // beforehand.
  const before = (await readdir(studio.videos)).length;
  await startTake(page);
  await recorded(studio, 0);
  await page.keyboard.down('Control');
  await page.keyboard.press('n');
  await page.keyboard.up('Control');
  await page.waitForSelector('.dialog--danger');
  // Three clips each from the first two tests and three from this take, none from the takes that
  // failed. So the take is already ended and placed in the old project while the question is still
  // open.
  expect(await clips()).toHaveLength(9);
  await page.click('.dialog .fw-key--danger');
  await told(page, 'New project.');
  expect(await clips()).toEqual([]);
  // Discarding the project leaves the files alone: the three recordings and the log of this take
  // are still on disk.
  expect((await readdir(studio.videos)).length).toBe(before + 4);
});

test('the script glides over the preview, the wheel moves it and a click halts it', async () => {
  const { page, dialogs } = program;
  const script = join(studio.videos, '../talk.txt');
  // Forty sentences give the words a long way to glide. The second paragraph begins with Latin
  // letters but is mostly Hebrew, and has to run from right to left all the same.
  await writeFile(
    script,
    'Two hours later, this is where we end up. '.repeat(40) + '\n\niPhone 15 הגיע לישראל',
  );
  const document = join(studio.videos, '../talk.docx');
  // These bytes are no readable text, so the first pick has to be refused.
  await writeFile(document, 'PK\x03\x04\x14\0\x08\0');
  // The answers are used up in this order: the first pick gets the document, the second the
  // script.
  await dialogs.answer(document, script);
  await openRecordPage(page);
  await page.click('[aria-label="Pick Text File"]');
  await told(page, 'Teleprompter: the file could not be read (it is no plain text');
  await page.click('[aria-label="Pick Text File"]');
  await told(page, 'Teleprompter: talk.txt.');
  await page.click('[aria-label="While Recording: Teleprompter"]');
  await startTake(page);
  // The f of the matrix is the shift downwards in pixels. It falls as the words glide up.
  const topPx = () =>
    page.$eval('.prompter__words', (words) => new DOMMatrix(getComputedStyle(words).transform).f);
  expect(await page.$$eval('.prompter__words > p', (all) => all.map(({ dir }) => dir))).toEqual([
    'ltr',
    'rtl',
  ]);
  const startPx = await topPx();
  // Asked again and again until the words have moved by more than 5 px, since the pace depends on
  // the machine.
  await expect.poll(topPx).toBeLessThan(startPx - 5);

  await page.mouse.move(200, 300);
  await page.mouse.click(200, 300);
  // Read after the click has halted the words, so that from here on only the wheel moves them: 80
  // px down on the wheel takes them 80 px further up.
  const haltedPx = await topPx();
  await page.mouse.wheel({ deltaY: 80 });
  await expect.poll(topPx).toBeCloseTo(haltedPx - 80);

  await page.click('.record-keys [aria-label^="Camera"]');
  // The take's time counts on meanwhile, and leaves the refusal to be read.
  await wait(1200);
  const line = await page.$eval('#footer-status', (el) => el.textContent);
  expect(line).toBe('Camera: a take is recording. Stop it first.');
  // The refused click on Camera has not touched the take, which this second press of the record
  // key ends as usual.
  await page.click('.record-go');
  await told(page, 'Record');
  expect(await page.$('.prompter')).toBeNull();
});

test('a take beside the playing edit is whole, from where the playhead stood, even if that jumps meanwhile', async () => {
  const { page } = program;
  // Twenty seconds are longer than the take, so the edit does not run out while it is recorded.
  const path = await clip('h264', { seconds: 20 });
  // The path goes in as an argument because the function runs in the page and can not see the
  // variables of the test.
  await page.evaluate(async (film) => {
    const { store } = vellocDebug;
    store.insertAssetAt(store.addAssetFromProbe(await velloc.probeMedia(film)).id, 0);
    store.setPlayhead(1);
  }, path);
  await openRecordPage(page);
  await page.click('[aria-label^="While Recording: Play"]');
  await startTake(page);
  await recorded(studio, 0.5);
  // The jump comes while the take runs. If the place were read at the end, the clips would start
  // near 9 or later and not at 1.
  await page.evaluate(() => vellocDebug.store.setPlayhead(9));
  await recorded(studio, 3);
  await page.click('.record-go');
  await told(page, 'Record');
  const taken = await page.evaluate(() => {
    // The film and the clips of the take before are in the project too. Those of this take come
    // last.
    const { store } = vellocDebug;
    return store.project.clips.slice(-3);
  });
  for (const { timelineStartSec, sourceInSec, sourceOutSec } of taken) {
    expect(timelineStartSec).toBe(1);
    // Only as much as the sound takes through the machine.
    expect(sourceInSec).toBeLessThan(0.2);
    expect(sourceOutSec).toBeGreaterThan(3);
  }
});

test('a take that was cut off by a crash is finished and offered at the next start', async () => {
  // The folder holds files of all the takes above, and only what is new since now belongs to this
  // one.
  const before = new Set(await readdir(studio.videos));
  await startTake(program.page);
  await recorded(studio, 2.5);
  // Killed in the middle, the program can neither close its files nor place any clips.
  program.process.kill('SIGKILL');
  await program.stop();

  // Goes into the shared variable, so that afterAll stops this program and not the dead one.
  program = await studio.start();
  // The takes before it are in the project, which is asked about first.
  await program.page.locator('.dialog__keys ::-p-text(Discard)').click();
  await program.page.waitForSelector('::-p-text(that were cut off?)');
  await program.page.keyboard.press('Enter');
  await told(program.page, 'Imported 3 files.');
  const assets = await program.page.evaluate(() => vellocDebug.store.project.assets);
  // The files come by name here, Camera first, and not in the order in which a take places its
  // clips.
  expect(assets.map(({ name }) => name.split(' ')[0])).toEqual(['Camera', 'Screen', 'Voice']);
  for (const { name, durationSec } of assets) expect(durationSec, name).toBeGreaterThan(2.5);
  // Exactly the imported files are new. A log or a half-written part left behind from the crash
  // would make this list longer.
  const files = (await readdir(studio.videos)).filter((name) => !before.has(name));
  expect(files.sort()).toEqual(assets.map(({ name }) => name));
});
