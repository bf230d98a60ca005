/*
 * Draws Home's strip in a real browser and compares its height with the one it had before anything
 * was loaded. The strip is taken through an empty list, a short and a long title, and failing
 * loads, each brought about by swapping the adapter or by a `visibilitychange` event.
 */
import "../page/theme.css";
import { expect, it } from "vitest";
import { draw, html } from "../kit/html";
import { createSocialData } from "./data";
import { followedCreators } from "./followed-creators";
import type { ActivityEvent } from "./records";
import { socialSafety } from "./safety";

const creator = { id: "ben", handle: "ben_v", displayName: "Ben Vale", avatarUrl: null, isCreator: true };
const published = (title: string): ActivityEvent => ({
  id: title,
  type: "published_character",
  actor: creator,
  creation: {
    id: title,
    type: "character",
    title,
    artworkUrl: null,
    summary: null,
    creatorId: "ben",
    visibility: "public",
    status: "published",
    playEligible: true,
    rating: "general",
    detailUrl: null,
  },
  createdAt: "2026-05-01T10:00:00Z",
  likes: null,
  commentCount: null,
});

it("the strip of followed creators keeps its height, however much it holds and however late it loads", async () => {
  // A stored member together with `socialHost: true` makes the strip reserve its space before any
  // adapter is connected.
  const session = { access_token: "a", refresh_token: "r", expires_at: 4_000_000_000, user: { id: "ana" } };
  localStorage.setItem("rerozora.auth.2", JSON.stringify(session));
  const data = createSocialData();
  Object.assign(window, { RerozoraSocialData: data, RerozoraFrontendConfig: { socialHost: true } });
  socialSafety();
  draw(document.body, html`<section class="home-welcome"></section>`);
  followedCreators();
  const strip = document.querySelector(".home-highlights") as HTMLElement;
  const before = strip.offsetHeight;
  // The height must be above zero, or the comparisons below would also hold for a strip that takes
  // no space.
  expect([before > 0, getComputedStyle(strip).visibility]).toEqual([true, "hidden"]);

  let items: ActivityEvent[] = [];
  const impl = { listActivity: async () => ({ items, nextCursor: null }) };
  const connect = () => data.use({ name: "preview", label: "", impl });
  connect();
  await expect.poll(() => strip.textContent).toContain("Discover creators");
  expect(strip.offsetHeight).toBe(before);
  items = ["Odile", "The Lamplighter’s Last Winter in the Drowned Quarter of the City Below"].map(published);
  connect();
  await expect.poll(() => strip.textContent).toContain("Odile");
  expect(strip.offsetHeight).toBe(before);

  let asked = 0;
  impl.listActivity = async () => {
    asked += 1;
    throw new TypeError("Failed to fetch");
  };
  // Loads again without marking the strip as waiting, so the failure leaves the cards visible.
  document.dispatchEvent(new Event("visibilitychange"));
  await expect.poll(() => asked).toBe(1);
  await new Promise(requestAnimationFrame);
  expect(getComputedStyle(strip).visibility).toBe("visible");
  // A change of adapter does mark it, since the cards may be another member's. The same failure
  // now hides them.
  connect();
  await expect.poll(() => asked).toBe(2);
  expect(getComputedStyle(strip).visibility).toBe("hidden");
});
