/*
 * Shows the whole character on one page before it is saved, and wires up the controls around it.
 * The screen is drawn once with empty places, and `show` fills them from the draft, at the start
 * and again when the switch for secrets changes. Saving and the published interface don't rely on
 * what was drawn: they read the draft anew on each call.
 */
import { icon } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { publish } from "../../kit/publish";
import { type Fields, textOf } from "../../kit/read";
import { creatorFrame } from "../shared/creator-frame";
import { draftPage } from "../shared/draft-page";
import { privateSave } from "../shared/save-button";
import { correctionAddress } from "../shared/step-back";
import { visibilityNow } from "../shared/visibility";
import { type CharacterItem, characterItem } from "./item";
import { characterOnPage } from "./on-page";
import { faultsOf, type ReviewCard, reviewCards } from "./review";
import { characterSaveButton } from "./saving";
import { CREATE, characterProgress } from "./step-page";
import { STEP_TEXTS } from "./steps/texts";
import "../shared/review.css";

declare global {
  interface Window {
    RerozoraCharacterReview?: {
      validate(): string[];
      getDraft(): Fields;
      getBackendItem(): CharacterItem;
    };
  }
}

/** The whole character before it is saved, with a way back to each step. */
export function characterReview(): void {
  const root = document.getElementById("creator-page");
  if (!root) return;
  const creation = characterOnPage("advanced");
  const { draft, desk } = creation;
  // Has to come before the calls of `partOf`, since the switch, the name and the place for the
  // cards exist only once the screen is drawn.
  draw(root, screen());
  // Can be looked up once, because `show` redraws only the inside of the cards. The switch stands
  // outside them, so it keeps its state and its listener.
  const secrets = partOf<HTMLInputElement>(root, "#show-private");

  function show(character: Fields): void {
    // A title of nothing but spaces counts as none. The other values fall back when their text is
    // empty, so a blank draft reads “Untitled Character”, with “Rating needed” first and
    // “Original” last in the line below.
    const { title, content_rating, visibility, source_name } = character;
    // The cast is needed because the check for null above doesn't carry over into a function
    // declaration, which is hoisted.
    partOf(root as HTMLElement, "#review-name").textContent = textOf(title).trim() || "Untitled Character";
    partOf(root as HTMLElement, "#review-meta").textContent = [
      textOf(content_rating) || "Rating needed",
      visibilityNow(textOf(visibility) || "Private"),
      textOf(source_name) || "Original",
    ].join(" · ");
    // The switch is read at every draw, so its state is kept nowhere else.
    draw(
      partOf(root as HTMLElement, "#review-cards"),
      html`${reviewCards(character, secrets.checked).map(cardMarkup)}`,
    );
  }

  // The texts given here win over those of `STEP_TEXTS`, because they come after the spread.
  // `drafts` needs a spread of its own: the outer one is shallow, so an object with just `none`
  // would lose the other texts of that group.
  const page = draftPage(root, {
    ...creation,
    show,
    texts: {
      ...STEP_TEXTS,
      noRoom: "Cannot save draft on this device.",
      noRoomForCopy: "Cannot save draft on this device.",
      copied: ["Draft saved", "Your character is in My Drafts. Save them to your account when they’re ready."],
      drafts: { ...STEP_TEXTS.drafts, none: "No saved drafts on this device yet." },
      header: { intro: "Choose how the castle header appears.", note: "Moonlit castle illustration" },
    },
  });
  show(draft.now());
  // The faults are passed as a function, so they can be worked out from the draft at the time of
  // saving and not from the one that was loaded.
  characterSaveButton(root, { draft, desk, page, method: "advanced", faults: () => faultsOf(draft.now()) });
  secrets.addEventListener("change", () => show(draft.now()));
  partOf(root, "#back").addEventListener("click", () => page.leaveFor(pageAddress("creators/character/lore")));

  // The draft and the item are handed out as deep copies, so a caller can change them without
  // touching the draft behind the page.
  publish("RerozoraCharacterReview", {
    validate: () => faultsOf(draft.now()),
    getDraft: () => structuredClone(draft.now()),
    getBackendItem: () => structuredClone(characterItem(draft.now())),
  });
}

/**
 * The ids `review-name`, `review-meta`, `review-cards` and `show-private` are looked up in
 * `characterReview`, so they have to change in both places together. The switch starts unchecked,
 * which is why secrets are covered at first. The review counts as 7 in the progress, after the six
 * steps.
 */
const screen = (): Markup =>
  creatorFrame({
    ...CREATE,
    progress: characterProgress(7, "✧ Final Review", "All 6 steps at a glance"),
    back: "Back to Lore and Continuity",
    onward: privateSave("character"),
    form: html`
      <section class="card step-card creator-intro">
        <p class="step-eyebrow">✦ YOUR CHARACTER, YOUR WORLD</p>
        <h2>Ready to bring them to life?</h2>
        <p class="step-lead">
          Review the details you've written across all six steps. You can edit anything before saving.
        </p>
        <p class="creator-intro-name"><strong id="review-name"></strong><span id="review-meta"></span></p>
      </section>
      <div class="creator-review" id="review-cards"></div>
      <section class="card step-card">
        <h2>✧ Secrets stay secrets</h2>
        <p class="step-lead">
          Private canon is kept separate in this review. Character knowledge permissions are not permission for NPCs to
          know everything.
        </p>
        <label class="creator-setting">
          <span>Show private details in this review</span>
          <input type="checkbox" role="switch" id="show-private">
        </label>
      </section>
    `,
  });

/**
 * `reviewCards` leaves out blank values, so the number of rows is the number of completed fields,
 * covered secrets included. A step without rows still gets its card, which keeps the link for
 * editing it within reach.
 */
const cardMarkup = ({ title, page, rows }: ReviewCard): Markup => html`
  <section class="card creator-review-section">
    <div class="creator-review-heading">
      <div><h2>${title}</h2><p class="step-caption">${pluralize(rows.length, "field")} completed</p></div>
      <a data-control="edit" href="${correctionAddress(page)}" aria-label="Edit ${title}" title="Edit ${title}">${icon("edit")}</a>
    </div>
    ${
      rows.length > 0
        ? html`<div class="creator-review-fields">
          ${rows.map(
            ({ label, text, isHidden }) =>
              html`<div class="creator-review-field ${isHidden ? "is-hidden" : ""}">
                <h3>${label}</h3>
                <p>${text}</p>
              </div>`,
          )}
        </div>`
        : html`<p class="creator-review-empty">Nothing added in this step yet.</p>`
    }
  </section>
`;
