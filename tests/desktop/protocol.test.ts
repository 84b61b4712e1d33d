/*
 * Feeds speakProtocol raw bytes and checks that each message reaches the second listener although
 * the first one throws on 'a'.
 */
import { PassThrough } from 'node:stream';
import { expect, test, vi } from 'vitest';
import { speakProtocol } from '#desktop/host/protocol';

test('a listener that fails keeps nobody from hearing on', () => {
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {});
  const output = new PassThrough();
  const { root } = speakProtocol(new PassThrough(), output);
  const heard: string[] = [];
  root.on('Target.targetDestroyed', ({ targetId }) => {
    if (targetId === 'a') throw new Error('Not now.');
  });
  root.on('Target.targetDestroyed', ({ targetId }) => heard.push(targetId));
  const told = ['a', 'b', 'c'].map((targetId) =>
    JSON.stringify({ method: 'Target.targetDestroyed', params: { targetId } }),
  );
  // A zero byte ends each message. This chunk holds two whole messages and nine characters of the
  // third, so the rest has to be joined on from the next chunk.
  output.emit('data', Buffer.from(`${told[0]}\0${told[1]}\0${told[2]?.slice(0, 9)}`));
  output.emit('data', Buffer.from(`${told[2]?.slice(9)}\0`));
  expect(heard).toEqual(['a', 'b', 'c']);
  expect(complain).toHaveBeenCalledTimes(1);
  complain.mockRestore();
});
