/*
 * Draws the form for a texting scenario: its cards, the row of chosen characters and the dialog
 * for picking more. Everything here turns a `FormContext` into markup and changes nothing itself.
 * Buttons and fields carry names through which the code that handles their events can tell them
 * apart. `form` holds the current entries and `stored` the saved ones, and comparing the two
 * decides which characters are fixed and how long a text may be.
 */
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import type { TextingCharacter, TextingSources } from "../../core/records";
import { avatar, includes, search, switchRow } from "../controls";
import type { ScenarioForm } from "./scenario-form";

/** The data for the form of a texting scenario. */
export interface FormContext {
  /**
   * The values as the member has them now. They fill the fields and mark what is selected.
   */
  form: ScenarioForm;
  /**
   * The values to compare with. Characters listed here can't be removed, and a longer text here
   * raises a field's limit.
   */
  stored: ScenarioForm;
  /**
   * Supplies the personas for the menu and the characters for the picker. Names of characters
   * already chosen come from `people` instead.
   */
  sources: TextingSources;
  /** All characters that may take part. Those from an imported story aren't among the member's own. */
  people: readonly TextingCharacter[];
  /** The name of the scenario's persona, which the member may no longer have. */
  ownPersona: string | undefined;
  /**
   * When false, the NSFW button is still shown but can't be pressed.
   */
  mayBeNsfw: boolean;
}

/**
 * Builds the cards in their order on the page. Text fields get the whole context because `text`
 * needs both `form` and `stored`. The persona menu has an extra entry with an empty value when
 * `stored` has no persona id but a persona's name is known. This lets the scenario keep a persona
 * that isn't among the member's own.
 */
export function scenarioCards(shown: FormContext): Markup {
  // `people` isn't taken out here, since a local variable of that name would hide the function
  // `people` that draws the characters card.
  const { form, stored, sources, ownPersona, mayBeNsfw } = shown;
  return html`
    ${card(
      "book",
      "Scenario Title",
      "",
      html`
        ${text(shown, {
          name: "title",
          label: "Scenario Title",
          testId: "scenario-title",
          maxLength: 100,
          placeholder: "e.g. The last ferry, Flat 4B…",
        })}
        <small class="muted">${form.title.length}/100</small>
      `,
    )}
    ${card(
      "longer",
      "Scenario Concept or Description",
      "",
      html`
        ${text(shown, {
          name: "description",
          label: "Scenario Concept or Description",
          testId: "scenario-description",
          maxLength: 500,
          rows: 3,
          placeholder: "Describe the setting, situation, mood, or what you’d like to happen in this texting RP…",
        })}
        <small class="muted">${form.description.length}/500</small>
      `,
    )}
    ${card("people", "Choose Characters", "Add one or more characters to this scenario.", people(shown))}
    ${card(
      "eye",
      "Persona",
      "Who you are in this scenario. Characters never write for you.",
      html`<select name="persona" aria-label="Persona" data-testid="persona-select">
        ${
          !stored.persona &&
          ownPersona !== undefined &&
          html`<option value="" ${attributes({ selected: !form.persona })}>${ownPersona}</option>`
        }
        ${sources.personas.map(
          (persona) =>
            html`<option ${attributes({ value: persona.id, selected: persona.id === form.persona })}>
              ${persona.name}
            </option>`,
        )}
      </select>`,
    )}
    ${card(
      "heart",
      "Relationships & knowledge",
      "Optional. One per line.",
      html`
        ${text(shown, {
          name: "relationships",
          label: "Relationships",
          testId: "relationships",
          rows: 2,
          placeholder: "Mira – Sam: grew up next door",
        })}
        ${text(shown, {
          name: "knowledge",
          label: "Shared knowledge",
          testId: "shared-knowledge",
          rows: 2,
          placeholder: "Shared facts everyone in the scenario knows",
        })}
      `,
    )}
    ${card(
      "sliders",
      "Group Chat (Optional)",
      "Create a group chat with multiple characters.",
      html`
        ${text(shown, {
          name: "groupTitle",
          label: "Group name",
          testId: "group-title",
          maxLength: 80,
          placeholder: "Group name",
        })}
        ${switchRow("group", "Group chat", form.group, "group-chat-toggle")}
      `,
    )}
    ${card(
      "lock",
      "Content rating",
      "Required. Play builds only allow SFW.",
      html`<div class="tx-tabs" role="radiogroup" aria-label="Content rating">
        ${["SFW", "NSFW"].map(
          (rating) =>
            html`<button type="button" class="btn" role="radio" data-act="rating" data-name="${rating}"
                data-key="${rating}" data-testid="rating-${rating.toLowerCase()}"
                aria-checked="${String(rating === form.rating)}"
                ${attributes({ disabled: rating === "NSFW" && !mayBeNsfw })}>
              ${rating}
            </button>`,
        )}
      </div>`,
    )}
    ${card(
      "speech",
      "Background Messages Inside This Scenario",
      "Characters may keep texting in other threads only while you stay inside this Texting RP.",
      html`
        <label class="field">
          <span>Max background turns per visit</span>
          <input type="number" name="limit" min="0" max="20" data-testid="background-limit"
            ${attributes({ value: form.limit })}>
        </label>
        ${switchRow("background", "Background messages", form.background, "background-toggle")}
        ${
          form.background &&
          html`<p class="muted" data-testid="background-allowance-note">
            Background messages count toward your message allowance and stop when your limit is reached. They only
            happen while you stay inside this Texting RP.
          </p>`
        }
      `,
    )}
  `;
}

/**
 * Lists the member's own characters that match the search. A tick shows what is in `form`, while
 * the lock depends on `stored`: a newly picked character can be unticked again, but one already
 * taking part can't. Its summary then gives way to the reason.
 */
export const characterPicker = ({ form, stored, sources }: FormContext, query: string): Markup => html`
  <dialog class="tx-sheet" data-testid="character-picker" aria-labelledby="tx-sheet-title">
    <h2 id="tx-sheet-title">Your characters</h2>
    <p class="muted">From Character Studio and your Library.</p>
    ${search("Search characters", "Search characters…", "picker-search", query)}
    <div class="tx-list">
      ${sources.characters
        .filter(({ name }) => includes(name, query))
        .map(({ id: character, name, summary, avatar_url }) => {
          const isChosen = form.characters.includes(character);
          const isTakingPart = stored.characters.includes(character);
          return html`<button type="button" class="tile tx-item" data-act="toggle" data-name="${character}"
              data-key="${character}" data-testid="pick-${character}" aria-pressed="${String(isChosen)}"
              ${attributes({ disabled: isTakingPart })}>
            ${avatar(avatar_url, "medium")}
            <span><strong>${name}</strong><small>${isTakingPart ? "Already taking part" : summary}</small></span>
            <span class="tx-tick" aria-hidden="true">${isChosen ? "✓" : "+"}</span>
          </button>`;
        })}
    </div>
    <button type="button" class="btn primary" data-act="picked" data-testid="picker-done">Done</button>
  </dialog>
`;

/**
 * Draws the chosen characters twice: first as pictures with a remove button, then as one field
 * each for a private secret. Inside, `people` is the list from the context and hides the
 * function's own name.
 */
function people({ form, stored, people }: FormContext): Markup {
  // Keeps the order in which the ids stand in the form. An id without a matching character yields
  // an empty list, which `flatMap` drops, so it shows no broken entry. With ids a, x, b and no
  // character x, the result is a and b.
  const chosen = form.characters.flatMap((each) => people.find(({ id }) => id === each) ?? []);
  // The remove button uses the same "toggle" action as the picker and is left out for stored
  // characters, which the picker locks as well. Each secret field is named after its character, as
  // in `secret:a`, so that the entries of several characters stay apart.
  return html`
    <div class="tx-picked" data-testid="picked-characters">
      ${chosen.map(
        ({ id: character, name, avatar_url }) =>
          html`<span data-key="${character}">
            ${avatar(avatar_url, "large")}
            ${
              !stored.characters.includes(character) &&
              html`<button type="button" class="btn icon-button tx-remove" data-act="toggle" data-takes
                  data-name="${character}" data-testid="remove-char-${character}" aria-label="Remove ${name}">
                ${icon("close")}
              </button>`
            }
            <small>${name}</small>
          </span>`,
      )}
      <button type="button" class="btn tx-add" data-act="pick" data-testid="add-characters">${icon("plus")}Add</button>
    </div>
    ${chosen.map(
      ({ id: character, name }) =>
        html`<label class="field" data-key="${character}">
          <span>${name} knows privately (optional)</span>
          <input type="text" data-draft maxlength="300" autocomplete="off" ${attributes({
            name: `secret:${character}`,
            value: form.secrets[character],
            placeholder: `A secret only ${name} knows`,
            "data-testid": `secret-${character}`,
          })}>
        </label>`,
    )}
  `;
}

/**
 * The title also serves as the card's key, so two cards on the same form need different titles.
 * With an empty `sub` the paragraph is left out.
 */
const card = (drawing: string, title: string, sub: string, content: Markup): Markup =>
  html`<section class="tile tx-card" data-key="${title}">
    <h2>${icon(drawing)}${title}</h2>
    ${sub && html`<p class="muted">${sub}</p>`}
    ${content}
  </section>`;

/**
 * What `text` needs to know about one field.
 */
interface Text {
  /**
   * Names the form value to show, and the same name reads the stored value when the limit is
   * worked out.
   */
  name: keyof ScenarioForm;
  label: string;
  testId: string;
  /**
   * Without it the field has no limit, as with the relationships and the shared knowledge.
   */
  maxLength?: number;
  /**
   * Decides the kind of field: with a number of rows it is a text area, without one a single line.
   */
  rows?: number;
  placeholder: string;
}

/** A text field. Its limit is `maxLength`, or the length of the stored text if that is longer. */
function text({ form, stored }: FormContext, { name, label, testId, maxLength, rows, placeholder }: Text): Markup {
  // The type allows any field of the form, including ones that aren't text, so the value is made a
  // string.
  const value = String(form[name]);
  // The attributes shared by both kinds of field. For the limit, a `maxLength` of 100 with a
  // stored text of 130 characters gives 130, so the saved text still fits, while a stored text of
  // 40 leaves it at 100. Without a `maxLength` the result stays undefined.
  const given = {
    name,
    "aria-label": label,
    "data-testid": testId,
    "data-draft": "",
    maxlength: maxLength && Math.max(maxLength, String(stored[name]).length),
    placeholder,
    autocomplete: "off",
  };
  // A text area takes its text as content, while an input takes it as the `value` attribute, so
  // the value can't be part of `given`.
  return rows
    ? html`<textarea ${attributes({ ...given, rows })}>${value}</textarea>`
    : html`<input type="text" ${attributes({ ...given, value })}>`;
}
