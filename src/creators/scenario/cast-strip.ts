/*
 * Shows a scenario's cast as cards and lets the member choose, create or remove characters. The
 * markup of `castStripMarkup` must be in the root before `castStrip` looks up its place and
 * buttons there. Each drawing starts from what `now()` returns and from the sheets on this device.
 * The strip itself only adds newly created characters to the draft and leaves removal to its
 * owner. It doesn't redraw after a change: the owner does that with the function that `castStrip`
 * returns.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { closestTo } from "../../kit/closest-to";
import { ignoreHeldEnter } from "../../kit/double-taps";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { portraitStyle } from "../../kit/sample-portrait";
import { addQuickCharacter, PLACEHOLDERS } from "../cast/quick-character";
import { onAction } from "../shared/controls";
import type { DraftPage } from "../shared/draft-page";
import { chooserAddress } from "./cast-chooser";
import { editEntry, trimTexts } from "./entry-editor";
import type { Scenario } from "./record";
import { type People, peopleOf, sheetsOnDevice } from "./sheets";
import "./cast-strip.css";

/** The scenario's cast, with the buttons to choose or create a character. */
export interface CastStrip {
  page: DraftPage;
  now(): Scenario;
  /** The page that the chooser leads back to. */
  from: "simple" | "cast";
  none: string;
  roleOf(id: string, scenario: Scenario, people: People): string;
  /**
   * Has to change the draft and redraw, as the strip does neither. It is handed on without its
   * object, so it can't rely on `this`.
   */
  remove(id: string): void;
  quick: QuickTexts;
  /**
   * Called once a newly created character is in the draft's cast.
   */
  changed(): void;
}

/** A page's words for creating a character. */
export interface QuickTexts {
  title: string;
  role: string;
  save: string;
  fault: string;
  /** The role of a character when the member enters none. */
  otherwise?: string;
}

/** Asks for a name and a role, and adds the new character to the device's library. */
export function askForCharacter(texts: QuickTexts, made: (id: string) => void): void {
  // Neither field refers to a character, so the editor gets people with an empty cast.
  editEntry("", {
    title: texts.title,
    save: texts.save,
    entry: {},
    people: { cast: [], sheet: () => undefined, label: String, nameOrId: String, hasSheet: () => false },
    fields: [
      { name: "name", label: "Name", limit: 120, placeholder: "E.g. Elara" },
      { name: "role", label: texts.role, limit: 100, placeholder: "E.g. Royal advisor" },
    ],
    // Returns what is wrong, or null once the character is in the library.
    submit(entered) {
      const { name, role } = trimTexts(entered);
      if (!name) return { text: texts.fault, field: "name" };
      // An empty role falls back to `otherwise`, and to the placeholder if that is missing or
      // empty too.
      const character = { name: String(name), role: String(role || texts.otherwise || PLACEHOLDERS.role) };
      const id = addQuickCharacter(accountStore, character);
      if (id === null) return { text: "This device doesn’t have enough space to save them." };
      // Runs only after the library has taken the character. The cast holds ids as text, hence the
      // conversion.
      made(String(id));
      return null;
    },
  });
}

/** The scenario's people, as this device knows them now. */
export const peopleNow = (scenario: Scenario): People => peopleOf(scenario, sheetsOnDevice(accountStore));

export const castStripMarkup = (quick: string): Markup => html`
  <div class="cast-strip"></div>
  <div class="cast-ways">
    <button type="button" class="creator-way card" id="choose-btn">
      ${icon("choose_existing", true)}
      <span><strong>Choose Existing</strong><small>From your characters</small></span>
    </button>
    <button type="button" class="creator-way card" id="create-simple">
      ${icon("create_character", true)}
      <span><strong>Create Simple</strong><small>${quick}</small></span>
    </button>
  </div>
`;

/** Returns a function that draws the strip again. */
export function castStrip(root: HTMLElement, strip: CastStrip): () => void {
  const { page, now, quick } = strip;
  const place = partOf(root, ".cast-strip");
  const chooser = partOf(root, "#choose-btn");

  function show(): void {
    const scenario = now();
    const people = peopleNow(scenario);
    const cards = people.cast.map((id) => castCard(id, people, strip.roleOf(id, scenario, people)));
    const buttons = () => [...place.querySelectorAll("button")];
    // Read before drawing, which can replace the focused button. It is -1 when the focus is
    // elsewhere, and then the focus is left alone. With cards A, B and C and the focus on B (1),
    // removing B leaves C at 1.
    const focused = buttons().findIndex((button) => button.matches(":focus"));
    draw(
      place,
      html`
        ${cards.length > 0 ? cards : html`<p class="step-hint">${strip.none}</p>`}
        ${strip.from === "cast" && ADD_MORE}
      `,
    );
    // After a character is removed, the focus moves to the next one.
    if (focused >= 0) (buttons()[focused] ?? buttons().at(-1) ?? chooser).focus();
  }

  // The focus moves on to the next remove button, so a held Enter could otherwise remove one
  // character after another.
  ignoreHeldEnter(place);
  onAction(place, new AbortController().signal, "data-remove-cast", strip.remove);
  // `chooserAddress` also selects the cast in the chooser, so it has to run at the click, with the
  // cast of that moment.
  const choose = () => page.leaveFor(chooserAddress(now().carry.cast, strip.from));
  chooser.addEventListener("click", choose);
  // The button is drawn anew with the strip, so the listener sits on the place, which stays.
  place.addEventListener("click", (event) => closestTo(event, ".cast-more") && choose());
  partOf(root, "#create-simple").addEventListener("click", () =>
    askForCharacter(quick, (id) => {
      // Reads the cast again, because it may have changed while the dialog was open.
      page.change(new Map([["carry.cast", [...now().carry.cast, id]]]));
      strip.changed();
    }),
  );
  show();
  return show;
}

const ADD_MORE = html`<button type="button" class="cast-more">
  <span class="add-plus" aria-hidden="true">+</span>Add More
</button>`;

/**
 * A character without a sheet on this device still gets a card, marked as missing, so that it can
 * be removed.
 */
export function castCard(id: string, people: People, role: string): Markup {
  const sheet = people.sheet(id);
  const name = people.label(id);
  return html`<div class="cast-card${!people.hasSheet(id) && " missing"}">
    <span class="cast-portrait" style="${portraitStyle({ image: sheet?.image, portrait: sheet?.portrait })}"></span>
    <strong>${name}</strong>
    <small>${role}</small>
    <button type="button" data-remove-cast="${id}" aria-label="Remove ${name}" title="Remove">
      <span aria-hidden="true">×</span>
    </button>
  </div>`;
}
