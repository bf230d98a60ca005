import { elementOf, html } from "../../kit/html";
import { mountProfileActivity } from "./activity";
import type { Mount } from "./places";

/** What the signed-in member has published, under the name that others know them by. */
export const ownActivity: Mount = async ({ root, api, ...ways }) => {
  const userId = await api.me();
  const handle = (await api.profiles([userId])).get(userId)?.handle;
  const unmount = await mountProfileActivity({ root, api, userId, ...ways });
  root.prepend(
    elementOf(html`<p class="social-note">Community account: ${handle ? `@${handle}` : "connected user"}</p>`),
  );
  return unmount;
};
