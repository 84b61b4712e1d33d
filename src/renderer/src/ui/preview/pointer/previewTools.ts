/*
 * Shares the pointer over the preview's stage among the tools. A press goes to them in order until
 * one answers, and a drag it returns is held by the loop. Between drags the same order decides the
 * cursor, asked again at pointer moves and store changes.
 */
import { pointIn } from '#desktop/page/zoom';
import { DragLoop } from '../../../parts/dragLoop';
import { guideTool } from '../guides/guideTool';
import { boxTool } from './boxTool';
import { pictureTool } from './pictureTool';
import type { PreviewContext, PreviewTool } from './previewTool';

/** Every tool joins here with one line. The first one that takes a press has it. */
const TOOLS: readonly ((context: PreviewContext) => PreviewTool)[] = [boxTool, guideTool, pictureTool];

export function attachPreviewTools(context: PreviewContext): void {
  const { stage } = context.view;
  const tools = TOOLS.map((makeTool) => makeTool(context));
  // The last pointer event over the stage, kept so that a store change can ask for the cursor
  // without a new move; null once the pointer has left.
  let under: PointerEvent | null = null;
  const showCursor = () => {
    // A held tool sets its own cursor, which hovering must not replace.
    if (loop.isHeld) return;
    const cursor = under && firstAnswer(tools, (tool) => tool.cursorAt(under as PointerEvent));
    stage.style.cursor = cursor ?? '';
  };
  const loop = new DragLoop(stage, context.store, (event) => pointIn(stage, event), showCursor);

  stage.addEventListener('pointerdown', (press) => {
    if (loop.isHeld || press.button !== 0 || press.altKey) return;
    const held = firstAnswer(tools, (tool) => tool.press(press));
    // "done" ends the search like any other answer but leaves nothing to hold.
    if (held && held !== 'done') loop.hold(held, press);
  });
  stage.addEventListener('pointermove', (event) => {
    under = event;
    showCursor();
  });
  stage.addEventListener('pointerleave', () => {
    under = null;
    showCursor();
  });
  // Pictures come and go under a pointer that rests.
  context.store.subscribe(showCursor);
}

/**
 * Only null passes the question on. Later tools are not asked once one has answered, which matters
 * for presses, as asking may already change the selection.
 */
function firstAnswer<Answer>(
  tools: readonly PreviewTool[],
  ask: (tool: PreviewTool) => Answer | null,
): Answer | null {
  for (const tool of tools) {
    const answer = ask(tool);
    if (answer !== null) return answer;
  }
  return null;
}
