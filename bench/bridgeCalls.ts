/*
 * Times 2000 calls from the program's page over its bridge, then 2000 round trips over a WebSocket
 * in the bare browser. Each call waits for the answer to the one before, so both figures are the
 * mean time of a single call.
 */
import { ms, type Subject } from './row';

const CALLS = 2000;

/** One after the other, as text: the page's own compiler options know nothing of the window's globals. */
const OURS = `(async () => {
  const start = performance.now();
  for (let call = 0; call < ${CALLS}; call += 1) await velloc.devToolsAllowed();
  return (performance.now() - start) / ${CALLS};
})()`;

/**
 * The socket is open before the clock starts, so connecting is not counted.
 */
const BARE = `(async () => {
  const socket = new WebSocket(location.origin.replace('http', 'ws') + '/echo');
  await new Promise((open) => { socket.onopen = open; });
  const start = performance.now();
  for (let call = 0; call < ${CALLS}; call += 1) {
    await new Promise((answered) => { socket.onmessage = answered; socket.send('["devToolsAllowed"]'); });
  }
  return (performance.now() - start) / ${CALLS};
})()`;

export const bridgeCalls: Subject = async (program, bare) => {
  const figure = Number(await program.page.evaluate(OURS));
  const best = Number(await bare.page.evaluate(BARE));
  return [{ what: 'bridge call there and back', figure: ms(figure), bar: '0.3 ms', best: ms(best) }];
};
