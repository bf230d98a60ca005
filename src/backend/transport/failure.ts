import { announce } from "../../kit/events";
import { recordOf } from "../../kit/read";

/** What a server function refused, in words for the member. */
export class BackendError extends Error {
  override readonly name = "BackendError";
  readonly code: string | undefined;
  readonly status: number | undefined;

  constructor(answer: unknown, status?: number) {
    const said = recordOf(answer);
    super(String(said.error || "The server could not complete this request.").slice(0, 600));
    this.code = typeof said.code === "string" ? said.code : undefined;
    this.status = status;
  }
}

const ANNOUNCED: Record<string, string> = {
  LEGAL_ACCEPTANCE_REQUIRED: "rerozora:policy-required",
  HARD_SAFETY_BLOCK: "rerozora:safety-updated",
  ACCOUNT_SUSPENDED: "rerozora:safety-updated",
};

/** The failure of an answer. Some codes concern the whole page, which hears of them. */
export function refusal(answer: unknown, status: number): BackendError {
  const failure = new BackendError(answer, status);
  const event = failure.code && Object.hasOwn(ANNOUNCED, failure.code) ? ANNOUNCED[failure.code] : undefined;
  if (event) announce(event);
  return failure;
}

/** For one reason to refuse an autofill the service has a code, which says nothing to a member. */
export const autofillFailure = (failure: unknown): unknown =>
  failure instanceof BackendError && failure.message.includes("PROVIDER_DISPATCH_NOT_APPROVED")
    ? new BackendError({ error: NOT_APPROVED, code: failure.code }, failure.status)
    : failure;

const NOT_APPROVED = "Autofill is blocked by the server’s provider approval check. No processing job was started.";
