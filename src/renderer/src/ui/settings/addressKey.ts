/*
 * Builds a key that writes an address to the clipboard and shows on itself whether that worked;
 * without the toolkit there is no key, so callers must expect undefined.
 */
import { complete, fw, refuse, status } from '../../faywick/fw';

/** Copies an address that another program has to be given. */
export function addressKey(address: string): HTMLElement | undefined {
  return fw()?.iconKey({
    icon: 'address-copy',
    name: 'Copy Address',
    size: 'sm',
    desc: `Copy ${address}, to give it to another program.`,
    onPress: async (key) => {
      try {
        await navigator.clipboard.writeText(address);
        complete(key, 'fw-flash');
        status(`Copied ${address}`);
      } catch (error) {
        refuse(key, `Copy Address: ${(error as Error).message}`);
      }
    },
  });
}
