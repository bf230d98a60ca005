/*
 * Shows one member's profile: a head with name, figures and buttons, and below it either tabs or
 * the reason why the content is hidden. The view loads the person once and passes that record to
 * the functions that draw and to the handlers. Buttons carry an action name, which `onPress`
 * matches with the object returned by `actions`. After blocking, unblocking or a follow change,
 * the hub is asked to refresh, so the page isn't patched by hand and the relationship is read
 * anew.
 */
import "./profile.css";
import { draw, html, type Markup } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import { confirmMessageRequest } from "../conversations/confirm-request";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import type { HubContext, SocialView } from "../hub/view";
import { chips, onChip } from "../kit/chips";
import { avatar, button, empty, iconButton, textBlock } from "../kit/controls";
import { followButton, onFollow } from "../kit/follow-button";
import { count } from "../kit/format";
import { onPress } from "../kit/press";
import { report } from "../kit/report";
import { confirm, menu } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { PublicUserProfile } from "../records";
import { PROFILE_TABS, showTab } from "./profile-tabs";

/** A member's public profile; the viewer's own if the address names nobody. */
export const profile: SocialView = async (place, { user, tab: asked, share }, hub) => {
  const person = await socialLayer().getProfile(user ?? hub.session.userId);
  const { relationship } = person;
  hub.setTitle(relationship.isSelf ? "My profile" : person.displayName);
  // A missing or unknown tab in the address falls back to the first one, "activity".
  const [tab] = PROFILE_TABS.find(([key]) => key === asked) ?? PROFILE_TABS[0];
  const body = html`${chips(PROFILE_TABS, tab, "Profile")}<div class="social-tab-body"></div>`;
  draw(place, html`${head(person)}${whyHidden(person) ?? body}`);
  onPress(place, actions(person, hub));
  onFollow(place, () => hub.refresh());
  // Absent when `whyHidden` gave a reason, since the tabs weren't drawn then. No tab content is
  // requested in that case.
  const shown = place.querySelector<HTMLElement>(".social-tab-body");
  if (shown) {
    const show = (key: string) => {
      hub.setParam("tab", key);
      // Not awaited, so the view is finished while the tab is still loading and another tab can be
      // pressed in the meantime.
      void showTab(shown, key, person);
    };
    onChip(place, show);
    show(tab);
  }
  if (share === "1" && relationship.isSelf && findPublished("RerozoraProfileShare")) {
    // The parameter is removed before the dialog opens, so that the address no longer asks for it
    // and returning to it doesn't open the dialog again.
    hub.setParam("share", null);
    void findPublished("RerozoraProfileShare")?.open(person);
  }
  return undefined;
};

function head(person: PublicUserProfile): Markup {
  const { displayName, handle, isCreator, bio, relationship } = person;
  const { isSelf, followsYou, canViewContent } = relationship;
  return html`<section class="social-profile">
    ${avatar(person, "xl")}
    <div class="social-profile-name">
      <h2>${displayName}</h2>
      <p>@${handle}</p>
      ${isCreator && html`<span class="chip">Creator</span>`}
      ${followsYou && !isSelf && html`<span class="chip">Follows you</span>`}
    </div>
    ${bio && canViewContent && textBlock(bio)}
    ${figures(person)}
    <div class="social-profile-actions">
      ${isSelf ? ownActions() : othersActions(person)}
      ${shareButton(person)}
      ${
        isSelf
          ? iconButton("privacy_safety", "Privacy settings", { action: "privacy" })
          : iconButton("three_dots_menu", "More options", { action: "more" })
      }
    </div>
  </section>`;
}

function figures({ id, counts, relationship, showFollowLists }: PublicUserProfile): Markup {
  // Only an explicit false closes the lists; a profile without this field counts as open. When the
  // lists are closed, the numbers are still shown, but as plain text and not as buttons.
  const mayOpen = showFollowLists !== false && relationship.canViewContent && !relationship.blockedByMe;
  // One follower gives "Follower" and two give "Followers". "Following" doesn't end in "s", so it
  // stays the same for any number.
  const figure = (number: number | null, label: string) =>
    html`<strong>${count(number)}</strong><small>${number === 1 ? label.replace(/s$/, "") : label}</small>`;
  const list = (view: "followers" | "following", label: string) =>
    mayOpen
      ? html`<button type="button" data-opens="${hubQuery(view, { user: id })}">${figure(counts[view], label)}</button>`
      : html`<span>${figure(counts[view], label)}</span>`;
  return html`<div class="social-figures">
    ${list("followers", "Followers")}
    ${list("following", "Following")}
    <span>${figure(counts.characters, "Characters")}</span>
    <span>${figure(counts.scenarios, "Scenarios")}</span>
  </div>`;
}

const ownActions = (): Markup =>
  html`<button type="button" class="button" data-opens="${hubQuery("edit-profile")}">Edit profile</button>`;

/**
 * A blocked person can only be unblocked here, so that case is decided before following and
 * messaging. Otherwise `canMessage` chooses the button: "direct" gives "Message", "none" gives no
 * button and the rest gives "Message request".
 */
function othersActions({ id, handle, relationship }: PublicUserProfile): Markup {
  const { blockedByMe, following, canMessage } = relationship;
  if (blockedByMe) return button("Unblock", { action: "unblock" });
  return html`${followButton({ id, handle, following })}${
    canMessage !== "none" &&
    button(canMessage === "direct" ? "Message" : "Message request", { action: "message", icon: "social_messaging" })
  }`;
}

/**
 * A block in either direction removes the button, and so does a page on which no share dialog has
 * been published.
 */
const shareButton = ({ relationship: { isSelf, blockedByMe, blockedMe } }: PublicUserProfile): Markup | false =>
  !blockedByMe &&
  !blockedMe &&
  findPublished("RerozoraProfileShare") !== undefined &&
  button(isSelf ? "Share my profile" : "Share", { action: "share" });

/**
 * The viewer's own block is checked first, because it is the reason they can remove themselves.
 * Null means that nothing is hidden and the tabs are drawn.
 */
function whyHidden({ handle, relationship }: PublicUserProfile): Markup | null {
  if (relationship.blockedByMe) return empty(`You blocked @${handle}`, "Unblock to see their public profile again.");
  if (relationship.canViewContent) return null;
  return empty("This profile is private", `Follow @${handle} to see their creations and activity once they approve.`);
}

/**
 * The keys must match the `action` names given to the buttons above. `refresh` is taken out of the
 * hub and called on its own, so the hub's function must not depend on `this`.
 */
function actions(person: PublicUserProfile, { nav, refresh }: HubContext) {
  const { id, handle, relationship } = person;
  // Returns a handler, so that the button and the menu entry can share the steps but show
  // different texts. If the service refuses, neither the toast nor the refresh happens.
  const unblock = (doneText: string) => async () => {
    await socialLayer().unblock(id);
    toast(doneText);
    await refresh();
  };
  async function block(): Promise<void> {
    const isSure = await confirm({
      title: `Block @${handle}?`,
      body:
        "They won’t be able to follow you, message you, add you to groups or see your activity. " +
        "Existing follows are removed.",
      confirmLabel: "Block",
      danger: true,
    });
    // Nothing has been sent yet, so cancelling leaves the relationship as it was.
    if (!isSure) return;
    await socialLayer().block(id);
    toast(`@${handle} blocked.`);
    await refresh();
  }
  return {
    privacy: () => nav.go("privacy"),
    unblock: unblock(`@${handle} unblocked.`),
    async message() {
      // Only a request needs the viewer's consent first. With "direct" the conversation is started
      // at once.
      if (relationship.canMessage === "request" && !(await confirmMessageRequest(handle))) return;
      const { conversationId } = await socialLayer().startDirect(id);
      nav.go("thread", { id: conversationId });
    },
    share: () => findPublished("RerozoraProfileShare")?.open(person),
    // The menu is built on each press, so whether reporting is supported is asked at that time. If
    // it isn't, the entry is false instead of an item.
    more: () =>
      menu(`@${handle}`, [
        relationship.blockedByMe
          ? { label: "Unblock", run: unblock("Unblocked.") }
          : { label: `Block @${handle}`, danger: true, run: block },
        socialLayer().supports("report", "user") && {
          label: `Report @${handle}`,
          danger: true,
          run: () => report("user", id, "user"),
        },
      ]),
  };
}
