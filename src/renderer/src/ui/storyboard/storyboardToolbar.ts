import { COLORS, WIDTHS } from '#shared/types/storyboard';
import { fw } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { make } from '../../parts/make';
import { segKeys } from '../../parts/segKeys';
import { SegSlot, showPressed } from '../../parts/segSlot';
import { SwatchRow } from '../../parts/swatchRow';
import { ctrlKey } from '../../state/keyText';
import type { PageTool, Pen } from './storyboardPage';

export interface ToolbarHandlers {
  onTool(tool: PageTool): void;
  onAddPicture(key: HTMLElement): void;
  onSave(key: HTMLElement): void;
  onRevert(key: HTMLElement): void;
}

const [FIRST_COLOR = '#ffffff'] = COLORS;
const FIRST_WIDTH = 6;

export class StoryboardToolbar {
  readonly el: HTMLElement;
  pen: Pen = { tool: 'pen', color: FIRST_COLOR, width: FIRST_WIDTH };
  readonly #tools: SegSlot<PageTool>;

  constructor(handlers: ToolbarHandlers) {
    this.#tools = new SegSlot<PageTool>(
      'Tool',
      [
        { value: 'pen', icon: 'sb-pen', name: 'Pen', desc: 'Draw. Drag on the page.' },
        {
          value: 'text',
          icon: 'sb-text',
          name: 'Text',
          desc:
            'Adds a text box. Drag words or pictures to move them; double-click words to change them; drag a ' +
            'picture by its corner to size it.',
        },
        { value: 'eraser', icon: 'sb-eraser', name: 'Eraser', desc: 'Drag over anything to delete it.' },
      ],
      (tool) => {
        this.pen = { ...this.pen, tool };
        handlers.onTool(tool);
      },
    );
    this.#tools.show(this.pen.tool);
    const colors = new SwatchRow({
      name: 'Colour',
      what: 'the pen and new words',
      colors: COLORS,
      tipOf: (color) =>
        color === null
          ? { name: 'Any colour', desc: 'Pick a colour of your own.' }
          : { name: 'Colour', desc: `Draw and write in ${color}.` },
      onPick: (color) => {
        if (color) this.pen = { ...this.pen, color };
      },
    });
    colors.show(this.pen.color);
    const picture = smallKey(
      'sb-picture',
      'Add Picture',
      `Put pictures on the page. You can also drop picture files on it, or paste one (${ctrlKey()}+V). With the ` +
        'Text tool, drag a picture to move it, its corner to size it; Delete removes the picked one.',
      handlers.onAddPicture,
    );
    const saveDesc =
      'Write the page and leave. Every clip of this storyboard shows the new picture. ' +
      `${ctrlKey()}+S also saves.`;
    const save = wordKey('Save', 'Enter', 'fw-key--gateway', saveDesc, handlers.onSave);
    const revertDesc = 'Throw away the changes since the last save and leave.';
    const revert = wordKey('Revert', 'Esc', '', revertDesc, handlers.onRevert);
    this.el = make(
      'div',
      'storyboard-tools',
      make('div', 'storyboard-tools__group', this.#tools.el, picture, colors.el, this.#widths()),
      make('div', 'storyboard-tools__end', save, revert),
    );
  }

  /** Silent. */
  showTool(tool: PageTool): void {
    this.pen = { ...this.pen, tool };
    this.#tools.show(tool);
  }

  #widths(): HTMLElement {
    const keys = WIDTHS.map((width) => {
      const dot = make('span', 'pen-dot');
      dot.style.setProperty('--dot', `${Math.min(18, 4 + 0.6 * width)}px`);
      const tip = { name: `Width ${width}`, desc: 'Line thickness, in canvas pixels.' };
      return { value: String(width), face: dot, ...tip };
    });
    const row = segKeys('Width', '', keys, (width) => {
      this.pen = { ...this.pen, width: Number(width) };
    });
    showPressed(row, String(this.pen.width));
    return row;
  }
}

function wordKey(
  word: string,
  keyWord: string,
  finish: string,
  desc: string,
  onPress: (key: HTMLElement) => void,
): HTMLElement {
  const key = make('button', `fw-key fw-key--small ${finish}`, word, make('kbd', '', `[${keyWord}]`));
  key.type = 'button';
  key.addEventListener('click', () => onPress(key));
  fw()?.attachTip(key, { name: word, keys: [keyWord], desc });
  return key;
}
