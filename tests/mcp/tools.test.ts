/*
 * Works the running program through the official client, from the switch in its window to the
 * exported file. One program and one client serve all the tests, and the order matters: the first
 * leaves an edit behind, the second needs a clip from it, and the last switches the server off.
 * Tool answers are read as text, as JSON or whole, and the footer tells what the window says about
 * them. The films have numbered frames, so a picture itself shows which frame it is.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { clip } from '../support/clips';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumbers } from '../support/frameNumber';
import { type RunningProgram, startProgram } from '../support/program';

// The official client works the running program, which draws and exports for real.

let program: RunningProgram;
let client: Client;

const said = () => program.page.$eval('#footer-status', (line) => line.textContent);

/**
 * Clicks from within the page, so it doesn't matter whether something covers the key. Without such
 * a key it throws, which lets the waiting in beforeAll try again.
 */
async function flip(to: 'On' | 'Off'): Promise<void> {
  await program.page.$eval(`button[aria-label^="Vozero Zodi: ${to}"]`, (key) => (key as HTMLElement).click());
}

beforeAll(async () => {
  program = await startProgram();
  // There is only one such port: another copy of the program may be tested at the same time.
  const switchOn = async () => {
    await flip('Off');
    await flip('On');
    const isOn = 'Vozero Zodi on: Claude can connect at http://127.0.0.1:47821/mcp.';
    await vi.waitFor(async () => expect(await said()).toBe(isOn));
  };
  await vi.waitFor(switchOn, { timeout: 50_000, interval: 500 });
  client = new Client({ name: 'test', version: '1' });
  await client.connect(new StreamableHTTPClientTransport(new URL('http://127.0.0.1:47821/mcp')));
});

afterAll(() => program.stop());

interface Answer {
  readonly content: { readonly text: string; readonly data?: string }[];
  readonly isError?: boolean;
}

async function call(name: string, args: Record<string, unknown> = {}): Promise<Answer> {
  // The limit is set for every call, as some of them draw or export and take their time.
  return (await client.callTool({ name, arguments: args }, undefined, { timeout: 100_000 })) as Answer;
}

/** The first text, which is the tool's own answer. */
async function ask(name: string, args?: Record<string, unknown>): Promise<string> {
  return (await call(name, args)).content[0]?.text ?? '';
}

async function json(name: string, args?: Record<string, unknown>) {
  // Refusals are plain sentences, so a call that was unexpectedly refused fails here at once.
  return JSON.parse(await ask(name, args));
}

test('a video is cut from three films by tool calls alone, without a black frame', async () => {
  // The first frame differs by 1000, so a number tells both film and place: 2046 is frame 46 of
  // the third film.
  const paths = await Promise.all(
    [0, 1000, 2000].map((firstFrame) => clip('h264', { firstFrame, width: 270, height: 480 })),
  );
  const { added, said: told } = await json('import_media', { paths });
  expect(told).toEqual(['Imported 3 files.']);

  const clipIds: string[] = [];
  for (const [index, media] of added.entries()) {
    const placed = await json('add_clip', { assetId: media.id, startSeconds: index * 5 });
    clipIds.push(placed.added[0].id);
  }
  const [first, second, third] = clipIds;
  // At 30 frames a second this keeps frames 15 to 58, which are 44 frames or 1.467 s.
  const { trimmed } = await json('trim_clip', { clipId: first, startSeconds: 0.5, endSeconds: 1.967 });
  await json('move_clip', { clipId: first, startSeconds: 0 });
  expect(await said()).toMatch(/^Vozero Zodi: moved h264.*\.mp4 to 00:00:00:00\.$/);
  const length = trimmed[0].endSec - trimmed[0].startSec;
  // As get_project tells it.
  await json('move_clip', { clipId: second, startSeconds: Math.round(length * 1000) / 1000 });
  const fast = await json('set_clip', { clipId: second, speed: 2, volume: 9 });
  // A volume of 9 comes back as 4, the most there is.
  expect(fast).toMatchObject({ speed: 2, volume: 4, view: { scale: 1, x: 0, y: 0 } });
  // At double speed the second clip is shorter, so the third is placed by the end that the answer
  // gives.
  await json('move_clip', { clipId: third, startSeconds: fast.endSec });
  const fade = { clipId: third, edge: 'in', kind: 'crossfade', seconds: 0.5 };
  expect(await ask('set_transition', fade)).toBe('Transition set: in = crossfade 0.5 s.');
  expect(await ask('set_transition', fade)).toBe('Already like that; nothing changed.');
  expect(await ask('set_playhead', { seconds: 5 })).toBe('Playhead at 5.000 s.');
  expect(await ask('run_action', { action: 'edit.cut' })).toMatch(
    /^edit\.cut: Cut 2 clips at the playhead\. Playhead 5\.000 s, 8 clips, 2 selected, length 7\.467 s\.$/,
  );
  expect(await ask('run_action', { action: 'marker.toggle' })).toContain('Marker added.');

  const shot = await call('snapshot_frame', { seconds: 5 });
  expect(shot.content[0]?.text).toBe('Frame at 5.000 s (canvas 1080 x 1920, shown 540 x 960).');
  // The picture comes second, after the text, encoded as base64.
  const looked = await frameNumbers(Buffer.from(shot.content[1]?.data ?? '', 'base64'));
  expect(looked).toEqual([2046]);

  const path = join(program.dataFolder, 'cut.mp4');
  // The save dialog gets its answer beforehand, because the export asks for a path while the call
  // is still running.
  await program.dialogs.answer(path);
  expect(await ask('export_video')).toBe(`Exported ${path}.`);
  const numbers = await frameNumbers(path);
  // 7.467 s at 30 frames a second.
  expect(numbers).toHaveLength(224);
  // Frame 43 is the last of the first clip and 44 the first of the second. Frame 150 is at 5 s and
  // must show the same number as the snapshot taken there.
  expect([numbers[0], numbers[43], numbers[44], numbers[150]]).toEqual([15, 58, 1000, 2046]);
  // Shrinks each frame to a single grey pixel, which gives one byte per frame. The darkest must
  // still be well above black.
  const brightness = await runFfmpeg([
    '-i',
    path,
    '-vf',
    'scale=1:1,format=gray',
    '-f',
    'rawvideo',
    'pipe:1',
  ]);
  expect(Math.min(...brightness)).toBeGreaterThan(60);

  // The last three steps are the marker, the cut and the transition. Setting the same transition
  // again must not have made a step, or the third undo would leave the crossfade in place.
  const steps = ['Undone.', 'Undone.', 'Undone.'];
  for (const words of steps) expect(await ask('run_action', { action: 'edit.undo' })).toContain(words);
  const undone = await json('get_project');
  // Undoing takes the marker away but leaves the playhead where it was.
  expect(undone).toMatchObject({ markers: [], unsavedChanges: true, playheadSec: 5 });
  expect(undone.clips).toHaveLength(6);
  expect(undone.clips.every(({ transitionIn }: { transitionIn: unknown }) => transitionIn === null)).toBe(
    true,
  );
});

test('what cannot be done is said, and leaves the edit alone', async () => {
  // Taken before the refusals and compared after them. The clips are those the first test left.
  const { clips } = await json('get_project');
  const clipId = clips[0].id;
  const refusals: [string, Record<string, unknown>, string][] = [
    ['move_clip', { clipId }, 'startSeconds is required.'],
    ['move_clip', { clipId, startSeconds: '3' }, 'startSeconds must be a number.'],
    ['move_clip', { clipId, startSeconds: 0, trackId: 'v9' }, 'Not moved: no track v9.'],
    ['trim_clip', { clipId }, 'Give startSeconds, endSeconds or both.'],
    ['set_clip', { clipId: 'x' }, 'No clip x. get_project lists the clip ids.'],
    ['set_transition', { clipId, edge: 'top', kind: 'none' }, 'edge must be in or out.'],
    ['delete_clips', { clipIds: [] }, 'Nothing deleted (locked track?).'],
    ['delete_clips', {}, 'clipIds must be a list of strings.'],
    ['add_clip', { assetId: 'x', startSeconds: 0 }, 'No media x. get_project lists the media ids.'],
    ['run_action', { action: 'app.quit' }, 'app.quit is not one of the actions run_action takes.'],
    ['snapshot_frame', { seconds: 99 }, 'No frame: there is no picture under the playhead.'],
  ];
  for (const [name, args, text] of refusals) {
    // The whole answer is compared, so a refusal must consist of this one text and be marked as an
    // error.
    expect(await call(name, args)).toEqual({ content: [{ type: 'text', text }], isError: true });
  }
  expect((await json('get_project')).clips).toEqual(clips);
  // This file exists but holds no film, and the call is an error. For the path below there is no
  // file, and the reason is read from the JSON answer.
  const noFile = join(program.dataFolder, 'no film.mp4');
  await writeFile(noFile, 'nothing');
  expect(await call('import_media', { paths: [noFile] })).toMatchObject({ isError: true });
  expect((await json('import_media', { paths: ['/gone/film.mp4'] })).said).toEqual([
    'Import: could not read film.mp4. There is no file /gone/film.mp4.',
  ]);
});

test('switched off, nothing listens', async () => {
  await flip('Off');
  await expect.poll(said).toBe('Vozero Zodi off: nothing listens.');
  await expect(client.callTool({ name: 'get_project' })).rejects.toThrow();
  // The test before imports a file that cannot be read, so errors about importing are expected.
  // There must be no others.
  expect(program.errors.filter((error) => !error.includes('Failed to import'))).toEqual([]);
});
