/*
 * Runs the whole hub in a real browser, with views that finish loading only when a test says so.
 * That lets a test put a late answer after a click, a step back or a change of member, and then
 * check that the screen, the address and the history are still right. One hub and one social layer
 * serve all the tests. `beforeEach` therefore brings them back to a loaded feed for Ana at depth
 * 0.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, html } from "../../kit/html";
import { pause } from "../../kit/wait";
import { SocialError } from "../contracts";
import { createSocialData, type SocialAdapter } from "../data";
import type { ProfileSummary } from "../records";
import { socialHub } from "./hub";
import type { HubContext, SocialView } from "./view";

/** The views in these tests load until the test calls `show` or `fail`. */
const asked: {
  view: string;
  hub: HubContext;
  show(text?: string): void;
  fail(why: SocialError): void;
  left: () => void;
}[] = [];
/**
 * Makes a view that records each time the hub opens it. `asked` thus lists the loads in order, and
 * its length shows whether something was loaded again.
 */
const waiting =
  (view: string): SocialView =>
  (place, _params, hub) =>
    new Promise((answer, fail) => {
      // What the view resolves with: the function that the hub calls when the view ends.
      const left = vi.fn();
      const show = (text = view) => {
        draw(place, html`<p>${text}</p><input aria-label="Words">`);
        answer(left);
      };
      asked.push({ view, hub, show, fail, left });
    });

const person = (id: string): ProfileSummary => ({
  id,
  handle: id,
  displayName: id,
  avatarUrl: null,
  isCreator: false,
});
/**
 * `answers` is spread last, so a test can also replace `session`. Operations that aren't given
 * fail with `AWAITING_INTEGRATION`.
 */
const adapterOf = (member: string, answers: SocialAdapter["impl"] = {}): SocialAdapter => ({
  name: "preview",
  label: "",
  impl: { session: async () => ({ userId: member, profile: person(member) }), ...answers },
});

const data = createSocialData();
const shown = () => document.querySelector("#social-app .social-stage")?.textContent ?? "";
const heading = () => document.getElementById("settings-heading")?.textContent;
/**
 * Compares only the start of the text, since a tab may also show a count after its name.
 */
const tab = (name: string) => {
  const tabs = [...document.querySelectorAll<HTMLElement>("[role=tab]")];
  return tabs.find(({ textContent }) => textContent?.startsWith(name)) as HTMLElement;
};
/**
 * Returns at once if the newest view already has this name. A test that waits for the same view to
 * load again has to empty `asked` or check its length.
 */
const latestView = async (view: string) => {
  await expect.poll(() => asked.at(-1)?.view).toBe(view);
  return asked.at(-1) as (typeof asked)[number];
};

Object.assign(window, { RerozoraSocialData: data });
draw(document.body, html`<h1 id="settings-heading"></h1><p id="settings-caption"></p><div id="social-app"></div>`);
data.use(adapterOf("ana"));
// Set before the hub starts. `blocked` isn't among the views passed to `socialHub` below, so it
// can only come from here.
Object.assign(window, { RerozoraSocialViews: { blocked: waiting("the host's own") } });
socialHub({ feed: waiting("feed"), thread: waiting("thread"), discover: waiting("discover") })();

beforeEach(async () => {
  // Emptied first, so that `latestView` waits for the new feed and doesn't find one from the test
  // before.
  asked.length = 0;
  // `replaceState` fires no `popstate` event. It is the `data.use` after it that makes the hub
  // draw this address.
  history.replaceState({ social: true, depth: 0 }, "", "?view=feed");
  data.use(adapterOf("ana"));
  (await latestView("feed")).show();
  await expect.poll(() => shown()).toBe("feed");
});

it("a view that the member left while it was loading is ended and changes nothing", async () => {
  (await latestView("feed")).hub.nav.go("thread", { id: "1" });
  const thread = await latestView("thread");
  expect(shown()).toBe("Loading…");
  tab("Discover").click();
  (await latestView("discover")).show();
  await expect.poll(() => shown()).toBe("discover");
  const address = location.search;
  thread.hub.setTitle("Ben");
  thread.hub.setChrome("chat");
  thread.hub.setParam("id", "2");
  void thread.hub.refresh();
  // The thread finishes loading only now, long after the member left. It must be ended through
  // `left` and must not replace what Discover shows.
  thread.show();
  await expect.poll(() => thread.left).toHaveBeenCalled();
  expect([shown(), heading(), location.search]).toEqual(["discover", "Social", address]);
  // Feed, thread and Discover, once each: the `refresh` of the abandoned thread loaded nothing.
  expect(asked).toHaveLength(3);
  expect(document.body.classList.contains("sx-chat-mode")).toBe(false);
});

it("a late answer can open another screen only while the member is still on the one that asked", async () => {
  const feed = await latestView("feed");
  // Drawn again, as after every follow.
  void feed.hub.refresh();
  await expect.poll(() => asked).toHaveLength(2);
  // This `hub` belongs to the first drawing of the feed, but the member is still on that screen,
  // so it may navigate. Once the thread is open, the same object can't do so any more.
  feed.hub.nav.go("thread", { id: "1" });
  (await latestView("thread")).show();
  feed.hub.nav.go("discover");
  feed.hub.nav.back();
  await expect.poll(shown).toBe("thread");
  expect([feed.hub.isHere(), location.search]).toEqual([false, "?view=thread&id=1"]);
});

it("Back skips a group that the member has left", async () => {
  (await latestView("feed")).hub.nav.go("thread", { id: "1" });
  (await latestView("thread")).show();
  await expect.poll(shown).toBe("thread");
  (await latestView("thread")).hub.nav.go("discover");
  (await latestView("discover")).show();
  await expect.poll(shown).toBe("discover");
  history.back();
  // Going back opens the thread again, which now fails as if the group were gone. The hub then
  // takes one more step back, to the feed.
  (await latestView("thread")).fail(new SocialError("NOT_FOUND"));
  (await latestView("feed")).show();
  await expect.poll(shown).toBe("feed");
  expect(location.search).toBe("?view=feed");
});

it("a screen that closes leads back to the one it was opened from, so that Back doesn't show that one twice", async () => {
  (await latestView("feed")).hub.nav.go("discover", { q: "wells" });
  (await latestView("discover")).show();
  await expect.poll(shown).toBe("discover");
  (await latestView("discover")).hub.nav.go("thread", { id: "1" });
  (await latestView("thread")).show();
  await expect.poll(shown).toBe("thread");
  // The entries are now the feed, Discover with `q=wells` and the thread. Replacing the thread
  // would leave two Discover entries in a row, so the hub goes back to the existing one, which is
  // why `q=wells` returns although no parameters were given.
  (await latestView("thread")).hub.nav.go("discover", {}, { replace: true });
  // As after a change of the member's own profile.
  data.sessionChanged();
  await expect.poll(() => location.search).toBe("?view=discover&q=wells");
  await expect.poll(() => asked.at(-1)?.view).toBe("discover");
  asked.at(-1)?.show();
  await expect.poll(shown).toBe("discover");
  history.back();
  (await latestView("feed")).show();
  await expect.poll(shown).toBe("feed");
  expect(history.state).toMatchObject({ depth: 0 });
});

it("Back from a view that was opened by a link leads to its section", async () => {
  history.replaceState({ social: true, depth: 0 }, "", "?view=thread&id=1");
  // Sent by hand, because `replaceState` alone doesn't tell the hub that the address has changed.
  window.dispatchEvent(new PopStateEvent("popstate"));
  const thread = await latestView("thread");
  thread.hub.nav.back();
  await expect.poll(() => location.search).toBe("?view=messages");
  expect(tab("Messages").ariaSelected).toBe("true");
});

it("Back leaves the hub if nothing but a group that the member has left lies before its section", async () => {
  history.replaceState({ social: true, depth: 0 }, "", "?view=thread&id=1");
  window.dispatchEvent(new PopStateEvent("popstate"));
  const thread = await latestView("thread");
  thread.show();
  await expect.poll(shown).toBe("thread");
  thread.hub.nav.go("messages");
  // The Messages section doesn't add to `asked`, so the first thread would still be the newest
  // entry and `latestView` would return it instead of the one that going back opens.
  asked.length = 0;
  history.back();
  const gone = await latestView("thread");
  // Replaced only after the real step back above has been made. Another real one would leave the
  // page that the tests run in.
  const back = vi.spyOn(history, "back").mockImplementation(() => {});
  gone.fail(new SocialError("NOT_FOUND"));
  await expect.poll(() => back.mock.calls).toHaveLength(1);
  back.mockRestore();
  expect(location.search).toBe("?view=messages");
});

it("late answers for the last member never reach the next one", async () => {
  let answerSession: (session: HubContext["session"]) => void = () => {};
  let answerCounts: (counts: Record<"messages" | "requests" | "notifications", number>) => void = () => {};
  // Both promises stay open until the test calls the captured functions, which it does only after
  // Ben has taken Ana's place.
  data.use(
    adapterOf("ana", {
      session: () => new Promise((answer) => (answerSession = answer)),
      unreadCounts: () => new Promise((answer) => (answerCounts = answer)),
    }),
  );
  await pause(0);
  const hers = asked.at(-1)?.hub;
  hers?.updateBadges();
  data.use(adapterOf("ben"));
  // The new member isn't known yet.
  hers?.nav.go("thread", { id: "hers" });
  answerSession({ userId: "ana", profile: person("ana") });
  answerCounts({ messages: 100, requests: 0, notifications: 0 });
  const view = await latestView("feed");
  await expect.poll(() => asked.at(-1)?.hub.session.userId).toBe("ben");
  view.show();
  // An exact comparison: Ana's 100 unread messages would add a count to the tab's text.
  expect(tab("Messages").textContent).toBe("Messages");
  hers?.nav.go("thread", { id: "hers" });
  expect(location.search).toBe("?view=feed");
});

it("a view is loaded again when the connection is back, unless something was typed there", async () => {
  const before = asked.length;
  await userEvent.type(document.querySelector("input") as HTMLInputElement, "half a sentence");
  window.dispatchEvent(new Event("online"));
  // Nothing is expected to happen, so there is nothing to poll for. The pause gives an unwanted
  // reload time to show up.
  await pause(20);
  expect([asked.length, document.querySelector("input")?.value]).toEqual([before, "half a sentence"]);
  tab("Discover").click();
  (await latestView("discover")).show();
  await expect.poll(() => shown()).toBe("discover");
  window.dispatchEvent(new Event("online"));
  // One load for opening Discover and one for the `online` event. The feed with the typed words
  // added none.
  await expect.poll(() => asked).toHaveLength(before + 2);
});

it("a section that the service doesn't offer yet has a tab and says “Coming soon”", async () => {
  tab("Alerts").click();
  await expect.poll(shown).toContain("Coming soon");
  expect(tab("Alerts").ariaSelected).toBe("true");
});

it("a host's own view works whatever the service offers, and can use the hub's builders", async () => {
  (await latestView("feed")).hub.nav.go("blocked");
  (await latestView("the host's own")).show();
  // The same object that the test filled with `blocked`. The hub has added its builders to it.
  const built = window.RerozoraSocialViews;
  const picked = vi.fn();
  const trailing = document.createElement("em");
  // `person` uses one word for id, handle and name, so `ben` is what the address must contain
  // after the click below.
  const row = built?.personRow?.(person("ben"), null, { trailing });
  const chipRow = built?.chips?.(
    [
      ["all", "All"],
      ["new", "New"],
    ],
    "all",
    picked,
  );
  chipRow?.querySelector<HTMLElement>("[data-chip=new]")?.click();
  expect(picked).toHaveBeenCalledWith("new");
  expect(row?.contains(trailing)).toBe(true);
  document.querySelector(".social-stage")?.append(row ?? "");
  row?.querySelector("button")?.click();
  await expect.poll(() => location.search).toBe("?view=profile&user=ben");
});
