import { expect, test, vi } from 'vitest';
import type { Ask, FromThread } from '#desktop/page/threads/messages';
import { fillGrade } from '#shared/grade/cleanGrade';
import { parseCube, sampleCube, writeCube } from '#shared/grade/cubeLut';
import type { Rgb } from '#shared/grade/rgb';
import { followLooks, lookLut, lookState, putLookLut } from '#window/grade/lookLutCache';
import { newEditor } from '../support/editor';

/**
 * The eight corners of a cube with two steps per side, red changing fastest. Each corner holds its
 * own colour, so the table changes nothing.
 */
const CORNERS = '0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n';
const IDENTITY = `LUT_3D_SIZE 2\n${CORNERS}`;

function lutIn(text: string) {
  const reading = parseCube(text);
  if (!reading.ok) throw new Error(reading.why);
  return reading.lut;
}

test('a look file is read with all that its makers put into it', () => {
  // Covers comments, Windows line ends, quotes within the title and a keyword the parser does not
  // know.
  const lut = lutIn(`# made by hand\r\nTITLE "the "id""\r\nKEYWORD\r\n${IDENTITY}`);
  expect(lut.title).toBe('the "id"');
  const color: Rgb = [0.25, 0.5, 0.75];
  sampleCube(lut, color);
  expect(color).toEqual([0.25, 0.5, 0.75]);
  // Here the lines end in a bare carriage return, and the one range given applies to all three
  // channels.
  expect(lutIn(`LUT_3D_INPUT_RANGE 0.0 2.0\r${IDENTITY.replaceAll('\n', '\r')}`)).toMatchObject({
    size: 2,
    domainMax: [2, 2, 2],
  });
  expect([...lutIn(writeCube(lut.data, 2, 'again')).data]).toEqual([...lut.data]);
});

test.each([
  ['hello', 'it has no LUT_3D_SIZE or LUT_1D_SIZE line.'],
  ['LUT_3D_SIZE 2\n0 0 x', 'line 2 is not three numbers.'],
  ['LUT_3D_SIZE 2\n0 0 0', 'it should have 8 rows of colours but has 1.'],
  ['LUT_3D_SIZE 130', 'its size (130) is too big.'],
  ['LUT_3D_SIZE 2\nLUT_1D_SIZE 2', 'it has both a 1D and a 3D size; only one LUT per file is read.'],
  ['LUT_3D_SIZE 2\ndomain_max 1 1', 'line 2: DOMAIN_MAX needs three numbers.'],
  [`DOMAIN_MAX 1 0 1\n${IDENTITY}`, 'its DOMAIN_MAX is not above DOMAIN_MIN.'],
  [`LUT_3D_INPUT_RANGE 0\n${IDENTITY}`, 'line 1: LUT_3D_INPUT_RANGE needs two numbers.'],
])('a file that is no look says why: %j', (text, why) => {
  expect(parseCube(text)).toEqual({ ok: false, why });
});

/** Reads looks without a thread, and draws nothing. */
class StandInReader {
  onmessage: (event: { data: FromThread }) => void = () => {};
  postMessage({ id, job, args: [text] }: Ask): void {
    if (id === null || job !== 'read') return;
    const data: FromThread = { kind: 'answer', id, answer: parseCube(String(text)) };
    // The answer comes after postMessage has returned, as it would from a real thread.
    queueMicrotask(() => this.onmessage({ data }));
  }
  terminate(): void {}
}

test('a look that is loaded again replaces the tables made with its earlier reading', async () => {
  vi.stubGlobal('Worker', StandInReader);
  let mark = 'old';
  let text: string | null = IDENTITY;
  const editor = newEditor({
    mediaNow: async () => ({ mark, isBeingWritten: false, probe: null }),
    gradeReadLut: async () => text,
  });
  const grade = fillGrade({ look: { path: '/looks/a.cube', name: 'a', intensity: 100 } });
  await putLookLut('/looks/a.cube', IDENTITY);
  const before = lookState(grade);
  // The text is the same, yet the state must differ, or tables made from the earlier reading would
  // stay in use.
  expect((await putLookLut('/looks/a.cube', IDENTITY)).state).toBe('ok');
  expect(lookState(grade)).not.toBe(before);
  await putLookLut('/looks/a.cube', 'hello');
  expect(lookLut('/looks/a.cube')).toMatchObject({ state: 'missing' });
  // The file's mark is still "old", so the broken reading stays, although the editor would now
  // hand out a good text.
  await followLooks();
  expect(lookLut('/looks/a.cube')).toMatchObject({ state: 'missing' });
  // Another program has written it since.
  mark = 'new';
  await followLooks();
  expect(lookLut('/looks/a.cube')).toMatchObject({ state: 'ok' });
  expect(editor.said()).toEqual([]);
  // Its pictures change, which nothing else explains.
  [mark, text] = ['none', null];
  // The file is gone now, and this time the user is told, in a single message.
  await followLooks();
  expect(editor.said()).toEqual([expect.stringMatching(/^Look a\.cube: the file is not there any more\./)]);
});
