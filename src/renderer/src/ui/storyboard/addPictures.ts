/*
 * Brings picture files onto a storyboard page, from paths, the clipboard or a drop. The drop
 * handler only filters the paths and hands them with their point to `place`; `addPictures` does
 * the adding and reports the outcome.
 */
import { complete, refuse, status } from '../../faywick/fw';
import { droppedPaths, hasFiles } from '../../project/dropFiles';
import { logError } from '../../state/log';
import { ports } from '../../state/ports';
import type { StoryboardPage } from './storyboardPage';

/**
 * Goes by the end of the path, in either case: `a.PNG` passes, `a.png.txt` does not.
 */
const PICTURE_NAME = /\.(png|jpe?g|gif|webp|bmp)$/i;
/** Between pictures that come together, in canvas pixels. */
const STAGGER = 40;

/** Answers whether any of the files was a picture; refuses on the key when none was. */
export async function addPictures(
  page: StoryboardPage,
  paths: readonly string[],
  key: HTMLElement | null,
  [x, y]: readonly [number, number] = [page.width / 2, page.height / 2],
): Promise<boolean> {
  let count = 0;
  for (const [at, path] of paths.entries()) {
    // One at a time, so they are added in the order given. The offset follows the place in the
    // list: if the second of three fails, the third still lands 80 pixels along.
    if (await page.addPicture(path, x + STAGGER * at, y + STAGGER * at)) count += 1;
  }
  // An empty list ends here too.
  if (count === 0) {
    refuse(key, 'Add Picture: that file could not be read as a picture.');
    return false;
  }
  complete(page.el, 'fw-pop');
  status(
    count === 1 ? 'Picture added. Drag it to move it, its corner to size it.' : `${count} pictures added.`,
  );
  return true;
}

/**
 * A failed read is logged and answered with null, so callers need no catch of their own.
 */
export async function pastedPicture(): Promise<string | null> {
  try {
    return await ports.main.pasteClipboardPicture();
  } catch (error) {
    logError('Paste: the clipboard could not be read', error);
    return null;
  }
}

/** Picture files can be dropped on the page. */
export function attachPictureDrop(
  page: StoryboardPage,
  place: (paths: readonly string[], at: [number, number]) => void,
): void {
  const { el } = page;
  const light = (isOver: boolean) => el.classList.toggle('is-drop-target', isOver);
  el.addEventListener('dragover', (event) => {
    if (!hasFiles(event.dataTransfer)) return;
    // Without this the browser would not allow a drop here.
    event.preventDefault();
    event.stopPropagation();
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'copy';
    light(true);
  });
  el.addEventListener('dragleave', () => light(false));
  el.addEventListener('drop', async (event) => {
    // A drop ends the drag without a `dragleave`, so the light has to go out here.
    light(false);
    if (!hasFiles(event.dataTransfer)) return;
    event.preventDefault();
    event.stopPropagation();
    // Taken before the wait, so the point belongs to the page as it lay at the moment of the drop.
    const at = page.pointAt(event);
    const paths = await droppedPaths(event.dataTransfer);
    place(
      paths.filter((path) => PICTURE_NAME.test(path)),
      at,
    );
  });
}
