/*
 * Tests the settings screens and the picture cards by using their controls as a member would, then
 * looking at the stored record, the root element and the page. It needs a browser that applies
 * style sheets, since some checks read computed styles and visibility. `open` draws a whole
 * settings screen, while `choose` draws only the picture cards, with a record and a `save` of the
 * test's own. The tests share one document and one `localStorage`.
 */
import { beforeEach, expect, test } from "vitest";
import "../../page/theme.css";
import { draw, elementOf, html } from "../../kit/html";
import { applyPreferences } from "./apply";
import { addRerozoraImagePickers } from "./image-cards";
import { PREFERENCES_KEY, type PreferencesRecord } from "./record";
import { settingsPage } from "./settings/settings-page";

const stored = () => JSON.parse(localStorage.getItem(PREFERENCES_KEY) ?? "null");
const status = () => document.querySelector("#app-settings-status")?.textContent;

/**
 * `settingsPage` takes no arguments, so the view must be in the address, and the elements to fill
 * must be in the document, before it runs.
 */
function open(view: string): void {
  history.replaceState(null, "", `settings.html?view=${view}`);
  draw(
    document.body,
    html`<main class="app app-settings"><a id="settings-back" href="#">‹</a><h1 id="settings-heading"></h1>
      <p id="settings-caption"></p><div id="settings-content"></div><p id="app-settings-status"></p></main>`,
  );
  settingsPage();
}

// Without this, a choice stored by one test would be the starting point of the next.
beforeEach(() => localStorage.removeItem(PREFERENCES_KEY));

test("each choice is stored and applied at once", () => {
  open("appearance");
  // `applyPreferences` only updates a meta element that is already there, so the test adds one, in
  // a colour other than the expected one.
  document.head.append(elementOf(html`<meta name="theme-color" content="#140d1d">`));
  document.querySelector<HTMLElement>('[data-choices="theme"] [data-value="light"]')?.click();
  document.querySelector<HTMLElement>('[data-preference="compact"]')?.click();
  // Nobody chose `popupChime`: it comes from the defaults, which are stored with the first change.
  expect(stored()).toMatchObject({ theme: "light", compact: true, popupChime: true });
  expect(document.documentElement.dataset).toMatchObject({ appTheme: "light", appCompact: "on" });
  expect(document.querySelector("meta[name=theme-color]")?.getAttribute("content")).toBe("#f2e9fa");
  expect(document.querySelectorAll('[data-choices="theme"] .active')).toHaveLength(1);
  expect(status()).toBe("Preferences saved on this device.");
});

test.each(["appearance", "accessibility"])("every control of %s changes how the app looks", (view) => {
  open(view);
  // `cloneNode` without an argument leaves out the children, so only the attributes and inline
  // style of the root element are compared. A control that merely changes its own appearance would
  // fail.
  const look = () => (document.documentElement.cloneNode() as Element).outerHTML;
  // Active buttons are left out, because choosing the same value again changes nothing.
  const controls = [...document.querySelectorAll<HTMLElement>("[data-choices] button:not(.active), [data-preference]")];
  for (const control of controls) {
    const before = look();
    if (control instanceof HTMLSelectElement) {
      // A script that moves the selection causes no event, so the change event has to be sent by
      // hand. The step presumes that the chosen option isn't the last.
      control.selectedIndex += 1;
      control.dispatchEvent(new Event("change", { bubbles: true }));
    } else control.click();
    expect(look(), control.parentElement?.textContent ?? "").not.toBe(before);
  }
  // With no controls found, the loop would pass without having checked anything.
  expect(controls.length).toBeGreaterThan(2);
});

// The two events stand for the two phases: "input" comes during the drag and may only update the
// text beside the slider, "change" comes at its end and stores. The stored value must be the
// number 35, not the text "35".
test("a volume is shown while it is dragged, and stored when it is released", () => {
  open("audio");
  const range = document.querySelector<HTMLInputElement>('[data-preference="soundVolume"]');
  if (!range) throw new Error("The screen has no volume.");
  range.value = "35";
  range.dispatchEvent(new Event("input", { bubbles: true }));
  expect([range.nextElementSibling?.textContent, stored()]).toEqual(["35%", null]);
  range.dispatchEvent(new Event("change", { bubbles: true }));
  expect(stored().soundVolume).toBe(35);
});

test("an unknown view is an empty screen with a way back", () => {
  open("elsewhere");
  expect(document.title).toBe("Settings · ZeduzuruRizi");
  expect(document.querySelector<HTMLAnchorElement>("#settings-back")?.href).toMatch(
    /settings\.html\?view=preferences$/,
  );
  expect(document.querySelector("#settings-content")?.childElementCount).toBe(0);
});

// Two things guard against a slip: the focus starts on Cancel, and the delete button is disabled.
// The end is polled, since the dialog may leave the page a moment after the click.
test("deleting an account can't be started by accident", async () => {
  open("account");
  document.querySelector<HTMLElement>("[data-delete-account]")?.click();
  const dialog = document.querySelector("dialog");
  expect(document.activeElement?.textContent).toBe("Cancel");
  expect(dialog?.querySelector<HTMLButtonElement>("button.danger")?.disabled).toBe(true);
  (document.activeElement as HTMLElement).click();
  await expect.poll(() => document.querySelector("dialog")).toBeNull();
});

/**
 * The bytes are all zero. Only the size and the type differ between the cases.
 */
const picture = (size: number, type = "image/png") => new File([new Uint8Array(size)], "room.png", { type });

async function choose(record: PreferencesRecord, file: File, save: () => unknown): Promise<HTMLElement> {
  draw(document.body, html`<p id="app-settings-status"></p><section></section>`);
  const content = document.querySelector("section") as HTMLElement;
  addRerozoraImagePickers(content, record, save);
  // The first input belongs to the background card, because "background" comes first in
  // `PICTURE_AREAS`.
  const chooser = content.querySelector("input") as HTMLInputElement;
  // A file input takes no path from a script, but it does take the file list of a `DataTransfer`.
  const chosen = new DataTransfer();
  chosen.items.add(file);
  chooser.files = chosen.files;
  chooser.dispatchEvent(new Event("change"));
  // The change handler empties the value once it has dealt with the file, so this waits for the
  // reading to end. The pause after it leaves time for the rest.
  await expect.poll(() => chooser.value).toBe("");
  await new Promise((done) => setTimeout(done, 20));
  return content;
}

test("the member's own picture is behind the page until it is removed", async () => {
  const record: PreferencesRecord = {};
  // This returns undefined, which the card doesn't take for a failure.
  const save = () => localStorage.setItem(PREFERENCES_KEY, JSON.stringify(record));
  // 1,097,152 bytes, well under the limit of 2,097,152.
  const content = await choose(record, picture(2 * 1024 * 1024 - 1_000_000), save);
  expect(record).toMatchObject({ background: "image", backgroundImage: true, backgroundImageMode: "custom" });
  expect(content.querySelector('[data-act="choose"]')?.textContent).toBe("Replace");
  applyPreferences();
  expect(getComputedStyle(document.body, "::before").backgroundImage).toContain("data:image/png");
  content.querySelector<HTMLElement>('[data-act="remove"]')?.click();
  // Removal leaves the background style at "image" and turns the picture off through
  // `backgroundImage`. A reset, further down, sets both back to their defaults and drops the mode.
  expect(record).toEqual({ background: "image", backgroundImage: false, backgroundImageMode: "removed" });
  expect(content.querySelector("img")?.checkVisibility()).toBe(false);
  content.querySelector<HTMLElement>('[data-act="reset"]')?.click();
  expect(record).toEqual({ background: "default", backgroundImage: true });
});

// The last column is the expected message, or undefined where the test doesn't look at it. In the
// first case the picture is fit, but `save` returns false. The last file is one byte over the
// limit.
test.each([
  ["a device without room puts the picture before it back", picture(10), () => false, undefined],
  ["a picture of another kind is refused", picture(10, "image/gif"), () => true, /^Choose a PNG, JPG or WebP/],
  ["a picture over 2 MB is refused", picture(2 * 1024 * 1024 + 1), () => true, /^Choose a PNG, JPG or WebP/],
])("%s", async (_, file, save, complaint) => {
  // The record doesn't start empty, so that old values put back can be told from values merely
  // deleted.
  const record = { backgroundImageMode: "removed" };
  await choose(record, file, save);
  expect(record).toEqual({ backgroundImageMode: "removed" });
  if (complaint) expect(status()).toMatch(complaint);
});
