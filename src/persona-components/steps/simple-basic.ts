/*
 * Mounts the first step of the simple creator, which asks for name, short description, role and
 * tags, and publishes it on window. One data object is filled from initialData and then kept up to
 * date by the entry and action handlers; getData hands out a trimmed copy of it. Tags have their
 * own path: typed text stays in the input until Enter or a comma turns it into chips. Next reaches
 * the host only when both required fields are filled.
 */
import { logoAddress } from "../../backend/frontend-config";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { type Fields, wordOf } from "../../kit/read";
import { type Choice, optionsMarkup, ROLES } from "./options";
import { simpleProgress } from "./simple-frame";
import { type Mountable, mountable, onAction, onEntry, type StepOptions, showFault } from "./step-kit";
import { addTag, TAG_LENGTH, TAG_LIMIT, tagsFrom } from "./tags";

/**
 * Cuts a given description, limits typing in the textarea and is the second number of the counter.
 */
const DESCRIPTION_LIMIT = 200;

export interface BasicInfo extends Fields {
  name: string;
  shortDescription: string;
  role: string;
  tags: string[];
}

/**
 * There is no setData here: initialData at mounting is the host's one way to fill in this step.
 */
export interface SimpleBasicStep {
  getData(): BasicInfo;
}

interface SimpleBasicOptions extends StepOptions {
  roleOptions?: readonly Choice[];
  logoUrl?: string;
  onDraftChange?: (data: BasicInfo) => void;
  onBack?: (data: BasicInfo) => void;
  onNext?: (data: BasicInfo) => void;
  onMyDrafts?: (data: BasicInfo) => void;
}

declare global {
  interface Window {
    RerozoraPersonaSimpleBasic?: Mountable<SimpleBasicOptions, SimpleBasicStep>;
  }
}

export function simpleBasic(): void {
  publish("RerozoraPersonaSimpleBasic", { mount });
}

const mount = mountable<SimpleBasicOptions, SimpleBasicStep>({
  rootClass: "spbi-root",
  refusal: "Simple Basic Info requires a mount element.",
  emptiesRoot: false,
  draw(root, options, life) {
    const { initialData = {}, roleOptions = ROLES, onDraftChange } = options;
    // The description is cut to its limit, whereas a given name is taken at its full length.
    const data: BasicInfo = {
      name: wordOf(initialData.name),
      shortDescription: wordOf(initialData.shortDescription).slice(0, DESCRIPTION_LIMIT),
      role: wordOf(initialData.role),
      tags: tagsFrom(initialData.tags),
    };
    // An empty logoUrl falls back on logoAddress() too, because of the || operator.
    draw(root, screen(data, roleOptions, options.logoUrl || logoAddress()));
    const name = partOf<HTMLInputElement>(root, "#spbi-name");
    const description = partOf<HTMLTextAreaElement>(root, "#spbi-description");
    const tag = partOf<HTMLInputElement>(root, "#spbi-tag");
    name.value = data.name;
    description.value = data.shortDescription;

    // The tags are copied so that a host changing its list doesn't change the chips behind this
    // step's back.
    const getData = (): BasicInfo => ({
      ...data,
      name: data.name.trim(),
      shortDescription: data.shortDescription.trim(),
      tags: [...data.tags],
    });
    // The order matters, as Next moves the focus to the first faulty entry. text is a function
    // because the value has to be read at the time of the check and not once at mounting.
    const required = [
      { field: name, text: () => data.name, fault: "Please enter a name." },
      { field: description, text: () => data.shortDescription, fault: "Please add a short description." },
    ];
    // Spaces alone don't count as filled. The place for the message is found through the field's
    // id: "spbi-name" leads to "#spbi-name-error", so a further required field needs an element
    // named in the same way.
    const check = ({ field, text, fault }: (typeof required)[number]): boolean => {
      const isFilled = text().trim() !== "";
      showFault(field, partOf(root, `#${field.id}-error`), isFilled ? "" : fault);
      return isFilled;
    };

    // Each button carries its tag's position in data.tags, which is right only until the list
    // changes. Every change therefore has to be followed by this redraw, or a click would remove
    // the wrong tag.
    function showTags(): void {
      draw(
        partOf(root, ".spbi-tags"),
        html`${data.tags.map(
          (each, at) =>
            html`<span class="chip">${each}<button type="button" data-action="remove-tag" data-tag="${at}" aria-label="Remove ${each} tag">×</button></span>`,
        )}`,
      );
      // A full list locks the input until a tag is removed. The 8 in the placeholder is plain
      // text, so it has to be edited along with TAG_LIMIT.
      const isFull = data.tags.length >= TAG_LIMIT;
      tag.disabled = isFull;
      tag.placeholder = isFull ? "Maximum 8 tags" : "e.g. mage, royal, kind, conflicted...";
    }
    function showCount(): void {
      partOf(root, "#spbi-description-count").textContent = `${description.value.length}/${DESCRIPTION_LIMIT}`;
    }
    showTags();
    showCount();

    onEntry(root, life, (field) => {
      if (field === tag) {
        // Keyboards of phones don't name the comma's key, and pasted tags have none.
        if (tag.value.includes(",")) addTyped();
        // Leaves early so that a half-typed tag is neither stored nor reported as a change of the
        // draft.
        return;
      }
      if (field === name) data.name = name.value;
      else if (field === description) data.shortDescription = description.value;
      else data.role = field.value;
      showCount();
      // A required field is checked again during typing only once it is marked as invalid, so
      // nobody is told off before pressing Next.
      for (const each of required)
        if (each.field === field && field.getAttribute("aria-invalid") === "true") check(each);
      onDraftChange?.(getData());
    });

    // "mage, royal" is split into "mage" and " royal", and each piece goes through addTag on top
    // of the current list. The check below relies on addTag handing back the very same array when
    // it adds nothing; in that case the input is still emptied, but nothing is redrawn or
    // reported.
    function addTyped(): void {
      const tags = tag.value.split(",").reduce(addTag, data.tags);
      tag.value = "";
      if (tags === data.tags) return;
      data.tags = tags;
      showTags();
      onDraftChange?.(getData());
    }
    tag.addEventListener(
      "keydown",
      (event) => {
        // While an input method is composing, Enter confirms the suggested characters and must not
        // finish the tag.
        if ((event.key !== "Enter" && event.key !== ",") || event.isComposing) return;
        // Keeps the comma out of the emptied input and Enter from submitting the form.
        event.preventDefault();
        addTyped();
      },
      { signal: life },
    );
    // Enter in the name field would otherwise submit the form and load the page anew.
    partOf(root, "form").addEventListener("submit", (event) => event.preventDefault(), { signal: life });

    onAction(root, life, "data-action", (action, control) => {
      if (action === "back") options.onBack?.(getData());
      if (action === "drafts") options.onMyDrafts?.(getData());
      if (action === "remove-tag") {
        data.tags = data.tags.filter((_, at) => at !== Number(control.dataset.tag));
        // Has to run before the focus: with a full list the input is disabled and can't take it
        // until showTags unlocks it. The clicked button is gone after the redraw, which is why the
        // focus moves at all.
        showTags();
        tag.focus();
        onDraftChange?.(getData());
      }
      if (action !== "next") return;
      // filter visits both fields even if the first one fails, so their messages appear together.
      const faulty = required.filter((each) => !check(each));
      if (faulty.length === 0) options.onNext?.(getData());
      else faulty[0]?.field.focus();
    });
    return { getData };
  },
});

interface Card {
  icon: IconKey;
  title: string;
  /**
   * The id of the control. The label points to it, and the hint gets the same id with "-hint"
   * added, which the control's aria-describedby may refer to.
   */
  field: string;
  hint: string;
  /**
   * Adds the star and nothing else; whether a field is enforced depends on the list of required
   * fields in draw.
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
    <div class="spbi-card-head"><span class="spbi-icon" aria-hidden="true">${icon(key)}</span>
      <div><label class="spbi-title" for="${field}">${title}${isRequired && html` <span class="step-required" aria-label="required">*</span>`}</label>
        <p class="step-hint" id="${field}-hint">${hint}</p></div></div>
    ${control}
  </section>`;

/**
 * Of the data only the role is used here, to select its option. The name, the description and the
 * chips are filled in after drawing. The Next button stands outside the form and is no submit
 * button, so it works through its data-action.
 */
const screen = (data: BasicInfo, roles: readonly Choice[], logo: string): Markup => html`
  <header class="step-head spbi-head" aria-label="Moonlit castle decoration">
    <div class="spbi-brand"><img src="${logo}" alt="" loading="lazy"><span>REROZORA</span></div>
    <button type="button" data-control="back" class="spbi-back" data-action="back" aria-label="Back to creation choices">‹</button>
    <button type="button" class="button quiet spbi-drafts" data-action="drafts" aria-label="Open My Drafts">My Drafts</button>
    <h1>Create Persona</h1>
    <h2>Step 1 · Basic Info</h2>
    <p>Start with the essentials for your persona.</p>
  </header>
  ${simpleProgress("spbi", 1)}
  <form class="step-stack" novalidate>
    ${card({
      icon: "name",
      title: "Name",
      field: "spbi-name",
      hint: "What should we call your persona?",
      isRequired: true,
      control: html`<input type="text" id="spbi-name" maxlength="80" autocomplete="off" aria-required="true"
          placeholder="e.g. Elowen, Kael, Seraphine..." aria-describedby="spbi-name-hint spbi-name-error">
        <p class="step-fault" id="spbi-name-error" role="alert" hidden></p>`,
    })}
    ${card({
      icon: "short_description",
      title: "Short Description",
      field: "spbi-description",
      hint: "A brief introduction about your persona.",
      isRequired: true,
      control: html`<textarea id="spbi-description" rows="3" maxlength="${DESCRIPTION_LIMIT}" aria-required="true"
          placeholder="e.g. A mysterious scholar with a hidden past..." aria-describedby="spbi-description-hint spbi-description-error"></textarea>
        <p class="step-count" id="spbi-description-count"></p>
        <p class="step-fault" id="spbi-description-error" role="alert" hidden></p>`,
    })}
    ${card({
      icon: "role",
      title: "Role / Archetype",
      field: "spbi-role",
      hint: "What kind of role do they play in your story?",
      control: html`<div class="spbi-select-wrap"><select id="spbi-role" aria-describedby="spbi-role-hint">
          ${optionsMarkup("Select a role or archetype...", roles, data.role)}</select></div>`,
    })}
    ${card({
      icon: "tags",
      title: "Tags",
      field: "spbi-tag",
      hint: "Add a few tags to describe your persona (optional).",
      control: html`<input type="text" id="spbi-tag" maxlength="${TAG_LENGTH}" aria-label="Add a tag" autocomplete="off" enterkeyhint="enter">
        <div class="spbi-tags" aria-live="polite"></div>
        <p class="step-hint">Press Enter or comma to add tags</p>`,
    })}
  </form>
  <aside class="step-note spbi-tip"><span class="spbi-tip-symbol" aria-hidden="true">${icon("quick_tip")}</span>
    <div><h3>Quick Tip</h3>
      <p>You can always edit these details later. A clear basic profile helps REROZORA create a more consistent and immersive experience for your persona.</p></div></aside>
  <footer class="step-footer spbi-footer"><button type="button" class="button spbi-next" data-action="next">Next</button></footer>`;
