import type { ActionId } from '#shared/actions/actionIds';
import { isField, isKeyboardTaken } from '../../parts/keyboard';
import { isModal } from '../../parts/modal';
import { ports } from '../../state/ports';
import { type ActionContext, isOffered, runAction } from '../dispatcher';
import { boundAction, flagKeyAction, NO_REPEAT, worksFromFields } from './keyRules';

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
    window.addEventListener('keydown', this.#onKeyInField, { capture: true });
  }

  readonly #onKeyDown = (event: KeyboardEvent): void => {
    if (isField(event.target) || isModal()) return;
    const bound = boundAction(event, this.#onMac);
    if (bound) this.#run(bound, event);
  };

  /** Fields keep their keys to themselves, so those that mean nothing there are taken first. */
  readonly #onKeyInField = (event: KeyboardEvent): void => {
    const { target: field, isComposing } = event;
    if (!isField(field) || isComposing || isModal() || isKeyboardTaken()) return;
    const bound = boundAction(event, this.#onMac);
    if (!bound || !worksFromFields(bound, event)) return;
    event.stopPropagation();
    // Many fields keep what is typed only once they are left.
    field.blur();
    this.#run(bound, event);
    if (field.isConnected && document.activeElement === document.body) field.focus({ preventScroll: true });
  };

  #run(bound: ActionId, event: KeyboardEvent): void {
    const id = flagKeyAction(bound, this.#context.store);
    if (!isOffered(id)) return;
    event.preventDefault();
    if (event.repeat && NO_REPEAT.has(id)) return;
    // Else the key would press the button too.
    if (event.target instanceof Element) event.target.closest('button')?.blur();
    runAction(id, this.#context);
  }
}
