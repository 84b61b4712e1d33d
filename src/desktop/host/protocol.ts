import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

export type Commands = ProtocolMapping.Commands;
export type Events = ProtocolMapping.Events;

/** One attached target of the browser's debugging protocol, or the browser itself. */
export interface ProtocolSession {
  send<M extends keyof Commands>(
    method: M,
    ...params: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']>;
  /** Answers the function that ends the listening. */
  on<E extends keyof Events>(event: E, listener: (...payload: Events[E]) => void): () => void;
}
