import { announce } from "../../kit/events";
import { recordOf } from "../../kit/read";

/** A refusal by a server function, with the reason in words for the member. */
export class BackendError extends Error {
  override readonly name = "BackendError";
  readonly code: string | undefined;
  readonly status: number | undefined;

  constructor(answer: unknown, status?: number) {
    const body = recordOf(answer);
    super(String(body.error || "The server could not complete this request.").slice(0, 600));
    this.code = typeof body.code === "string" ? body.code : undefined;
    this.status = status;
  }
}

const ANNOUNCED: Record<string, string> = {
  LEGAL_ACCEPTANCE_REQUIRED: "rerozora:policy-required",
  HARD_SAFETY_BLOCK: "rerozora:safety-updated",
  ACCOUNT_SUSPENDED: "rerozora:safety-updated",
};

/** The error for a refused call. Some refusals concern the whole page, so they are also announced as page events. */
export function refusal(answer: unknown, status: number): BackendError {
  const failure = new BackendError(answer, status);
  const event = failure.code && Object.hasOwn(ANNOUNCED, failure.code) ? ANNOUNCED[failure.code] : undefined;
  if (event) announce(event);
  return failure;
}

/** For one kind of refused autofill the service sends only a code. The member gets a sentence instead. */
export const autofillFailure = (failure: unknown): unknown =>
  failure instanceof BackendError && failure.message.includes("PROVIDER_DISPATCH_NOT_APPROVED")
    ? new BackendError({ error: NOT_APPROVED, code: failure.code }, failure.status)
    : failure;

const NOT_APPROVED = "Autofill is blocked by the server’s provider approval check. No processing job was started.";
