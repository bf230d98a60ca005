import { currentMemberId } from "../backend/client";
import { onPageEvent } from "../kit/events";
import { accountService } from "./account-service";

/**
 * Draws a private page once the session is settled, and again when another member signs in, which can also happen in
 * another tab. It isn't drawn again for the same member, who may be typing.
 */
export function perMember(draw: () => void): void {
  let drawnFor: string | null | undefined;
  const drawIfOther = () => {
    if (currentMemberId() === drawnFor) return;
    drawnFor = currentMemberId();
    draw();
  };
  onPageEvent("rerozora:session", drawIfOther);
  void accountService().then(drawIfOther, drawIfOther);
}
