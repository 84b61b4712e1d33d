// What a press on the page does.

import { newId } from '#shared/ids';
import type { StoryboardPicture, StoryboardStroke, StoryboardText } from '#shared/types/storyboard';
import type { DragTool } from '../../parts/dragLoop';
import { eraserReach, pictureAt, strokeNear } from './erasing';
import { isOnGrip, sizedPicture } from './pictureLayer';
import type { StoryboardPage } from './storyboardPage';

/** A pen line gets no points closer to each other, in canvas pixels. */
const MIN_STEP = 1;

/** `endsWriting` says that the press ended the rewriting of a text: then a click with the pen leaves no dot. */
export function toolFor(page: StoryboardPage, press: PointerEvent, endsWriting: boolean): DragTool | null {
  // The order of the tests picks the tool: eraser, then a text under the press, then the pen, then
  // pictures. So with the pen in hand a press on a text moves it, while a press on a picture draws
  // over it.
  const { tool } = page.pen;
  const [x, y] = page.pointAt(press);
  if (tool === 'eraser') return erase(page, press);
  const text = page.texts.at(x, y);
  if (text) return moveText(page, text, x, y);
  if (tool === 'pen') return draw(page, press, endsWriting);
  const { images } = page.history.page;
  // The grip of the picture picked before is tested ahead of the search by place, so a press on it
  // resizes that picture even where pictureAt would find another one.
  const picked = images.find(({ id }) => id === page.pictures.pickedId);
  if (picked && isOnGrip(picked, x, y, page.scale)) return changePicture(page, picked, x, y, sizedPicture);
  const picture = pictureAt(images, x, y);
  page.pictures.pickedId = picture?.id ?? null;
  page.render();
  if (picture) return changePicture(page, picture, x, y, moved);
  page.addText(x, y);
  return null;
}

function draw(page: StoryboardPage, press: PointerEvent, endsWriting: boolean): DragTool {
  const { color, width } = page.pen;
  const points = page.pointAt(press);
  const stroke: StoryboardStroke = { id: newId('stroke'), color, width, points: [...points] };
  page.strokes.extend(stroke, 0);
  const finish = () => page.take({ strokes: [...page.history.page.strokes, stroke] });
  return {
    onMove(_x, _y, event) {
      // Points lie flat as x, y, x, y, so their count is half the length. With 3 points before and
      // 2 added, extend gets 2, the index of the last old point, so the new piece joins on to it.
      const before = stroke.points.length / 2;
      for (const one of everyMove(event)) {
        const [x, y] = page.pointAt(one);
        const [lastX = 0, lastY = 0] = stroke.points.slice(-2);
        // The distance runs from the last point kept, not from the last event: moves of 0.4 along
        // a straight line are dropped at 0.4 and 0.8 and kept at 1.2, so slow drawing still adds
        // points.
        if (Math.hypot(x - lastX, y - lastY) >= MIN_STEP) stroke.points.push(x, y);
      }
      if (stroke.points.length / 2 > before) page.strokes.extend(stroke, before - 1);
    },
    onUp: finish,
    onClick: () => !endsWriting && finish(),
    onEnd: () => page.strokes.lift(),
  };
}

/** What it took leaves the page as one step. A picture goes only by a press on it, not by wiping the lines on it. */
function erase(page: StoryboardPage, press: PointerEvent): DragTool {
  let left = page.history.page;
  const wipe = (event: PointerEvent) => {
    const [x, y] = page.pointAt(event);
    const reach = eraserReach(page.scale);
    const text = page.texts.at(x, y);
    const strokes = left.strokes.filter((stroke) => !strokeNear(stroke, x, y, reach + stroke.width / 2));
    const hasWiped = text !== undefined || strokes.length < left.strokes.length;
    // The identity test holds only for the wipe called with the press itself. If that one took a
    // text or a line, the picture beneath stays until another press.
    const picture = event === press && !hasWiped ? pictureAt(left.images, x, y) : undefined;
    if (!hasWiped && !picture) return;
    left = {
      strokes,
      texts: left.texts.filter((one) => one !== text),
      images: left.images.filter((one) => one !== picture),
    };
    page.render(left);
  };
  wipe(press);
  const finish = () => page.take(left);
  return {
    onMove: (_x, _y, event) => everyMove(event).forEach(wipe),
    onUp: finish,
    onClick: finish,
  };
}

function moveText(page: StoryboardPage, text: StoryboardText, fromX: number, fromY: number): DragTool {
  const { texts } = page.history.page;
  const to = (x: number, y: number) => {
    // The pointer's place is divided by the scale before the start is subtracted, as the start is
    // in canvas units: at scale 0.5, with fromX 100 and x 80, the text moves by 160 - 100 = 60.
    const place = { x: text.x + x / page.scale - fromX, y: text.y + y / page.scale - fromY };
    return { texts: texts.map((one) => (one === text ? { ...text, ...place } : one)) };
  };
  return {
    threshold: 'any',
    onMove: (x, y) => page.render({ ...page.history.page, ...to(x, y) }),
    onUp: (x, y) => page.take(to(x, y)),
  };
}

type PictureChange = (picture: StoryboardPicture, dx: number, dy: number) => StoryboardPicture;

const moved: PictureChange = (picture, dx, dy) => ({ ...picture, x: picture.x + dx, y: picture.y + dy });

function changePicture(
  page: StoryboardPage,
  picture: StoryboardPicture,
  fromX: number,
  fromY: number,
  change: PictureChange,
): DragTool {
  const { images } = page.history.page;
  const to = (x: number, y: number) => {
    // The change starts from the picture as it was at the press and gets the whole way since then,
    // so moves don't pile up on each other.
    const changed = change(picture, x / page.scale - fromX, y / page.scale - fromY);
    return { images: images.map((one) => (one === picture ? changed : one)) };
  };
  return {
    threshold: 'any',
    onMove: (x, y) => page.render({ ...page.history.page, ...to(x, y) }),
    onUp: (x, y) => page.take(to(x, y)),
  };
}

/** The browser tells one move a display refresh, and keeps those between: without them quick curves have corners. */
function everyMove(event: PointerEvent): PointerEvent[] {
  const moves = event.getCoalescedEvents();
  return moves.length > 0 ? moves : [event];
}
