/*
 * Builds the card with which a member adds, replaces or removes a creation's picture, and leaves
 * the storing to its host. A chosen file is checked by type, then decoded and turned into a data
 * address, then offered to the host; the card shows the new picture only after the host has stored
 * it. Reading takes time, so a result counts only if no later choice has been started and the
 * draft still has the same owner.
 */
import { icon } from "../../chrome/icons/registry";
import { isPictureData, pictureAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { attributes, draw, elementOf, html } from "../../kit/html";
import { latest } from "../../kit/latest";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { publish } from "../../kit/publish";
import { say } from "../../kit/status";
import { isPicture, pictureData, SMALL, scaleDown, WIDE } from "./picture";
import "./steps.css";
import "./picture-card.css";

/** The card for a creation's picture. Its host stores the picture. */
export interface PictureCardOptions {
  /** A data address or an https address; empty for none. */
  value?: string;
  /** Stores the new picture, or removes it when `value` is empty. Fails when the device can't. */
  onChange?: (value: string) => unknown;
  /** Whose picture it is. If that changes while a file is being read, the picture is dropped. */
  draftId?: () => unknown;
  label?: string;
}

declare global {
  interface Window {
    mountCreatorPicture?: typeof mountCreatorPicture;
  }
}

export function creatorPicture(): void {
  publish("mountCreatorPicture", mountCreatorPicture);
}

export function mountCreatorPicture(parent: Element, options: PictureCardOptions = {}): HTMLElement {
  const { onChange, draftId, label = "Picture" } = options;
  // What the host is known to have stored. It changes only in `keep`, after `onChange` has
  // succeeded, so a failed save leaves the old picture on show.
  let value = options.value ?? "";
  const card = elementOf(html`<section class="card step-card creator-picture-card">
    <header class="step-card-head"><span aria-hidden="true">${icon("pictures_avatars", true)}</span>
      <div><h2>${label}</h2><p class="step-lead">PNG, JPG or WebP. You can also add one later.</p></div></header>
    <div class="creator-picture-preview"></div>
    <input type="file" accept="${PICTURE_KINDS.join()}" aria-label="${label}" hidden>
    <div class="creator-picture-actions"></div>
    <p class="status-line" role="status"></p>
  </section>`);
  const chooser = partOf<HTMLInputElement>(card, "input");
  const status = partOf(card, ".status-line");
  const choices = latest();

  function show(): void {
    const picture = isPictureData(value) ? value : pictureAddress(value);
    draw(
      partOf(card, ".creator-picture-preview"),
      picture ? html`<img src="${picture}" alt="${label} preview">` : html`<span>No picture yet</span>`,
    );
    draw(
      partOf(card, ".creator-picture-actions"),
      html`
        <button type="button" class="button quiet" data-picture="choose">${value ? "Replace" : "Add"} picture</button>
        <button type="button" class="button quiet" data-picture="remove" ${attributes({ hidden: !value })}>
          Remove picture
        </button>
      `,
    );
  }

  // Answers false instead of throwing, so that `choose` can try again with a smaller picture and
  // `remove` can report the failure.
  async function keep(next: string): Promise<boolean> {
    try {
      await onChange?.(next);
    } catch {
      return false;
    }
    value = next;
    // Asked before `show` draws the buttons anew. After a removal the pressed button is hidden and
    // can't hold the focus, so it goes to the one that is always there.
    const focused = card.contains(document.activeElement);
    show();
    if (focused) partOf(card, '[data-picture="choose"]').focus();
    return true;
  }

  async function choose(file: File): Promise<void> {
    const isLatest = choices.start();
    const owner = draftId?.();
    // Without an owner at the start there is nothing to compare, and only the order of choices
    // counts.
    const isCurrent = () => isLatest() && (!owner || draftId?.() === owner);
    if (!PICTURE_KINDS.includes(file.type)) return say(status, "Choose a PNG, JPG or WebP under 2 MB.");
    const picture = (await isPicture(file)) && (await pictureData(file, WIDE).catch(() => ""));
    // Comes before any message or save, so a file that was overtaken changes nothing and says
    // nothing.
    if (!isCurrent()) return;
    if (!picture) return say(status, "This image could not be read.");
    // A device with little room left may still have enough for a small one.
    const isKept = (await keep(picture)) || (await keep(await scaleDown(file, SMALL)));
    say(
      status,
      isKept ? "Picture saved with this local draft." : "Could not save the picture. Check available device storage.",
    );
  }

  async function remove(): Promise<void> {
    choices.drop();
    say(status, (await keep("")) ? "Picture removed." : "Could not save this change.");
  }

  chooser.addEventListener("change", () => {
    // Taken out before the value is emptied, which also empties `files`.
    const file = chooser.files?.[0];
    if (file) void choose(file);
    // Otherwise the browser ignores a member who chooses the same file again.
    chooser.value = "";
  });
  // Listens on the card, because `show` redraws the buttons.
  card.addEventListener("click", (event) => {
    const action = closestTo(event, "[data-picture]")?.dataset.picture;
    if (action === "choose") chooser.click();
    if (action === "remove") void remove();
  });
  show();
  parent.append(card);
  return card;
}
