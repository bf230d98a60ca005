/*
 * Mounts the creator's step for a persona's looks: a portrait, a summary and two cards of short
 * details. The texts run through recordForm and the portrait through pictureChoice, and both
 * report to the host by the same change callback. A chosen file waits in pictureChoice until the
 * host has fetched it with getImageFile, uploaded it and handed the address back with setImageUrl.
 * Until then the step goes on reporting the last address, together with a flag that a picture is
 * pending.
 */
import { icon } from "../../chrome/icons/registry";
import { onAction } from "../../creators/shared/controls";
import { type Mountable, type StepController, type StepOptions, step } from "../../creators/shared/mounted-step";
import { recordForm, withAllFields } from "../../creators/shared/record-form";
import {
  cardHead,
  closingNote,
  type Form,
  fieldsMarkup,
  type GroupFields,
  line,
  sheetRows,
} from "../../creators/shared/step-cards";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { publish } from "../../kit/publish";
import { type PictureChoice, pictureChoice } from "./picture-choice";

/**
 * Both cards store into the same appearance group of the profile, so a key may not occur in both.
 */
const details = (asked: GroupFields<"appearance">) => sheetRows("profile", "appearance", asked, { limit: 1000 });

const PHYSICAL = details({
  height: line("E.g. 161 cm / 5′3″"),
  build: line("Petite, muscular, athletic…"),
  skin_tone: line("Warm olive, deep brown…"),
  eye_color: line("Hazel, grey, violet…"),
  hair_color: line("Black, chestnut, silver…"),
  hair_style: line("Curly, braided, layered…"),
  hair_length: line("Short, shoulder length…"),
  facial_hair: line("Clean-shaven, beard…"),
});

const SIGNATURE = details({
  scars: line("Placement and description…"),
  tattoos: line("Design, location, meaning…"),
  piercings: line("Ears, nose, other…"),
  distinguishing_features: line("Freckles, dimples, birthmarks…"),
  clothing_style: line("Soft knitwear, tactical, elegant…"),
  scent: line("Vanilla, sandalwood, rain…"),
  voice: line("Soft, husky, melodic, deep…"),
});

const DETAILS = [...PHYSICAL, ...SIGNATURE];
/**
 * The summary has a path of its own at the top of the record and a higher limit. It is no sheet
 * row, so its textarea is written by hand in screen() and its name must match this path.
 */
const ENTRIES = [{ path: "appearance", limit: 2000 }, ...DETAILS];
/**
 * The key height gives the id spaa-height. A new key must not be called summary or file, because
 * screen() already uses those ids.
 */
const FORM: Form = { prefix: "spaa", id: ({ key }) => `spaa-${key}` };

export interface AdvancedAppearanceStep extends StepController {
  /** The chosen picture, until it has an address. */
  getImageFile(): File | null;
  setImageUrl(address: unknown): void;
}

interface AdvancedAppearanceOptions extends StepOptions {
  onImageSelected?: (file: File) => void;
  onImageRemoved?: () => void;
}

declare global {
  interface Window {
    RerozoraPersonaAdvancedAppearance?: Mountable<AdvancedAppearanceOptions, AdvancedAppearanceStep> & {
      FIELDS: readonly string[];
    };
  }
}

export function advancedAppearance(): void {
  // The published list holds the keys of the details only, without the summary and the portrait.
  // It is frozen because every script on the page shares it.
  publish("RerozoraPersonaAdvancedAppearance", { mount, FIELDS: Object.freeze(DETAILS.map(({ key }) => key)) });
}

const mount = step<AdvancedAppearanceOptions, Pick<AdvancedAppearanceStep, "getImageFile" | "setImageUrl">>({
  rootClass: "spaa-root",
  refusal: "Appearance root must be an Element.",
  emptiesRoot: true,
  whole: withAllFields(ENTRIES),
  event: { name: "rerozora:persona-advanced-appearance-change", detail: { section: "appearance" } },
  draw(root, { record, change }, { onImageSelected, onImageRemoved }, signal) {
    /** The address of the last uploaded picture. It stays until a newly chosen file has an address, too. */
    let address = record.image_url;
    // The markup has to be there first, since the form and the picture chooser below look for
    // their elements in root.
    draw(root, screen());
    const form = recordForm(root, signal, { entries: ENTRIES, record, changed: change });
    const picture = pictureChoice(root, signal, {
      chooser: "#spaa-file",
      fault: "#spaa-file-error",
      kinds: PICTURE_KINDS,
      faultOf,
      show: (choice) => showPicture(root, choice),
      chosen(file) {
        onImageSelected?.(file);
        // The map is empty because no text has changed. The call is still needed, as it tells the
        // host that a picture is now pending.
        change(new Map());
      },
    });
    picture.take({ address });

    // The address is stored before change is called, so a host that reads the step in answer to
    // the change gets the new one.
    function setImageUrl(next: unknown): void {
      address = next;
      picture.take({ address });
      change(new Map());
    }

    onAction(root, signal, "data-spaa-action", (action) => {
      if (action === "choose") picture.open();
      if (action !== "remove") return;
      address = "";
      picture.remove();
      // The remove button is hidden while there is no picture, so keyboard focus would be lost if
      // it stayed there.
      partOf(root, '[data-spaa-action="choose"]').focus();
      onImageRemoved?.();
      change(new Map());
    });

    return {
      // A record without a picture may hold null or nothing here; the host gets an empty text in
      // both cases.
      picture: () => ({ image_url: address ?? "" }),
      about: () => ({ imagePending: picture.file() !== null }),
      show(now) {
        form.show(now);
        // While a chosen file waits, the record still holds the old address. Taking that address
        // again on each show would put the old picture in place of the new choice, so only a
        // different address is taken.
        if (now.image_url !== address) {
          address = now.image_url;
          picture.take({ address });
        }
      },
      more: { getImageFile: picture.file, setImageUrl },
    };
  },
});

/**
 * Runs on each change of the choice. Without an address it draws the placeholder and hides the
 * remove button, so the two can't disagree.
 */
function showPicture(root: HTMLElement, choice: PictureChoice): void {
  const address = choice.address();
  draw(
    partOf(root, ".spaa-preview"),
    address ? html`<img src="${address}" alt="Selected persona portrait">` : NO_PICTURE(),
  );
  partOf(root, '[data-spaa-action="remove"]').hidden = !address;
}

/**
 * An empty text means that the file is accepted. The limit is 10,485,760 bytes, and a file of
 * exactly that size still passes. The kind is checked first, so a large file of a wrong kind gets
 * the message about its kind.
 */
function faultOf({ type, size }: File): string {
  if (!PICTURE_KINDS.includes(type)) return "Please choose a JPG, PNG or WebP image.";
  return size > 10 * 1024 * 1024 ? "Choose an image under 10 MB." : "";
}

const NO_PICTURE = (): Markup => html`${icon("pictures_avatars", true)}<span>No image yet</span>`;

/**
 * The ids spaa-file and spaa-file-error and the values of data-spaa-action are looked up in mount,
 * so both places must change together. The accept list only filters the file dialog; faultOf still
 * has to check what was chosen.
 */
const screen = (): Markup => html`
  <section class="card step-card spaa-card">
    ${cardHead({
      prefix: "spaa",
      head: "card-head",
      symbol: "badge",
      icon: "person_appearance",
      eyebrow: "YOUR PERSONA",
      title: "Their Appearance",
      lead: "Give your persona a face, a style, a presence.",
    })}
    <section class="step-section spaa-portrait">
      <h3>Portrait <span class="step-optional">OPTIONAL</span></h3>
      <div class="step-picture">
        <div class="spaa-preview step-preview" role="group" aria-label="Persona portrait preview"></div>
        <div class="step-picture-actions">
          <button type="button" class="button quiet" data-spaa-action="choose">Choose Image</button>
          <button type="button" class="button quiet" data-spaa-action="remove" hidden>Remove image</button>
          <p class="step-hint">JPG, PNG or WebP<br>Up to 10 MB</p>
        </div>
      </div>
      <input type="file" id="spaa-file" hidden aria-label="Choose persona image"
        accept="image/jpeg,image/png,image/webp,.jpg,.jpeg,.png,.webp">
      <p class="step-fault" id="spaa-file-error" role="alert" hidden></p>
    </section>
    <section class="step-section">
      <h3>Overall Appearance <span class="step-optional">OPTIONAL</span></h3>
      <div class="step-fields">
        <div class="step-field step-field-wide spaa-field">
          <label for="spaa-summary">Appearance Summary</label>
          <textarea id="spaa-summary" name="appearance" rows="4" aria-describedby="spaa-summary-count"
            placeholder="Their overall look, posture, expression and signature presence…"></textarea>
          <p class="step-count" id="spaa-summary-count"></p>
        </div>
      </div>
    </section>
  </section>
  <section class="card step-card spaa-card">
    ${cardHead({
      prefix: "spaa",
      head: "card-head",
      symbol: "badge",
      icon: "distinguishing_features",
      eyebrow: "PHYSICAL PROFILE",
      title: "Physical Features",
      lead: "The little details that make them recognisable.",
    })}
    ${fieldsMarkup(FORM, PHYSICAL)}
  </section>
  <section class="card step-card spaa-card">
    ${cardHead({
      prefix: "spaa",
      head: "card-head",
      symbol: "badge",
      icon: "style",
      eyebrow: "SIGNATURE DETAILS",
      title: "Details & Style",
      lead: "Markings, clothing and signature presence.",
    })}
    ${fieldsMarkup(FORM, SIGNATURE)}
  </section>
  ${closingNote(
    "spaa",
    "Every appearance detail is optional. You can edit these later or switch back to Simple Creation without losing your work.",
  )}
`;
