/*
 * Draws the first step of the simple persona creator, with name, short description, role and tags.
 * The first three are handled by the record form, while the tags are a list kept here and shown as
 * chips below their own field. Typed tags are added on Enter, on a comma, before the member leaves
 * by a button and when the page goes away. Each edit of the list goes through changeTags, which
 * redraws the chips and then reports the change, whereas data from the host is shown without a
 * report.
 */
import { logoAddress } from "../../backend/frontend-config";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { onAction } from "../../creators/shared/controls";
import { type Mountable, type StepController, step } from "../../creators/shared/mounted-step";
import { notEmpty, recordForm, withAllFields } from "../../creators/shared/record-form";
import { withoutExtraSpaces } from "../../creators/shared/traits";
import { isEnter } from "../../kit/enter-key";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import type { Fields } from "../../kit/read";
import { fits } from "../../kit/text-limits";
import { inAllPlaces } from "../persona-record";
import { type Choice, optionsMarkup, ROLES } from "./options";
import { type SimpleStepOptions, simpleProgress, titleOf } from "./simple-frame";
import { addTag, TAG_LENGTH, TAG_LIMIT, tagsFrom } from "./tags";

const DESCRIPTION_LIMIT = 200;

/**
 * Name and description are required through their `fault`. Tags have no entry, since the form
 * doesn't fill or check them, and `mount` adds them to the complete data separately.
 */
const ENTRIES = [
  { path: "name", limit: 80, fault: notEmpty("Please enter a name.") },
  { path: "shortDescription", limit: DESCRIPTION_LIMIT, fault: notEmpty("Please add a short description.") },
  { path: "role" },
].map(inAllPlaces);

/**
 * Each callback receives the data as it stands after text left in the tag field has been handled.
 */
interface SimpleBasicOptions extends SimpleStepOptions {
  roleOptions?: readonly Choice[];
  logoUrl?: string;
  onBack?: (data: Fields) => void;
  onNext?: (data: Fields) => void;
  onMyDrafts?: (data: Fields) => void;
}

declare global {
  interface Window {
    RerozoraPersonaSimpleBasic?: Mountable<SimpleBasicOptions, StepController>;
  }
}

export function simpleBasic(): void {
  publish("RerozoraPersonaSimpleBasic", { mount });
}

const mount = step<SimpleBasicOptions>({
  rootClass: "spbi-root",
  refusal: "Simple Basic Info requires a mount element.",
  emptiesRoot: false,
  whole: withAllFields([...ENTRIES, { path: "tags", storedAs: "list" }]),
  draw(root, { record, change, getData }, options, signal) {
    // An empty logoUrl falls back to the default address because of `||`. Roles use `??`, so an
    // empty list from the host stays empty.
    draw(root, screen(options.roleOptions ?? ROLES, options.logoUrl || logoAddress(), options.isEdited));
    const form = recordForm(root, signal, { entries: ENTRIES, record, changed: change });
    const tag = partOf<HTMLInputElement>(root, "#spbi-tag");
    // Replaced with a new array on a change and not edited in place, because changeTags compares
    // the arrays themselves.
    let tags = tagsFrom(record.tags);

    // Each remove button carries the tag's position in the list, so the chips must be redrawn
    // whenever the list is replaced. Otherwise a button would remove the wrong tag.
    function showTags(): void {
      draw(
        partOf(root, ".spbi-tags"),
        html`${tags.slice(0, TAG_LIMIT).map(
          (each, at) =>
            html`<span class="chip">
              ${each}
              <button type="button" data-action="remove-tag" data-tag="${at}" aria-label="Remove ${each} tag">×</button>
            </span>`,
        )}`,
      );
      // Worked out anew on each drawing, so removing a tag from a full list opens the field again.
      const isFull = tags.length >= TAG_LIMIT;
      tag.disabled = isFull;
      tag.placeholder = isFull ? "Maximum 8 tags" : "e.g. mage, royal, kind, conflicted...";
    }
    function changeTags(next: string[]): void {
      // Compares identity, not content. When adding hands back the very same array, nothing is
      // redrawn and no change is reported, which matters because addTyped also runs on plain
      // button clicks.
      if (next === tags) return;
      tags = next;
      showTags();
      change(new Map([["tags", tags]]));
    }
    // Splits the field at its commas, so "mage,royal" gives two texts. Those short enough are
    // added and the rest are put back into the field.
    function addTyped(): void {
      const typed = tag.value.split(",").map(withoutExtraSpaces);
      const isTag = (each: string) => each.length <= TAG_LENGTH;
      // Texts that are too long for a tag stay in the field, with a message.
      tag.value = typed.filter((each) => !isTag(each)).join(", ");
      // Starts from the present list and hands each result on to the next text, so addTag sees the
      // tags added just before.
      changeTags(typed.filter(isTag).reduce(addTag, tags));
      // Checked last, when the field holds just the texts that were left over.
      fits(tag);
    }
    showTags();

    // Leftovers joined with commas don't start this again, because setting a value from a script
    // fires no input event.
    tag.addEventListener(
      "input",
      () => {
        // Phone keyboards don't report a key for the comma, and there is none for pasted tags.
        if (tag.value.includes(",")) addTyped();
      },
      { signal },
    );
    tag.addEventListener(
      "keydown",
      (event) => {
        // A comma typed while an input method is composing belongs to that text and must not end
        // the tag.
        if (!isEnter(event) && (event.key !== "," || event.isComposing)) return;
        // Keeps the comma out of the field and stops the default action of Enter.
        event.preventDefault();
        addTyped();
      },
      { signal },
    );
    // There is no click to react to when the tab is closed or another page is opened.
    window.addEventListener("pagehide", addTyped, { signal });
    // A real submit would load a page and drop the step. The Next button stands outside the form
    // and works through its action.
    partOf(root, "form").addEventListener("submit", (event) => event.preventDefault(), { signal });

    // Order matters here: typed tags go into the record first and the callbacks read the data
    // afterwards. Removing a tag is left out of that, so half-typed text stays in the field.
    onAction(root, signal, "data-action", (action, control) => {
      // Adds the tag that is still in the field when the member leaves the step.
      if (action !== "remove-tag") addTyped();
      if (action === "back") options.onBack?.(getData());
      if (action === "drafts") options.onMyDrafts?.(getData());
      // Only this way out needs a valid name and description. Back and drafts accept an unfinished
      // form.
      if (action === "next" && form.check()) options.onNext?.(getData());
      if (action !== "remove-tag") return;
      // The position comes from the attribute as text, so it is made a number before the
      // comparison. Going by position takes away exactly one chip.
      changeTags(tags.filter((_, at) => at !== Number(control.dataset.tag)));
      // The clicked button no longer exists after the redraw, so the focus moves to the field.
      tag.focus();
    });
    return {
      check: form.check,
      // Sets the list directly and not through changeTags, because newer data from the host is no
      // edit by the member.
      show(now) {
        form.show(now);
        tags = tagsFrom(now.tags);
        showTags();
      },
    };
  },
});

interface Card {
  icon: IconKey;
  title: string;
  /**
   * The id of the control inside the card. The label points to it, and the hint gets the same id
   * with "-hint" added, which the control names in its aria-describedby.
   */
  field: string;
  hint: string;
  /**
   * Draws the star and nothing more. Whether an empty field is refused is decided in ENTRIES, so
   * the two have to agree.
   */
  isRequired?: boolean;
  control: Markup;
}

const card = ({
  icon: key,
  title,
  field,
  hint,
  isRequired,
  control,
}: Card): Markup => html`<section class="card step-card spbi-card">
  <div class="spbi-card-head">
    <span class="spbi-icon" aria-hidden="true">${icon(key)}</span>
    <div>
      <label class="spbi-title" for="${field}">
        ${title}
        ${isRequired && html` <span class="step-required" aria-label="required">*</span>`}
      </label>
      <p class="step-hint" id="${field}-hint">${hint}</p>
    </div>
  </div>
  ${control}
</section>`;

/**
 * The tag field has no `name`, unlike the three fields that belong to the form's entries. The
 * "spbi-tags" element starts empty and is filled by showTags.
 */
const screen = (roles: readonly Choice[], logo: string, isEdited?: boolean): Markup => html`
  <header class="creation-page-heading spbi-head" aria-label="Moonlit castle decoration">
    <div class="spbi-brand"><img src="${logo}" alt="" loading="lazy"><span>REROZORA</span></div>
    <button type="button" data-control="back" class="spbi-back" data-action="back"
      aria-label="Back to creation choices">‹</button>
    <div>
      <h1>${titleOf(isEdited)}</h1>
      <strong>Step 1 · Basic Info</strong>
      <p>Start with the essentials for your persona.</p>
    </div>
    <div class="creator-tools">
      <button type="button" class="button quiet spbi-drafts" data-action="drafts" aria-label="Open My Drafts">
        ${icon("my_drafts")} My Drafts
      </button>
    </div>
  </header>
  ${simpleProgress("spbi", 1)}
  <form class="step-stack" novalidate>
    ${card({
      icon: "name",
      title: "Name",
      field: "spbi-name",
      hint: "What should we call your persona?",
      isRequired: true,
      control: html`
        <input type="text" id="spbi-name" name="name" autocomplete="off" aria-required="true"
          placeholder="e.g. Elowen, Kael, Seraphine..." aria-describedby="spbi-name-hint spbi-name-error">
        <p class="step-fault" id="spbi-name-error" role="alert" hidden></p>
      `,
    })}
    ${card({
      icon: "short_description",
      title: "Short Description",
      field: "spbi-description",
      hint: "A brief introduction about your persona.",
      isRequired: true,
      control: html`
        <textarea id="spbi-description" name="shortDescription" rows="3" aria-required="true"
          placeholder="e.g. A mysterious scholar with a hidden past..."
          aria-describedby="spbi-description-hint spbi-description-error"></textarea>
        <p class="step-count" id="spbi-description-count"></p>
        <p class="step-fault" id="spbi-description-error" role="alert" hidden></p>
      `,
    })}
    ${card({
      icon: "role",
      title: "Role / Archetype",
      field: "spbi-role",
      hint: "What kind of role do they play in your story?",
      control: html`<div class="spbi-select-wrap">
        <select id="spbi-role" name="role" aria-describedby="spbi-role-hint">
          ${optionsMarkup("Select a role or archetype...", roles)}
        </select>
      </div>`,
    })}
    ${card({
      icon: "tags",
      title: "Tags",
      field: "spbi-tag",
      hint: "Add a few tags to describe your persona (optional).",
      control: html`
        <input type="text" id="spbi-tag" maxlength="${TAG_LENGTH}" aria-label="Add a tag" autocomplete="off"
          enterkeyhint="enter">
        <div class="spbi-tags" aria-live="polite"></div>
        <p class="step-hint">Press Enter or comma to add tags</p>
      `,
    })}
  </form>
  <aside class="step-note spbi-tip">
    <span class="spbi-tip-symbol" aria-hidden="true">${icon("quick_tip")}</span>
    <div>
      <h3>Quick Tip</h3>
      <p>
        You can always edit these details later. A clear basic profile helps REROZORA create a more consistent and
        immersive experience for your persona.
      </p>
    </div>
  </aside>
  <footer class="step-footer spbi-footer">
    <button type="button" class="button spbi-next" data-action="next">Next</button>
  </footer>
`;
