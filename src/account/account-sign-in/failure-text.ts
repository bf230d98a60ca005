/*
 * Chooses the sentence that describes a failed account request. A wrong password is recognised
 * first and gets advice of its own, and a failure without any message gets a general sentence.
 */
import { messageOf } from "../../kit/read";
import { isWrongPassword, signInProblem } from "../wording";

export function connectedProblem(failure: unknown): string {
  if (isWrongPassword(failure)) {
    return "The account service could not verify this email and password. Check the email and use Show password to check what your browser filled. You can also reset your password.";
  }
  return messageOf(failure, "") ? signInProblem(failure) : "This request could not be confirmed. Please try again.";
}
