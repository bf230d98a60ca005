/*
 * Runs the kit's controls in a real browser page and checks what a member would see after presses,
 * failures and late answers. Each test draws into the shared document, finds controls by their
 * label or selector, and replaces only the data operations it needs through `connect`. Many
 * operations are promises that the test settles by hand or never settles, which fixes the order of
 * events. Toasts and dialogs are read from the document, so polling waits for them.
 */
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, html } from "../../kit/html";
import { pause } from "../../kit/wait";
import { SocialError } from "../contracts";
import { createSocialData, type SocialOperations } from "../data";
import { chips, onChip } from "./chips";
import { button, textBlock } from "./controls";
import { answerFollowButtons, followButton, onFollow } from "./follow-button";
import { onPress } from "./press";
import { report } from "./report";
import { createSendOnce } from "./sent-once";
import { prompt, sheet } from "./sheet";
import { load } from "./states";

const page = document.body;
const find = <Kind extends HTMLElement = HTMLElement>(selector: string): Kind => {
  const found = document.querySelector<Kind>(selector);
  if (!found) throw new Error(`There is no ${selector}.`);
  return found;
};
/**
 * Takes the last match, so of two buttons with the same label the one later in the document is
 * pressed. If there is none, nothing happens, and the failure shows only in a later expectation.
 */
const press = (label: string) => {
  const buttons = [...document.querySelectorAll("button")];
  buttons.findLast(({ textContent, ariaLabel }) => textContent === label || ariaLabel === label)?.click();
};
const toast = () => document.querySelector(".toast-line.shown")?.textContent;

/**
 * Only the operations in `answers` are implemented. Calling this again replaces the whole data
 * object, not single operations.
 */
function connect(answers: Partial<SocialOperations>): void {
  const data = createSocialData();
  data.use({ name: "preview", label: "", impl: answers });
  Object.assign(window, { RerozoraSocialData: data });
}

// The tests share one document, so leftover dialogs or rows would be found by the selectors of the
// next test.
afterEach(() => {
  for (const dialog of document.querySelectorAll("dialog")) dialog.close();
  page.replaceChildren();
});

it("a press runs once at a time, reports its failure, and can be repeated", async () => {
  const place = document.createElement("div");
  page.append(place);
  draw(place, html`${button("Accept", { action: "accept" })}${textBlock("<b>\ntwo lines")}`);
  // Replaced with the promise's own reject function once `accept` runs, so the test decides when
  // the work fails.
  let fail: (failure: Error) => void = () => {};
  const accept = vi.fn(() => new Promise((_, refuse) => (fail = refuse)));
  onPress(place, { accept });
  press("Accept");
  press("Accept");
  expect(accept).toHaveBeenCalledTimes(1);
  // The toast and the release of the button happen in the same run of `runPress`. Once the text is
  // visible, the next press is accepted.
  fail(new SocialError("RATE_LIMITED"));
  await expect.poll(() => toast()).toBe("You’re doing that too quickly. Please wait a moment.");
  press("Accept");
  expect(accept).toHaveBeenCalledTimes(2);
  // The tags arrive as plain characters, which shows that the member's text was escaped, and the
  // line break is kept.
  expect(find(".social-text").textContent).toBe("<b>\ntwo lines");
});

it("a double tap removes one row, however late the next one moves up", async () => {
  const place = document.createElement("div");
  page.append(place);
  const rows = ["Ana", "Ben", "Cleo"];
  const drawRows = () => draw(place, html`${rows.map((name) => button(name, { action: "decline", value: name }))}`);
  const first = () => find<HTMLButtonElement>("[data-action=decline]");
  drawRows();
  let answer = () => {};
  const decline = async ({ dataset }: HTMLElement) => {
    // Holds the removal back until `answer` is called, so that the rows move up long after the
    // first tap.
    await new Promise<void>((done) => (answer = done));
    rows.splice(rows.indexOf(dataset.value ?? ""), 1);
    drawRows();
  };
  onPress(place, { decline }, ["decline"]);
  first().click();
  // Longer than a double tap takes.
  await pause(500);
  answer();
  await expect.poll(() => first().textContent).toBe("Ben");
  first().click();
  // `runPress` sets the busy mark during the click itself, so its absence right after the click
  // proves that the press was ignored.
  expect(first().dataset.busy).toBeUndefined();
  await pause(450);
  // Imitates Enter being held down. `dispatchEvent` returns false only if a listener prevented the
  // default, which here stops the repeated key from pressing the button.
  const held = new KeyboardEvent("keydown", { key: "Enter", repeat: true, bubbles: true, cancelable: true });
  expect(first().dispatchEvent(held)).toBe(false);
  first().click();
  // Ben's press counts by now. Its work is left waiting, so the busy mark is still there.
  expect(first().dataset.busy).toBe("1");
});

it("several rows can be chosen in quick succession", () => {
  const place = document.createElement("div");
  page.append(place);
  draw(place, html`${["Ana", "Ben"].map((name) => button(name, { action: "toggle", value: name }))}`);
  const chosen: unknown[] = [];
  // "toggle" isn't among the removing actions, so quick presses on neighbouring rows must both
  // count.
  onPress(place, { toggle: ({ dataset }) => chosen.push(dataset.value) }, ["decline"]);
  press("Ana");
  press("Ben");
  expect(chosen).toEqual(["Ana", "Ben"]);
});

it("a sheet stays open after an empty answer or a failure, which is shown above it", async () => {
  // The field starts with only a space, which must count as empty. The first "Save" therefore has
  // to leave the dialog open for the typing below.
  const named = prompt({ title: "Rename group", label: "Group name", value: " " });
  press("Save");
  await pause(0);
  await userEvent.type(find("dialog input"), "Moonlit{Enter}");
  expect(await named).toBe("Moonlit");

  const sent = sheet({
    title: "Add people",
    body: "",
    actions: [{ label: "Send", run: () => Promise.reject(new SocialError("FORBIDDEN")) }],
  });
  press("Send");
  await expect.poll(() => toast()).toBe("You don’t have permission to do that.");
  // A modal dialog covers the rest of the page, so the toast has to be inside it to be seen.
  expect(find(".toast-line").closest("dialog")?.open).toBe(true);
  press("Close");
  expect(await sent).toBeNull();
});

it("a report that is sent unchanged gives spam as the reason", async () => {
  const send = vi.fn(async () => true as const);
  connect({ report: send });
  const done = report("user", "ben", "user");
  press("Submit report");
  expect(await done).toBe(true);
  // Nothing was chosen or typed, so the reason comes from the radio button that is checked at
  // first, and the details are an empty text.
  expect(send).toHaveBeenCalledWith({ targetType: "user", targetId: "ben", reason: "spam", details: "" });
});

it("a follow button shows the result, and asks before it unfollows", async () => {
  const place = document.createElement("div");
  page.append(place);
  draw(place, html`${followButton({ id: "1", handle: "ben" })}`);
  answerFollowButtons(place);
  const received = vi.fn();
  onFollow(place, received);
  const relationship = { followerId: "0", followedId: "1", createdAt: null };
  connect({
    follow: async () => ({ ...relationship, status: "requested" }),
    unfollow: () => Promise.reject(new SocialError("NETWORK")),
  });
  press("Follow");
  await expect.poll(() => toast()).toBe("Follow request sent.");
  // Needs no polling: the event is dispatched before the toast appears, and the toast has just
  // been seen.
  expect(received).toHaveBeenCalledWith({ memberId: "1", status: "requested" });
  press("Requested");
  // Escape declines the question, so `unfollow` isn't called and the label stays.
  await userEvent.keyboard("{Escape}");
  await pause(0);
  expect(find("[data-follow]").textContent).toBe("Requested");
  press("Requested");
  await pause(550);
  press("Cancel request");
  await expect.poll(() => toast()).toMatch(/reach the server/);
  // `unfollow` was rejected, so the button has gone from "Updating…" back to the state it had
  // before.
  expect(find("[data-follow]").textContent).toBe("Requested");
});

it("a chip that is picked again while it is still loading is reported again", () => {
  const place = document.createElement("div");
  page.append(place);
  draw(
    place,
    html`${chips(
      [
        ["all", "All"],
        ["people", "People"],
      ],
      "all",
    )}`,
  );
  const picked: string[] = [];
  onChip(place, (key) => {
    picked.push(key);
    // Never settles, so every pick is still loading when the next one comes. A guard that ignored
    // presses during loading would lose the second "People".
    return new Promise(() => {});
  });
  for (const label of ["People", "All", "People"]) press(label);
  expect(picked).toEqual(["people", "all", "people"]);
  expect(find('[aria-selected="true"]').textContent).toBe("People");
});

it("the later of two loads into one place counts, and a failed one can be retried", async () => {
  let answerFirst: (answer: string) => void = () => {};
  const first = new Promise<string>((answer) => (answerFirst = answer)).then((text) => html`${text}`);
  // Not awaited, because its answer is held back until the second load has already failed.
  void load(page, () => first);
  let fails = true;
  await load(page, async () => {
    if (fails) throw new SocialError("NETWORK");
    return html`second`;
  });
  // The late answer of the replaced load must not overwrite the error that the second one shows.
  answerFirst("first");
  await pause(0);
  expect(find(".social-error").dataset.code).toBe("NETWORK");
  fails = false;
  press("Try again");
  await expect.poll(() => page.textContent).toBe("second");
});

// Both cases end with one row. If the text arrived, the last attempt must find it and not send it
// again; if it was lost, that attempt must send it.
it.each([
  ["arrived", true],
  ["was lost", false],
])("a text that %s before the connection broke is there once after it is sent again", async (_, hasArrived) => {
  const rows: string[] = [];
  let isDown = true;
  const online = async <Answer>(answer: () => Answer) => {
    if (isDown) throw new TypeError("Failed to fetch");
    return answer();
  };
  // The lookup returns the ids of the rows with this text, where an id is the row's index. It uses
  // the same connection as sending, so it fails too while that is down.
  const post = createSendOnce((text) => online(() => rows.flatMap((row, id) => (row === text ? [String(id)] : []))));
  const send = (arrives: boolean) => () => {
    // The row is stored before the connection throws: the text has arrived, but the sender sees a
    // failure.
    if (arrives) rows.push("Hello");
    return online(() => {});
  };
  await expect(post("Hello", [], send(hasArrived))).rejects.toThrow();
  // In the case that arrived, sending here would store a second row. The single row expected below
  // shows that a failed lookup must stop the attempt.
  await expect(post("Hello", [], send(true))).rejects.toThrow();
  isDown = false;
  await post("Hello", [], send(true));
  expect(rows).toEqual(["Hello"]);
  // Row "0" is already known to the sender, so it can't be the trace of this attempt. The same
  // text is a new one and is stored again.
  await post("Hello", ["0"], send(true));
  expect(rows).toEqual(["Hello", "Hello"]);
});
