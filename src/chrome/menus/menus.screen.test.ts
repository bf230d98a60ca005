/*
 * Tests the themed select lists, the options dropdown and the editing mode in a real browser, with
 * the theme's styles loaded because some tests measure opacity and position. Each test draws its
 * own markup into the body, acts through clicks, keys or page events, and then reads the focus,
 * the values and the open popovers. `themedSelects` and `editingMode` are started once for their
 * whole group, while `optionsDropdown` is started anew for each test because it looks up its
 * triggers when it is called.
 */
import "../../page/theme.css";
import "../../page/controls.css";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { withFieldsLocked } from "../../kit/busy";
import { openDialog } from "../../kit/dialog";
import { announceNow } from "../../kit/events";
import { draw, html } from "../../kit/html";
import { nextFrame } from "../../kit/wait";
import { editingMode } from "./editing-mode";
import { optionsDropdown } from "./options-dropdown";
import { themedSelects } from "./themed-selects";

const $ = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = (selector: string) => $(selector)?.click();
const focused = () => document.activeElement?.textContent?.trim();

describe("themed select lists", () => {
  // Runs before any test has drawn a select, so the tests rely on lists that are drawn later being
  // picked up too.
  themedSelects();

  async function show(
    markup = html`<select id="mood" aria-label="Mood"><option>Calm</option>
      <option disabled>Grim</option><option value="w">Wild</option></select><select id="other"></select>`,
  ) {
    draw(document.body, markup);
    // The triggers aren't there as soon as the markup is drawn, so the tests wait two frames
    // before they look for them.
    await nextFrame();
    await nextFrame();
  }
  const openLists = () => document.querySelectorAll(":popover-open").length;
  const mood = () => document.querySelector<HTMLSelectElement>("#mood");
  /** Types without pauses. On a busy machine, a real keyboard would be so slow that one word counts as two. */
  const typeQuickly = (word: string) => {
    for (const key of word) {
      // The event must bubble to reach the listener on the list's wrapper, and be cancelable so
      // that the listener can mark the key as used.
      document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
    }
  };

  test("work by keyboard: arrows skip disabled options and wrap around, and a choice sends `change`", async () => {
    await show();
    const changed = vi.fn();
    document.body.addEventListener("change", changed, { once: true });
    $("#mood + .select-trigger")?.focus();
    await userEvent.keyboard("{ArrowDown}");
    expect(focused()).toBe("Calm");
    // "Grim" is disabled, which leaves two stops. From "Calm" at 0, one step up gives (0 - 1 + 2)
    // % 2 = 1, which is "Wild".
    await userEvent.keyboard("{ArrowUp}");
    expect(focused()).toBe("Wild");
    // The arrow wraps around to "Calm", the letter moves the focus to "Wild", and Enter chooses
    // it.
    await userEvent.keyboard("{ArrowDown}w{Enter}");
    expect(mood()?.value).toBe("w");
    expect(changed).toHaveBeenCalledOnce();
    // The list is closed by now, so this is the text of the trigger, which has the focus again.
    expect(focused()).toBe("Wild");
    expect(openLists()).toBe(0);
    await userEvent.keyboard("{ArrowDown}{Tab}");
    expect(document.activeElement).toBe($("#other + .select-trigger"));
  });

  test("keep their text during a press, or Safari would drop the click", async () => {
    await show();
    const trigger = $("#mood + .select-trigger");
    // The text node itself is kept, since `toBe` then shows whether it was replaced by another one
    // with the same words.
    const words = trigger?.firstChild;
    trigger?.focus();
    expect(trigger?.firstChild).toBe(words);
  });

  test("only one is open, and Escape or a press elsewhere closes it", async () => {
    await show();
    press("#mood + .select-trigger");
    press("#other + .select-trigger");
    expect(openLists()).toBe(1);
    // A real click on an empty part of the body, below the two selects.
    await userEvent.click(document.body, { position: { x: 5, y: 300 } });
    expect(openLists()).toBe(0);
    press("#mood + .select-trigger");
    await userEvent.keyboard("{Escape}");
    expect(openLists()).toBe(0);
    expect(document.activeElement).toBe($("#mood + .select-trigger"));
  });

  test("show texts without markup, and an option without a value keeps its old text as its value", async () => {
    // An option without a `value` attribute has its text as its value. Cleaning the text that is
    // shown must not change what the form sends.
    await show(html`<select id="mood"><option>${"&lt;b&gt;Bold&lt;/b&gt; &amp; <i>brave</i>"}</option></select>`);
    expect($(".select-trigger")?.textContent).toBe("Bold & brave");
    expect(mood()?.value).toBe("&lt;b&gt;Bold&lt;/b&gt; &amp; <i>brave</i>");
    // No HTML element is called "the", and a tag can't start with a digit as in "<3", so
    // `optionText` takes none of this for markup.
    await show(html`<select id="mood"><option>${"Nyx <the Fox>, R2 <3 D2 -> me"}</option></select>`);
    expect($(".select-trigger")?.textContent).toBe("Nyx <the Fox>, R2 <3 D2 -> me");
  });

  test("follow changes that the page makes to the select", async () => {
    await show();
    mood()?.replaceChildren(new Option("New", "n"));
    // Changes made by a script send no `change` event, so the page announces them with this event.
    mood()?.dispatchEvent(new Event("rerozora:sync"));
    expect($("#mood + .select-trigger")?.textContent).toBe("New");
    expect($("#other + .select-trigger")?.textContent).toBe("Choose");
    mood()?.toggleAttribute("disabled", true);
    press("#mood + .select-trigger");
    expect(openLists()).toBe(0);
  });

  test("can't be changed while their form is being sent, and dim only if that takes long", async () => {
    await show(html`<form><select id="mood"><option>Calm</option><option>Wild</option></select></form>`);
    const trigger = $("#mood + .select-trigger");
    trigger?.focus();
    // Takes over the promise's `done` function below, so that the test decides when the sending
    // ends.
    let sent = () => {};
    const sending = withFieldsLocked($("form"), () => new Promise<void>((done) => (sent = done)));
    const opacity = () => trigger && getComputedStyle(trigger).opacity;
    expect(opacity()).toBe("1");
    // While the form is locked, neither a letter nor an arrow with Enter may change the value, and
    // the trigger must keep the focus.
    await userEvent.keyboard("w{ArrowDown}{Enter}");
    press("#mood + .select-trigger");
    expect([mood()?.value, openLists(), document.activeElement]).toEqual(["Calm", 0, trigger]);
    // The dimming comes with a delay, so the opacity is polled. Right after the lock it was still
    // 1.
    await expect.poll(opacity).toBe("0.6");
    sent();
    await sending;
    expect(opacity()).toBe("1");
    await userEvent.keyboard("w");
    expect(mood()?.value).toBe("Wild");
  });

  test("typed words, spaces included, choose in a closed list and move the focus in an open one", async () => {
    await show(
      html`<select id="mood"><option>Calm</option><option>Very dark</option><option>Very deep</option></select>`,
    );
    $("#mood + .select-trigger")?.focus();
    // The space belongs to the word and must not press the trigger. "Very dark" is the first text
    // that starts with "very d".
    typeQuickly("very d");
    expect([mood()?.value, openLists()]).toEqual(["Very dark", 0]);
    await userEvent.keyboard("{ArrowDown}");
    // After this pause, the next letter starts a new word. Without it, the letters would be added
    // to "very d" and match nothing.
    await new Promise((done) => setTimeout(done, 1000));
    typeQuickly("very de");
    // In the open list, typing moves the focus alone, and the value stays until an option is
    // pressed.
    expect([mood()?.value, focused()]).toEqual(["Very dark", "Very deep"]);
    await new Promise((done) => setTimeout(done, 1000));
    // Once the typed word has run out, a space isn't part of a word any more and presses the
    // focused option.
    await userEvent.keyboard(" ");
    expect([mood()?.value, openLists()]).toEqual(["Very deep", 0]);
  });

  test("aren't cut off by a dialog, and a press outside closes the list but not the dialog", async () => {
    // Clears the body first, so that `#mood` can't be a select of the test before.
    draw(document.body, html``);
    const { element, close } = openDialog({
      label: "Start",
      body: html`<select id="mood">${Array.from({ length: 12 }, (_, at) => html`<option>Persona ${at}</option>`)}</select>`,
    });
    await nextFrame();
    await nextFrame();
    press("#mood + .select-trigger");
    const last = $("[role=option]:last-child");
    last?.scrollIntoView({ block: "nearest" });
    const { left, bottom } = last?.getBoundingClientRect() ?? new DOMRect();
    // Twelve options make the list reach below the dialog's edge. The next check shows that the
    // last option can really be seen and hit there, not just that it has a position.
    expect(bottom).toBeGreaterThan(element.getBoundingClientRect().bottom);
    expect(document.elementFromPoint(left + 20, bottom - 5)).toBe(last);
    await userEvent.click(document.documentElement, { position: { x: 2, y: 2 } });
    expect([openLists(), element.open]).toEqual([0, true]);
    close();
  });

  test("show the values that the browser has restored", async () => {
    await show();
    const select = mood();
    // Setting the value sends no event, much as when a browser restores a form. The trigger has to
    // read it again at `pageshow`.
    if (select) select.value = "w";
    window.dispatchEvent(new Event("pageshow"));
    expect($("#mood + .select-trigger")?.textContent).toBe("Wild");
  });

  test("change nothing more on the page once they are drawn", async () => {
    await show();
    const changes = vi.fn();
    const observer = new MutationObserver(changes);
    observer.observe(document.body, { childList: true, subtree: true });
    // This is the one change that the observer should report. A list that redrew itself in answer
    // to it would cause a further call within the four frames.
    document.body.append("a change of the page");
    for (let frame = 0; frame < 4; frame += 1) await nextFrame();
    observer.disconnect();
    expect(changes).toHaveBeenCalledOnce();
  });
});

describe("the options dropdown", () => {
  beforeEach(() => {
    // Profiles and sessions are read from the device's storage, so nothing may be left over from
    // the test before.
    localStorage.clear();
    draw(document.body, html`<button id="rp-options"></button><button id="detail-menu"></button>`);
    optionsDropdown();
  });

  test("belongs to the trigger that opened it and gives the focus back to it", async () => {
    press("#detail-menu");
    // Both triggers control the same dropdown, but just the pressed one may say that it is
    // expanded.
    expect(document.querySelectorAll('[aria-expanded="true"]')).toHaveLength(1);
    expect(document.activeElement).toBe($(".options-profile"));
    // Shift Tab on the first link wraps around to the last entry, and Tab leads back.
    await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
    expect(focused()).toBe("Sign in");
    await userEvent.keyboard("{Tab}");
    expect(document.activeElement).toBe($(".options-profile"));
    press(".options-overlay");
    expect($("#shared-options-dropdown")?.hidden).toBe(true);
    expect(document.activeElement).toBe($("#detail-menu"));
  });

  // The cases are no stored profile, an empty name, and broken JSON. An empty name is shown as it
  // is, while a missing or unreadable profile gives the default name and handle.
  test.each([
    [null, "ZeduzuruRizi", "@rerozora"],
    ['{"name":"","handle":"@mira"}', "", "@mira"],
    ["{", "ZeduzuruRizi", "@rerozora"],
  ])("shows a visitor the profile that is stored on the device: %s", (stored, name, handle) => {
    if (stored) localStorage.setItem("rerozora-profile", stored);
    press("#rp-options");
    expect($(".options-profile strong")?.textContent).toBe(name);
    expect($(".options-profile small")?.textContent).toBe(handle);
  });

  test("shows the member's own name, at first the one from their sign-up, and never another member's", () => {
    const called = () => [$(".options-profile strong"), $(".options-logout")].map((each) => each?.textContent);
    const user = { id: "ana", email: "ana@example.org", user_metadata: { display_name: "Ana Vale" } };
    localStorage.setItem("rerozora.auth.2", JSON.stringify({ user }));
    localStorage.setItem("rerozora-profile", '{"name":"Ben"}');
    press("#rp-options");
    // The stored profile has no owner yet, so "Ben" is passed over for the name in the session.
    // Once the owner's id equals the user's, "ana" here, the stored name is used.
    expect(called()).toEqual(["Ana Vale", "Log Out"]);
    localStorage.setItem("rerozora.account.owner", "ana");
    localStorage.setItem("rerozora-profile", '{"name":"Ana of the Tides"}');
    // The menu stays open throughout, so the session event has to redraw it in place.
    announceNow("rerozora:session");
    expect(called()).toEqual(["Ana of the Tides", "Log Out"]);
    localStorage.clear();
    announceNow("rerozora:session");
    expect(called()).toEqual(["ZeduzuruRizi", "Sign in"]);
  });
});

describe("the editing mode", () => {
  editingMode();
  const edited = vi.fn();

  beforeEach(() => {
    edited.mockClear();
    draw(
      document.body,
      html`<button id="detail-edit">Edit</button>
      <div id="my-creations"><button id="capitals">EDIT CHARACTER</button><button id="profile">Edit profile</button></div>
      <dialog><span class="persona-option"><button id="inside">Edit</button></span></dialog>`,
    );
    for (const button of document.querySelectorAll("button")) {
      // Records the mode at the moment the click arrives, which shows that it was set before the
      // control's own handler ran.
      button.addEventListener("click", () => edited(window.RerozoraEditMode));
    }
  });

  test("is asked for before the page's own Edit runs", () => {
    press("#detail-edit");
    expect(edited).not.toHaveBeenCalled();
    expect(focused()).toBe("Simple");
    press('[data-mode="advanced"]');
    expect(edited.mock.calls).toEqual([["advanced"]]);
    expect($(".edit-mode-dropdown")).toBeNull();
  });

  test("closes on a second press, Escape and scrolling, without a choice", async () => {
    press("#detail-edit");
    press("#detail-edit");
    expect($(".edit-mode-dropdown")).toBeNull();
    press("#capitals");
    await userEvent.keyboard("{Escape}");
    expect(document.activeElement).toBe($("#capitals"));
    press("#capitals");
    // The listener closes the menu at any scroll event, so an event sent by hand will do.
    window.dispatchEvent(new Event("scroll"));
    expect($(".edit-mode-dropdown")).toBeNull();
    expect(edited).not.toHaveBeenCalled();
  });

  test("isn't asked for by other controls, and its menu opens in front of a dialog", () => {
    // "Edit profile" stands in `#my-creations` too, but its label isn't one that asks for a mode,
    // so its click goes straight through.
    press("#profile");
    expect(edited).toHaveBeenCalledOnce();
    document.querySelector("dialog")?.showModal();
    press("#inside");
    // Everything outside a modal dialog is inert and can't take the focus, so this also proves
    // that the menu was put into the dialog.
    expect(focused()).toBe("Simple");
  });
});
