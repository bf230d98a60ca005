import type { IconKey } from "../../../chrome/icons/keys";
import { icon } from "../../../chrome/icons/registry";
import { html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { type EditorField, editEntry, trimmed } from "../entry-editor";
import { entryList, withEntry } from "../entry-list";
import { panel, textField } from "../panels";
import { counted } from "../review";
import type { People } from "../sheets";
import { type Autofill, autofillPanel, explainsAutofill, type StepTools, scenarioStep } from "../step-page";
import { scenarioWords } from "../words";
import { readWorldEntry, WORLD_LISTS, WORLD_TEXTS, type WorldEntry, type WorldList, type WorldSetup } from "../world";

declare global {
  interface Window {
    RerozoraScenarioAdvancedStep3?: { snapshot(): Fields; scope: readonly string[]; getWorld(): WorldSetup };
  }
}

const SCOPE = [...WORLD_TEXTS, "locations", "groups_factions", "important_objects", "world_rules"];

const AUTOFILL: Autofill = {
  lead: "Research only World & Setting fields for this stage.",
  title: "World Research",
  covers: "Locations · Factions · History · Rules · Objects",
  hint: "Live research is paused until the backend supports field-scoped extraction. Suggestions will require your approval and won't overwrite your work.",
  notice: [
    `Stage-scoped scenario research is not deployed yet. This control will request only: ${SCOPE.join(", ")}. No Internet research or AI request is made in this preview.`,
  ],
};

/** One of the four lists of the world, in its own words. */
interface Kind {
  title: string;
  heading: string;
  count: string;
  none: string;
  add: string;
  icon: IconKey;
  name: readonly [label: string, placeholder: string];
  details: readonly [label: string, placeholder: string];
  /** Whom its entries can be linked with. */
  linked?: string;
}

const KINDS: Record<WorldList, Kind> = {
  locations: {
    ...{
      title: "Known Place",
      heading: "Known Places",
      count: "place",
      none: "locations",
      add: "Known Place",
      icon: "locations",
    },
    name: ["Place Name", "E.g. The Lantern Bar · Mira’s House"],
    details: [
      "Description of this place",
      "Describe the rooms, layout, atmosphere, important details and recurring features.",
    ],
  },
  groups_factions: {
    ...{
      title: "Group or Faction",
      heading: "Groups & Factions",
      count: "group",
      none: "factions",
      add: "Group",
      icon: "groups_factions",
    },
    name: ["Faction Name", "E.g. The Silver Court"],
    details: ["Who are they, and what do they want?", "A political alliance trying to protect the royal heir."],
    linked: "Members & associated Character Sheets",
  },
  world_rules: {
    ...{
      title: "World Rule",
      heading: "World Rules",
      count: "rule",
      none: "world rules",
      add: "Rule",
      icon: "world_rules",
    },
    name: ["Short Rule Name", "E.g. Magic has a price"],
    details: ["What rule always applies?", "Spells weaken their caster; healing cannot reverse death."],
  },
  important_objects: {
    ...{ title: "Important Object", heading: "Important Objects", count: "object", none: "important objects" },
    ...{ add: "Object", icon: "important_objects" },
    name: ["Object Name", "E.g. The Star Compass"],
    details: ["Why does this object matter?", "Points toward hidden doors; currently locked inside the palace vault."],
    linked: "Owners, holders & linked Character Sheets",
  },
};

const listed = (words: readonly string[]) => new Map(words.map((each) => [each, each]));

const PLACE_TYPES = listed([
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
const ACCESS = listed(["Open to visitors", "Private / invitation only", "Restricted", "Secret / hidden", "Other"]);

const listPlace = (list: WorldList): Markup => html`
  <section class="step-section"><div class="list-head"><h3>${KINDS[list].heading}</h3>
      <span class="step-filled" data-count="${list}"></span>
      <button type="button" class="button quiet" data-add="${list}">+ Add ${KINDS[list].add}</button></div>
    <div class="entry-list" data-list="${list}"></div></section>`;

export const scenarioWorld = scenarioStep({
  number: 3,
  title: "World & Setting",
  lead: "Give your story a place to belong.",
  jumps: [
    { sign: "✦", label: "Overview", target: "world-overview" },
    { sign: "✧", label: "Locations", target: "world-places" },
    { sign: "◇", label: "World Rules", target: "world-rules" },
  ],
  entries: WORLD_TEXTS.map((text) => ({ path: `worldSetup.${text}`, limit: 2000 })),
  back: { to: "creators/scenario/cast", label: "Characters" },
  onward: { to: "creators/scenario/timeline", next: "Timeline & Events" },
  words: scenarioWords({
    notKept: "Local storage unavailable; your changes may not persist.",
    copied: [
      "Draft Saved",
      "World & Setting is saved locally along with your existing scenario and characters. No data was sent to production.",
    ],
    none: "No saved Advanced Scenario drafts yet.",
    about: (_, saved) => `${saved || "Local"} · World & Setting`,
  }),
  form: html`
    ${panel({
      ...{ id: "world-overview", icon: "world_history", title: "World Overview" },
      lead: "The history and state of the world around your cast.",
      body: html`
        ${textField({
          ...{ path: "worldSetup.history_backstory", label: "World History", must: "optional", rows: 4, counts: true },
          hint: "Events and background facts that exist before the RP begins.",
          placeholder: "Long ago, the kingdom sealed away a dangerous artifact beneath the palace…",
        })}
        ${textField({
          ...{
            path: "worldSetup.current_state",
            label: "Current World State",
            must: "optional",
            rows: 4,
            counts: true,
          },
          hint: "What is true about the world at the story's starting point?",
          placeholder: "The city is preparing for the lunar festival. The northern gates remain under guard…",
        })}
        ${textField({
          ...{ path: "worldSetup.physical_continuity", label: "Physical Continuity", must: "optional" },
          ...{ rows: 4, counts: true },
          hint: "Stable physical details: geography, buildings, layouts, lasting damage.",
          placeholder: "The old observatory is above the eastern courtyard. The bridge has been broken for years…",
        })}`,
    })}
    ${panel({
      ...{ id: "world-places", icon: "locations", title: "Places & Powers" },
      lead: "Create houses, bars, workplaces, recurring locations, and the groups that shape the setting.",
      body: html`${listPlace("locations")}${listPlace("groups_factions")}`,
    })}
    ${panel({
      ...{ id: "world-rules", icon: "world_rules", title: "Rules & Important Objects" },
      lead: "What stays consistent as the story develops?",
      body: html`${listPlace("world_rules")}${listPlace("important_objects")}
        <p class="step-note">Stable world facts belong here. Timeline and opening-scene details will be handled in later steps.</p>`,
    })}
    ${autofillPanel(AUTOFILL)}`,
  more(root, tools) {
    const lists = WORLD_LISTS.map((list) => worldList(root, tools, list));
    const show = () => {
      for (const each of lists) each();
    };
    show();
    explainsAutofill(root, tools.page, AUTOFILL);
    publish("RerozoraScenarioAdvancedStep3", {
      snapshot: () => structuredClone(tools.now()),
      scope: SCOPE,
      getWorld: () => structuredClone(tools.now().worldSetup),
    });
    return { show };
  },
});

/** Answers what shows the list anew. */
function worldList(root: HTMLElement, { now, people, change }: StepTools, list: WorldList): () => void {
  const { title, count, none, icon: picture } = KINDS[list];
  const all = () => now().worldSetup[list];
  const put = (entries: readonly WorldEntry[]) => {
    change(new Map([[`worldSetup.${list}`, entries]]));
    showCount();
  };
  const showCount = () => {
    partOf(root, `[data-count="${list}"]`).textContent = counted(all(), count);
  };
  const showList = entryList<WorldEntry>(root, {
    ...{ name: list, entries: all, change: put, called: ({ name }) => name },
    none: html`<p class="step-hint">No ${none} added yet. Add one if this story needs it.</p>`,
    row: (entry) => html`<h3>${icon(picture)} <bdi>${entry.name}</bdi></h3>
      <p>${list === "locations" ? placeLine(entry) : entry.details || NO_DETAILS}</p>
      ${entry.interior && html`<p>Interior: ${entry.interior}</p>`}${entry.storyUse && html`<p>Story use: ${entry.storyUse}</p>`}
      ${entry.linkedCharacterIds.length > 0 && html`<p>Linked Character Sheets: ${entry.linkedCharacterIds.map(people().label).join(", ")}</p>`}`,
    edit,
  });
  function show(): void {
    showList();
    showCount();
  }

  function edit(stored: WorldEntry | null): void {
    const known = people();
    editEntry(stored?.id ?? "", {
      title: `${stored ? "Edit" : "Add"} ${title}`,
      save: stored ? "Save Changes" : `Add ${title}`,
      people: known,
      entry: { ...stored, placeType: stored?.placeType || "House", access: stored?.access || "Open to visitors" },
      fields: fieldsOf(list, known, stored),
      submit(entered) {
        const written = trimmed(entered);
        if (!written.name) return { text: "Enter a name first.", field: "name" };
        const id = stored?.id ?? `manual-${Date.now()}-${Math.random().toString(36).slice(2, 6)}`;
        put(withEntry(all(), readWorldEntry({ ...written, id })));
        show();
        return null;
      },
    });
  }
  partOf(root, `[data-add="${list}"]`).addEventListener("click", () => edit(null));
  return show;
}

const NO_DETAILS = "No additional details yet.";

function placeLine({ placeType, district, access, details }: WorldEntry): string {
  const kind = [placeType, district, access].filter(Boolean).join(" · ");
  if (!details && !placeType) return NO_DETAILS;
  return [kind, details].filter(Boolean).join(" — ");
}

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
  const nameOf = (id: string) => people.sheet(id)?.name || id;
  const owners = new Map([["", "No linked character"], ...people.cast.map((id) => [id, nameOf(id)] as const)]);
  if (ownerId && !owners.has(ownerId)) {
    owners.set(ownerId, `⚠ Linked sheet no longer in cast · ${people.label(ownerId)}`);
  }
  return [
    { name: "placeType", label: "Place Type", as: "choice", choices: PLACE_TYPES },
    { name: "district", label: "Area / Neighborhood", limit: 160, placeholder: "E.g. Old Town" },
    { name: "access", label: "Access & Privacy", as: "choice", choices: ACCESS },
    { name: "ownerId", label: "Owned / managed by · Character Sheet", as: "choice", choices: owners },
    {
      ...{ name: "associatedCharacterIds", as: "boxes" },
      label: "Residents, regular visitors, or characters who know this place · linked Character Sheets",
      isAsked: () => people.cast.length > 0,
    },
    {
      ...{ name: "interior", label: "Rooms, Interior & Recurring Details", as: "area", limit: 1200 },
      placeholder: "E.g. Back room, upstairs bedroom, main hall, locked cellar…",
    },
    {
      ...{ name: "storyUse", label: "Importance to the Story", as: "area", limit: 800 },
      placeholder: "E.g. A neutral meeting place, family home, headquarters…",
    },
  ];
}
