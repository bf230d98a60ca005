/**
 * The answer to a call that the backend refuses. If an action throws it, everything that the call has written is
 * undone. If the action returns it, that stays stored.
 */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}

export const notFound = () => new Refusal(404, "This item is not available.");
export const sentBefore = () => new Refusal(409, "This request has been sent before.");
