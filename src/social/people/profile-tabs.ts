/*
 * Fills the area under a profile's tabs. `showTab` puts an empty element into the area, finds the
 * function for the chosen key and lets it load its content there. The person is passed in already
 * loaded, so "about" needs no request, while the two creation tabs fetch their lists from the
 * social layer.
 */
import { elementOf, html, type Markup } from "../../kit/html";
import { socialLayer } from "../data";
import { empty, textBlock } from "../kit/controls";
import { creationCard } from "../kit/creations";
import { load } from "../kit/states";
import type { CreationKind, ProfileVisibility, PublicUserProfile } from "../records";
import { isCreationVisible } from "../safety";
import { activityList } from "./activity";

/**
 * The first entry is also the tab that a profile opens with when the address names none or an
 * unknown one. `Tab` is derived from these keys, so adding a tab here requires an entry in
 * `TAB_CONTENT`.
 */
export const PROFILE_TABS = [
  ["activity", "Activity"],
  ["characters", "Characters"],
  ["scenarios", "Scenarios"],
  ["about", "About"],
] as const;

type Tab = (typeof PROFILE_TABS)[number][0];

/** Each tab gets a new element, so that late content for another tab is never shown. */
export async function showTab(body: HTMLElement, key: string, person: PublicUserProfile): Promise<void> {
  const place = elementOf(html`<div></div>`);
  body.replaceChildren(place);
  // The key can be any text. A map finds just the entries of the table, whereas indexing the
  // object would also find inherited names such as "constructor". An unknown key leaves the area
  // empty.
  await new Map(Object.entries(TAB_CONTENT)).get(key)?.(place, person);
}

const TAB_CONTENT: Record<Tab, (place: HTMLElement, person: PublicUserProfile) => Promise<unknown>> = {
  activity: (place, { id }) => activityList(place, { userId: id }),
  characters: (place, person) => load(place, () => publishedCreations(person, "character")),
  scenarios: (place, person) => load(place, () => publishedCreations(person, "scenario")),
  about: (place, person) => load(place, () => about(person)),
};

async function publishedCreations({ id, relationship }: PublicUserProfile, kind: CreationKind): Promise<Markup> {
  // Filtered before the length is checked, so a list with nothing but hidden creations gives the
  // same message as an empty one.
  const creations = (await socialLayer().listCreations(id, kind)).filter(isCreationVisible);
  if (creations.length > 0) return html`<div class="social-creations">${creations.map(creationCard)}</div>`;
  return empty(`No public ${kind}s yet`, relationship.isSelf ? `Published ${kind}s appear here automatically.` : "");
}

const VISIBLE_TO: Record<ProfileVisibility, string> = {
  public: "Public",
  followers: "Followers only",
  private: "Private",
};

/**
 * If another person's bio is private and absent, the text is left out, because "No biography yet."
 * would claim something the viewer can't know. Members see that sentence on their own profile, and
 * the note about privacy only if there is a bio or link to which it applies.
 */
const about = ({ bio, website, visibility, relationship, isBioPrivate }: PublicUserProfile): Markup =>
  html`<section class="card social-about">
    <h2>About</h2>
    ${(bio || relationship.isSelf || !isBioPrivate) && textBlock(bio || "No biography yet.")}
    ${
      isBioPrivate &&
      relationship.isSelf &&
      (bio || website) &&
      html`<p class="social-note">Only you can see this for now.</p>`
    }
    <dl>
      ${website && html`<dt>Link</dt><dd>${website}</dd>`}
      <dt>Profile</dt>
      <dd>${VISIBLE_TO[visibility] ?? "Public"}</dd>
    </dl>
  </section>`;
