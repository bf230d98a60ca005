import { messageOf, recordOf, textOf } from "../kit/read";

/** A failed sign-in, sign-up or recovery. The first of the rules below that fits gives the sentence for the member. */
interface Failure {
  code: string;
  status: number;
  name: string;
  message: string;
}

type Rule = readonly [fits: (failure: Failure, online: boolean) => boolean, sentence: string];

const says = (failure: Failure, words: RegExp): boolean => words.test(failure.message);

const wrongPassword = (failure: Failure): boolean =>
  failure.code === "invalid_credentials" || says(failure, /invalid login credentials/i);

const RULES: readonly Rule[] = [
  [
    wrongPassword,
    "Incorrect email or password. Use Show password to check what was filled in, or reset your password.",
  ],
  [
    (failure) => failure.code === "email_not_confirmed" || says(failure, /email not confirmed/i),
    "This email address has not been confirmed yet. Open the confirmation link we emailed you, then log in.",
  ],
  [
    (failure) => failure.code === "user_already_exists" || says(failure, /already registered/i),
    "An account already exists for this email. Log in or reset your password.",
  ],
  [
    ({ code, status }) => code === "over_request_rate_limit" || code === "over_email_send_rate_limit" || status === 429,
    "Too many attempts. Please wait a few minutes before trying again.",
  ],
  [
    // If the database rejects a new member, for example because the handle is taken, the service says only this.
    (failure) => says(failure, /database error saving new user/i),
    "Your account could not be created. Try another public handle, or try again later.",
  ],
  [
    // The client library reports `AuthUnknownError` if something other than the service has answered.
    ({ code, status, name }) => status >= 500 || code === "service_unavailable" || name === "AuthUnknownError",
    "The account service is temporarily unavailable. Please try again later.",
  ],
  [
    (failure, online) =>
      !online ||
      failure.name === "AuthRetryableFetchError" ||
      // The client library puts the name of the original failure into its message.
      /TypeError: .*(fetch|network|load failed)|(Timeout|Abort)Error: /i.test(`${failure.name}: ${failure.message}`),
    "No connection to the account service. Check your internet connection and try again.",
  ],
  [
    ({ name, code }) => name === "AuthSessionMissingError" || code === "session_not_found",
    "Your session has ended. Request a new link, or log in again.",
  ],
];

function readFailure(failure: unknown): Failure {
  const { code, status, name } = recordOf(failure);
  return {
    code: textOf(code),
    status: typeof status === "number" ? status : 0,
    name: textOf(name),
    message: messageOf(failure, ""),
  };
}

/** Returns the sentence that the sign-in page shows for a failure. */
export function signInProblem(failure: unknown, online = navigator.onLine): string {
  const read = readFailure(failure);
  const [, sentence] = RULES.find(([fits]) => fits(read, online)) ?? [];
  return sentence ?? (read.message || "The account service could not complete this request. Please try again.");
}

/** The same for all other screens. They have their own sentences for two cases. */
export function accountProblem(failure: unknown): string {
  if (wrongPassword(readFailure(failure))) {
    return "The account service could not verify this email and password. Check the email and use Show password to check what your browser filled. You can also reset your password.";
  }
  return messageOf(failure, "") ? signInProblem(failure) : "This request could not be confirmed. Please try again.";
}
