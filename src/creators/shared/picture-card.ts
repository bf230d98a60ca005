import { isPictureData, pictureAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { attributes, draw, elementOf, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { dataAddressOf, isFitPicture, isReadablePicture, PICTURE_KINDS } from "../../kit/picture-file";
import { publish } from "../../kit/publish";
import { say } from "../../kit/status";
import "./picture-card.css";

/** The card through which a creation gets its picture. Where the picture is kept is the host's matter. */
export interface PictureCardOptions {
  /** A data address or an https address; empty for none. */
  value?: string;
  /** Keeps the new picture (empty: removed). A failure means that it could not be kept. */
  onChange?: (value: string) => unknown;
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
  const { onChange, label = "Picture" } = options;
  let value = options.value ?? "";
  const card = elementOf(html`<section class="card creator-picture-card">
    <h3>${label}</h3>
    <div class="creator-picture-preview"></div>
    <input type="file" accept="${PICTURE_KINDS.join()}" aria-label="${label}" hidden>
    <div class="creator-picture-actions"></div>
    <p class="status-line" role="status"></p>
  </section>`);
  const chooser = partOf<HTMLInputElement>(card, "input");
  const status = partOf(card, ".status-line");

  function show(): void {
    const picture = isPictureData(value) ? value : pictureAddress(value);
    draw(
      partOf(card, ".creator-picture-preview"),
      picture ? html`<img src="${picture}" alt="${label} preview">` : html`<span>No picture yet</span>`,
    );
    draw(
      partOf(card, ".creator-picture-actions"),
      html`<button type="button" class="button quiet" data-picture="choose">${value ? "Replace" : "Add"} picture</button>
        <button type="button" class="button quiet" data-picture="remove" ${attributes({ hidden: !value })}>Remove picture</button>`,
    );
  }

  async function keep(next: string, done: string, failed: string): Promise<void> {
    try {
      await onChange?.(next);
    } catch {
      say(status, failed);
      return;
    }
    value = next;
    chooser.value = "";
    const focused = card.contains(document.activeElement);
    show();
    if (focused) partOf(card, '[data-picture="choose"]').focus();
    say(status, done);
  }

  async function choose(file: File): Promise<void> {
    if (!isFitPicture(file)) return say(status, "Choose a PNG, JPG or WebP under 2 MB.");
    const picture = await dataAddressOf(file).catch(() => "");
    if (!(await isReadablePicture(picture))) return say(status, "This image could not be read.");
    await keep(
      picture,
      "Picture saved with this local draft.",
      "Could not save the picture. Check available device storage.",
    );
  }

  chooser.addEventListener("change", () => {
    const file = chooser.files?.[0];
    if (file) void choose(file);
  });
  card.addEventListener("click", (event) => {
    const action = closestTo(event, "[data-picture]")?.dataset.picture;
    if (action === "choose") chooser.click();
    if (action === "remove") void keep("", "Picture removed.", "Could not save this change.");
  });
  show();
  parent.append(card);
  return card;
}
