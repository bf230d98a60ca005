/*
 * Draws the page for choosing characters and keeps it in step with the library stored on the
 * device. The list, the marks on the cards and the continue button all follow one snapshot of the
 * cast inside castChooser. A click writes to the store first, and the choice that comes back
 * enters the snapshot through take. Search, order and tabs only draw the list again. Continuing
 * leads to the asking story, the asking scenario page or a new scenario.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { cardMenuButton, holdable } from "../../chrome/menus/card-menus";
import { CHARACTER_LIBRARY_KEY, type LibraryCharacter, samplePortrait } from "../../device/character-library";
import { whenDeviceChanges } from "../../device/device-changes";
import { pageAddress } from "../../kit/address";
import { cardList } from "../../kit/card-list";
import { closestTo } from "../../kit/closest-to";
import { attributes, draw, html, type Markup } from "../../kit/html";
import { markChosen } from "../../kit/mark-chosen";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import { portraitStyle } from "../../kit/sample-portrait";
import { tabStore } from "../../kit/storage";
import { characterDesk } from "../character/draft";
import { beginScenario } from "../scenario/draft";
import { firstPage, type Method } from "../shared/methods";
import { cameFrom } from "../shared/step-back";
import { askingPage, giveCastToStory, noteReturnToChooser } from "./chooser-links";
import { type CastOrder, castCharacter, charactersToShow, chosenCast, clearCast, keepCast } from "./chosen-cast";
import "../../library/character-cards.css";
import "../../library/library-page.css";
import "../../library/story-card.css";
import "./chooser.css";

/** The page where a member chooses the characters for a new scenario or for a story. */
export function castChooser(): void {
  const root = document.getElementById("cast-chooser");
  if (!root) return;
  draw(root, screen());
  const grid = partOf(root, "#characters");
  const search = partOf<HTMLInputElement>(root, "[type=search]");
  const order = partOf<HTMLSelectElement>(root, "select");
  const continueButton = partOf<HTMLButtonElement>(root, "#continue");
  const empty = partOf(root, ".empty-state");
  const tabs = root.querySelectorAll<HTMLElement>("[data-tab]");
  const modes = root.querySelectorAll<HTMLElement>("[data-mode]");
  const dialog = pageDialog();
  const asked = new URLSearchParams(location.search);
  const isForStory = asked.has("rpCastReturn");
  let onlyRecent = false;
  let mode: Method = "simple";

  const refuse = (text: string) => void dialog.show("Storage unavailable", html`<p>${text}</p>`);
  let cast = chosenCast(accountStore);

  const cards = cardList<LibraryCharacter>(
    (character) => card(character, cast.selected.includes(character.id)),
    offerReport,
  );

  function show(): void {
    const shown = charactersToShow(cast, { onlyRecent, search: search.value, order: order.value as CastOrder });
    cards.show(grid, shown);
    empty.hidden = shown.length > 0;
    const isNobodyRecent = onlyRecent && cast.recent.length === 0;
    empty.textContent = isNobodyRecent
      ? "Characters you interact with will appear here."
      : "No characters found. Try another search.";
    continueButton.disabled = cast.selected.length === 0;
  }

  /** Shows the new choice. Returns false when the device had no room to store it. */
  function take(choice: ReturnType<typeof clearCast>): boolean {
    if (!choice) {
      refuse("Your selection could not be saved on this device.");
      return false;
    }
    // Has to be worked out before cast is replaced. With 0 and 1 selected, a click on 1 stores
    // [0], so only the card of 1 is touched. More can differ, because the stored library may be
    // newer than this page.
    const changed = cast.characters.filter(({ id }) => cast.selected.includes(id) !== choice.selected.includes(id));
    cast = { ...cast, ...choice };
    for (const character of changed) markCast(cards.cardOf(character), cast.selected.includes(character.id));
    // Only in these two views does a choice decide which cards are shown or where. Elsewhere new
    // marks are enough, and no card moves.
    if (onlyRecent || order.value === "selected") show();
    continueButton.disabled = cast.selected.length === 0;
    return true;
  }

  grid.addEventListener("click", (event) => {
    const key = closestTo(event, "[data-key]")?.dataset.key;
    // The key comes back from the markup as text, while ids may be numbers. A click beside the
    // cards has no key and finds nobody.
    const character = cast.characters.find(({ id }) => String(id) === key);
    if (!character) return;
    if (closestTo(event, ".card-menu")) showDetails(character);
    else {
      const pressed = document.activeElement;
      // The wish follows the page: a card shown as selected asks for removal, whatever the store
      // holds by now. Repeating a wish adds no duplicate, since castCharacter takes the id out
      // before it adds it.
      take(castCharacter(accountStore, character.id, !cast.selected.includes(character.id)));
      // A card that moves to another place in the list loses the focus.
      if (pressed instanceof HTMLElement && pressed.isConnected) pressed.focus();
    }
  });

  function showDetails(character: LibraryCharacter): void {
    const { name, role, tags, description } = character;
    const element = dialog.show(name, html`<p>${[role, ...tags].join(" · ")}</p><p>${description}</p>`);
    offerReport(partOf(element, ".page-dialog-body"), character);
  }

  function openNextPage(): void {
    // keepCast leaves the choice alone but reads it again from the store, so from here on
    // cast.selected is the stored selection, and that is what a story gets. If storing fails, the
    // member stays here with the message from take.
    if (!take(keepCast(accountStore))) return;
    const page = askingPage(asked);
    if (isForStory) {
      const story = giveCastToStory(tabStore, cast.selected);
      if (story) location.assign(story);
    } else if (page || beginScenario(accountStore)) {
      // With a page to go back to, beginScenario wasn't called. The mode counts only for a new
      // scenario, where it decides the first page.
      const address = page ? `creators/scenario/${page}` : firstPage("scenario", mode);
      location.assign(pageAddress(address, { castChosen: 1, from: cameFrom() }));
    } else refuse("Your current scenario draft could not be saved on this device.");
  }

  // The way back to a story's chooser is found through the story's record in the tab, so only the
  // other case has to note a return. If either step fails, the member stays on this page.
  function createNew(): void {
    // A new character for a story starts from an empty draft.
    if (isForStory ? characterDesk(accountStore).open(null) : noteReturnToChooser(tabStore)) {
      location.assign(pageAddress("character-create"));
    } else refuse("Your current character draft could not be saved on this device.");
  }

  search.addEventListener("input", show);
  order.addEventListener("change", show);
  for (const tab of tabs) {
    tab.addEventListener("click", () => {
      onlyRecent = tab.dataset.tab === "recent";
      markChosen(tabs, (each) => each === tab);
      show();
    });
  }
  for (const button of modes) {
    button.addEventListener("click", () => {
      mode = button.dataset.mode === "advanced" ? "advanced" : "simple";
      markChosen(modes, (each) => each === button);
    });
  }
  partOf(root, "#create-new").addEventListener("click", createNew);
  // Empties the selection and stays on the page. clearCast leaves recent alone, so the recent tab
  // keeps its characters.
  partOf(root, "#cancel").addEventListener("click", () => take(clearCast(accountStore)));
  continueButton.addEventListener("click", openNextPage);
  // Reads the characters anew too, which take doesn't, so somebody added to the library elsewhere
  // gets a card.
  whenDeviceChanges([CHARACTER_LIBRARY_KEY], () => {
    cast = chosenCast(accountStore);
    show();
  });
  // The markup starts with an empty list and an enabled continue button. This first call fills the
  // one and sets the other.
  show();
}

/**
 * Does nothing when no reporting tool is published. kind and visibility come after the character's
 * own properties, so that nothing in the character can replace them. Without a character,
 * visibility is public.
 */
const offerReport = (place: Element, character: LibraryCharacter | undefined): void =>
  findPublished("RerozoraContentReporting")?.attach(place, {
    ...character,
    kind: "character",
    visibility: character?.ownedByUser ? "private" : "public",
  });

/**
 * Brings a drawn card to the state that card would give it, so the class and aria-pressed have to
 * change in both places together. A character whose card isn't there is skipped.
 */
function markCast(drawn: HTMLElement | undefined, isCast: boolean): void {
  drawn?.classList.toggle("selected", isCast);
  const name = drawn?.querySelector(".name button");
  if (name) name.ariaPressed = String(isCast);
}

/**
 * The grid's click listener finds the character by data-key. The check mark is hidden from screen
 * readers, so the pressed state of the name button has to tell the choice.
 */
const card = ({ id, ownedByUser, name, role, tags, description, image }: LibraryCharacter, isChosen: boolean): Markup =>
  html`<article class="card${isChosen && " selected"}" data-key="${id}" ${holdable()}>
    <div class="character-art" style="${portraitStyle({ image, portrait: samplePortrait({ id, ownedByUser }) })}"></div>
    <span class="cast-mark" aria-hidden="true">✓</span>
    <div class="sor-card-title">
      <h2 class="name">
        <button type="button"
            ${attributes({ "aria-pressed": String(isChosen), "aria-label": role ? `${name}, ${role}` : name })}>
          ${name}
        </button>
      </h2>
    </div>
    ${cardMenuButton("card-menu", `Details for ${name}`)}
    <div class="byline">${role}</div>
    <div class="genre-tags">${tags.map((tag) => html`<span class="genre-tag">${tag}</span>`)}</div>
    <p>${description}</p>
  </article>`;

/**
 * castChooser finds its controls by these ids and data attributes. The buttons that start as
 * active have to match its first values: all characters, simple mode. The favorites button has no
 * data-tab, so the tab listeners leave it alone.
 */
const screen = (): Markup => html`
  <header class="library-heading">
    <div><h1>Choose Characters</h1><p class="lead">Select one or more characters for your scenario.</p></div>
    <button type="button" class="button quiet" id="create-new">Create New</button>
  </header>
  <div class="cast-modes" role="group" aria-label="How to create the scenario">
    <button type="button" class="active" data-mode="simple" aria-pressed="true">
      <strong>Create Simple</strong>
      <small>Use selected characters</small>
    </button>
    <button type="button" data-mode="advanced" aria-pressed="false">
      <strong>Create with Advanced Tools</strong>
      <small>More options and customization</small>
    </button>
  </div>
  <div class="library-tools">
    <label class="library-search">
      <input type="search" placeholder="Search characters…" aria-label="Search characters" autocomplete="off"
        enterkeyhint="search">
    </label>
    <select aria-label="Filter or sort characters">
      <option value="">Filter / Sort</option>
      <option value="az">Name: A–Z</option>
      <option value="selected">Selected first</option>
    </select>
  </div>
  <fieldset class="library-tabs" aria-label="Character categories">
    <button type="button" class="active" data-tab="all" aria-pressed="true">My Characters</button>
    <button type="button" data-tab="recent" aria-pressed="false">Recent</button>
    <button type="button" class="favorites-filter" aria-pressed="false" aria-live="polite">☆ Favorites</button>
    <a class="favorites-page-link" href="${pageAddress("favorites-page")}">View all favorites ›</a>
  </fieldset>
  <p class="favorites-none" role="status"></p>
  <section id="characters" aria-label="Characters"></section>
  <p class="empty-state" hidden></p>
  <footer class="cast-foot">
    <p>
      <span class="notice-icon" aria-hidden="true">${icon("quick_tip")}</span> Your current scenario draft will be
      preserved if you open advanced tools.
    </p>
    <div>
      <button type="button" class="button quiet" id="cancel">Cancel</button>
      <button type="button" class="button" id="continue">
        <span>Use Selected Characters<small>Continue to scenario settings</small></span>
      </button>
    </div>
  </footer>
`;
