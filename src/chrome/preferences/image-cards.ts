/*
 * Builds the settings cards with which members replace, remove or reset the pictures of the page.
 * Both a button click and a chosen file end in `keep`, which edits the caller's record in place,
 * calls the caller's `save` and redraws the card from the record. The cards and their caller share
 * that one record object, so it must be changed and never swapped for a copy.
 */
import "./image-cards.css";
import { assetAddress, isPictureData } from "../../kit/address";
import { elementOf, html } from "../../kit/html";
import { dataAddressOf, isFitPicture, PICTURE_KINDS } from "../../kit/picture-file";
import { textOf } from "../../kit/read";
import { PICTURE_AREAS, type PictureArea, type PreferencesRecord, replaceFields } from "./record";
import { showStatus } from "./status";

declare global {
  interface Window {
    /**
     * Optional, because it exists only after `imagePickers` has run.
     */
    addRerozoraImagePickers?: typeof addRerozoraImagePickers;
  }
}

const TITLES: Record<PictureArea, string> = {
  background: "Background Image",
  header: "Header Image",
  bottom: "Bottom / Page-End Image",
};
/**
 * 2,097,152 bytes. The message for a refused file names the same limit, so the two have to change
 * together.
 */
const MAX_SIZE = 2 * 1024 * 1024;

/**
 * Adds a card for each picture that members can choose. `save` stores the changed record and applies it. If it returns
 * false, the record gets its old values back.
 */
export function addRerozoraImagePickers(content: Element, prefs: PreferencesRecord, save: () => unknown): void {
  for (const area of PICTURE_AREAS) content.append(imageCard(area, prefs, save));
}

/** For pages that draw their own settings. */
export function imagePickers(): void {
  window.addRerozoraImagePickers = addRerozoraImagePickers;
}

function imageCard(area: PictureArea, prefs: PreferencesRecord, save: () => unknown): HTMLElement {
  const title = TITLES[area];
  const modeKey = `${area}ImageMode` as const;
  const dataKey = `${area}ImageData` as const;
  // The background has two more fields, `background` and `backgroundImage`, which have to change
  // along with its mode and data.
  const isBackground = area === "background";
  const element = elementOf(html`<section class="preference-card appearance-image-card"><h2>${title}</h2>
    <img class="appearance-image-preview" alt="${title} preview"><span class="appearance-image-empty">No image</span>
    <div class="appearance-image-actions">
      <button type="button" class="button quiet" data-act="choose"></button>
      <button type="button" class="button quiet" data-act="remove">Remove</button>
      <button type="button" class="button quiet" data-act="reset">Reset to Default</button></div>
    <input type="file" accept="${PICTURE_KINDS.join()}" aria-label="Choose ${title.toLowerCase()}" hidden></section>`);
  const preview = element.querySelector("img");
  const empty = element.querySelector<HTMLElement>(".appearance-image-empty");
  const choose = element.querySelector('[data-act="choose"]');
  const chooser = element.querySelector("input");
  if (!preview || !empty || !choose || !chooser) return element;

  const refresh = () => {
    const picture = shownPicture(prefs[modeKey], prefs[dataKey]);
    preview.hidden = !picture;
    empty.hidden = Boolean(picture);
    if (picture) preview.src = picture;
    choose.textContent = prefs[modeKey] === "custom" ? "Replace" : "Choose image";
  };
  const keep = (change: PreferencesRecord) => {
    // `replaceFields` empties `prefs` itself, so the old values must be copied first.
    const before = { ...prefs };
    replaceFields(prefs, { ...prefs, ...change });
    // Only an exact false undoes the change. A `save` that returns nothing counts as successful.
    if (save() === false) replaceFields(prefs, before);
    refresh();
  };
  const actions: Record<string, () => void> = {
    choose: () => chooser.click(),
    // An undefined value drops the field, since `replaceFields` skips it: the picture's data goes,
    // and the mode "removed" stays.
    remove: () => keep({ [modeKey]: "removed", [dataKey]: undefined, ...(isBackground && { backgroundImage: false }) }),
    reset: () =>
      keep({
        [modeKey]: undefined,
        [dataKey]: undefined,
        ...(isBackground && { background: "default", backgroundImage: true }),
      }),
  };
  element.addEventListener("click", ({ target }) => {
    // The click that `chooser.click()` causes bubbles up to here too, but its target is an input,
    // so it is ignored.
    if (target instanceof HTMLButtonElement) actions[textOf(target.dataset.act)]?.();
  });
  chooser.addEventListener("change", async () => {
    const file = chooser.files?.[0];
    // A file that can't be read gives "", and so ends in the same message as an unfit one.
    const data = file && isFitPicture(file, MAX_SIZE) ? await dataAddressOf(file).catch(() => "") : "";
    // Empty, so that the same file can be chosen again.
    chooser.value = "";
    if (!file) return;
    if (data) {
      keep({
        [modeKey]: "custom",
        [dataKey]: data,
        ...(isBackground && { background: "image", backgroundImage: true }),
      });
    } else showStatus("Choose a PNG, JPG or WebP image under 2 MB.", "failed");
  });
  refresh();
  return element;
}

/**
 * "removed" wins over any data. Without a mode, or with data that isn't a picture, the default
 * picture is shown.
 */
function shownPicture(mode: unknown, data: unknown): string {
  if (mode === "removed") return "";
  return isPictureData(data) ? String(data) : assetAddress("moonlit-castle.png");
}
