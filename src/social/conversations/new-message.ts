import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { fill } from "../kit/states";
import { toast } from "../kit/toast";
import { confirmMessageRequest } from "./confirm-request";
import { pickPerson } from "./people-picker";

export const newMessage: SocialView = async (place, _params, hub) => {
  hub.setTitle("New message");
  fill(
    place,
    pickPerson({ me: hub.session.userId }, async ({ id, handle }) => {
      const { relationship } = await socialLayer().getProfile(id);
      const { canMessage, blockedByMe } = relationship;
      // Doesn't ask a member who has left this screen, or one who has blocked this person: the request would fail
      // anyway.
      if (!hub.isHere()) return;
      if (canMessage === "request" && !blockedByMe && !(await confirmMessageRequest(handle))) return;
      const { conversationId, state } = await socialLayer().startDirect(id);
      if (state === "request_outgoing") toast(`@${handle} will receive your message as a request.`);
      hub.nav.go("thread", { id: conversationId }, { replace: true });
    }),
  );
  return undefined;
};
