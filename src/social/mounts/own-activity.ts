/*
 * Puts a note with the member's handle above their published activity, which gets an element of
 * its own so that drawing it leaves the note in place. Without a handle the note says "connected
 * user".
 */
import { elementOf, html } from "../../kit/html";
import { mountProfileActivity } from "./activity";
import type { Mount } from "./page-panels";

/** What the member has published, and the handle that others see. */
export const mountOwnActivity: Mount = async ({ root, api, ...navigation }) => {
  const me = await api.me();
  const handle = (await api.profiles([me])).get(me)?.handle;
  const activity = elementOf(html`<div></div>`);
  root.replaceChildren(
    elementOf(html`<p class="social-note">Community account: ${handle ? `@${handle}` : "connected user"}</p>`),
    activity,
  );
  return mountProfileActivity({ root: activity, api, userId: me, ...navigation });
};
