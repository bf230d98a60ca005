/*
 * Draws the character cards of one story and lets the reader search, sort, open and report them.
 * The `id` in the page's address picks a story on this device, and that story's list of ids
 * narrows the sample characters. This choice is made once, when the page starts. Each change of
 * the search text or the order then filters the chosen characters again and redraws the grid.
 */
import { type LibraryCharacter, SAMPLE_CHARACTERS } from "../../device/character-library";
import { reloadAfterSignOut } from "../../device/device-changes";
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { foldText } from "../../kit/fold";
import { draw, html, type Markup } from "../../kit/html";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import { portraitStyle } from "../../kit/sample-portrait";
import { localRps } from "./device-rps";
import "../library-page.css";
import "../story-card.css";
import "../character-cards.css";

/** The characters in a story on this device. */
export function galleryPage(): void {
  const grid = document.getElementById("characters");
  if (!grid) return;
  const id = new URLSearchParams(location.search).get("id") ?? "";
  const rp = localRps().find((each) => each.id === id);
  // Undefined if no story has this id, null if the story has no list of its own: both leave the
  // full set of samples. An empty list still counts as a list, so it shows no characters and keeps
  // the note hidden.
  const ids = rp?.characterIds;
  const characters = SAMPLE_CHARACTERS.filter((character) => !ids || ids.includes(Number(character.id)));
  partOf(document, "#gallery-note").hidden = !rp || Boolean(ids);
  if (rp) partOf<HTMLAnchorElement>(document, "#gallery-back").href = pageAddress("rp-detail", { id });

  const search = partOf<HTMLInputElement>(document, "#character-search");
  const order = partOf<HTMLSelectElement>(document, "#character-order");
  const show = () => {
    const wanted = foldText(search.value);
    const shown = characters.filter(({ name, role, tags }) =>
      foldText([name, role, ...tags].join(" ")).includes(wanted),
    );
    // `filter` has made a new array, so sorting it in place leaves `characters` in its own order,
    // which returns when another order is chosen.
    if (order.value === "az") shown.sort((one, other) => one.name.localeCompare(other.name));
    draw(grid, html`${shown.map(characterCard)}`);
    // `data-at` is the card's position in `shown`, so this must follow both the sorting and the
    // drawing.
    for (const card of grid.querySelectorAll<HTMLElement>(".card")) offerReport(card, shown[Number(card.dataset.at)]);
    partOf(document, "#characters-empty").hidden = shown.length > 0;
  };
  const dialog = pageDialog();
  // The listener sits on the grid, so it also serves cards that a later search draws.
  grid.addEventListener("click", (event) => {
    const name = closestTo(event, ".card")?.dataset.name;
    const character = characters.find((each) => each.name === name);
    if (!character) return;
    const { role, tags, description } = character;
    const element = dialog.show(character.name, html`<p>${[role, ...tags].join(" · ")}</p><p>${description}</p>`);
    offerReport(partOf(element, ".page-dialog-body"), character);
  });
  search.addEventListener("input", show);
  order.addEventListener("change", show);
  reloadAfterSignOut();
  show();
}

/**
 * `kind` and `visibility` come after the spread, so they win over fields of the same name in the
 * character.
 */
const offerReport = (place: HTMLElement, character: LibraryCharacter | undefined): void =>
  findPublished("RerozoraContentReporting")?.attach(place, { ...character, kind: "character", visibility: "public" });

const characterCard = (character: LibraryCharacter, at: number): Markup => html`
  <article class="card" data-name="${character.name}" data-at="${at}">
    <div class="character-art" style="${portraitStyle({ portrait: Number(character.id) })}"></div>
    <div class="sor-card-title">
      <h2 class="name"><button type="button" aria-label="View ${character.name}">${character.name}</button></h2>
    </div>
    <div class="byline">${character.role}</div>
    <div class="genre-tags">${character.tags.map((tag) => html`<span class="genre-tag">${tag}</span>`)}</div>
    <p>${character.description}</p>
  </article>
`;
