/*
 * Makes a page component out of a title, a place's id and a function that produces the content.
 * The component hands the social host a callback, which loads either the content or a message into
 * the place. Which of the two it is depends on whether the callback receives a connection.
 */
import { signInAddress } from "../account/sign-in-addresses";
import type { Component } from "../kit/component";
import { html, type Markup } from "../kit/html";
import { findPublished } from "../kit/publish";
import type { SocialApis } from "./connected";
import { SocialError } from "./contracts";
import { publishSocialHost } from "./host";
import { errorState, load } from "./kit/states";
import { waitForHost } from "./wait-for-host";

/**
 * Fills one section of a page outside the hub with social content, and fills it again whenever a member is connected or
 * disconnected.
 */
export const connectedPage =
  (title: string, placeId: string, content: (connected: SocialApis) => Promise<Markup | HTMLElement>): Component =>
  () => {
    // On a page without this place, the component ends before it registers anything with the host.
    const place = document.getElementById(placeId);
    if (!place) return;
    publishSocialHost(
      (connected) => void load(place, () => (connected ? content(connected) : notConnectedMessage(title))),
    );
  };

/**
 * Waits for the host first, then tells two cases apart: a member who is signed in sees the
 * connection error, anybody else the invitation to sign in.
 */
async function notConnectedMessage(title: string): Promise<Markup | HTMLElement> {
  await waitForHost();
  if (findPublished("RerozoraBackend")?.user()) return errorState(new SocialError("NOT_CONNECTED"));
  return html`<section class="social-state"><h2>${title}</h2>
    <p>Sign in with your REROZORA account to use this feature.</p>
    <a class="button" href="${signInAddress()}">Log In / Sign Up</a></section>`;
}
