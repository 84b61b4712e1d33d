/*
 * Drives the whole program through its window with Puppeteer, against a local server that plays
 * Google and a small one that takes feedback. The tests share one program, page and folder and
 * have to run in order: the first opens the project, signs in, saves the key and exports the film,
 * and the later ones build on that. Faults and model answers are set anew before each test, while
 * the videos, reports and files pile up. Results are read from the page, from what the servers
 * received and from the folder.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { createEmptyProject } from '#shared/types/project';
import type {} from '#window/startup/debugHandle';
import { clip } from '../support/clips';
import { aClip, anAsset } from '../support/documents';
import { CLIENT_FILE, StandInGoogle, standInBrowser } from '../support/google';
import { type RunningProgram, startProgram } from '../support/program';

/**
 * For waits that may include an export, which can outlast the usual limit.
 */
const LIMIT = { timeout: 60_000 };
/**
 * What the text model is made to answer. The hooks become the title ideas, in this order.
 */
const TEXTS = {
  youtube: 'Robots, painted.',
  facebook: 'Look!',
  hooks: ['Ten robots', 'Paint'],
  tags: ['paint'],
};

let google: StandInGoogle;
let makers: Server;
/** What the makers were sent. */
const reports: string[] = [];
let program: RunningProgram;
let page: Page;
let folder: string;

beforeAll(async () => {
  google = await new StandInGoogle().start();
  makers = createServer(async (request, response) => {
    const pieces: Buffer[] = [];
    for await (const piece of request) pieces.push(piece as Buffer);
    // latin1 turns each byte into one character, so the bytes of a picture survive and can be
    // matched in a pattern.
    reports.push(Buffer.concat(pieces).toString('latin1'));
    // The first report is refused and later ones are taken. The push has to come first, as the
    // length counts this report too.
    response.writeHead(reports.length === 1 ? 500 : 200).end();
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose, so the port is known only once the server listens. Both
  // addresses have to be ready before the program starts, as it gets them through its environment.
  await new Promise((listening) => makers.once('listening', listening));
  const { port } = makers.address() as AddressInfo;
  program = await startProgram({
    VELLOC_GOOGLE: google.address,
    VELLOC_FEEDBACK: `http://127.0.0.1:${port}`,
  });
  page = program.page;
  await page.setViewport({ width: 1680, height: 950 });
  await standInBrowser(program.dialogs.folder);
  folder = await mkdtemp(join(tmpdir(), 'velloc-publish-'));
});

afterAll(async () => {
  // If beforeAll failed halfway, some of these were never set; the question marks let the rest
  // still be cleaned up.
  await program?.stop();
  makers?.close();
  await google?.[Symbol.asyncDispose]();
  if (folder) await rm(folder, { recursive: true });
});

const PNG = clip('png').then((path) => readFile(path, 'base64'));

/** The text model answers first, then the one that draws. */
beforeEach(async () => {
  // The server outlives each test, so a fault left by one would reach into the next.
  google.fault = () => undefined;
  google.modelAnswers = [
    { candidates: [{ content: { parts: [{ text: JSON.stringify(TEXTS) }] } }] },
    { candidates: [{ content: { parts: [{ inlineData: { mimeType: 'image/png', data: await PNG } }] } }] },
  ];
});

const said = () => page.$eval('#footer-status', (line) => line.textContent);
const words = (selector: string) => page.$eval(selector, (element) => element.textContent);
/**
 * A locator waits until the element can be clicked, so no wait is needed before a press.
 */
const press = (name: string) => page.locator(`[aria-label="${name}"]`).click();

async function chooseGerman(): Promise<void> {
  await page.focus('[aria-label="Language of the captions"]');
  await page.keyboard.type('ger');
}

/** A second of film with a line of captions. */
async function openEdit(): Promise<void> {
  const project = createEmptyProject('Robots', 'landscape_1080p');
  // Small pictures of the same shape, 16 to 9, keep the export short.
  Object.assign(project.canvas, { width: 320, height: 180 });
  const captions = [{ startSec: 0.1, endSec: 0.9, text: 'Ten painted robots.' }];
  project.assets.push(anAsset({ path: await clip('h264', { seconds: 1 }), durationSec: 1, captions }));
  // Both clips use the one asset for its full second, the other one on track a1.
  project.clips.push(aClip({ sourceOutSec: 1 }), aClip({ sourceOutSec: 1, trackId: 'a1' }));
  // The project travels to the page as JSON and is loaded there through the debug handle.
  await page.evaluate((opened) => vellocDebug.store.loadProject(opened, null), project);
}

test('from the settings to a private video with captions, texts and a thumbnail', async () => {
  await openEdit();
  // Some lines stand in the footer too briefly for polling to catch, so the page itself notes each
  // change. The list is hung on globalThis, where a later evaluate can fetch it.
  await page.evaluate(() => {
    const told: string[] = [];
    Object.assign(globalThis, { told });
    const line = document.querySelector('#footer-status') as HTMLElement;
    new MutationObserver(() => told.push(line.textContent)).observe(line, {
      childList: true,
      subtree: true,
      characterData: true,
    });
  });
  await press('Panel: Settings');
  await writeFile(join(folder, 'client.json'), CLIENT_FILE);
  // The answer is laid ready before the press that opens the dialog.
  await program.dialogs.answer(join(folder, 'client.json'));
  await press('Load OAuth Client...');
  await press('Sign In to YouTube');
  await expect.poll(said).toBe('Signed in to YouTube: Paint & Robots.');
  await page.type('[aria-label="API key"]', 'the-key');
  await page.keyboard.press('Enter');
  await expect.poll(said).toBe('Nano Banana key saved (ends in -key).');

  // Two answers for two dialogs: the first is dismissed, which leaves the footer empty, and the
  // second, opened by the keys, names the file.
  await program.dialogs.answer(null, join(folder, 'Robots.mp4'));
  await press('Panel: Export');
  await press('Publish to YouTube...');
  await expect.poll(said).toBe('');
  await page.keyboard.down('Control');
  await page.keyboard.down('Shift');
  await page.keyboard.press('KeyE');
  await page.keyboard.up('Shift');
  await page.keyboard.up('Control');
  await page.waitForSelector('.publish-form', LIMIT);
  // What is typed goes with one Ctrl+Z, though it is counted letter by letter.
  await page.click('[aria-label="Title"]', { count: 3 });
  await page.keyboard.type('Robots');
  await page.keyboard.down('Control');
  await page.keyboard.press('KeyZ');
  await page.keyboard.up('Control');
  // One undo leads from "Robots" straight back to "Ten robots", not to "Robot".
  expect(await page.$eval('[aria-label="Title"]', (field) => (field as HTMLInputElement).value)).toBe(
    'Ten robots',
  );
  // Moves on from the first hook to the second, "Paint", which is the title expected on the video.
  await press('Next Title Idea');
  await chooseGerman();
  await (await page.waitForSelector('.dialog ::-p-text(Upload as Private)'))?.click();
  await page.waitForSelector('.dialog ::-p-text(Open in YouTube Studio)', LIMIT);
  expect(await words('.publish-message')).toMatch(/^Uploaded as Private on Paint & Robots\. Check it/);
  await page.keyboard.press('Escape');

  const [video] = google.videos;
  expect(video?.resource).toMatchObject({
    snippet: { title: 'Paint', description: TEXTS.youtube, tags: TEXTS.tags },
    status: { privacyStatus: 'private' },
  });
  expect(video?.captions.get('de')).toContain('Ten painted robots.');
  expect(video?.thumbnail?.toString('base64')).toBe(await PNG);
  // The text model is given the captions with their times in minutes and seconds, so 0.1 s reads
  // 0:00.
  expect(google.prompts[0]?.contents[0]?.parts[1]?.text).toBe('[0:00] Ten painted robots.');
  // The folder also holds client.json, hence no exact list. The captions file keeps en_US in its
  // name although they were uploaded as German.
  expect(await readdir(folder)).toEqual(
    expect.arrayContaining(['Robots.mp4', 'Robots-yt.txt', 'Robots.en_US.srt', 'Robots.thumbnail.png']),
  );
  const told = (await page.evaluate('told')) as string[];
  const steps = ['getting the video', 'getting the thumbnail', 'check the details'];
  // The filter keeps the order of steps, so this checks that each was told, not when.
  expect(steps.filter((step) => told.some((line) => line.includes(step)))).toEqual(steps);
  expect(program.errors).toEqual([]);
});

test('an upload can be stopped and a failed one tried again, without another export', async () => {
  // Compared at the end: trying again must not write another file.
  const exported = (await readdir(folder)).length;
  // A true value without an answer leaves the request hanging, so the upload stands still until it
  // is stopped.
  google.fault = ({ url }) => url?.startsWith('/session');
  await press('Publish to YouTube...');
  await (await page.waitForSelector('.dialog ::-p-text(Upload as Private)', LIMIT))?.click();
  await page.keyboard.press('Escape');
  // Escape alone does not end a running upload: there is still a Stop to click.
  await (await page.waitForSelector('.dialog__keys ::-p-text(Stop)'))?.click();
  await expect.poll(() => words('.publish-message')).toBe('Cancelled. Nothing was uploaded.');

  // The token requests stay intact, so that the upload itself is refused and not the sign-in.
  google.fault = ({ url }, response) =>
    url !== '/token' && Boolean(response.writeHead(403).end('{"error":{"message":"Too many."}}'));
  await (await page.waitForSelector('.dialog ::-p-text(Upload as Private)'))?.click();
  await expect.poll(() => words('.publish-message')).toBe('Not uploaded: Starting the upload: 403 Too many.');
  google.fault = () => undefined;
  // Typed after the failure and before the dialog is closed; the title must still end in it when
  // the dialog is opened again.
  await page.type('[aria-label="Title"]', 'Mine');
  await page.keyboard.press('Escape');
  await press('Publish to YouTube...');
  await (await page.waitForSelector('.dialog ::-p-text(Upload as Private)', LIMIT))?.click();
  await page.waitForSelector('.dialog ::-p-text(Open in YouTube Studio)', LIMIT);
  // The last one, as the first test has left a video as well.
  expect(google.videos.at(-1)?.resource.snippet.title).toMatch(/Mine$/);
  await page.keyboard.press('Escape');
  expect(await readdir(folder)).toHaveLength(exported);
});

test('a thumbnail can be cancelled, and one that fails opens the console', async () => {
  await press('Snapshot Frame');
  await expect.poll(said).toBe('Added the frame at 0.0 s (2 of 10).');
  // No request is answered, so the drawing goes on until it is cancelled.
  google.fault = () => true;
  // Three presses follow but only two files are asked for, as the second press cancels the
  // drawing.
  await program.dialogs.answer(join(folder, 'Mine.png'), join(folder, 'Mine.png'));
  await press('Make Thumbnail...');
  await page.waitForSelector('.export-note ::-p-text(Nano Banana is drawing)');
  await press('Make Thumbnail...');
  await page.waitForSelector('.export-note ::-p-text(Cancelled. Mine.png was not written.)');

  const refuse = (response: ServerResponse) =>
    response.writeHead(400).end('{"error":{"message":"No quota."}}');
  // The half second leaves time to type into the field before the refusal arrives. The timer
  // object counts as true, so the server leaves the request alone.
  google.fault = (_, response) => Boolean(setTimeout(refuse, 500, response));
  await press('Make Thumbnail...');
  const direction = '[aria-label="Hook or direction"]';
  await page.type(direction, 'Bold');
  await expect
    .poll(said)
    .toBe('Make Thumbnail failed: Google said 400: No quota. (details in the Thumbnail Console)');
  // The console holds both runs, the cancelled one before the refused one. The s flag lets the
  // pattern reach across lines.
  await expect.poll(() => words('.console__well')).toMatch(/INFO .*SEND .*Cancelled\..*ERROR .*No quota\./s);
  // No click comes before this: the console that opened must not have taken the focus from the
  // field, or "er" would be lost.
  await page.keyboard.type('er');
  expect(await page.$eval(direction, (field) => (field as HTMLInputElement).value)).toBe('Bolder');
  // The click moves the focus into the console, so that Escape is meant for it.
  await page.click('.console__well');
  await page.keyboard.press('Escape');
  expect(await page.$('.console')).toBeNull();
});

test('feedback keeps the words until they have arrived', async () => {
  await (await page.waitForSelector('#menubar ::-p-text(Help)'))?.click();
  await (await page.waitForSelector('::-p-text(Send Feedback...)'))?.click();
  await page.waitForSelector('.feedback-form');
  // Typed without a click, so the form has to take the focus when it opens.
  await page.keyboard.type('The scrubber jumps');
  const send = async () => (await page.waitForSelector('.dialog__keys ::-p-text(Send)'))?.click();
  await send();
  await expect
    .poll(() => words('.feedback-message'))
    .toBe('Could not send: the server answered 500. Your note is still here; try again.');
  // Nothing is typed again in between, so the second report shows that the note was kept.
  await send();
  await expect.poll(said).toBe('Feedback sent. Thank you!');
  // The second report, after the refused one. It carries a JPEG, known by its first bytes ff d8,
  // then the lines about the program and last the note.
  expect(reports[1]).toMatch(/filename="report\.jpg".*\xff\xd8.*App: Sorvane\n.*----\nThe scrubber jumps\n/s);
});
