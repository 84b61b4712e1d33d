/*
 * Builds the list of shortcuts and the switch for its order. The card is made once per panel, and
 * a pick replaces its lines in place, so the element that the caller holds stays valid.
 */
import './keysCard.css';
import { complete, fw } from '../../faywick/fw';
import { make } from '../../parts/make';
import { altKey, ctrlKey } from '../../state/keyText';
import { ports } from '../../state/ports';
import { buildRows, type KeyRow } from './keyRows';
import { type KeyOrder, orderKeyRows } from './keysOrder';

/**
 * Kept for as long as the module lives: a panel built later opens in the order picked last, and a
 * reload goes back to 'task'.
 */
let currentOrder: KeyOrder = 'task';

/** Lists every shortcut, one line each. */
function renderKeysCard(card: HTMLElement, order: KeyOrder): void {
  // Built anew at each drawing, so the list follows what is offered by then. Rows that come out
  // without key caps are dropped.
  const rows = orderKeyRows(buildRows(ports.main.platform), order).filter(({ keys }) => keys.length > 0);
  card.replaceChildren(...rows.map(buildLine));
}

function buildKeysCard(order: KeyOrder = 'task'): HTMLElement {
  const card = make('div', 'fw-well keys-card');
  card.role = 'list';
  renderKeysCard(card, order);
  return card;
}

/** The choice of the order and the card that follows it. */
export function buildKeysPanel(): [head: HTMLElement, card: HTMLElement] {
  const card = buildKeysCard(currentOrder);
  const choice = fw()?.iconSeg<KeyOrder>({
    name: 'Order',
    value: currentOrder,
    options: [
      {
        value: 'task',
        icon: 'keys-order-task',
        name: 'By Task',
        desc: 'Related shortcuts together, as the jobs go.',
      },
      {
        value: 'key',
        icon: 'keys-order-key',
        name: 'By Key',
        desc: `Space, then A to Z, each key with its Shift, ${ctrlKey()} and ${altKey()} versions under it. The mouse last.`,
      },
    ],
    onPick: (order) => {
      currentOrder = order;
      renderKeysCard(card, order);
      complete(card, 'fw-drop');
    },
  });
  // Where no switch can be made the head is an empty element, so the caller gets both parts in
  // either case.
  return [make('div', '', choice ?? ''), card];
}

function buildLine({ keys, text }: KeyRow): HTMLElement {
  const caps = keys.map((word) => make('kbd', 'fw-tip__cap', word));
  const line = make(
    'div',
    'keys-card__row',
    make('span', 'keys-card__caps', ...caps),
    make('span', 'keys-card__text', text),
  );
  line.role = 'listitem';
  return line;
}
