/*
 * Draws a search field, with category chips where the service can search creations, and fills one
 * results area from them. Typing and chip presses both end in `search`, which stores the text in
 * the hub's parameters and passes the request to `load`. `searchResults` asks for the wanted kinds
 * side by side and turns them into sections. The returned function cancels a search that still
 * waits for a pause in typing.
 */
import "./discover.css";
import { rowArrow } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import type { SocialView } from "../hub/view";
import { chips, onChip } from "../kit/chips";
import { avatar, empty } from "../kit/controls";
import { creationCard } from "../kit/creations";
import { personRow } from "../kit/people";
import { load } from "../kit/states";
import type { CreationKind, ProfileSummary, PublicCreation } from "../records";
import { isCreationVisible } from "../safety";

const CATEGORIES = [
  ["all", "All"],
  ["people", "People"],
  ["characters", "Characters"],
  ["scenarios", "Scenarios"],
] as const;
/**
 * Milliseconds. Each input restarts the wait, so a quickly typed word leads to one search.
 */
const TYPING_PAUSE = 250;

/** Finds members and what they have published. */
export const discover: SocialView = async (place, { q = "", cat = "all" }, hub) => {
  const me = hub.session.profile;
  const hasCreations = socialLayer().supports("searchCreations");
  draw(
    place,
    html`
      <button type="button" class="card social-own-card" data-opens="${hubQuery("profile")}">
        ${avatar(me)}
        <span><strong>${me.displayName}</strong><small>@${me.handle} · View my profile</small></span>
        ${rowArrow()}
      </button>
      <input type="search" name="q" value="${q}"
        placeholder="${hasCreations ? "Search people, @handles, characters, scenarios" : "Search by name or @handle"}"
        aria-label="Search REROZORA Social" autocomplete="off" autocapitalize="none">
      ${hasCreations && chips(CATEGORIES, cat)}
      <div class="social-results"></div>
    `,
  );
  const field = partOf<HTMLInputElement>(place, "input");
  const results = partOf(place, ".social-results");
  // Without creation search there are no chips to change the category, so a `cat` from the
  // parameters is ignored and people are searched.
  let category = hasCreations ? cat : "people";
  let typing: ReturnType<typeof setTimeout> | undefined;

  function search(): void {
    // A chip press searches at once. Without this, a timer left from typing would run the same
    // search a second time.
    clearTimeout(typing);
    const text = field.value.trim();
    hub.setParam("q", text);
    // Blank text shows the hint and sends no request.
    void load(results, () => (text ? searchResults(text, category) : hint(hasCreations)), { text: "Searching…" });
  }

  field.addEventListener("input", () => {
    clearTimeout(typing);
    typing = setTimeout(search, TYPING_PAUSE);
  });
  onChip(place, (key) => {
    category = key;
    hub.setParam("cat", key);
    search();
  });
  // The first run needs no typing: a text given in `q` is searched right away, and an empty field
  // gets its hint.
  search();
  return () => clearTimeout(typing);
};

const hint = (hasCreations: boolean): Markup =>
  hasCreations
    ? empty("Find people and creations", "Search by name or @handle, or for public characters and scenarios.")
    : html`<p class="social-note">
      You’ll find creators’ names below their stories’ titles in the <a href="${pageAddress("library")}">Library</a>.
    </p>`;

async function searchResults(text: string, category: string): Promise<Markup> {
  const wants = (name: string) => category === "all" || category === name;
  // The plural of the type must match a key in `CATEGORIES`: `character` becomes `characters`. An
  // unwanted kind gives an empty list without a request.
  const creations = async (type: CreationKind) =>
    wants(`${type}s`) ? (await socialLayer().searchCreations(text, { type })).items.filter(isCreationVisible) : [];
  // If one request fails, the whole search fails, so partial results are not drawn.
  const [people, characters, scenarios] = await Promise.all([
    wants("people") ? socialLayer().searchPeople(text) : { items: [] },
    creations("character"),
    creations("scenario"),
  ]);
  // Creations are counted after the visibility filter, so a search whose hits are all hidden says
  // that there are no results.
  if (people.items.length + characters.length + scenarios.length === 0) {
    return empty(`No results for “${text}”`, "Try a different name or @handle.");
  }
  return html`
    ${section("People", people.items, (person: ProfileSummary) => personRow(person), "social-list")}
    ${section("Characters", characters, creationCard, "social-creations")}
    ${section("Scenarios", scenarios, creationCard, "social-creations")}
  `;
}

/**
 * An empty list gives `false` instead of markup, so no heading stands above nothing.
 */
const section = <Item extends ProfileSummary | PublicCreation>(
  title: string,
  items: readonly Item[],
  row: (item: Item) => Markup,
  className: string,
): Markup | false =>
  items.length > 0 && html`<section><h2>${title}</h2><div class="${className}">${items.map(row)}</div></section>`;
