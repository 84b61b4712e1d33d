/*
 * Checks that a connection counts as this user's only if the system's own program names the
 * caller's end of it with one of the user's processes. Each case opens a real connection on the
 * loopback address, puts a small script in place of netstat or lsof, and pretends to run on that
 * system while isFromThisUser is asked. The state words are German in the Windows cases, so the
 * answer can't hang on English ones.
 */
import { chmod, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { connect, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { isFromThisUser } from '#desktop/host/callers';

// What the systems' own programs say, with the caller's port as $FROM and the answering one as $TO.
test.runIf(process.platform === 'linux').each([
  ['win32', 'netstat', `  TCP    127.0.0.1:$FROM    127.0.0.1:$TO    HERGESTELLT    ${process.pid}`, true],
  ['win32', 'netstat', '  TCP    127.0.0.1:$FROM    127.0.0.1:$TO    HERGESTELLT    999999999', false],
  ['win32', 'netstat', '  TCP    127.0.0.1:$FROM    127.0.0.1:$TO    WARTEND    0', false],
  ['win32', 'netstat', `  TCP    127.0.0.1:$TO    127.0.0.1:$FROM    HERGESTELLT    ${process.pid}`, false],
  ['darwin', 'lsof', `p${process.pid}\nf21\nn127.0.0.1:$FROM->127.0.0.1:$TO`, true],
  ['darwin', 'lsof', `p${process.pid}\nf21\nn127.0.0.1:$TO->127.0.0.1:$FROM`, false],
])('on %s a caller is known by what %s says: %s', async (platform, program, says, expected) => {
  const folder = await mkdtemp(join(tmpdir(), 'callers-'));
  const server = createServer().listen(0, '127.0.0.1');
  // Listened for before anyone connects, so the connection can't be missed.
  const called = new Promise<Socket>((resolve) => server.once('connection', resolve));
  await new Promise((resolve) => server.once('listening', resolve));
  const { port } = server.address() as { port: number };
  const caller = connect(port, '127.0.0.1');
  const socket = await called;
  // END is not quoted, so the shell fills in $FROM and $TO when the script runs. The ports are
  // known only after the connection is made, and reach the script through the environment.
  await writeFile(join(folder, program), `#!/bin/sh\ncat <<END\n${says}\nEND\n`);
  await chmod(join(folder, program), 0o755);
  // The folder goes in front of the old PATH, as the script itself still needs cat.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  vi.stubEnv('FROM', `${socket.remotePort}`);
  vi.stubEnv('TO', `${port}`);
  const real = process.platform;
  Object.defineProperty(process, 'platform', { value: platform });
  try {
    expect(await isFromThisUser(socket)).toBe(expected);
  } finally {
    Object.defineProperty(process, 'platform', { value: real });
    vi.unstubAllEnvs();
    caller.destroy();
    server.close();
    await rm(folder, { recursive: true });
  }
});
