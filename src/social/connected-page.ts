import { pageAddress } from "../kit/address";
import { draw, html, type Markup } from "../kit/html";
import { latest } from "../kit/latest";
import { partner } from "../kit/publish";
import type { Component } from "../page/run";
import type { Connected } from "./connected";
import { SocialError } from "./contracts";
import { publishSocialHost } from "./host";
import { hostsTurn } from "./hosts-turn";
import { errorState, fill, load } from "./kit/states";

/**
 * A page outside the hub that shows something social in one place. It is drawn anew whenever somebody else is connected, or
 * nobody any more.
 */
export const connectedPage =
  (title: string, placeId: string, content: (connected: Connected) => Promise<Markup | HTMLElement>): Component =>
  () => {
    const place = document.getElementById(placeId);
    if (!place) return;
    const renders = latest();
    publishSocialHost(async (connected) => {
      const current = renders.start();
      if (connected) {
        await load(place, () => content(connected));
        return;
      }
      await hostsTurn();
      if (current()) showUnconnected(place, title);
    });
  };

function showUnconnected(place: HTMLElement, title: string): void {
  if (partner("RerozoraBackend")?.user()) {
    fill(place, errorState(new SocialError("NOT_CONNECTED")));
    return;
  }
  draw(
    place,
    html`<section class="social-state"><h2>${title}</h2><p>Sign in with your REROZORA account to use this feature.</p>
      <a class="button" href="${pageAddress("auth")}">Log In / Sign Up</a></section>`,
  );
}
