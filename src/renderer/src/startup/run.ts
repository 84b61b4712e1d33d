import { type ActionContext, type ActionRunner, runAction } from '../input/dispatcher';

let context: ActionContext | null = null;

/** How the views ask for an action. While they are being built there is nothing yet that it could run with. */
export const run: ActionRunner = (id) => {
  if (context) runAction(id, context);
};

export function startActions(parts: ActionContext): void {
  context = parts;
}
