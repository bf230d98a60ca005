/*
 * Tries the page's building blocks in a real browser, with its focus, keyboard and layout:
 * dialogs, slow work behind a button, late answers, addresses, markup and double taps. A test
 * draws what it needs into the body, or calls a function directly, and checks the document or the
 * returned value. All tests share one document, so the clean-up after each has to leave it empty
 * for the next.
 */
import { afterEach, describe, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { appDestination, cssPicture, pageAddress, pageNameOf, pictureAddress } from "./address";
import { whileBusy } from "./busy";
import { askFirst, openDialog } from "./dialog";
import { guardRowRemoval } from "./double-taps";
import { draw, elementOf, html } from "./html";
import { latest } from "./latest";
import { messageOf } from "./read";
import { pause, withTimeout } from "./wait";

const page = () => document.body;

// The address test sets the root folder on the html element, which emptying the body wouldn't
// undo.
afterEach(() => {
  for (const dialog of document.querySelectorAll("dialog")) dialog.close();
  page().replaceChildren();
  delete document.documentElement.dataset.root;
});

describe("a dialog", () => {
  it("gives the focus back, and Escape can't close it while it must stay", async () => {
    draw(page(), html`<button id="opener">Open</button>`);
    document.getElementById("opener")?.focus();
    let sending = true;
    const dialog = openDialog({
      label: "Report",
      body: html`<button data-close>Done</button>`,
      // Reads the variable when it is called, so the test can allow closing later without opening
      // the dialog again.
      mayClose: () => !sending,
    });
    // A browser may let a page hold back only one Escape in a row, so a single press would prove
    // too little.
    await userEvent.keyboard("{Escape}{Escape}");
    await userEvent.click(dialog.element.querySelector("[data-close]") as HTMLElement);
    expect(dialog.element.open).toBe(true);
    sending = false;
    await userEvent.keyboard("{Escape}");
    // The browser fires a dialog's close event in a later task, so one turn has to pass before the
    // document is checked.
    await pause(0);
    expect(document.querySelector("dialog")).toBeNull();
    expect(document.activeElement?.id).toBe("opener");
  });

  it("takes anything but a deliberate yes for a no", async () => {
    const question = { title: "Delete?", text: "It can't be undone.", confirm: "Delete" };
    const refused = askFirst(question);
    await userEvent.keyboard("{Escape}");
    expect(await refused).toBe(false);
    const abandoned = askFirst(question);
    // Only the event is sent. The address stays as it is, so the test page itself doesn't move.
    window.dispatchEvent(new HashChangeEvent("hashchange"));
    expect(await abandoned).toBe(false);
    const agreed = askFirst(question);
    const confirm = document.querySelector("[data-confirm]") as HTMLElement;
    expect(document.activeElement?.textContent).toBe("Cancel");
    // A held Enter doesn't answer the question, nor does the second tap of a double tap.
    const enter = new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true });
    // The listeners have all run when dispatchEvent returns, so the result can be read at once.
    // The event has to be cancelable, or defaultPrevented would stay false.
    document.activeElement?.dispatchEvent(enter);
    expect(enter.defaultPrevented).toBe(true);
    // Looks up what lies on top, five pixels inside the button's corner. At first that mustn't be
    // the button, yet the click below has to get through, so whatever keeps taps out may not last.
    const { left, top } = confirm.getBoundingClientRect();
    expect(confirm.contains(document.elementFromPoint(left + 5, top + 5))).toBe(false);
    await userEvent.click(confirm);
    expect(await agreed).toBe(true);
  });
});

describe("work started by a button", () => {
  it("runs once, says why it failed, and gives the focus back", async () => {
    draw(page(), html`<button>Save</button><p role="status"></p>`);
    const button = document.querySelector("button") as HTMLButtonElement;
    const status = document.querySelector("p") as HTMLElement;
    button.focus();
    let runs = 0;
    const failed = (failure: unknown) => messageOf(failure, "");
    const start = () =>
      whileBusy({ controls: [button], status, running: "Saving…", failed }, async () => {
        runs += 1;
        await pause(5);
        throw new Error("The name is taken.");
      });
    // Both calls are made before either is awaited, so the second comes while the first is still
    // running. The work throws, yet this promise has to resolve: the failure belongs in the status
    // line.
    const both = Promise.all([start(), start()]);
    expect(status.textContent).toBe("Saving…");
    await both;
    expect([runs, status.textContent, button.disabled, document.activeElement]).toEqual([
      1,
      "The name is taken.",
      false,
      button,
    ]);
  });
});

it("a late answer counts only if nothing newer has started and the member is still the same", () => {
  let member = "a";
  const loads = latest(() => member);
  const first = loads.start();
  const second = loads.start();
  // A start returns a check that can be asked again. The second start outdates the first check,
  // and a change of member then outdates the second one without any new start.
  expect([first(), second()]).toEqual([false, true]);
  member = "b";
  expect(second()).toBe(false);
});

it("waiting ends when the time is up", async () => {
  // This promise never settles, so only the time limit can end the wait, and the third argument
  // supplies the result.
  expect(await withTimeout(new Promise(() => {}), 5, () => "late")).toBe("late");
  expect(await withTimeout(Promise.resolve("done"), 5, () => "late")).toBe("done");
});

it("addresses work from every folder, and pictures come only from https or this machine's own backend", () => {
  document.documentElement.dataset.root = "../";
  const here = new URL("../", document.baseURI).href;
  // A parameter that is null is left out, and the ampersand is encoded so that it doesn't begin
  // another parameter.
  expect(pageAddress("rp-chat-v2/index", { rp: "a&b", view: null }, "/control")).toBe(
    `${here}rp-chat-v2/index.html?rp=a%26b#/control`,
  );
  expect([
    pageNameOf(`${here}rps.html?x=1`),
    pageNameOf(here),
    pageNameOf("https://elsewhere.example/rps.html"),
  ]).toEqual(["rps", "index", null]);
  expect(appDestination("rps.html?x=1")).toBe(`${here}rps.html?x=1`);
  // The last of these has no scheme, but its two leading slashes still name another host.
  for (const address of ["https://elsewhere.example/rps.html", "javascript:alert(1)", "//elsewhere.example/a.html"]) {
    expect(() => appDestination(address)).toThrow("Only app destinations are supported.");
  }
  expect(() => appDestination("assets/a.png")).toThrow("Invalid app destination.");

  const local = "http://localhost:4400";
  expect(pictureAddress(`${local}/storage/a.png`, local)).toBe(`${local}/storage/a.png`);
  // As text this begins with the backend's address, so comparing only the beginnings would let it
  // through.
  expect(pictureAddress(`${local}.evil.example/a.png`, local)).toBe("");
  expect(pictureAddress("http://pictures.example/a.png", "http://pictures.example")).toBe("");
  // A bare quote would end the string inside url(), and the rest would count as further styles.
  // The space after the escaped quote belongs to the escape and ends it.
  expect(cssPicture('https://a.example/x.png") ; background: url("evil')).toBe(
    'url("https://a.example/x.png\\22 ) ; background: url(\\22 evil")',
  );
  expect(cssPicture("data:image/png;base64,AA==);x")).toBe("none");
});

it("values stay plain text in an element that is made from markup", () => {
  expect(elementOf(html`  <p class="${"a b"}">${"<i>"}</p>`).outerHTML).toBe('<p class="a b">&lt;i&gt;</p>');
});

it("a double tap removes only one row, even if the page was busy in between", async () => {
  const list = elementOf(html`<ul><li>One</li></ul>`);
  const press = guardRowRemoval(list, "ul");
  const taken: string[] = [];
  const take = (event: Event, name: string) => press(event, list, () => taken.push(name));
  // Both events are made now, so the second keeps its early time stamp although it is handled 450
  // milliseconds later. The third is made after the wait and counts as a new press.
  const [first, second] = [new MouseEvent("click"), new MouseEvent("click")];
  await take(first, "first");
  await pause(450);
  await take(second, "second");
  await take(new MouseEvent("click"), "next");
  expect(taken).toEqual(["first", "next"]);
});
