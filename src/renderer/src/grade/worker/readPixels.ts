/*
 * Reads a photo or film frame in the wanted size, then grades those pixels in place if a table is
 * wished for.
 */
import { needsGradeLut } from '#shared/grade/activeGrade';
import { GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import { gradePixels } from '#shared/grade/gradeMath';
import { lutPixels } from '#shared/grade/lutPixels';
import { holdPhoto } from './heldPhoto';
import type { ReadWish, TableWish } from './messages';
import type { Table } from './recentTables';
import { shotPixels } from './shotPixels';

/** Pixels of a picture as the preview shows them, or as shot. */
export async function readPixels(
  { picture, part, widthPx, heightPx, table }: ReadWish,
  tableOf: (wish: TableWish) => Table,
): Promise<ImageData> {
  const source = typeof picture === 'string' ? await holdPhoto(picture) : picture;
  const pixels = await shotPixels(source, widthPx, heightPx, part).finally(() => {
    // A frame is closed here even when reading fails; a photo is left to its holder, which may
    // hand it out again.
    if (source instanceof VideoFrame) source.close();
  });
  // A table is asked for only if the grade needs one.
  if (table && needsGradeLut(table.grade)) lutPixels(tableOf(table), GRADE_LUT_SIZE, pixels.data);
  else if (table) gradePixels(table.grade, pixels.data);
  return pixels;
}
