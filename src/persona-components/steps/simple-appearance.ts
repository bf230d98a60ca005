/*
 * Mounts the second step of the simple creator, which collects age, gender, two short texts and a
 * picture, and publishes it on window. The variable data holds the raw state: entries and a picked
 * file write to it, show() brings the page in line with it, and getData hands out a trimmed copy.
 * Pictures go through takePicture, which keeps file, address and removal mark consistent. Changes
 * are reported by onDraftChange, and Next passes only if the age is acceptable.
 */
import { icon } from "../../chrome/icons/registry";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { publish } from "../../kit/publish";
import { type Fields, wordOf } from "../../kit/read";
import { isAdultNumber, minorAge, NOT_ADULT } from "../age-rules";
import { type Choice, GENDERS, optionsMarkup } from "./options";
import { previewAddress } from "./preview-address";
import { longText, simpleFooter, simpleHead, simpleProgress } from "./simple-frame";
import { type Mountable, mountable, onAction, onEntry, type StepOptions, showFault } from "./step-kit";

const TEXT_LIMIT = 300;
/** More than the service takes: the host says so when it has to send one. */
const KINDS = [...PICTURE_KINDS, "image/gif", "image/avif"];

/**
 * While imageFile is set, imageUrl is the address of its preview; otherwise it is the address the
 * host gave, if there was one. imageRemoved is true only after the member has removed the picture
 * and until another one is taken.
 */
export interface Looks extends Fields {
  age: string;
  gender: string;
  appearance: string;
  style: string;
  imageUrl: string;
  imageFile: File | null;
  imageRemoved: boolean;
}

export interface SimpleAppearanceStep {
  getData(): Looks;
  setData(data: Fields): void;
}

interface SimpleAppearanceOptions extends StepOptions {
  genderOptions?: readonly Choice[];
  onDraftChange?: (data: Looks) => void;
  onBack?: (data: Looks) => void;
  onNext?: (data: Looks) => void;
  onImageSelected?: (file: File, data: Looks) => void;
  onImageRemoved?: (data: Looks) => void;
}

declare global {
  interface Window {
    RerozoraPersonaSimpleAppearance?: Mountable<SimpleAppearanceOptions, SimpleAppearanceStep>;
  }
}

export function simpleAppearance(): void {
  publish("RerozoraPersonaSimpleAppearance", { mount });
}

const mount = mountable<SimpleAppearanceOptions, SimpleAppearanceStep>({
  rootClass: "spa-root",
  refusal: "An Element is required to mount Simple Appearance.",
  emptiesRoot: false,
  draw(root, options, life) {
    const { initialData = {}, genderOptions = GENDERS, onDraftChange } = options;
    const preview = previewAddress(life);
    // textsFrom leaves the picture blank, so takePicture has to follow before the first show().
    let data = textsFrom(initialData);
    /** An age in words, from the advanced method, stays valid as long as nobody changes it. */
    let givenAge = data.age;

    // Trims the copy and leaves the state alone, so a space at the end of a half-typed sentence
    // isn't taken away from the member.
    const getData = (): Looks => ({
      ...data,
      age: data.age.trim(),
      appearance: data.appearance.trim(),
      style: data.style.trim(),
    });
    const tell = () => onDraftChange?.(getData());

    // Replaces the whole picture state. The old preview is released first, then a file of an
    // accepted kind gets a new one; anything else counts as no file and the given address is used.
    // An empty object therefore clears the picture.
    function takePicture(from: Fields): void {
      preview.release();
      const file = from.imageFile;
      const isPicture = file instanceof File && KINDS.includes(file.type.toLowerCase());
      data.imageFile = isPicture ? file : null;
      data.imageUrl = isPicture ? preview.show(file) : wordOf(from.imageUrl);
      data.imageRemoved = false;
    }

    function show(): void {
      const { imageUrl, imageFile } = data;
      for (const name of ["age", "appearance", "style"] as const) {
        const field = partOf<HTMLInputElement>(root, `#spa-${name}`);
        // Needed after setData and on mount; a field that already shows the right text is left
        // alone.
        if (field.value !== data[name]) field.value = data[name];
      }
      partOf(root, ".spa-preview").hidden = !imageUrl;
      draw(
        partOf(root, ".spa-preview-picture"),
        html`${imageUrl && html`<img src="${imageUrl}" alt="Persona image preview">`}`,
      );
      partOf(root, ".spa-add-image").hidden = imageUrl !== "";
      // Offered just for a picked file. A picture known only by its address can be changed here
      // but not removed.
      partOf(root, '[data-action="remove-image"]').hidden = !imageUrl || !imageFile;
      showCounts();
    }

    function showCounts(): void {
      for (const name of ["appearance", "style"] as const) {
        partOf(root, `#spa-${name}-count`).textContent = `${data[name].length}/${TEXT_LIMIT}`;
      }
    }

    const age = () => partOf<HTMLInputElement>(root, "#spa-age");
    // An empty age passes, as the field is optional. A number has to satisfy isAdultNumber, and
    // words pass only while they are still exactly what was given: once the member changes a
    // single letter, the exception no longer holds.
    function checkAge(): boolean {
      const isFit = !data.age || isAdultNumber(data.age) || (data.age === givenAge && isInWords(givenAge));
      showFault(age(), partOf(root, "#spa-age-error"), isFit ? "" : NOT_ADULT);
      return isFit;
    }

    function showPictureFault(text: string): void {
      const fault = partOf(root, "#spa-image-error");
      fault.textContent = text;
      fault.hidden = !text;
    }

    // A refused file ends here, so the picture chosen earlier stays in place beside the message.
    // An accepted one is stored and shown before the host hears of it, first through onDraftChange
    // and then through onImageSelected.
    function choose(file: File): void {
      const fault = faultOf(file);
      showPictureFault(fault);
      if (fault) return;
      takePicture({ imageFile: file });
      show();
      tell();
      options.onImageSelected?.(file, getData());
    }

    // Must come before show(), which reads the address and the file to decide what is visible.
    takePicture(initialData);
    draw(root, screen(genderOptions, data.gender));
    show();

    const chooser = partOf<HTMLInputElement>(root, "#spa-file");
    chooser.addEventListener(
      "change",
      () => {
        // An empty list, as after a cancelled choice, changes nothing.
        const file = chooser.files?.[0];
        if (file) choose(file);
        // The same file can then be chosen again.
        chooser.value = "";
      },
      { signal: life },
    );
    onEntry(root, life, (field) => {
      if (field.name === "gender") data.gender = field.value;
      if (field.name === "age") data.age = field.value;
      if (field.name === "appearance") data.appearance = field.value;
      if (field.name === "style") data.style = field.value;
      // The age is checked while typing only if it is already marked as invalid. A "2" on the way
      // to "25" thus raises no fault, yet a shown fault goes away as soon as the age fits.
      if (field === age() && field.getAttribute("aria-invalid") === "true") checkAge();
      showCounts();
      tell();
    });
    onAction(root, life, "data-action", (action) => {
      if (action === "image") chooser.click();
      if (action === "back") options.onBack?.(getData());
      if (action === "next") {
        if (checkAge()) options.onNext?.(getData());
        else age().focus();
      }
      if (action !== "remove-image") return;
      // takePicture resets imageRemoved to false, so the mark can only be set after it.
      takePicture({});
      data.imageRemoved = true;
      show();
      // The remove button has just been hidden, so the focus moves to the add button, which show()
      // has made visible again.
      partOf(root, ".spa-add-image").focus();
      tell();
      options.onImageRemoved?.(getData());
    });

    return {
      getData,
      // Replaces the texts completely, so a key missing in given empties its field. The picture is
      // different: it is carried over unless given has its own imageUrl, and a lone imageFile
      // doesn't change it.
      setData(given) {
        const { imageUrl, imageFile, imageRemoved } = data;
        data = { ...textsFrom(given), imageUrl, imageFile, imageRemoved };
        // The new age becomes the one that may stay in words, and checkAge below depends on that.
        givenAge = data.age;
        if (Object.hasOwn(given, "imageUrl")) takePicture(given);
        // show() doesn't cover the gender. A value that isn't among the options leaves the select
        // blank while data still keeps it.
        partOf<HTMLSelectElement>(root, "#spa-gender").value = data.gender;
        show();
        checkAge();
        tell();
      },
    };
  },
});

/**
 * The kind is checked before the size, so a file with both faults gets the message about its kind.
 * The limit is 8,388,608 bytes, and a file of exactly that size passes.
 */
function faultOf({ type, size }: File): string {
  if (!KINDS.includes(type.toLowerCase())) return "Choose a PNG, JPG, WebP, GIF or AVIF image.";
  return size > 8 * 1024 * 1024 ? "The image must be 8 MB or smaller." : "";
}

const textsFrom = (given: Fields): Looks => ({
  age: wordOf(given.age),
  gender: wordOf(given.gender),
  appearance: wordOf(given.appearance).slice(0, TEXT_LIMIT),
  style: wordOf(given.style).slice(0, TEXT_LIMIT),
  imageUrl: "",
  imageFile: null,
  imageRemoved: false,
});

/**
 * Digits, signs, dots, commas and the letter e alone count as an attempt at a number, so "25",
 * "1e3" and an empty text are not words, whereas "mid-30s" gets past the pattern. minorAge must
 * then find nothing to object to either.
 */
const isInWords = (age: string): boolean => !/^\s*[-+\d.,e]*\s*$/i.test(age) && minorAge(age) === "";

/**
 * The gender is selected in the markup, while the texts and the picture are left for show() to
 * fill in. The age's maxlength restrains typing only, so a longer age in words from the host still
 * appears in full.
 */
const screen = (genders: readonly Choice[], gender: string): Markup => html`
  ${simpleHead("spa", "Back to Basic Info")}
  ${simpleProgress("spa", 2)}
  <section class="card step-card spa-panel">
    <h2>2. Appearance</h2>
    <p class="step-caption">Add a few details about how they look.</p>
    <div class="step-field step-field-wide spa-field spa-image-field">
      <span class="field-label">Image</span>
      <div class="step-picture">
        <div class="spa-preview step-preview" hidden>
          <div class="spa-preview-picture"></div>
          <button type="button" class="spa-edit-image" data-action="image" aria-label="Change persona image">${icon("edit")}</button>
        </div>
        <button type="button" class="step-preview spa-add-image" data-action="image" aria-label="Upload persona image">${icon("pictures_avatars", true)}<span>Add Image</span></button>
        <button type="button" class="button quiet" data-action="remove-image" hidden>Remove image</button>
      </div>
      <p class="step-fault" id="spa-image-error" role="alert" hidden></p>
      <input type="file" id="spa-file" class="visually-hidden" tabindex="-1" aria-label="Choose a persona image"
        accept="${KINDS.join()}">
    </div>
    <p class="step-caption">Quick Details <span class="step-optional">(optional)</span></p>
    <div class="step-fields">
      <div class="step-field spa-field"><label for="spa-age">Age</label>
        <input type="text" id="spa-age" name="age" inputmode="numeric" maxlength="5" placeholder="E.g. 25" autocomplete="off" aria-describedby="spa-age-error">
        <p class="step-fault" id="spa-age-error" role="alert" hidden></p></div>
      <div class="step-field spa-field"><label for="spa-gender">Gender</label>
        <select id="spa-gender" name="gender">${optionsMarkup("Choose", genders, gender)}</select></div>
      ${longText({ prefix: "spa", place: "spa-field", name: "appearance", label: "Appearance", placeholder: "Height, body type, hair, eyes...", limit: TEXT_LIMIT })}
      ${longText({ prefix: "spa", place: "spa-field", name: "style", label: "Style", placeholder: "Clothing style, accessories...", limit: TEXT_LIMIT })}
    </div>
  </section>
  ${simpleFooter("spa", html`<button type="button" class="button spa-next" data-action="next">Next</button>`)}`;
