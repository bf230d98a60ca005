/**
 * A call the backend turns down. Thrown, it undoes everything the call has written;
 * returned by an action, it keeps that work and still answers as a failure.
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
