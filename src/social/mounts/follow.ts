/*
 * Shows how many follow a member and how many the member follows, with a button that switches
 * between following and not. `load` sets `isFollowing`, the counts and the button together from
 * one answer. A click sends the opposite of `isFollowing` and then calls `load` again, so the new
 * state on screen comes from the server and not from a guess.
 */
import { contentOf, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { panel, runPanelAction, type SocialMountOptions, type Unmount } from "./panel";

/** How many members follow a creator, with a button to follow them. */
export async function mountFollowProfile({
  root,
  api,
  userId,
}: SocialMountOptions & { userId: string }): Promise<Unmount> {
  const isSelf = (await api.me()) === userId;
  const { section, unmount } = panel(root, "Creator Connections");
  section.append(
    contentOf(html`
      <p class="social-note" data-counts></p>
      <div class="social-panel-row">
        <button type="button" class="button">Follow</button>
        <p class="status-line" role="status"></p>
      </div>
    `),
  );
  const counts = partOf(section, "[data-counts]");
  const control = partOf<HTMLButtonElement>(section, "button");
  const status = partOf(section, ".status-line");
  let isFollowing = false;

  async function load(): Promise<void> {
    const state = await api.followState(userId);
    isFollowing = state.isFollowing;
    counts.textContent = `${pluralize(state.followers, "follower")} · ${state.following} following`;
    control.textContent = isFollowing ? "Unfollow" : "Follow";
    control.classList.toggle("quiet", isFollowing);
  }

  control.addEventListener("click", () =>
    runPanelAction(control, status, async () => {
      await api.setFollow(userId, !isFollowing);
      await load();
    }),
  );
  // Members get the counts of their own profile but no button. `control` still refers to the
  // removed element, so `load` can go on setting its text without a check.
  if (isSelf) control.parentElement?.remove();
  await load();
  return unmount;
}
