/*
 * Waits for the page event that announces an opened content view and puts a likes-and-comments
 * block at the end of that view's root. The published components draw the block, unless the
 * published data reports that it is disconnected; otherwise, or without components, the panel from
 * `./content` is loaded on demand. A failure on either path becomes the text of the block.
 */
import { onPageEvent } from "../../kit/events";
import { elementOf, html } from "../../kit/html";
import { isUuid } from "../../kit/ids";
import { findPublished } from "../../kit/publish";
import { recordOf } from "../../kit/read";
import type { SocialApis } from "../connected";
import { failureText } from "./panel";
import { PANEL_NAVIGATION } from "./panel-navigation";

/** Adds likes and comments to any view of a published item. Such views send an event when they open. */
export function addLikesAndComments(connected: () => SocialApis | null): void {
  onPageEvent("rerozora:content-view", async (detail) => {
    const { root, content } = recordOf(detail);
    const { id } = recordOf(content);
    const api = connected()?.social;
    if (!api || !(root instanceof HTMLElement) || !isUuid(id)) return;
    // The same root may be announced again, so the block of the earlier event goes first. `:scope
    // >` looks at direct children alone and leaves blocks that are nested deeper.
    root.querySelector(":scope > .social-content")?.remove();
    const place = elementOf(html`<div class="social-content"><p role="status">Loading…</p></div>`);
    root.append(place);
    try {
      const components = findPublished("RerozoraSocialComponents");
      if (components && findPublished("RerozoraSocialData")?.mode() !== "disconnected") {
        place.replaceChildren();
        await components.mountLikesAndComments(place, id);
      } else {
        const { mountContentSocial } = await import("./content");
        await mountContentSocial({ root: place, api, contentId: id, ...PANEL_NAVIGATION });
      }
    } catch (failure) {
      place.textContent = failureText(failure);
    }
  });
}
