/*
 * Runs the whole profile page against a mocked backend, whose `edge` function answers the service
 * calls. The tests change the signed-in member through `becomes` and watch the page's text, the
 * editor and the device's storage. Where the order of events matters, a test holds one answer back
 * in a promise and releases it after the change of member. Loading takes several asynchronous
 * steps, so most expectations poll.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Backend } from "../../backend/client";
import { announceNow } from "../../kit/events";
import { draw, html } from "../../kit/html";
import { profilePage } from "./profile-page";

type Member = { id: string; email: string };
const ANA: Member = { id: "ana", email: "ana@example.org" };
const BEN: Member = { id: "ben", email: "ben@example.org" };

/**
 * The mocked `user()` reads this at each call, so an assignment takes effect at once.
 */
let member: Member | null;
const edge = vi.fn();
const text = (id: string) => document.getElementById(id)?.textContent;
const editButton = () => document.querySelector("#edit") as HTMLButtonElement;
const dialog = () => document.querySelector("dialog");
/**
 * Sets the value without an `input` event, so the editor doesn't regard the text as typed and
 * keeps no copy. A test that needs the copy dispatches the event itself.
 */
const fill = (name: string, value: string) => {
  (dialog()?.querySelector(`[name=${name}]`) as HTMLInputElement).value = value;
};
const save = () => document.querySelector<HTMLButtonElement>("dialog [type=submit]")?.click();
/**
 * The member has to change before the announcement, because the page compares the current member
 * with the profile's owner as soon as it hears of it.
 */
const becomes = (next: Member | null) => {
  member = next;
  announceNow("rerozora:session");
};

beforeEach(() => {
  localStorage.clear();
  member = ANA;
  edge.mockReset();
  // Answers for whoever is signed in at the time of the call: after a change to Ben, the name and
  // handle are "ben".
  edge.mockImplementation(async () => ({ profile: { display_name: member?.id, handle: member?.id } }));
  window.RerozoraBackend = { ready: Promise.resolve(null), user: () => member, edge } as unknown as Backend;
  // `profilePage` gives up at once if the edit or the retry button is absent, so both have to be
  // here.
  draw(
    document.body,
    html`<div class="profile-avatar"></div><button id="edit"></button><p id="profile-status"></p><button id="profile-retry"></button>
      ${["public-name", "account-email"].map((id) => html`<p id="${id}"></p>`)}`,
  );
});

afterEach(() => {
  Reflect.deleteProperty(window, "RerozoraBackend");
  dialog()?.close();
});

it("another member's profile is neither shown nor kept, however late it comes", async () => {
  let answer = (_: unknown) => {};
  // Only the first call hangs until `answer` is used. Later ones, Ben's among them, get the usual
  // answer.
  edge.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  profilePage();
  // The address comes from the session and not from the service, so it shows while the answer is
  // still out.
  await expect.poll(() => text("account-email")).toBe(ANA.email);
  becomes(BEN);
  await expect.poll(() => text("public-name")).toBe("ben");
  answer({ profile: { display_name: "Ana's own" } });
  // Nothing visible marks an answer that was ignored, so the late one gets 20 milliseconds to do
  // its damage before the checks.
  await new Promise((done) => setTimeout(done, 20));
  expect(text("public-name")).toBe("ben");
  expect(JSON.stringify({ ...localStorage })).not.toContain("Ana's own");
});

it("a member's picture is removed when they sign out", async () => {
  edge.mockImplementation(async () => ({ profile: { avatar_url: "https://faces.example/ana.webp" } }));
  profilePage();
  const picture = () => document.querySelector<HTMLElement>(".profile-avatar")?.style.getPropertyValue("--picture");
  await expect.poll(picture).toContain("ana.webp");
  becomes(null);
  // Checked without polling: the picture must be gone as soon as the session changes, not only
  // when the next load ends.
  expect(picture()).toBe("none");
});

it("each field of the editor is saved under its own name", async () => {
  profilePage();
  await expect.poll(() => editButton().disabled).toBe(false);
  editButton().click();
  const typed = { name: "Ana Moor", handle: "ana_m", bio: "Mine.", site: "ana.example", social: "moor" };
  for (const [name, value] of Object.entries(typed)) fill(name, value);
  save();
  // The form and the service name some fields differently: `name` goes out as `display_name`,
  // `site` as `website` and `social` as `social_handle`.
  await expect
    .poll(() => edge)
    .toHaveBeenCalledWith(expect.anything(), "update_profile", {
      display_name: "Ana Moor",
      handle: "ana_m",
      bio: "Mine.",
      website: "ana.example",
      social_handle: "moor",
    });
});

it("unsaved changes are there again for the same member, until they are saved", async () => {
  profilePage();
  const opened = async () => {
    await expect.poll(() => editButton().disabled).toBe(false);
    editButton().click();
    return dialog()?.querySelector<HTMLTextAreaElement>("[name=bio]")?.value;
  };
  expect(await opened()).toBe("");
  fill("bio", "Mine.");
  dialog()?.querySelector("form")?.dispatchEvent(new InputEvent("input"));
  // Signing out makes the open profile outdated, so the page closes the editor without asking. The
  // kept text has to survive this.
  becomes(null);
  await expect.poll(dialog).toBeNull();
  becomes(ANA);
  expect(await opened()).toBe("Mine.");
  save();
  await expect.poll(dialog).toBeNull();
  // The mocked answer has no bio, so an empty field shows that the kept text was forgotten after
  // the save.
  expect(await opened()).toBe("");
});

it("an edit that is confirmed after another member has signed in isn't shown or stored", async () => {
  profilePage();
  await expect.poll(() => editButton().disabled).toBe(false);
  editButton().click();
  fill("bio", "Mine.");
  // Set up only once the editor is open, so that the call held back is the save and not part of
  // the load.
  let answer = (_: unknown) => {};
  edge.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  save();
  // Just the bio was changed, so it is the one field sent.
  await expect.poll(() => edge).toHaveBeenLastCalledWith(expect.anything(), "update_profile", { bio: "Mine." });
  becomes(BEN);
  await expect.poll(() => dialog()).toBeNull();
  answer({ profile: { display_name: "Ana again" } });
  await expect.poll(() => text("public-name")).toBe("ben");
  expect(JSON.stringify({ ...localStorage })).not.toContain("Ana again");
});

it("a member who hasn't finished registering can't edit the profile, and the page says why", async () => {
  // The account counts as blocked through the answer to `bootstrap_account` alone; other calls get
  // an empty object.
  edge.mockImplementation(async (_: string, action: string) =>
    action === "bootstrap_account" ? { blocked: true } : {},
  );
  profilePage();
  const reason = "Finish account registration before editing your profile.";
  await expect.poll(() => text("profile-status")).toBe(reason);
  expect(editButton()).toMatchObject({ disabled: true, title: reason });
});

it("a visitor's profile is kept on the device and never sent", async () => {
  member = null;
  profilePage();
  await expect.poll(() => editButton().disabled).toBe(false);
  editButton().click();
  // Three spaces are trimmed to nothing, so the required name is missing and the dialog must still
  // be open after the save.
  fill("name", "   ");
  fill("handle", "guest");
  save();
  expect(dialog()).not.toBeNull();
  fill("name", "Guest");
  save();
  await expect.poll(() => text("public-name")).toBe("Guest");
  expect(localStorage.getItem("rerozora.profile.guest.v2")).toContain("Guest");
  expect(edge).not.toHaveBeenCalled();
});
