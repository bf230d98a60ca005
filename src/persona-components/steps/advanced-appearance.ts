/*
 * Draws the appearance step of the advanced creator and holds its state: the detail texts, the
 * summary and the portrait. Entries go into that state first, and `tell` then reports a fresh
 * `getData` through the callback and a bubbling event. The portrait is either an address or a
 * chosen file still waiting for one; choosing a file leaves the older address in the data until
 * `setImageUrl` or a removal settles it. The other groups of the profile are carried along, so
 * that the step hands back a whole profile.
 */
import { icon } from "../../chrome/icons/registry";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { publish } from "../../kit/publish";
import { type Fields, recordOf, wordOf } from "../../kit/read";
import { cardHead, closingNote, type Form, fieldsMarkup, line } from "./fields";
import { previewAddress } from "./preview-address";
import { type Mountable, mountable, onAction, onEntry, type StepOptions } from "./step-kit";

const PHYSICAL = [
  line("height", "Height", "E.g. 161 cm / 5′3″"),
  line("build", "Build / Body Type", "Petite, muscular, athletic…"),
  line("skin_tone", "Skin Tone", "Warm olive, deep brown…"),
  line("eye_color", "Eye Colour", "Hazel, grey, violet…"),
  line("hair_color", "Hair Colour", "Black, chestnut, silver…"),
  line("hair_style", "Hair Style", "Curly, braided, layered…"),
  line("hair_length", "Hair Length", "Short, shoulder length…"),
  line("facial_hair", "Facial Hair", "Clean-shaven, beard…"),
];

const SIGNATURE = [
  line("scars", "Scars", "Placement and description…"),
  line("tattoos", "Tattoos", "Design, location, meaning…"),
  line("piercings", "Piercings", "Ears, nose, other…"),
  line("distinguishing_features", "Distinguishing Features", "Freckles, dimples, birthmarks…"),
  line("clothing_style", "Clothing Style", "Soft knitwear, tactical, elegant…"),
  line("scent", "Signature Scent", "Vanilla, sandalwood, rain…"),
  line("voice", "Voice", "Soft, husky, melodic, deep…"),
];

/**
 * These keys serve as the names in `profile.appearance`, as the keys of `details` and as the ends
 * of the input ids, so renaming one also cuts off what older drafts hold under it.
 */
const FIELDS = Object.freeze([...PHYSICAL, ...SIGNATURE].map(({ key }) => key));
const DETAIL_LIMIT = 1000;
const SUMMARY_LIMIT = 2000;
/**
 * `showTexts` looks the inputs up as `#spaa-` plus the key, so this id has to keep the same form.
 */
const FORM: Form = { prefix: "spaa", limit: DETAIL_LIMIT, id: ({ key }) => `spaa-${key}` };

export interface AdvancedAppearanceStep {
  getData(): Fields;
  /** The chosen picture while it has no address of its own yet. */
  getImageFile(): File | null;
  setImageUrl(address: unknown): void;
  validate(): boolean;
  setData(data: Fields): void;
}

interface AdvancedAppearanceOptions extends StepOptions {
  /**
   * `imagePending` is true while a chosen file has no address. The `image_url` in the data is then
   * still the one from before the choice.
   */
  onChange?: (data: Fields, status: { imagePending: boolean }) => void;
  onImageSelected?: (file: File) => void;
}

declare global {
  interface Window {
    RerozoraPersonaAdvancedAppearance?: Mountable<AdvancedAppearanceOptions, AdvancedAppearanceStep> & {
      FIELDS: readonly string[];
    };
  }
}

export function advancedAppearance(): void {
  publish("RerozoraPersonaAdvancedAppearance", { mount, FIELDS });
}

const mount = mountable<AdvancedAppearanceOptions, AdvancedAppearanceStep>({
  rootClass: "spaa-root",
  refusal: "Appearance root must be an Element.",
  emptiesRoot: true,
  draw(root, { initialData = {}, onChange, onImageSelected }, life) {
    // A copy, so that the step's state shares no nested records with the draft that the caller
    // passed in.
    let profile = structuredClone(recordOf(initialData.profile));
    // Every key starts with an empty text, so `getData` and `showTexts` cover all the fields even
    // when the draft has no appearance group.
    const details = new Map<string, string>(FIELDS.map((key) => [key, ""]));
    let summary = "";
    let address = wordOf(initialData.image_url);
    let file: File | null = null;
    let removed = false;
    const preview = previewAddress(life);

    const chooser = () => partOf<HTMLInputElement>(root, "#spaa-file");
    const readDetails = (group: Fields) => {
      // Keys that the group lacks keep their present text, which lets `setData` bring in a part of
      // the details. A key that is there replaces the text, cut to 1,000 characters.
      for (const key of FIELDS)
        if (Object.hasOwn(group, key)) details.set(key, wordOf(group[key]).slice(0, DETAIL_LIMIT));
    };

    function getData(): Fields {
      const trimmed = Object.fromEntries([...details].map(([key, text]) => [key, text.trim()]));
      return {
        appearance: summary.trim(),
        image_url: removed ? "" : address,
        profile: { ...profile, appearance: { ...recordOf(profile.appearance), ...trimmed } },
      };
    }

    function tell(): void {
      // Callback and event get the same data object, built anew from the state, so the state must
      // be changed before this is called.
      const data = getData();
      const imagePending = file !== null;
      onChange?.(data, { imagePending });
      const detail = { section: "appearance", data, imagePending };
      root.dispatchEvent(new CustomEvent("rerozora:persona-advanced-appearance-change", { bubbles: true, detail }));
    }

    function showTexts(): void {
      partOf<HTMLTextAreaElement>(root, "#spaa-summary").value = summary;
      for (const [key, text] of details) partOf<HTMLInputElement>(root, `#spaa-${key}`).value = text;
      showCount();
    }

    function showCount(): void {
      // Counts the summary as typed, spaces at its ends included, while `getData` trims it. A
      // summary of 1,234 characters shows "1,234/2,000".
      partOf(root, "#spaa-summary-count").textContent = `${summary.length.toLocaleString("en-US")}/2,000`;
    }

    function showPicture(shown: string): void {
      draw(
        partOf(root, ".spaa-preview"),
        shown ? html`<img src="${shown}" alt="Selected persona portrait">` : NO_PICTURE(),
      );
      // An empty address draws the placeholder and also hides the button, as there is nothing to
      // remove.
      partOf(root, '[data-spaa-action="remove"]').hidden = !shown;
    }

    function showFault(text: string): void {
      const fault = partOf(root, "#spaa-file-error");
      fault.textContent = text;
      fault.hidden = !text;
    }

    /** The picture is settled: an address, or none. */
    function settle(next: string): void {
      preview.release();
      file = null;
      address = next;
      // Without this reset the browser would fire no `change` when the same file is picked again
      // after a removal.
      chooser().value = "";
      showPicture(address);
      tell();
    }

    function choose(chosen: File): void {
      showFault("");
      // A refused file changes neither `file` nor the preview, so a picture chosen earlier stays.
      // Only the input is emptied, to let the same file be tried again.
      const fault = faultOf(chosen);
      if (fault) {
        showFault(fault);
        chooser().value = "";
        return;
      }
      file = chosen;
      removed = false;
      showPicture(preview.show(chosen));
      // Comes before `tell`: if the callback sets an address at once, `file` is already null and
      // the report says that nothing is pending.
      onImageSelected?.(chosen);
      tell();
    }

    readDetails(recordOf(profile.appearance));
    summary = wordOf(initialData.appearance).slice(0, SUMMARY_LIMIT);
    // The markup must stand before the texts and the picture are shown and before the chooser gets
    // its listener, since all of them look up elements inside the root. Showing the first state
    // reports no change.
    draw(root, screen());
    showTexts();
    showPicture(address);

    onEntry(root, life, (field) => {
      // The detail inputs are told apart by `data-field`. The summary's textarea has none, so a
      // new field without it would overwrite the summary.
      if (field.dataset.field) details.set(field.dataset.field, field.value);
      else summary = field.value;
      showCount();
      tell();
    });
    chooser().addEventListener(
      "change",
      () => {
        const chosen = chooser().files?.[0];
        if (chosen) choose(chosen);
      },
      { signal: life },
    );
    onAction(root, life, "data-spaa-action", (action) => {
      if (action === "choose") chooser().click();
      if (action !== "remove") return;
      removed = true;
      settle("");
      // `settle` has just hidden the button that was pressed, so the focus moves to one that is
      // still visible.
      partOf(root, '[data-spaa-action="choose"]').focus();
    });

    const setImageUrl = (next: unknown) => {
      removed = false;
      settle(wordOf(next));
    };
    return {
      getData,
      getImageFile: () => file,
      setImageUrl,
      validate: () => true,
      setData(data) {
        const incoming = structuredClone(recordOf(data.profile));
        // The group is merged before the profile, because the spread below replaces whole groups.
        // With `{ height: "170 cm" }` here and `{ build: "slim" }` coming in, both remain; any
        // other group that comes in takes the place of the older one.
        const appearance = { ...recordOf(profile.appearance), ...recordOf(incoming.appearance) };
        profile = { ...profile, ...incoming, appearance };
        readDetails(recordOf(incoming.appearance));
        if (Object.hasOwn(data, "appearance")) summary = wordOf(data.appearance).slice(0, SUMMARY_LIMIT);
        showTexts();
        // Stands last because it reports a change, which must already hold the new profile and
        // texts. It also drops a file that is still pending. Data without `image_url` leave the
        // picture alone and report nothing.
        if (Object.hasOwn(data, "image_url")) setImageUrl(data.image_url);
      },
    };
  },
});

function faultOf({ type, size }: File): string {
  if (!PICTURE_KINDS.includes(type)) return "Please choose a JPG, PNG or WebP image.";
  // The limit is 10,485,760 bytes: a file of exactly that size passes, one byte more is refused.
  return size > 10 * 1024 * 1024 ? "For this preview, choose an image under 10 MB." : "";
}

const NO_PICTURE = (): Markup => html`${icon("pictures_avatars", true)}<span>No image yet</span>`;

/**
 * The ids and `data-spaa-action` values are what the lookups and handlers in `draw` go by, so they
 * have to change together. The texts are left out here and filled in by `showTexts`.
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
      <div class="step-fields"><div class="step-field step-field-wide spaa-field">
        <label for="spaa-summary">Appearance Summary</label>
        <textarea id="spaa-summary" rows="4" maxlength="${SUMMARY_LIMIT}" aria-describedby="spaa-summary-count"
          placeholder="Their overall look, posture, expression and signature presence…"></textarea>
        <p class="step-count" id="spaa-summary-count"></p>
      </div></div>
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
  ${closingNote("spaa", "Every appearance detail is optional. You can edit these later or switch back to Simple Creation without losing your work.")}`;
