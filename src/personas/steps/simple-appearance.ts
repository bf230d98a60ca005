/*
 * Draws the second step of the simple persona creator, with a picture, age, gender and two short
 * texts. The fields run through the record form, while the picture is held by pictureChoice and
 * reaches the step's data through the `picture` method. Button clicks arrive in one handler that
 * opens or removes the picture or hands the data to the host's callbacks. The screen must exist
 * before the form and the picture are set up, as both look up elements in it.
 */
import { fieldIcon } from "../../chrome/icons/field-icons";
import { icon } from "../../chrome/icons/registry";
import { isAdultNumber } from "../../creators/shared/adult-age";
import { onAction } from "../../creators/shared/controls";
import { type Mountable, type StepController, step } from "../../creators/shared/mounted-step";
import { recordForm, withAllFields } from "../../creators/shared/record-form";
import { cardHead, withPlace } from "../../creators/shared/step-cards";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { publish } from "../../kit/publish";
import type { Fields } from "../../kit/read";
import { ageFault, NOT_ADULT } from "../age-faults";
import { inAllPlaces } from "../persona-record";
import { type Choice, GENDERS, optionsMarkup } from "./options";
import { type PictureChoice, pictureChoice } from "./picture-choice";
import { longText, type SimpleStepOptions, simpleFooter, simpleHead, simpleProgress } from "./simple-frame";

const TEXT_LIMIT = 300;
/** The service doesn't take all of these. The others are converted. */
const KINDS = [...PICTURE_KINDS, "image/gif", "image/avif"];

/**
 * The picture is left out, because it is no plain field. Paths equal the `name` attributes in the
 * screen.
 */
const ENTRIES = [
  { path: "age", limit: 5, fault: ageInDigits },
  { path: "gender" },
  { path: "appearance", limit: TEXT_LIMIT },
  { path: "style", limit: TEXT_LIMIT },
].map(inAllPlaces);

interface SimpleAppearanceOptions extends SimpleStepOptions {
  genderOptions?: readonly Choice[];
  onBack?: (data: Fields) => void;
  onNext?: (data: Fields) => void;
  /**
   * Called after the change has been reported, so `data` already belongs to the new picture.
   */
  onImageSelected?: (file: File, data: Fields) => void;
  onImageRemoved?: (data: Fields) => void;
}

declare global {
  interface Window {
    RerozoraPersonaSimpleAppearance?: Mountable<SimpleAppearanceOptions, StepController>;
  }
}

export function simpleAppearance(): void {
  publish("RerozoraPersonaSimpleAppearance", { mount });
}

const mount = step<SimpleAppearanceOptions>({
  rootClass: "spa-root",
  refusal: "An Element is required to mount Simple Appearance.",
  emptiesRoot: false,
  whole: withAllFields(ENTRIES),
  draw(root, { record, change, getData }, options, signal) {
    // Only a missing list falls back to GENDERS. An empty list from the host is used as it is.
    draw(root, screen(options.genderOptions ?? GENDERS, options.isEdited));
    const form = recordForm(root, signal, { entries: ENTRIES, record, changed: change });
    const picture = pictureChoice(root, signal, {
      chooser: "#spa-file",
      fault: "#spa-image-error",
      kinds: KINDS,
      faultOf,
      show: (choice) => showPicture(root, choice),
      chosen(file) {
        // The map is empty because no entry of the form changed. The call still reports a change,
        // and the picture's values are read through `picture` below.
        change(new Map());
        options.onImageSelected?.(file, getData());
      },
    });
    // Also draws the preview for the first time. A file of a fitting kind wins over the address,
    // and `chosen` isn't called, so showing stored data doesn't count as a change by the member.
    picture.take({ address: record.imageUrl, file: record.imageFile });

    onAction(root, signal, "data-action", (action) => {
      if (action === "image") picture.open();
      if (action === "back") options.onBack?.(getData());
      // Faults hold back only the way forward. Going back passes the data on even when the age is
      // wrong.
      if (action === "next" && form.check()) options.onNext?.(getData());
      if (action !== "remove-image") return;
      picture.remove();
      // The remove button has just been hidden, which would leave keyboard users without a focus.
      // The add button is visible again by now, because `remove` has already redrawn the picture.
      partOf(root, ".spa-add-image").focus();
      change(new Map());
      options.onImageRemoved?.(getData());
    });

    return {
      check: form.check,
      // Read at the time of the call, so the answer follows each choice and removal.
      picture: () => ({
        imageUrl: picture.address(),
        imageFile: picture.file(),
        imageRemoved: picture.isRemoved(),
      }),
      show(now) {
        form.show(now);
        // Data that comes back with the same address must not be taken again: that would revoke
        // the temporary address of a chosen file and reset the removed mark.
        if (now.imageUrl !== picture.address()) picture.take({ address: now.imageUrl, file: now.imageFile });
      },
    };
  },
});

/** A picture that was already uploaded can be replaced here, but not removed. */
function showPicture(root: HTMLElement, choice: PictureChoice): void {
  const address = choice.address();
  partOf(root, ".spa-preview").hidden = !address;
  draw(
    partOf(root, ".spa-preview-picture"),
    html`${address && html`<img src="${address}" alt="Persona image preview">`}`,
  );
  // Preview and add button take turns: with an address the preview shows, with an empty one the
  // button does.
  partOf(root, ".spa-add-image").hidden = address !== "";
  // Files chosen here have a "blob:" address and pass the pattern. An "https:" address doesn't,
  // and neither does an empty one, so the button is hidden for both.
  partOf(root, '[data-action="remove-image"]').hidden = !/^(blob|data):/.test(address);
}

/**
 * pictureChoice asks this before it tries to read the file, so a wrong kind or size is refused
 * early. The result is the message to show, or an empty text.
 */
function faultOf({ type, size }: File): string {
  if (!KINDS.includes(type.toLowerCase())) return "Choose a PNG, JPG, WebP, GIF or AVIF image.";
  // The limit is 8,388,608 bytes, and a file of exactly that size still passes.
  return size > 8 * 1024 * 1024 ? "The image must be 8 MB or smaller." : "";
}

/** An age in words, from the advanced steps, stays valid until the member changes it. */
function ageInDigits(age: string, stored: string): string {
  // Words need at least one character that can't be part of a number. "twenty-five" has its "t",
  // but "25" and "1e2" consist of digits and "e" and are left to isAdultNumber. As soon as the
  // text differs from the stored one, this exception ends.
  const isInWords = age === stored && /[^-+\d.,e\s]/i.test(age) && ageFault(age) === "";
  return age === "" || isAdultNumber(age) || isInWords ? "" : NOT_ADULT;
}

/**
 * The ids "spa-file" and "spa-image-error" are the selectors given to pictureChoice. The file
 * field is out of the tab order, because the buttons with the action "image" open it.
 */
const screen = (genders: readonly Choice[], isEdited?: boolean): Markup => html`
  ${simpleHead("spa", "Back to Basic Info", isEdited)}
  ${simpleProgress("spa", 2)}
  <section class="card step-card spa-panel">
    ${cardHead({
      prefix: "spa",
      head: "card-head",
      symbol: "symbol",
      icon: "person_appearance",
      title: withPlace("2. ", "Appearance"),
      lead: "Add a few details about how they look.",
    })}
    <div class="step-field step-field-wide spa-field spa-image-field">
      <span class="field-label">Image</span>
      <div class="step-picture">
        <div class="spa-preview step-preview" hidden>
          <div class="spa-preview-picture"></div>
          <button type="button" class="spa-edit-image" data-action="image" aria-label="Change persona image">
            ${icon("edit")}
          </button>
        </div>
        <button type="button" class="step-preview spa-add-image" data-action="image" aria-label="Upload persona image">
          ${icon("pictures_avatars", true)}
          <span>Add Image</span>
        </button>
        <button type="button" class="button quiet" data-action="remove-image" hidden>Remove image</button>
      </div>
      <p class="step-fault" id="spa-image-error" role="alert" hidden></p>
      <input type="file" id="spa-file" class="visually-hidden" tabindex="-1" aria-label="Choose a persona image"
        accept="${KINDS.join()}">
    </div>
    <p class="step-caption">Quick Details <span class="step-optional">(optional)</span></p>
    <div class="step-fields">
      <div class="step-field spa-field">
        <label for="spa-age">${fieldIcon("Age")}Age</label>
        <input type="text" id="spa-age" name="age" inputmode="numeric" placeholder="E.g. 25" autocomplete="off"
          aria-describedby="spa-age-error">
        <p class="step-fault" id="spa-age-error" role="alert" hidden></p>
      </div>
      <div class="step-field spa-field">
        <label for="spa-gender">${fieldIcon("Gender")}Gender</label>
        <select id="spa-gender" name="gender">${optionsMarkup("Choose", genders)}</select>
      </div>
      ${longText({
        prefix: "spa",
        place: "spa-field",
        name: "appearance",
        label: "Appearance",
        placeholder: "Height, body type, hair, eyes...",
      })}
      ${longText({
        prefix: "spa",
        place: "spa-field",
        name: "style",
        label: "Style",
        placeholder: "Clothing style, accessories...",
      })}
    </div>
  </section>
  ${simpleFooter("spa", html`<button type="button" class="button spa-next" data-action="next">Next</button>`)}
`;
