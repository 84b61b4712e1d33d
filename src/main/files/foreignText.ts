import type { ForeignText } from '#shared/types/captions';

// Text files say nothing of how they are written, and older programs wrote each language in an alphabet of its own.

interface Alphabet {
  readonly encoding: string;
  /** Letters beyond a to z: with a small `share` the usual ones, which make up so much of any text, else all there are. */
  readonly letters: string;
  readonly share?: number;
}

/** French, German, Spanish, Portuguese, Italian, Danish, Swedish, Icelandic, Catalan. */
const WESTERN = [
  ...['àâæçèéêëîïôœùûüÿ', 'äöüßé', 'áéíñóúüªº', 'àáâãçéêíóôõúü', 'àèéìíòóùú', 'æøåéèô', 'åäöéü'],
  ...['áðéíóúýþæö', 'àçèéíïòóúü'],
];
/** Polish, Czech, Slovak, Croatian, Romanian. */
const CENTRAL = [...['ąćęłńóśźż', 'áčďéěíňóřšťúůýž', 'áäčďéíĺľňóôŕšťúýž', 'čćđšž', 'ăâîşţ']];
const KANA = 'のにはをたがでてとしれさあいうんなかっるもすまこらりくきだよーンスルトリラ';

/** Where several fit a text alike, the first one counts. */
const ALPHABETS: readonly Alphabet[] = [
  { encoding: 'windows-1254', letters: 'çğıİöşüâîû' },
  { encoding: 'windows-1250', letters: 'áéíóöőúüű' },
  ...WESTERN.map((letters) => ({ encoding: 'windows-1252', letters })),
  ...CENTRAL.map((letters) => ({ encoding: 'windows-1250', letters })),
  // In Vietnamese most vowels carry a tone, which is a sign of its own.
  { encoding: 'windows-1258', letters: 'ăâđêôơưàáèéíóùú\u0300\u0301\u0303\u0309\u0323', share: 1.3 },
  ...['windows-1251', 'koi8-u', 'ibm866'].map((encoding) => ({ encoding, letters: 'оеаинті', share: 0.38 })),
  { encoding: 'windows-1253', letters: 'αοτνσςυιόίάέή', share: 0.45 },
  { encoding: 'windows-1255', letters: 'יוהלארמ', share: 0.4 },
  { encoding: 'windows-1256', letters: 'اليمونرت', share: 0.45 },
  { encoding: 'windows-874', letters: 'านรอกเงมยลวดทส', share: 0.5 },
  { encoding: 'shift_jis', letters: KANA, share: 0.3 },
  { encoding: 'euc-jp', letters: KANA, share: 0.3 },
  { encoding: 'euc-kr', letters: '이다는을에가의고하지은도니나를어아서요', share: 0.2 },
  { encoding: 'gb18030', letters: '的一是不我了人在有你他这中大来上个们到说', share: 0.1 },
  { encoding: 'big5', letters: '的一是不我了人在有你他這中大來上個們到說', share: 0.1 },
];

/** So many letters beyond a to z tell the alphabet of a text. All those of a long one would take a while. */
const ENOUGH = 5000;
const LINE_END = 10;
/** A foreign name or two in a text are no other alphabet. */
const ALL = 0.98;
const MAX_ODD = 0.1;
/** Alphabets that fit so much less than the best one are out of question. */
const NEAR = 0.9;
/** In central Europe's alphabet "m²" and "½" are accents without a letter. */
const FOREIGN_LETTER = /[^\p{ASCII}\p{P}\p{S}\p{Z}\p{M}²¼½]|[˛˝]/gu;
const ODD_PAIR = /[A-Za-z][^\p{ASCII}\p{P}\p{S}\p{Z}]|(?!\p{ASCII})\p{Ll}(?!\p{ASCII})\p{Lu}/gu;

/** Reads text that is written in whatever way; certain where only one alphabet makes words of it. */
export function decodeForeignText(bytes: Uint8Array): ForeignText {
  const unicode = unicodeOf(bytes);
  if (unicode !== null) return { text: unicode, isCertain: true };
  const lines = enoughLines(bytes);
  const readings = ALPHABETS.map((alphabet) => {
    const text = decode(lines, alphabet.encoding);
    return { encoding: alphabet.encoding, fit: text === null ? 0 : fitOf(text, alphabet) };
  }).sort((one, other) => other.fit - one.fit);
  const best = readings[0]?.fit ?? 0;
  const texts = new Set(
    readings
      .filter(({ fit }) => fit >= NEAR * best)
      .map(({ encoding }) => decode(bytes, encoding))
      .filter((text) => text !== null),
  );
  const [text = ''] = texts;
  return { text, isCertain: best >= 1 && texts.size === 1 };
}

function unicodeOf(bytes: Uint8Array): string | null {
  const [first, second] = bytes;
  // Some programs leave out the mark. Half of a number or a letter from a to z is 0 then.
  if ((first === 0xff && second === 0xfe) || second === 0) return new TextDecoder('utf-16le').decode(bytes);
  if ((first === 0xfe && second === 0xff) || first === 0) return new TextDecoder('utf-16be').decode(bytes);
  const text = new TextDecoder().decode(bytes);
  const damaged = text.match(/\uFFFD/g)?.length ?? 0;
  const whole = text.match(/[^\p{ASCII}\uFFFD]/gu)?.length ?? 0;
  // A file that was cut off or joined has single ones. Texts in other alphabets hold hardly a sign that reads so.
  return damaged === 0 || damaged < whole ? text : null;
}

function enoughLines(bytes: Uint8Array): Uint8Array {
  let count = 0;
  const end = bytes.findIndex((byte) => {
    if (byte > 127) count += 1;
    return count > ENOUGH && byte === LINE_END;
  });
  return end < 0 ? bytes : bytes.subarray(0, end);
}

/** Null where the bytes mean nothing in this encoding. */
function decode(bytes: Uint8Array, encoding: string): string | null {
  try {
    const decoder = new TextDecoder(encoding, { fatal: true });
    // Read in one piece, Node.js 20 takes the quotation marks and dashes of Windows for control characters.
    return decoder.decode(bytes, { stream: true }) + decoder.decode();
  } catch {
    return null;
  }
}

/** How well the letters of a text are those of an alphabet: from 1 on they make words. */
function fitOf(text: string, { letters, share = ALL }: Alphabet): number {
  const foreign = text.match(FOREIGN_LETTER)?.length ?? 0;
  const known = text.match(new RegExp(`[${letters}]`, 'giu'))?.length ?? 0;
  if (share >= ALL) return known >= share * foreign ? Infinity : 0;
  // Words of another alphabet hold no letters from a to z, and have their capitals in front.
  const odd = text.match(ODD_PAIR)?.length ?? 0;
  return odd > MAX_ODD * foreign ? 0 : known / Math.max(1, share * foreign);
}
