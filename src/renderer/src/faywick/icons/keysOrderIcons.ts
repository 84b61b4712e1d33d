/**
 * Maps two sort orders to icon markup: blocks beside lines, or A above Z.
 */
export const KEYS_ORDER_ICONS = {
  'keys-order-task':
    '<path d="M14 4h7M14 9h7M14 15h7M14 20h7"/><rect width="7" height="7" x="3" y="3" rx="1"/><rect width="7" height="7" x="3" y="14" rx="1"/>',
  'keys-order-key': '<path d="M3 16l4 4 4-4M7 20V4M20 8h-5M15 10V6.5a2.5 2.5 0 0 1 5 0V10M15 14h5l-5 6h5"/>',
};
