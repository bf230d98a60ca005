/*
 * Judges a handle in two steps that share one kind of answer. `checkHandleLocally` settles what
 * needs no request, and its null means that `askAboutHandle` has to ask the service. A failed
 * request becomes an answer too, so the caller can show every outcome in the same way.
 */
import { friendly, HANDLE, normalizeError } from "../contracts";
import { socialLayer } from "../data";

export type HandleState = "current" | "invalid" | "checking" | "available" | "taken" | "unverified";

export interface HandleAnswer {
  state: HandleState;
  hint: string;
  tone?: "ok" | "error";
}

export const HANDLE_RULE = "3–24 lowercase letters, numbers or underscores.";
export const CHECKING: HandleAnswer = { state: "checking", hint: "Checking with REROZORA…" };

/**
 * Lowercases first, so capitals are kept as small letters instead of being dropped: `My-Name 7`
 * becomes `myname7`.
 */
export const cleanHandle = (typed: string): string => typed.toLowerCase().replace(/[^a-z0-9_]/g, "");

/** The answer, if it is known without asking the service. */
export function checkHandleLocally(handle: string, current: string): HandleAnswer | null {
  // Comes before the pattern, so an unchanged handle is accepted even if it doesn't fit the rule.
  if (handle === current) return { state: "current", hint: "This is your current handle." };
  return HANDLE.test(handle) ? null : { state: "invalid", hint: `Use ${HANDLE_RULE}`, tone: "error" };
}

/** Whether a handle is free right now. Somebody else may still take it before it is saved. */
export async function askAboutHandle(handle: string): Promise<HandleAnswer> {
  try {
    const { available, reason } = await socialLayer().checkHandle(handle);
    return available
      ? { state: "available", hint: `@${handle} is available. It will be reserved when you save.`, tone: "ok" }
      : { state: "taken", hint: reason || "This handle is already taken.", tone: "error" };
  } catch (failure) {
    // A failure says nothing about the handle, so the state is `unverified` and not `taken`.
    const problem = normalizeError(failure);
    const hint =
      problem.code === "AWAITING_INTEGRATION"
        ? "Changing your handle isn’t available yet. Your current handle is kept."
        : friendly(problem);
    return { state: "unverified", hint, tone: "error" };
  }
}
