import { currentMemberId } from "../backend/client";
import { hear } from "../kit/events";
import { accountService } from "./account-service";

/**
 * Draws a private page once the session is settled, and afresh when somebody else is signed in: in another tab members
 * come and go. What the same member is typing stays.
 */
export function perMember(draw: () => void): void {
  let drawnFor: string | null | undefined;
  const drawIfOther = () => {
    if (currentMemberId() === drawnFor) return;
    drawnFor = currentMemberId();
    draw();
  };
  hear("rerozora:session", drawIfOther);
  void accountService().then(drawIfOther, drawIfOther);
}
