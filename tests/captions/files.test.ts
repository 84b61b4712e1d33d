/*
 * Checks how caption files in old encodings and in Unicode are turned into text, and when the
 * result counts as certain. The platform can decode the old encodings but encodes only UTF-8, so
 * `written` turns the decoder around to get test bytes. These go through `decodeForeignText`,
 * which must return the very same letters without being told the encoding.
 */
import { expect, test } from 'vitest';
import { decodeForeignText } from '#main/files/foreignText';

/** As an older program would have written it: every byte and pair of bytes is tried for what it means. */
function written(text: string, encoding: string): Uint8Array {
  const decoder = new TextDecoder(encoding);
  const bytesOf = new Map<string, number[]>();
  const bytes = Array.from({ length: 256 }, (_, byte) => byte);
  for (const lead of bytes) {
    // Tail bytes are tried from 0x40 up. In an encoding with one byte per letter a pair decodes to
    // two letters, so the length check, which counts code points, keeps it out of the map.
    for (const tail of bytes.slice(0x40)) {
      const pair = decoder.decode(Uint8Array.of(lead, tail));
      if ([...pair].length === 1) bytesOf.set(pair, [lead, tail]);
    }
  }
  // Runs after the pairs, so a letter that has a single byte gets that one.
  for (const byte of bytes) {
    // With `stream` a lone lead byte gives an empty string, as the decoder waits for its tail. It
    // also keeps that byte for later, which is why each byte needs a new decoder.
    const letter = new TextDecoder(encoding).decode(Uint8Array.of(byte), { stream: true });
    if (letter !== '' && letter !== '\uFFFD') bytesOf.set(letter, [byte]);
  }
  // A letter without known bytes is left out, and the comparison with the full text then fails.
  return Uint8Array.from([...text].flatMap((letter) => bytesOf.get(letter) ?? []));
}

const RUSSIAN = 'Привет, сегодня мы поговорим о том, как снимать хорошее видео.';

// The same Russian sentence comes in three encodings and the same Japanese one in two, so the
// bytes alone must tell them apart. The Vietnamese text has its tone marks as separate code
// points, because that encoding stores them as bytes of their own.
test.each([
  ['windows-1252', 'Café – “oui”, ça va être très bien.'],
  ['windows-1252', 'Schöne Grüße aus Köln, heute geht es um Füße.'],
  ['windows-1252', 'Mañana te enseño cómo grabar un vídeo. ¿Estás aquí?'],
  ['windows-1252', 'The café has 30 m² and opens at ½ past nine.'],
  ['windows-1250', 'Dzień dobry, dziś pokażę, jak łatwo nagrać dobry film. Proszę ciąć źle.'],
  ['windows-1250', 'Příliš žluťoučký kůň úpěl ďábelské ódy.'],
  ['windows-1250', 'A felhasználó tegnap késő este küldte el a könyvét.'],
  ['windows-1250', 'Bună seara, astăzi vă arăt cum să faceţi un film şi în ploaie.'],
  ['windows-1251', RUSSIAN],
  ['koi8-u', RUSSIAN],
  ['ibm866', RUSSIAN],
  ['windows-1253', 'Καλημέρα, σήμερα θα μιλήσουμε για το πώς να κάνετε καλά βίντεο.'],
  ['windows-1254', 'Bugün size nasıl güzel bir video çekeceğinizi göstereceğim, değil mi?'],
  ['windows-1254', 'İyi akşamlar. İstanbul bugün çok güzel, ışık da öyle.'],
  ['windows-1255', 'שלום לכולם, היום נדבר על איך לצלם סרטון טוב בטלפון.'],
  ['windows-1256', 'مرحبا بكم، اليوم نتحدث عن كيفية تصوير فيديو جيد بالهاتف.'],
  ['windows-874', 'สวัสดีครับ วันนี้เราจะมาพูดถึงวิธีถ่ายวิดีโอให้สวย'],
  [
    'windows-1258',
    'Xin chào các ba\u0323n, hôm nay chúng ta se\u0303 nói vê\u0300 cách quay phim đe\u0323p.',
  ],
  ['shift_jis', 'こんにちは、今日は動画の撮り方についてお話しします。'],
  ['euc-jp', 'こんにちは、今日は動画の撮り方についてお話しします。'],
  ['euc-kr', '안녕하세요, 오늘은 좋은 영상을 찍는 방법에 대해 이야기하겠습니다.'],
  ['gb18030', '大家好，今天我们来说说你的视频是在哪里拍的，人是不是很多。'],
  ['big5', '大家好，今天我們來說說你的影片是在哪裡拍的，人是不是很多。'],
])('old captions in %s keep their letters: %s', (encoding, text) => {
  expect(decodeForeignText(written(text, encoding))).toEqual({ text, isCertain: true });
});

// The byte order mark must not show up in the text. `swap16` turns the little-endian bytes into
// big-endian ones.
test.each([
  ['UTF-8', Buffer.from('\uFEFFCafé – “oui”')],
  ['UTF-16', Buffer.from('\uFEFFCafé – “oui”', 'utf16le')],
  ['UTF-16 of the other kind', Buffer.from('\uFEFFCafé – “oui”', 'utf16le').swap16()],
  ['UTF-16 without a mark', Buffer.from('Café – “oui”', 'utf16le')],
])('captions in %s need no guess', (_, bytes) => {
  expect(decodeForeignText(bytes)).toEqual({ text: 'Café – “oui”', isCertain: true });
});

test.each(['utf8', 'utf16le'] as const)(
  'captions in %s that were cut off lose nothing but their last letter',
  (encoding) => {
    for (const text of ['こんにち', 'It’s “fine”']) {
      // The final "…" takes three bytes in UTF-8 and two in UTF-16. Dropping one byte leaves it
      // incomplete, which must give a single replacement character.
      const bytes = Buffer.from(`\uFEFF${text}…`, encoding);
      expect(decodeForeignText(bytes.subarray(0, -1))).toEqual({ text: `${text}\uFFFD`, isCertain: true });
    }
  },
);

test('letters that mean something in no alphabet, or in several, are doubtful', () => {
  // `latin1` writes each character as one byte, so the escapes are the bytes themselves.
  expect(decodeForeignText(Buffer.from('\xf0\xe1\xb9 \xa5\xfe', 'latin1')).isCertain).toBe(false);
  // One accented letter is too little evidence to be certain, but the best guess is still
  // returned.
  expect(decodeForeignText(Buffer.from('ma\xf1ana', 'latin1'))).toEqual({ text: 'mañana', isCertain: false });
});
