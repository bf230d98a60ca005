import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { isLostConnection, reasonOf } from "../../kit/reason";
import { createApp } from "./create-app";

export { createApp };

/** What stands in place of an RP that can't be opened. */
export function showOpeningFailure(root: Element, failure: unknown): void {
  const reason = reasonOf(failure, "There is no connection.");
  if (isLostConnection(failure)) window.addEventListener("online", () => location.reload(), { once: true });
  draw(
    root,
    html`<main class="opening-failure"><p role="alert">Could not open this saved RP: ${reason}</p><a class="button quiet" href="${pageAddress("rps")}">Return to My RPs</a></main>`,
  );
}

/**
 * The one file that acts when it is loaded: a page that holds only the place for it gets the app. A page that starts
 * the app itself marks its root element while this loads.
 */
const place = document.querySelector<HTMLElement>("#app");
if (place && !document.documentElement.hasAttribute("data-frontend-test")) {
  createApp(place).catch((failure: unknown) => showOpeningFailure(place, failure));
}
