/*
 * Shows a dialog with the published characters and the member's own, and adds the chosen one to
 * the story. The state lives in the variables of one call: `load`, `add` and the search change
 * them and then call `show`, which draws the list and the status from them. Loading and adding
 * report their failures in the dialog, and the promise is answered when the dialog closes. While a
 * character is being added, the dialog can't be closed and its controls are disabled.
 */
import "./character-picker.css";
import type { Backend } from "../../backend/client";
import type { ContentItem } from "../../backend/transport/records";
import { searchBox } from "../../chat-ui/search-box";
import { avatar } from "../../chat-ui/ui-components";
import { closestTo } from "../../kit/closest-to";
import { closeCross, openDialog } from "../../kit/dialog";
import { foldText } from "../../kit/fold";
import { attributes, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { reasonOf } from "../../kit/reason";
import { redraw } from "../../kit/redraw";
import { listOwnCreations, listPublished } from "../../service/library";
import { Unconfirmed } from "../../service/playing";
import { readCastMember } from "../model/rows";
import type { CastCharacter, RpData } from "../model/story-data";
import type { ConnectedRpModel } from "../model/types";
import { isFromLibrary } from "./cast-records";

export interface ChosenCharacter {
  /**
   * The library's id, which `castRow` also passes on as the id of the new row.
   */
  characterId: string;
  /** "later" if there is no connection: then the change waits on this device. */
  outcome: "saved" | "later";
}

const UNCONFIRMED = "The server did not confirm the character was added.";

/** Lets the member add a character from the library to the story. Returns null if they choose none. */
export function chooseRpCharacter(model: ConnectedRpModel, backend: Backend): Promise<ChosenCharacter | null> {
  return new Promise((answer) => {
    let characters: readonly ContentItem[] = [];
    let statusText = "Loading characters…";
    let isAdding = false;
    // Stays null until the story has accepted a character, so closing the dialog any other way
    // answers null.
    let chosen: ChosenCharacter | null = null;
    const lifetime = new AbortController();
    const dialog = openDialog({
      label: "Add Character",
      className: "rp-character-picker",
      body: FRAME,
      // Closing during a change would answer null although the character may still be added.
      mayClose: () => !isAdding,
      closed() {
        // Also removes the `hashchange` listener, which would otherwise outlive the dialog.
        lifetime.abort();
        answer(chosen);
      },
    });
    // Back leads to another screen of the story, which this dialog doesn't belong to.
    window.addEventListener("hashchange", () => !isAdding && dialog.close(), { signal: lifetime.signal });
    const search = partOf<HTMLInputElement>(dialog.element, "input");
    const cancel = partOf<HTMLButtonElement>(dialog.element, ".btn[data-close]");

    function show(): void {
      const wanted = foldText(search.value);
      // An empty search is part of every title, so it shows the whole list.
      const shown = characters.filter(({ title }) => foldText(title).includes(wanted));
      // Looked up again at each drawing, so a character that a refresh brought in is shown as
      // already added.
      const isIn = ({ id }: ContentItem) => model.data.cast.some((row) => isFromLibrary(row, id));
      // A status text hides the count, so it has to be emptied before the number of characters can
      // appear.
      partOf(dialog.element, "[role=status]").textContent =
        statusText || (shown.length > 0 ? pluralize(shown.length, "character") : "No characters found.");
      redraw(
        partOf(dialog.element, ".rp-character-choices"),
        html`${shown.map((character) => choice(character, isIn(character), isAdding))}`,
      );
      for (const control of [search, cancel]) control.disabled = isAdding;
    }

    async function load(): Promise<void> {
      try {
        // Own creations come last on purpose: `charactersIn` lets the later of two versions win.
        // If either request fails, neither list is shown.
        const lists = await Promise.all([listPublished(backend, "character"), listOwnCreations(backend)]);
        characters = charactersIn(lists.flat());
        statusText = "";
      } catch (failure) {
        statusText = reasonOf(failure, "The characters could not be loaded.");
      }
      // The dialog may have been closed while the lists were loading.
      if (!dialog.element.open) return;
      show();
      // On a phone, the keyboard would cover the characters.
      if (!matchMedia("(pointer: coarse)").matches) search.focus();
    }

    /** Reads the story again first, since another device may have added the same character. */
    async function add(character: ContentItem): Promise<void> {
      isAdding = true;
      statusText = "Adding character…";
      show();
      try {
        await model.refresh();
        // The check for a duplicate runs inside the change, on the refreshed story. If the
        // character is there by then, nothing is added, but they still count as chosen.
        const outcome = await model.change((data) => addCharacter(data, character));
        chosen = { characterId: character.id, outcome };
        // Has to come before `close`, which `mayClose` refuses while this is true.
        isAdding = false;
        dialog.close();
      } catch (failure) {
        // Makes the list usable again, so the member can retry or leave.
        isAdding = false;
        statusText = failure instanceof Unconfirmed ? UNCONFIRMED : reasonOf(failure, UNCONFIRMED);
        show();
      }
    }

    search.addEventListener("input", () => {
      // Typing replaces an earlier error with the number of matches.
      statusText = "";
      show();
    });
    // One listener on the dialog serves all choices, since `show` redraws the buttons. A click
    // elsewhere has no key and finds no character.
    dialog.element.addEventListener("click", (event) => {
      const id = closestTo<HTMLElement>(event, ".rp-character-choice")?.dataset.key;
      const character = characters.find((each) => each.id === id);
      if (character && !isAdding) void add(character);
    });
    void load();
  });
}

const FRAME = html`
  ${closeCross()}
  <h2>Add Character</h2>
  <p>Choose a character to add to this RP. Scene presence stays controlled by the story.</p>
  ${searchBox({ value: "", placeholder: "Search characters", label: "Search characters", control: {} })}
  <p role="status">Loading characters…</p>
  <div class="rp-character-choices"></div>
  <div class="app-dialog-actions"><button type="button" class="btn" data-close>Cancel</button></div>
`;

/**
 * Disabled for two reasons: the character is already in the cast, or another one is being added.
 */
const choice = (character: ContentItem, isIn: boolean, isAdding: boolean): Markup => {
  const name = character.title || "Untitled character";
  return html`<button type="button" class="tile rp-character-choice" data-key="${character.id}"
      ${attributes({ disabled: isIn || isAdding })}>
    ${avatar(name, character.image)}
    <span><strong>${name}</strong><small>${isIn ? "Already in this RP" : character.summary}</small></span>
  </button>`;
};

/** Lists each character once. Of the member's own characters, their own version counts, not the published one. */
function charactersIn(items: readonly ContentItem[]): ContentItem[] {
  const characters = items.filter(({ kind }) => kind === "character");
  // A later entry replaces the value in the map but keeps the first one's place. Published A and B
  // followed by the member's own A give their own A, then B.
  return [...new Map(characters.map((character) => [character.id, character])).values()];
}

/**
 * Leaves the cast untouched if any of a row's library ids already matches, not just its `id`.
 */
function addCharacter(data: RpData, character: ContentItem): void {
  if (!data.cast.some((row) => isFromLibrary(row, character.id))) data.cast = [...data.cast, castRow(character)];
}

/** The story decides whether the character is in the scene. */
const castRow = ({ id, title, summary, fields, image }: ContentItem): CastCharacter =>
  readCastMember(
    {
      id,
      stable_key: `library:${id}`,
      content_id: id,
      linked_character_id: id,
      name: title,
      description: summary,
      character_profile: fields,
      image_url: image,
      source_kind: "User-created",
      authorship: "manual",
      canon_status: "confirmed",
    },
    {},
  );
