/*
 * Draws the page on which a character gets a name, a description and a picture, and connects it to
 * the current draft. characterOnPage supplies the draft and its desk, which the form, the picture,
 * the page and the save button share. Typing goes from the form through page.enter, while `show`
 * takes the other direction and puts a draft back into the form and the picture. The exits go
 * through page.leaveFor, and a few read functions are published on the window.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { type Fields, recordsOf } from "../../kit/read";
import { readJson, tabStore } from "../../kit/storage";
import { creatorFrame } from "../shared/creator-frame";
import { type DraftTexts, draftPage } from "../shared/draft-page";
import { mountCreatorPicture } from "../shared/picture-card";
import { notEmpty, recordForm } from "../shared/record-form";
import { privateSave } from "../shared/save-button";
import { separateCharacters } from "./draft";
import { type CharacterItem, simpleItem } from "./item";
import { characterOnPage } from "./on-page";
import { savePendingCharacters } from "./pending";
import { ageFaultsOf } from "./review";
import { characterSaveButton } from "./saving";
import { CREATE } from "./step-page";
import { studioVisit } from "./studio";

declare global {
  interface Window {
    RerozoraCharacterPreview?: {
      getDraft(): Fields;
      getBackendItem(): CharacterItem;
      /** Characters that an older version kept on this device only. */
      getCreated(): Fields[];
    };
  }
}

const WORDS: DraftTexts = {
  notKept: "Storage unavailable · Keep this page open",
  noRoom: "Free up some space on this device so your draft can be saved.",
  noRoomForCopy: "Free up some space on this device to save a copy of this draft.",
  copied: [
    "Draft saved",
    "Your character is in My Drafts. While you’re signed in, your drafts also appear on your other devices, but without their pictures.",
  ],
  empty: [
    "Nothing to save yet",
    "Add a name or description first. Empty drafts are still preserved automatically while you type.",
  ],
  untitled: "Untitled Character",
  drafts: {
    intro: "Characters you’ve saved for later.",
    none: "No saved character drafts yet. Start typing, then choose Save Draft.",
    about: (_, date) => `Private · ${date}`,
    discard: "Delete this draft?",
  },
  header: {
    intro: "Choose how decorative headers appear across the creator pages.",
    note: "Moonlit castle artwork and large branding",
    more: "When disabled, the editor uses a compact header and leaves more room for the form.",
  },
};

/** The page that creates a character from a name and a few sentences. */
export function simpleCharacter(): void {
  const root = document.getElementById("creator-page");
  // Leaves before any storage is touched when the document has no place for the creator.
  if (!root) return;
  // Comes before characterOnPage opens the draft, in the same order as in characterStep.
  separateCharacters(accountStore, "simple");
  const creation = characterOnPage("simple");
  const { draft, desk } = creation;

  // The markup has to exist first, because the picture, the form and the buttons below look up
  // their elements in it.
  draw(root, screen());
  showPicture();
  // Nothing keeps the controller, so the signal never aborts and the form stays connected as long
  // as the page lives.
  const form = recordForm(partOf(root, "#creator-form"), new AbortController().signal, {
    entries: [
      { path: "title", limit: 120, fault: notEmpty("A name or title is required.") },
      { path: "description", limit: 2000 },
    ],
    record: draft.now(),
    // `page` is declared further down. That works because this runs only on later input; a call
    // during the form's setup would throw a ReferenceError.
    changed: (changes) => page.enter(changes),
  });
  const page = draftPage(root, {
    ...creation,
    texts: WORDS,
    // The draft shown may be a different one with its own picture, so the picture is mounted anew
    // along with the fields.
    show(character) {
      savePendingCharacters(accountStore);
      form.show(character);
      showPicture();
    },
  });
  characterSaveButton(root, {
    draft,
    desk,
    page,
    method: "simple",
    check: form.check,
    // Read when the member saves, not when the button is set up. If there are faults, the save
    // stops with their sentences joined, before it asks for the backend.
    faults: () => ageFaultsOf(draft.now()),
  });

  // Can be called repeatedly: it empties the host first, so a second call replaces the picture
  // control instead of adding another.
  function showPicture(): void {
    // The cast is needed because TypeScript doesn't carry the null check above into a hoisted
    // function.
    const place = partOf(root as HTMLElement, ".creator-picture-host");
    place.replaceChildren();
    mountCreatorPicture(place, {
      label: "Character picture",
      value: desk.picture(),
      // A function, because the draft can change after the control was mounted.
      draftId: () => draft.now().id,
      onChange(picture) {
        // Throwing hands the failure to the picture control, and the page isn't told of a change
        // that wasn't kept.
        if (!desk.changePicture(picture)) throw new Error("This device doesn’t have enough space.");
        // No field changed, hence the empty map, but the page must still hear of it: a save into a
        // story compares page.changes() before and after to notice edits made meanwhile.
        page.change(new Map());
      },
    });
  }

  partOf(root, "#advanced-tools").addEventListener("click", () =>
    page.leaveFor(pageAddress("creators/character/identity")),
  );
  // The visit is looked up at the click. With one, the way leads back to its story; without one,
  // to the create page.
  partOf(root, "#back").addEventListener("click", () =>
    page.leaveFor(studioVisit(tabStore)?.wayBack ?? pageAddress("create")),
  );
  publish("RerozoraCharacterPreview", {
    getDraft: () => structuredClone(draft.now()),
    // Uses simpleItem even if the draft has a sheet from the steps, whereas a save then builds the
    // item with characterItem.
    getBackendItem: () => simpleItem(draft.now()),
    getCreated: () => readJson(accountStore, "rerozora.preview.character.created.v1", recordsOf),
  });
}

/**
 * A function rather than a constant, so the label of the back button follows the visit at the time
 * of drawing. The inputs are named `title` and `description`, like the paths of the form's
 * entries.
 */
const screen = () =>
  creatorFrame({
    ...CREATE,
    back: studioVisit(tabStore) ? "Back to the RP" : "Back to Create",
    onward: privateSave("character"),
    form: html`
      <div class="creator-picture-host"></div>
      <section class="card step-card">
        <div class="spbi-card-head">
          ${icon("name", true)}
          <div>
            <label class="spbi-title" for="character-name">Name</label>
            <p class="step-lead" id="character-name-lead">What's your character's name?</p>
          </div>
        </div>
        <input type="text" id="character-name" name="title" autocomplete="off" aria-required="true"
          aria-describedby="character-name-lead character-name-error" placeholder="E.g. Seraphine, Kael, Orlin…">
        <p class="step-fault" id="character-name-error" role="alert" hidden></p>
      </section>
      <section class="card step-card">
        <div class="spbi-card-head">
          ${icon("short_description", true)}
          <div>
            <label class="spbi-title" for="character-description">Description</label>
            <p class="step-lead" id="character-description-lead">Tell us about your character.</p>
          </div>
        </div>
        <textarea id="character-description" name="description" rows="6" aria-describedby="character-description-lead"
          placeholder="Describe their personality, appearance, role, and anything important to know about them…&#10;&#10;A lighthouse keeper who remembers every ship, and the one she let pass."></textarea>
        <p class="step-count" id="character-description-count"></p>
      </section>
      <p class="step-note">
        ${icon("quick_tip")}
        <span>
          You can open <strong>Advanced Tools</strong> at any time to add more details, without losing this draft.
        </span>
      </p>
      <button type="button" class="card creator-way" id="advanced-tools">
        ${icon("advanced", true)}
        <span><strong>Open Advanced Tools</strong><small>Add images, traits, world info, and more.</small></span>
        ${icon("forward")}
      </button>
    `,
  });
