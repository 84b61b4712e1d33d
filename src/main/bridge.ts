import type { DesktopWindow } from '#desktop/host/types';
import {
  argumentFault,
  CALL_NAMES,
  type CallAnswer,
  type CallArgs,
  type CallName,
  isCallName,
  type PushName,
  type PushPayload,
} from '#shared/bridge';
import { tellReason } from './process/lastLines';

/** Who made a call. Progress of its job is pushed back to it alone. */
export interface Caller {
  readonly window: DesktopWindow;
  push<K extends PushName>(name: K, ...payload: PayloadArgs<K>): void;
}

type PayloadArgs<K extends PushName> = [PushPayload<K>] extends [undefined] ? [] : [payload: PushPayload<K>];
type Handler<K extends CallName> = (
  caller: Caller,
  ...args: CallArgs<K>
) => CallAnswer<K> | Promise<CallAnswer<K>>;

export type Handlers<K extends CallName> = { readonly [Name in K]: Handler<Name> };

/** The main process's half of the bridge: handlers are installed group by group, each name once. */
export class Bridge {
  readonly #handlers = new Map<CallName, (caller: Caller, ...args: readonly unknown[]) => unknown>();
  readonly #openWindows: () => readonly DesktopWindow[];

  constructor(openWindows: () => readonly DesktopWindow[]) {
    this.#openWindows = openWindows;
  }

  install<K extends CallName>(handlers: Handlers<K>): void {
    for (const name of Object.keys(handlers) as K[]) {
      if (this.#handlers.has(name)) throw new Error(`${name} is installed already.`);
      this.#handlers.set(name, handlers[name] as (caller: Caller, ...args: readonly unknown[]) => unknown);
    }
  }

  /** Fails while a call has no handler, which would else show only when it is first made. */
  requireWhole(): void {
    const missing = CALL_NAMES.filter((name) => !this.#handlers.has(name));
    if (missing.length > 0) throw new Error(`nothing answers ${missing.join(', ')}.`);
  }

  async answer(window: DesktopWindow, name: string, args: readonly unknown[]): Promise<unknown> {
    const handler = isCallName(name) && this.#handlers.get(name);
    if (!handler) throw new Error(`There is no operation "${name}".`);
    const fault = argumentFault(name, args);
    if (fault) throw new TypeError(fault);
    try {
      return await handler({ window, push: (push, ...payload) => window.push(push, payload[0]) }, ...args);
    } catch (error) {
      throw tellReason(error);
    }
  }

  pushToEveryWindow<K extends PushName>(name: K, ...payload: PayloadArgs<K>): void {
    for (const window of this.#openWindows()) window.push(name, payload[0]);
  }
}
