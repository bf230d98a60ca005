/*
 * Lists the people who ask to follow the member and sends the answer when a button is pressed.
 * After each answer it asks the hub to refresh instead of removing the row itself. The id of the
 * request, not of the person, links a button to its entry.
 */
import { draw, html } from "../../kit/html";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { button, empty } from "../kit/controls";
import { personRow } from "../kit/people";
import { onPress } from "../kit/press";
import { toast } from "../kit/toast";

/** The people who ask to follow the member. */
export const followRequests: SocialView = async (place, _params, hub) => {
  hub.setTitle("Follow requests");
  const { items } = await socialLayer().listFollowRequests();
  if (items.length === 0) {
    draw(place, empty("No follow requests", "When someone asks to follow you, it appears here."));
    // With no rows there are no buttons, so no press handler is set up.
    return undefined;
  }
  draw(
    place,
    html`<div class="social-list">
      ${items.map(({ id, from }) => {
        const trailing = html`
          ${button("Accept", { action: "accept", value: id, look: "primary" })}
          ${button("Decline", { action: "decline", value: id })}
        `;
        return personRow(from, { trailing });
      })}
    </div>`,
  );
  onPress(
    place,
    {
      async accept({ dataset }) {
        // Accepting needs the whole request, because the message names the person's handle.
        // Declining shows no message and gets by with the id.
        const request = items.find(({ id }) => id === dataset.value);
        if (!request) return;
        await socialLayer().respondFollowRequest(request.id, true);
        toast(`@${request.from.handle} can now follow you.`);
        await hub.refresh();
      },
      async decline({ dataset }) {
        await socialLayer().respondFollowRequest(dataset.value ?? "", false);
        await hub.refresh();
      },
    },
    ["accept", "decline"],
  );
  return undefined;
};
