import { signInAddress } from "../account/open-home";
import type { Component } from "../kit/component";
import { html, type Markup } from "../kit/html";
import { partner } from "../kit/publish";
import type { Connected } from "./connected";
import { SocialError } from "./contracts";
import { publishSocialHost } from "./host";
import { hostsTurn } from "./hosts-turn";
import { errorState, load } from "./kit/states";

/**
 * Fills one section of a page outside the hub with social content, and fills it again whenever a member is connected or
 * disconnected.
 */
export const connectedPage =
  (title: string, placeId: string, content: (connected: Connected) => Promise<Markup | HTMLElement>): Component =>
  () => {
    const place = document.getElementById(placeId);
    if (!place) return;
    publishSocialHost((connected) => void load(place, () => (connected ? content(connected) : whyUnconnected(title))));
  };

async function whyUnconnected(title: string): Promise<Markup | HTMLElement> {
  await hostsTurn();
  if (partner("RerozoraBackend")?.user()) return errorState(new SocialError("NOT_CONNECTED"));
  return html`<section class="social-state"><h2>${title}</h2>
    <p>Sign in with your REROZORA account to use this feature.</p>
    <a class="button" href="${signInAddress()}">Log In / Sign Up</a></section>`;
}
