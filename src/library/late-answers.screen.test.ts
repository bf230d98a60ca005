/*
 * Checks that answers arriving after a change of member don't put the former member's data on the
 * page. The fake backend builds each answer at once from the current `member`, but holds it back
 * in `answers`, so a test can change the member first and deliver afterwards. Tests wait until
 * `answers` has entries before releasing them, because requests may start only after some promises
 * have settled.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import type { Backend } from "../backend/client";
import { mapItem } from "../backend/transport/records";
import { announceNow } from "../kit/events";
import { draw, html } from "../kit/html";
import { pause } from "../kit/wait";
import { openStartDialog } from "../start-story/start-rp";
import { liveLibrary } from "./live-library";

let member: { id: string } | null;
/**
 * Answers wait here until the test releases them. Each was made for the member who was signed in at the time of the
 * call.
 */
let answers: (() => void)[];

/**
 * `value` is fixed when the call is made; the stored function only delivers it. This is what makes
 * an answer late but still the old member's.
 */
function answer<Value>(value: Value): Promise<Value> {
  return new Promise((done) => answers.push(() => done(value)));
}

const story = (title: string) => ({ id: title, title, item_type: "scenario" });

/** The service's answers by action, made for the signed-in member. */
const ANSWERS: Record<string, () => unknown> = {
  // These are functions so that `member` is read at the time of the request and not when the table
  // is created.
  list_rps: () => [{ id: "1", title: `Story of ${member?.id}`, updated_at: "2026" }],
  list_public_content: () => [story(`For ${member?.id}`)],
  list_personas: () => [{ id: "p", name: `Persona of ${member?.id}` }],
  bootstrap_account: () => ({ profile: { display_name: `Name of ${member?.id}` } }),
};

const backend = {
  ready: Promise.resolve(null),
  user: () => member,
  requireUser: async () => member,
  publicLibrary: () => answer([mapItem(story("For a visitor"))]),
  // An action without an entry in the table is answered with undefined.
  edge: (_: string, action: string) => answer(ANSWERS[action]?.()),
} as unknown as Backend;

beforeEach(() => {
  member = { id: "Ana" };
  answers = [];
  window.RerozoraBackend = backend;
});

afterEach(() => {
  // Globals would otherwise carry over into the next test.
  for (const name of ["RerozoraBackend", "RerozoraLiveLibrary", "RerozoraMobileContent"])
    Reflect.deleteProperty(window, name);
  document.body.replaceChildren();
});

async function leaveWhileLoading(): Promise<void> {
  liveLibrary();
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  // Sets the member's answers aside. Requests made after signing out are collected in the new
  // array.
  const late = answers;
  answers = [];
  // Has to change before the event, since its listeners may ask the backend for the user straight
  // away.
  member = null;
  announceNow("rerozora:session", { event: "SIGNED_OUT", userId: null });
  await pause(10);
  // The visitor's answers go first and the old member's last, the order in which an unguarded page
  // would end up showing the old data.
  for (const go of [...answers, ...late]) go();
  await pause(10);
}

it.each(["story-grid", "home-stories", "rp-list"])("#%s shows nothing of a member who has left", async (place) => {
  draw(
    document.body,
    html`<b id="welcome-name">storyteller</b><section><div class="continue-copy"><h3></h3><p></p></div><button id="continue-rp"></button></section><div id="${place}"></div>`,
  );
  await leaveWhileLoading();
  expect(document.body.textContent).not.toContain("Ana");
  // The two other places show public stories, so there the visitor's own answer must also have
  // arrived.
  if (place === "rp-list") return;
  expect(document.querySelector(".story-card h4")?.textContent).toBe("For a visitor");
});

it("the dialog with a member's personas closes when another member signs in", async () => {
  openStartDialog({ id: "s", title: "Nine Seats", image: "" });
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  for (const go of answers) go();
  await expect.poll(() => document.querySelector("dialog option")?.textContent).toBe("Persona of Ana");
  // One member follows another directly, without a signed-out state in between.
  member = { id: "Ben" };
  announceNow("rerozora:session", { event: "SIGNED_IN", userId: "Ben" });
  await expect.poll(() => document.querySelector("dialog")).toBeNull();
});

it("doesn't call the library empty while it is still loading", async () => {
  draw(document.body, html`<input id="library-search"><div id="story-grid"></div><p id="library-empty" hidden></p>`);
  liveLibrary();
  // The event is dispatched before any answer is released, so the search runs on a list that is
  // still empty.
  document.getElementById("library-search")?.dispatchEvent(new Event("input"));
  expect(document.getElementById("library-empty")?.hidden).toBe(true);
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  for (const go of answers) go();
  await expect.poll(() => document.querySelectorAll(".story-card")).toHaveLength(1);
});
