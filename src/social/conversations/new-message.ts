import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { fill } from "../kit/states";
import { toast } from "../kit/toast";
import { isRequestMeant } from "./ask-first";
import { pickPerson } from "./people-picker";

export const newMessage: SocialView = async (place, _params, hub) => {
  hub.setTitle("New message");
  fill(
    place,
    pickPerson({ me: hub.session.userId }, async ({ id, handle }) => {
      const { relationship } = await socialLayer().getProfile(id);
      if (relationship.canMessage === "request" && !(await isRequestMeant(handle))) return;
      const { conversationId, state } = await socialLayer().startDirect(id);
      if (state === "request_outgoing") toast(`@${handle} will receive your message as a request.`);
      hub.nav.go("thread", { id: conversationId }, { replace: true });
    }),
  );
  return undefined;
};
