import type { Component } from "../../kit/component";
import { latest } from "../../kit/latest";
import { say } from "../../kit/status";
import type { SocialApis } from "../connected";
import { publishSocialHost } from "../host";
import { addLikesAndComments } from "./content-views";
import { failureText, type SocialMountOptions, type Unmount } from "./panel";
import { PANEL_NAVIGATION } from "./panel-navigation";

export type Mount = (options: SocialMountOptions, connected: SocialApis) => Promise<Unmount>;

/**
 * Shows panels on pages that are mainly about something else, by the ids of the panels' elements. The panels are there
 * while the social layer is connected, and are drawn again for another member.
 */
export const socialPanels =
  (mounts: Readonly<Record<string, Mount>>): Component =>
  () => {
    const renders = latest();
    let shown: Unmount[] = [];
    let now: SocialApis | null = null;
    addLikesAndComments(() => now);
    publishSocialHost((connected) => {
      now = connected;
      const current = renders.start();
      for (const unmount of shown) unmount();
      shown = [];
      if (!connected) return;
      for (const [id, mount] of Object.entries(mounts)) {
        const root = document.getElementById(id);
        if (root) void show(root, mount, connected);
      }

      async function show(place: HTMLElement, mount: Mount, connected: SocialApis): Promise<void> {
        // A new element for each panel: if the member has changed, a late answer draws into an element that is no
        // longer on the page.
        const root = document.createElement("div");
        place.replaceChildren(root);
        shown.push(() => place.replaceChildren());
        try {
          await mount({ root, api: connected.social, ...PANEL_NAVIGATION }, connected);
        } catch (failure) {
          if (!current()) return;
          const line = document.createElement("p");
          line.className = "status-line";
          line.role = "status";
          root.replaceChildren(line);
          say(line, failureText(failure), "failed");
        }
      }
    });
  };
