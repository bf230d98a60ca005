import { findPublished } from "../../kit/publish";
import { drawScene } from "../look/brand";
import { leaveSignIn } from "../sign-in-addresses";

/** The screen that the page's hash names: `#/auth/register`. */
export interface AccountRoute {
  id: string;
  section: string;
}

export function routeOf(hash: string): AccountRoute {
  const [, , id, section] = hash.split("/");
  return { id: id || "login", section: section ?? "" };
}

/** The screens that a signed-in member may open. All others lead them to the home page. */
const FOR_MEMBERS = /recover|reset|password|legal/;

export const leadsHome = (hash: string, signedIn: boolean): boolean =>
  hash === "#/home" || (signedIn && !FOR_MEMBERS.test(hash));

/** Draws the screen of the hash, now and whenever it changes. */
export function accountRoutes(): void {
  drawScene();
  const show = async () => {
    const backend = findPublished("RerozoraBackend");
    await backend?.ready.catch(() => null);
    if (leadsHome(location.hash, backend?.user() != null)) return leaveSignIn();
    document.getElementById("connected-account")?.replaceChildren();
    return findPublished("RerozoraConnectedUI")?.mount({ route: routeOf(location.hash), reload: () => void show() });
  };
  window.addEventListener("hashchange", () => void show());
  void show();
}
