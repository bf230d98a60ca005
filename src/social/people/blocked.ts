/*
 * Draws the blocked people from one request and lets the member unblock them. The press handler
 * closes over the same `items` that were drawn. It doesn't remove a row itself: after the request
 * it shows a toast and has the hub refresh the view.
 */
import { draw, html } from "../../kit/html";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { avatar, button, empty } from "../kit/controls";
import { onPress } from "../kit/press";
import { toast } from "../kit/toast";

/** The people whom the member has blocked, with a button to unblock each of them. */
export const blocked: SocialView = async (place, _params, hub) => {
  hub.setTitle("Blocked accounts");
  const { items } = await socialLayer().listBlocked();
  draw(
    place,
    items.length === 0
      ? empty("No blocked accounts", "People you block can’t follow or message you.")
      : html`<div class="social-list">
        ${items.map(
          (person) => html`
            <div class="social-person" data-key="${person.id}">
              <span class="social-person-main">
                ${avatar(person)}
                <span class="social-person-words">
                  <strong>${person.displayName}</strong>
                  <small>@${person.handle}</small>
                </span>
              </span>
              <div class="social-person-trailing">${button("Unblock", { action: "unblock", value: person.id })}</div>
            </div>
          `,
        )}
      </div>`,
  );
  onPress(
    place,
    {
      async unblock({ dataset }) {
        // The button carries just the id, and the loaded items supply the handle for the toast. An
        // id that isn't among them does nothing.
        const person = items.find(({ id }) => id === dataset.value);
        if (!person) return;
        // Awaited before the toast, so a failure here skips both the toast and the refresh, and
        // the person stays in the list.
        await socialLayer().unblock(person.id);
        toast(`@${person.handle} unblocked.`);
        await hub.refresh();
      },
    },
    ["unblock"],
  );
  return undefined;
};
