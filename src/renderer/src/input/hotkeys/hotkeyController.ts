import { isField } from '../../parts/keyboard';
import { isModal } from '../../parts/modal';
import { ports } from '../../state/ports';
import { type ActionContext, isOffered, runAction } from '../dispatcher';
import { boundAction, flagKeyAction, NO_REPEAT } from './keyRules';

/**
 * Turns key presses anywhere in the window into actions. It listens last: whatever has keys of its own keeps them
 * by stopping the event.
 */
export class HotkeyController {
  readonly #context: ActionContext;
  readonly #onMac = ports.main.platform === 'darwin';

  constructor(context: ActionContext) {
    this.#context = context;
    window.addEventListener('keydown', this.#onKeyDown);
  }

  readonly #onKeyDown = (event: KeyboardEvent): void => {
    if (isField(event.target) || isModal()) return;
    const bound = boundAction(event, this.#onMac);
    if (!bound) return;
    const id = flagKeyAction(bound, this.#context.store);
    if (!isOffered(id)) return;
    event.preventDefault();
    if (event.repeat && NO_REPEAT.has(id)) return;
    // Else the key would press the button too.
    if (event.target instanceof Element) event.target.closest('button')?.blur();
    runAction(id, this.#context);
  };
}
