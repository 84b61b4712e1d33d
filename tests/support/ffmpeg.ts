import { spawn } from 'node:child_process';

/** Runs the FFmpeg on the search path, in `folder`, and answers what it wrote to its standard output. */
export function runFfmpeg(args: readonly string[], input?: Uint8Array, folder?: string): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const allArgs = ['-hide_banner', '-v', 'error', ...(input ? [] : ['-nostdin']), ...args];
    const ffmpeg = spawn('ffmpeg', allArgs, { cwd: folder });
    const output: Buffer[] = [];
    let complaint = '';
    ffmpeg.stdout.on('data', (chunk: Buffer) => output.push(chunk));
    ffmpeg.stderr.on('data', (chunk: Buffer) => {
      complaint = (complaint + chunk).slice(-4000);
    });
    ffmpeg.on('error', reject);
    ffmpeg.on('close', (code) => {
      if (code === 0) resolve(Buffer.concat(output));
      else reject(new Error(`ffmpeg ${args.join(' ')}\nended with ${code}: ${complaint}`));
    });
    // FFmpeg may stop reading as soon as it has its one frame.
    ffmpeg.stdin.on('error', () => {});
    ffmpeg.stdin.end(input);
  });
}
