/*
 * Builds the view for both lists, followers and following. `followList` takes the list to open
 * first and returns a view; the chips switch by calling `show`, which stores the choice in the
 * hub's parameters and fills the same body with a paged list. People loaded by `ask` are also kept
 * in `shown`, where the handler for a row's menu button finds them by id.
 */
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { type SocialOperations, socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { chips, onChip } from "../kit/chips";
import { empty, iconButton } from "../kit/controls";
import { followButton } from "../kit/follow-button";
import { count } from "../kit/format";
import { pagedList } from "../kit/paged-list";
import { personRow } from "../kit/people";
import { onPress } from "../kit/press";
import { menu } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { ProfileSummary } from "../records";

type List = "followers" | "following";
/**
 * The layer is looked up at each call, not when the module loads, and the method is called on it,
 * so `this` stays correct.
 */
const LOAD: Record<List, SocialOperations["listFollowers"]> = {
  followers: (...of) => socialLayer().listFollowers(...of),
  following: (...of) => socialLayer().listFollowing(...of),
};
const NOBODY: Record<List, string> = { followers: "No followers yet", following: "Not following anyone yet" };

/** Who follows a member and whom they follow: one screen under two names. */
export const followList =
  (first: List): SocialView =>
  async (place, { user }, hub) => {
    // Without a `user` parameter, the lists are those of the signed-in member.
    const owner = await socialLayer().getProfile(user ?? hub.session.userId);
    hub.setTitle(`@${owner.handle}`);
    const { followers, following } = owner.counts;
    const lists = [
      ["followers", `Followers · ${count(followers)}`],
      ["following", `Following · ${count(following)}`],
    ] as const;
    draw(place, html`${chips(lists, first)}<div data-people></div>`);
    const body = partOf(place, "[data-people]");

    const trailing = (person: ProfileSummary, list: List): Markup => {
      // The member may appear in somebody else's lists, where a button to follow oneself would
      // make no sense.
      if (person.id === hub.session.userId) return html`<span class="chip">You</span>`;
      // Followers can be removed just from one's own list, so the menu is left out on other
      // profiles and under “following”.
      const mayRemove = list === "followers" && owner.relationship.isSelf;
      return html`
        ${followButton(person)}
        ${mayRemove && iconButton("three_dots_menu", "More", { action: "more", value: person.id })}
      `;
    };
    /** The listed people by id, for the menus in their rows. */
    const shown = new Map<string, ProfileSummary>();

    const show = (list: List) => {
      hub.setParam("view", list);
      return pagedList<ProfileSummary>(body, {
        async ask(cursor) {
          const page = await LOAD[list](owner.id, { cursor });
          // Filled page by page and kept when the list changes. A person who is in both lists has
          // one entry, the one loaded last.
          for (const person of page.items) shown.set(person.id, person);
          return page;
        },
        row: (person) => personRow(person, { trailing: trailing(person, list) }),
        none: empty(NOBODY[list]),
        errorReplacesList: true,
      });
    };
    // Chips pass a plain string. This narrows it to a `List`, with “followers” for every other
    // key.
    onChip(place, (key) => void show(key === "following" ? "following" : "followers"));
    const remove = async ({ id }: ProfileSummary) => {
      await socialLayer().removeFollower(id);
      toast("Follower removed.");
      // Loads the list again from its start, so the removed person is no longer taken from the old
      // rows.
      void show("followers");
    };
    onPress(place, {
      more({ dataset }) {
        // An unknown id finds nobody, and then no menu opens.
        const person = shown.get(dataset.value ?? "");
        return (
          person && menu(`@${person.handle}`, [{ label: "Remove follower", danger: true, run: () => remove(person) }])
        );
      },
    });
    void show(first);
    return undefined;
  };
