/*
 * Supplies what the relationship screen needs on a page without a host: navigation around it,
 * sentences to show in place of real actions, and sample data. The samples go through the same
 * module's normalizing functions, first the characters and then the relationships, because the
 * second call takes the first result. Everything except the page function is built once, while the
 * module loads.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import type { Fields } from "../../../kit/read";
import { SAMPLE_CAST } from "../cast-characters/standalone";
import { standaloneShell } from "../frame/standalone-shell";
import { normalizeCharacters, normalizeRelationships } from "./pairs";
import { section } from "./screen";

/** The screen on a page of its own, with a navigation around it. */
export const standalonePage = (screen: Markup): Markup => html`${shell}${screen}${quickLinks}`;

/**
 * Doesn't depend on the screen, so one piece of markup serves every drawing of the page.
 */
const shell = standaloneShell({
  prefix: "srl",
  label: "REROZORA sections",
  entries: ["VESK & Continuity"],
  current: "VESK & Continuity",
  // The entry's label doubles as the title that a click reports. The action differs from the
  // "host-nav" of the section buttons, so the two kinds of navigation can be told apart.
  control: (entry) => attributes({ "data-action": "app-nav", "data-title": entry }),
});

/**
 * Uses the same section buttons as the footer of the screen, with a shorter label for the cast.
 */
const quickLinks = html`<nav class="module-bar" aria-label="REROZORA quick links">
  ${section("World Bible")}
  ${section("Cast & Characters", "Cast")}
  <span class="btn" aria-current="page">Relationships</span>
  ${section("More")}
</nav>`;

/** Messages for a page without a host that could save something or open other screens. */
export const STANDALONE_TEXTS = {
  saved: "Relationship saved in offline preview only. Backend and World Bible were not changed.",
  notSent: "Offline preview: relationships-only request prepared. No AI was called.",
  worldBible: "World Bible navigation is connected in the current app during integration.",
  timeline: "Timeline navigation is connected during integration.",
  // Serves the destinations that have no sentence of their own above; the title is put in front as
  // it is given.
  elsewhere: (title: string): string => `${title} is part of the existing app.`,
};

/** The people that the module shows on a page of its own: the persona, and seven people whom they know. */
export const SAMPLE_CHARACTERS = normalizeCharacters([
  { identityId: "p-robin", name: "Robin", role: "Castaway", portrait: pictureOf("anne"), kind: "persona" },
  ...SAMPLE_CAST.slice(0, 7).map(({ id, name, role }) => ({
    identityId: `c-${id}`,
    name,
    role,
    portrait: pictureOf(id),
  })),
]);

/**
 * Has to stay a function declaration: the sample characters above call it while the module loads,
 * before a constant at this place would have a value.
 */
function pictureOf(name: unknown): string {
  // The name is inserted as text, so "anne" ends in anne.webp. It must match the name of a picture
  // file, which for the cast is the bare id without the "c-" prefix.
  return `./assets/features/cast-characters/${name}.webp`;
}

/**
 * Keeps the samples below short. The four words of the second tuple are told apart by position
 * alone, in the order phase, trust, affection, status; as they are all strings, the type checker
 * won't notice two that are swapped.
 */
const pair = (
  [a, b]: readonly [string, string],
  [phase, trust, affection, status]: readonly [string, string, string, string],
  summary: string,
  tags: readonly string[],
): Fields => ({ participants: [a, b], phase, trust, affection, status, summary, tags });

/**
 * The participants must use the ids made above: "p-robin" for the persona, and "c-" with the cast
 * id for the others. Only the first seven of the sample cast are taken, so a pair that names a
 * later one would refer to nobody in the list. The first sample fills in the optional details as
 * well, and the last one joins two characters without the persona.
 */
export const SAMPLE_RELATIONSHIPS = normalizeRelationships(
  [
    {
      ...pair(
        ["p-robin", "c-ines"],
        ["Wary allies", "Growing", "Guarded warmth", "Sharing the light"],
        "She pulled Robin out of the sea and hasn't asked why.",
        ["High trust", "Protective"],
      ),
      unresolvedHurt: "Robin read the logbook.",
      habits: "Tea at four, in silence.",
      history: "The storm, the landing, nine days on the rock.",
      behaviour: "She stands between Robin and the stairs.",
      confirmedFeelings: "Ines is glad of the company.",
      possibleFeelings: "She may fear the day the boat comes.",
    },
    pair(
      ["p-robin", "c-tobias"],
      ["Friends", "Steady", "Easy", "Mending a clock"],
      "They talk best with their hands full.",
      ["Close", "Playful"],
    ),
    pair(
      ["p-robin", "c-noor"],
      ["New acquaintance", "Open", "Curious", "Comparing maps"],
      "Noor draws what Robin remembers.",
      ["Curious", "High trust"],
    ),
    pair(
      ["p-robin", "c-odalys"],
      ["Family by habit", "Deep", "Warm", "Writing letters"],
      "She feeds whoever sits still.",
      ["Close", "Protective"],
    ),
    pair(
      ["p-robin", "c-finch"],
      ["Mentor and pupil", "Blind", "Fond", "Learning knots"],
      "Finch copies everything Robin does.",
      ["Playful", "Protective"],
    ),
    pair(
      ["p-robin", "c-seraphine"],
      ["Estranged", "Broken", "Unspoken", "Not writing"],
      "One song was about Robin. Both know it.",
      ["Tension", "Longing"],
    ),
    pair(["p-robin", "c-lucan"], ["Rivals", "Thin", "Cool", "Keeping count"], "Each owes the other a life.", [
      "Tension",
      "Respect",
    ]),
    pair(
      ["c-ines", "c-tobias"],
      ["Old friends", "Complete", "Dry", "Arguing about the time"],
      "He winds her clocks; she corrects them.",
      ["Close", "Banter"],
    ),
  ],
  SAMPLE_CHARACTERS,
);
