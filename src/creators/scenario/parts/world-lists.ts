/*
 * Provides the four lists of the scenario's world, which are places, groups, rules and objects,
 * from one implementation. `KINDS` holds the texts that differ, and the name of the list selects
 * the texts, the stored path and the form fields. `worldListMarkup` has to be on the page before
 * `worldList` is called for the same list, as the two meet through the data attributes. Saved
 * entries go from the form through `readWorldEntry` into the scenario, and the list is then drawn
 * again.
 */
import type { IconKey } from "../../../chrome/icons/keys";
import { icon } from "../../../chrome/icons/registry";
import { html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import { type EditorField, editEntry, trimTexts } from "../entry-editor";
import { entryList, latestOf, withEntry } from "../entry-list";
import type { People } from "../sheets";
import type { StepTools } from "../step-page";
import { readWorldEntry, type WorldEntry, type WorldList } from "../world";

/** The texts of one of the world's four lists. */
interface Kind {
  /**
   * Names one entry, in the editor's heading and on its button: "Edit World Rule", "Add World
   * Rule".
   */
  title: string;
  heading: string;
  /**
   * The singular, from which `pluralize` makes the text of the count.
   */
  count: string;
  /**
   * Completes the sentence "No … added yet", so it is a plural in lower case.
   */
  none: string;
  add: string;
  icon: IconKey;
  name: readonly [label: string, placeholder: string];
  details: readonly [label: string, placeholder: string];
  /** The label for the characters that an entry can be linked with. */
  linked?: string;
}

/**
 * Typed by `WorldList`, so a new list doesn't compile until its texts are here. Whether `linked`
 * is set also decides if the form asks for characters.
 */
const KINDS: Record<WorldList, Kind> = {
  locations: {
    title: "Known Place",
    heading: "Known Places",
    count: "place",
    none: "locations",
    add: "Known Place",
    icon: "locations",
    name: ["Place Name", "E.g. The Lantern Bar · Mira’s House"],
    details: [
      "Description of this place",
      "Describe the rooms, layout, atmosphere, important details and recurring features.",
    ],
  },
  groups_factions: {
    title: "Group or Faction",
    heading: "Groups & Factions",
    count: "group",
    none: "factions",
    add: "Group",
    icon: "groups_factions",
    name: ["Faction Name", "E.g. The Silver Court"],
    details: ["Who are they, and what do they want?", "A political alliance trying to protect the royal heir."],
    linked: "Members & associated Character Sheets",
  },
  world_rules: {
    title: "World Rule",
    heading: "World Rules",
    count: "rule",
    none: "world rules",
    add: "Rule",
    icon: "world_rules",
    name: ["Short Rule Name", "E.g. Magic has a price"],
    details: ["What rule always applies?", "Spells weaken their caster; healing cannot reverse death."],
  },
  important_objects: {
    title: "Important Object",
    heading: "Important Objects",
    count: "object",
    none: "important objects",
    add: "Object",
    icon: "important_objects",
    name: ["Object Name", "E.g. The Star Compass"],
    details: ["Why does this object matter?", "Points toward hidden doors; currently locked inside the palace vault."],
    linked: "Owners, holders & linked Character Sheets",
  },
};

/**
 * The words serve as value and as label, so they are what gets stored. Rewording an option doesn't
 * change entries that were saved with the old words.
 */
const optionsOf = (words: readonly string[]) => new Map(words.map((each) => [each, each]));

const PLACE_TYPES = optionsOf([
  "House",
  "Apartment",
  "Bar / Tavern",
  "Restaurant",
  "Workplace",
  "Shop",
  "School",
  "Military Base",
  "Hospital",
  "Palace",
  "Town / City",
  "Other",
]);
const ACCESS = optionsOf(["Open to visitors", "Private / invitation only", "Restricted", "Secret / hidden", "Other"]);

export const worldListMarkup = (list: WorldList): Markup => html`
  <section class="step-section"><div class="list-head"><h3>${KINDS[list].heading}</h3>
      <span class="step-filled" data-count="${list}"></span>
      <button type="button" class="button quiet" data-add="${list}">+ Add ${KINDS[list].add}</button></div>
    <div class="entry-list" data-list="${list}"></div></section>`;

/** Returns a function that shows the list again. */
export function worldList(root: HTMLElement, { now, people, change }: StepTools, list: WorldList): () => void {
  const { title, count, none, icon: picture } = KINDS[list];
  const all = () => now().worldSetup[list];
  // The path is put together from the list's name, for example `worldSetup.locations`, so the
  // names in `WorldList` must match the properties of `worldSetup`.
  const put = (entries: readonly WorldEntry[]) => change(new Map([[`worldSetup.${list}`, entries]]));
  const show = entryList<WorldEntry>(root, {
    name: list,
    entries: all,
    change: put,
    count: { place: `[data-count="${list}"]`, text: ({ length }) => pluralize(length, count) },
    nameOf: ({ name }) => name,
    none: html`<p class="step-hint">No ${none} added yet. Add one if this story needs it.</p>`,
    // Interior and story use are shown wherever an entry has them, though only the form for places
    // asks for them.
    row: (entry) => html`
      <h3>${icon(picture)} <bdi>${entry.name}</bdi></h3>
      <p>${list === "locations" ? placeLine(entry) : entry.details || NO_DETAILS}</p>
      ${entry.interior && html`<p>Interior: ${entry.interior}</p>`}
      ${entry.storyUse && html`<p>Story use: ${entry.storyUse}</p>`}
      ${
        entry.linkedCharacterIds.length > 0 &&
        html`<p>Linked Character Sheets: ${entry.linkedCharacterIds.map(people().label).join(", ")}</p>`
      }
    `,
    edit,
  });

  function edit(stored: WorldEntry | null): void {
    const known = people();
    editEntry(stored?.id ?? "", {
      title: `${stored ? "Edit" : "Add"} ${title}`,
      save: stored ? "Save Changes" : `Add ${title}`,
      people: known,
      entry: withDefaults(stored),
      // Fills in the same defaults as `entry` above. Otherwise a place stored without a type would
      // differ from the one that the editor was opened with, though nobody has changed it. A
      // missing entry is passed on as it is.
      now() {
        const latest = latestOf(all(), stored);
        return latest && withDefaults(latest);
      },
      fields: fieldsOf(list, known, stored),
      submit(entered) {
        const written = trimTexts(entered);
        if (!written.name) return { text: "Enter a name first.", field: "name" };
        // Time and a random part together keep new ids apart. `slice(2, 6)` cuts off the leading
        // "0." and keeps up to four characters: "0.k3f9x2" gives "k3f9".
        const id = stored?.id ?? `manual-${Date.now()}-${Math.random().toString(36).slice(2, 6)}`;
        // Merges into the entry as it is stored now, not as it was at the opening, so properties
        // outside the form keep their latest value. For a new entry there is nothing to merge, and
        // only the form and the id count.
        put(withEntry(all(), readWorldEntry({ ...latestOf(all(), stored), ...written, id })));
        show();
        return null;
      },
    });
  }
  partOf(root, `[data-add="${list}"]`).addEventListener("click", () => edit(null));
  return show;
}

/**
 * Uses `||`, so an empty text gets the default as well as a missing one. Null spreads to nothing,
 * which leaves a new entry with just the two defaults.
 */
const withDefaults = (entry: WorldEntry | null) => ({
  ...entry,
  placeType: entry?.placeType || "House",
  access: entry?.access || "Open to visitors",
});

const NO_DETAILS = "No additional details yet.";

/**
 * Empty parts drop out together with their separators. The type "Shop", no district, the access
 * "Restricted" and the details "Sells maps." give "Shop · Restricted — Sells maps."
 */
function placeLine({ placeType, district, access, details }: WorldEntry): string {
  const kind = [placeType, district, access].filter(Boolean).join(" · ");
  if (!details && !placeType) return NO_DETAILS;
  return [kind, details].filter(Boolean).join(" — ");
}

/**
 * Builds the form for one list: name and details for all, then linked characters where `KINDS` has
 * a label for them, or the place fields for locations. World rules keep just the first two.
 */
function fieldsOf(list: WorldList, people: People, stored: WorldEntry | null): EditorField[] {
  const { name, details, linked } = KINDS[list];
  const own: EditorField[] = [
    { name: "name", label: name[0], limit: 120, placeholder: name[1] },
    { name: "details", label: details[0], as: "area", limit: 1400, placeholder: details[1] },
  ];
  if (linked) return [...own, { name: "linkedCharacterIds", label: linked, as: "sheets" }];
  return list === "locations" ? [...own, ...placeFields(people, stored?.ownerId ?? "")] : own;
}

function placeFields(people: People, ownerId: string): EditorField[] {
  const owners = new Map([["", "No linked character"], ...people.cast.map((id) => [id, people.nameOrId(id)] as const)]);
  // An owner who has left the cast gets an option of their own, so the choice can still show the
  // stored value. With the cast "a" and the owner "b" the keys are "", "a" and "b".
  if (ownerId && !owners.has(ownerId)) {
    owners.set(ownerId, `⚠ Linked sheet no longer in cast · ${people.label(ownerId)}`);
  }
  return [
    { name: "placeType", label: "Place Type", as: "choice", choices: PLACE_TYPES },
    { name: "district", label: "Area / Neighborhood", limit: 160, placeholder: "E.g. Old Town" },
    { name: "access", label: "Access & Privacy", as: "choice", choices: ACCESS },
    { name: "ownerId", label: "Owned / managed by · Character Sheet", as: "choice", choices: owners },
    {
      name: "associatedCharacterIds",
      as: "boxes",
      label: "Residents, regular visitors, or characters who know this place · linked Character Sheets",
      // With an empty cast there would be no boxes to tick.
      isShown: () => people.cast.length > 0,
    },
    {
      name: "interior",
      label: "Rooms, Interior & Recurring Details",
      as: "area",
      limit: 1200,
      placeholder: "E.g. Back room, upstairs bedroom, main hall, locked cellar…",
    },
    {
      name: "storyUse",
      label: "Importance to the Story",
      as: "area",
      limit: 800,
      placeholder: "E.g. A neutral meeting place, family home, headquarters…",
    },
  ];
}
