// Sound as old phones store it: AMR speech in an MP4 file, with several frames of 20 ms in each packet.

import { box } from './boxes';

const FRAMES_A_PACKET = 5;
const FRAME_SAMPLES = 160;
const FRAME_BYTES = 32;

export function phoneSpeech(packetCount: number): Buffer {
  const sound = Buffer.alloc(packetCount * FRAMES_A_PACKET * FRAME_BYTES);
  // Any content but the first byte of a frame, which tells its kind, is heard as some noise.
  for (let at = 0; at < sound.length; at += 1) sound[at] = at % FRAME_BYTES === 0 ? 0x3c : (at * 7919) % 251;
  const samples = packetCount * FRAMES_A_PACKET * FRAME_SAMPLES;
  const start = box('ftyp', '3gp4', [0], '3gp4');
  const entry = box('samr', [0, 1, 0, 0, 0x10010, 0, 8000 << 16], box('damr', [0, 0x0081ff00], Buffer.of(5)));
  const table = box(
    'stbl',
    box('stsd', [0, 1], entry),
    box('stts', [0, 1, packetCount, FRAMES_A_PACKET * FRAME_SAMPLES]),
    box('stsc', [0, 1, 1, packetCount, 1]),
    box('stsz', [0, FRAMES_A_PACKET * FRAME_BYTES, packetCount]),
    box('stco', [0, 1, start.length + 8]),
  );
  const media = box(
    'mdia',
    box('mdhd', [0, 0, 0, 8000, samples, 0]),
    box('hdlr', [0, 0], 'soun', [0, 0, 0, 0]),
    box('minf', table),
  );
  return Buffer.concat([start, box('mdat', sound), box('moov', box('trak', media))]);
}
