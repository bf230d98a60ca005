/*
 * Draws the portrait card and runs its controls. A chosen file is checked, scaled down and handed
 * to the desk, and the preview is then drawn from what the desk holds, not from the file. `choose`
 * and the remove button both end in `keep`, which stores the picture and reports the result.
 * Reading a file takes time, so `choices` and the draft's id decide whether its result is still
 * wanted.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { isPictureData, pictureAddress } from "../../kit/address";
import { draw, html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { say } from "../../kit/status";
import { SMALL, scaleDown } from "../shared/picture";
import { characterNow } from "./draft";
import { sheetHead } from "./sheet-card";
import type { StepTools } from "./step-page";

/**
 * In bytes: 12 × 1,048,576 = 12,582,912. A file of exactly this size is still accepted.
 */
const MAX_SIZE = 12 * 1024 * 1024;

export const portraitCard = (): Markup => html`
  <section class="card step-card" aria-labelledby="portrait-title">
    ${sheetHead({
      id: "portrait-title",
      icon: "pictures_avatars",
      eyebrow: "YOUR CHARACTER",
      title: "Character Portrait",
      lead: "Give your character a face.",
    })}
    <div class="step-picture">
      <div class="step-preview" id="portrait-preview" role="img"></div>
      <div class="step-picture-actions">
        <button type="button" class="button quiet creator-foot-button" id="portrait-upload">
          <span>Add Image</span>
          <small>JPG, PNG or WebP</small>
        </button>
        <button type="button" class="button quiet" id="portrait-remove">Remove image</button>
      </div>
    </div>
    <input type="file" id="portrait-file" hidden accept="image/jpeg,image/png,image/webp"
      aria-label="Choose character portrait">
    <p class="step-hint">Optional. Portraits are private until your character is published.</p>
    <p class="status-line" id="portrait-message" role="status"></p>
  </section>
`;

/** The controls that choose a portrait, scale it down, keep it with the draft, and remove it. */
export function portrait(root: HTMLElement, { desk, change }: StepTools): () => void {
  const chooser = partOf<HTMLInputElement>(root, "#portrait-file");
  const message = partOf(root, "#portrait-message");
  const choices = latest();

  function show(): void {
    const picture = desk.picture();
    const address = isPictureData(picture) ? picture : pictureAddress(picture);
    const preview = partOf(root, "#portrait-preview");
    preview.ariaLabel = address ? "Selected character portrait preview" : "No portrait selected";
    draw(
      preview,
      address
        ? html`<img id="portrait-image" src="${address}" alt="Selected character portrait">`
        : html`${icon("pictures_avatars", true)}<span>Portrait Preview</span>`,
    );
    // Depends on the stored picture, not on the address, so a picture that can't be shown can
    // still be removed.
    partOf<HTMLButtonElement>(root, "#portrait-remove").disabled = !picture;
  }

  function keep(picture: string, done: string): void {
    const isKept = desk.changePicture(picture);
    if (isKept) change(new Map());
    // Runs after a failure too, so the preview shows what is really stored.
    show();
    if (isKept) say(message, done);
    else say(message, "Could not save the picture. Check available device storage.", "failed");
  }

  async function choose(file: File): Promise<void> {
    // Starts before the checks, so even a refused file replaces an earlier one that is still being
    // read.
    const isLatest = choices.start();
    const draftId = () => characterNow(accountStore).id;
    // Read before the wait, to compare afterwards. A draft without an id may receive its first one
    // meanwhile, so an empty owner doesn't count as a change of character.
    const owner = draftId();
    if (!PICTURE_KINDS.includes(file.type)) return say(message, "Please choose a JPG, PNG, or WebP file.", "failed");
    if (file.size > MAX_SIZE) return say(message, "Please choose a picture of up to 12 MB.", "failed");
    // A failed read becomes an empty text, which is reported below only if this choice still
    // counts.
    const picture = await scaleDown(file, SMALL).catch(() => "");
    // The member may have opened another character while the file was read.
    if (!isLatest() || (owner && draftId() !== owner)) return;
    if (!picture) return say(message, "Could not read that image. Please try another file.", "failed");
    keep(picture, "Portrait added. It will be uploaded when you save your character to your account.");
  }

  chooser.addEventListener("change", () => {
    const file = chooser.files?.[0];
    if (file) void choose(file);
    // Otherwise the browser ignores a member who chooses the same file again.
    chooser.value = "";
  });
  partOf(root, "#portrait-upload").addEventListener("click", () => chooser.click());
  partOf(root, "#portrait-remove").addEventListener("click", () => {
    // Without this, a file that is still being read would bring a picture back after the removal.
    choices.drop();
    keep("", "Portrait removed from this draft.");
    // The remove button is now disabled if the removal worked, so keyboard focus needs another
    // place.
    partOf(root, "#portrait-upload").focus();
  });
  show();
  // Lets the caller redraw the preview when the desk's picture changes elsewhere.
  return show;
}
