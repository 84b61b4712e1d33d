/*
 * Builds a HEIC file in memory out of HEVC tiles that FFmpeg encodes, one for each colour. Each
 * encoded stream is cut into pieces: those that set up the decoder go once into the metadata, the
 * rest into the data box. The metadata holds absolute file positions, so it is built twice, first
 * to learn its length and then with the real offset.
 */
import { box } from './boxes';
import { runFfmpeg } from './ffmpeg';

const TILE = 64;
const PHOTO_ID = 9;

/**
 * A photo as iPhones store it: two rows of two tiles, of these colours and 64 pixels wide, with a margin at the right and
 * at the bottom, and a note to turn all of it a quarter clockwise.
 */
export async function heicPhoto(colors: readonly string[], width: number, height: number): Promise<Buffer> {
  const tiles = await Promise.all(colors.map(encode));
  // One setup serves every tile, as they are all encoded with the same options and size.
  const setup = tiles[0]?.filter(isSetup) ?? [];
  const pictures: Buffer[] = tiles.map((pieces) =>
    Buffer.concat(
      pieces.filter((piece) => !isSetup(piece)).flatMap((piece) => [number(piece.length, 4), piece]),
    ),
  );
  // Tiles take ids from 1 up, so there must be fewer than PHOTO_ID of them.
  const ids = pictures.map((_, at) => at + 1);
  // Rows and columns are stored less one: 1, 1 means two by two, which calls for exactly four
  // colours.
  const grid = Buffer.concat([Buffer.of(0, 0, 1, 1), number(width, 2), number(height, 2)]);
  const start = box('ftyp', 'heic', [0], 'mif1heic');
  const decoder: Buffer[] = [Buffer.alloc(21), Buffer.of(0xff, setup.length)];
  for (const piece of setup) {
    decoder.push(Buffer.of((piece[0] as number) >> 1, 0, 1), number(piece.length, 2), piece);
  }
  const meta = (offset: number) => {
    let at = offset;
    // The order must be that of the data box. From offset 500, tiles of 40 and 50 bytes start at
    // 500 and 540. The grid comes last, finds no id in the list and takes PHOTO_ID.
    const places = [...pictures, grid].map((content, index) => {
      const id = ids[index] ?? PHOTO_ID;
      at += content.length;
      return Buffer.concat([
        ...[number(id, 2), number(0, 2), number(1, 2)],
        ...[number(at - content.length, 4), number(content.length, 4)],
      ]);
    });
    const info = (id: number, type: string) =>
      box('infe', [0x2000000], number(id, 2), number(0, 2), type, Buffer.of(0));
    // The property numbers in `ipma` count from one in the order of `ipco`: tiles use 1, the
    // decoder setup, and the grid uses 2, the turn.
    return box(
      'meta',
      [0],
      box('pitm', [0], number(PHOTO_ID, 2)),
      box('iloc', [0], number(0x4400, 2), number(places.length, 2), ...places),
      box(
        'iinf',
        [0],
        number(ids.length + 1, 2),
        ...ids.map((id) => info(id, 'hvc1')),
        info(PHOTO_ID, 'grid'),
      ),
      box(
        'iref',
        [0],
        box('dimg', number(PHOTO_ID, 2), number(ids.length, 2), ...ids.map((id) => number(id, 2))),
      ),
      box(
        'iprp',
        box('ipco', box('hvcC', ...decoder), box('irot', Buffer.of(3))),
        box(
          'ipma',
          [0, ids.length + 1],
          ...ids.map((id) => Buffer.concat([number(id, 2), Buffer.of(1, 1)])),
          Buffer.concat([number(PHOTO_ID, 2), Buffer.of(1, 2)]),
        ),
      ),
    );
  };
  // Offsets have a fixed width, so `meta(0)` is as long as the final one. The 8 bytes are the data
  // box's own header.
  const dataStart = start.length + meta(0).length + 8;
  return Buffer.concat([start, meta(dataStart), box('mdat', ...pictures, grid)]);
}

async function encode(color: string): Promise<Buffer[]> {
  const source = ['-f', 'lavfi', '-i', `color=${color}:s=${TILE}x${TILE}`, '-frames:v', '1'];
  const options = 'log-level=none:info=0:colorprim=bt709:transfer=bt709';
  const codec = ['-c:v', 'libx265', '-x265-params', options, '-f', 'hevc', 'pipe:1'];
  // Latin-1 maps each byte to one character and back, so splitting as text loses nothing.
  const stream = (await runFfmpeg([...source, ...codec])).toString('latin1');
  return stream
    .split('\0\0\x01')
    .slice(1)
    .map((piece) => Buffer.from(piece, 'latin1'));
}

/** What describes the pictures to come. */
function isSetup(piece: Buffer): boolean {
  // The type sits above the lowest bit of the first byte: 0x40 gives 32, a parameter set, and 0x26
  // gives 19, a picture.
  return (piece[0] as number) >> 1 >= 32;
}

function number(value: number, byteCount: number): Buffer {
  const bytes = Buffer.alloc(byteCount);
  bytes.writeUIntBE(value, 0, byteCount);
  return bytes;
}
