import { openIconSheet } from '../support/iconSheet';

/** Saves a picture of every icon beside its name. */
export async function saveIcons(path: `${string}.png`, deviceScaleFactor = 1): Promise<void> {
  await using sheet = await openIconSheet(deviceScaleFactor);
  await sheet.page.screenshot({ path, fullPage: true });
}
