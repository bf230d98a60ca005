/*
 * Sets up the shared research panel for the whole sheet and the general description together.
 * Facts that are already filled are requested too, so a suggestion can stand beside the member's
 * own text. `SCOPE` says what is wanted and also filters what comes back. Approved values then
 * take two ways: facts of the sheet go through the page's interface, while the description is
 * written into its text area as if it had been typed.
 */
import { html } from "../../../kit/html";
import { labelFromKey } from "../../../kit/label-from-key";
import { pluralize } from "../../../kit/pluralize";
import { findPublished } from "../../../kit/publish";
import { researchAll, type Source } from "../../../service/research";
import type { CharacterStepPage } from "../step-api";
import type { ResearchKind } from "./kind";
import { researchPanel } from "./panel";
import { DESCRIPTION, SHEET } from "./scope";

/**
 * Research of the whole sheet at once. No page of this site uses it. A host can: its Identity page needs an element
 * `internet-autofill`, and this component in its list.
 */
export function wholeSheetResearch(): void {
  const root = document.getElementById("internet-autofill");
  const name = document.getElementById("character-name");
  const description = document.getElementById("character-description");
  // Looked up once, so the Identity page has to publish its interface before this component runs.
  const page = findPublished("RerozoraAdvancedCharacterPreview");
  // `instanceof` covers a missing description as well, since null is an instance of nothing, and
  // it lets the compiler accept `value` later.
  if (!root || !name || !(description instanceof HTMLTextAreaElement) || !page) return;
  researchPanel(root, page.getDraft, researchOfSheet(page, name, description));
}

/**
 * Uses constants that are declared further down, such as `SCOPE` and `SAMPLE`. That works because
 * it is called only after the module has loaded; a call while the module loads would throw.
 */
const researchOfSheet = (
  page: CharacterStepPage,
  name: HTMLElement,
  description: HTMLTextAreaElement,
): ResearchKind => ({
  id: "autofill",
  limits: { sources: 12, links: 3, valueLength: 1500, currentLength: 250 },
  // Ignores the draft, unlike the research of a single step, so the list is never empty and
  // `nothingMissing` isn't needed.
  missing: () => SCOPE,
  async read(researcher, wanted, address) {
    const research = await researchAll(researcher, wanted, address);
    // An answer that names no address is accepted. Otherwise the two must be equal as text: an
    // extra slash at the end of one already counts as a different source.
    if (research.address && research.address !== address) {
      throw new Error("The results came from a different source, so they were discarded.");
    }
    return research;
  },
  // Drops facts outside the sheet without an error, where the research of a single step would
  // reject the whole answer. The order stays that of the answer.
  suggested: (facts) => facts.filter(({ fact }) => SCOPE.includes(fact)),
  sample: SAMPLE,
  // The description is taken out of the list first, because it isn't one of the sheet's fields,
  // and is handled on its own below.
  apply(approved, provenance) {
    page.applyResearchFields(
      approved.filter(({ path }) => path !== DESCRIPTION),
      provenance,
    );
    const described = approved.find(({ path }) => path === DESCRIPTION);
    // The text area stays as it is when the member didn't approve a description.
    if (!described) return;
    // Keeps the first 2000 characters: a text of 2300 loses its last 300.
    description.value = String(described.value).slice(0, 2000);
    // Setting `value` from code fires no event, so code that listens for typing would miss the
    // change. `bubbles` lets listeners on an enclosing element hear it too.
    description.dispatchEvent(new Event("input", { bubbles: true }));
  },
  // The label comes from the part after the dot, so `identity.age` is labelled from `age`. A fact
  // without a dot is used whole.
  labelOf: (fact) => (fact === DESCRIPTION ? "General Description" : labelFromKey(fact.split(".")[1] ?? fact)),
  toName: () => name.focus(),
  texts: {
    ready: "",
    notConnected:
      "Connect the authenticated Rerozora Supabase client to use Internet Autofill. Try Sample Preview to test this screen offline.",
    noName: "Enter a Character Name above before searching.",
    finding: () => "Searching for character source pages…",
    found: (count) =>
      count > 0
        ? `${pluralize(count, "possible source")} found. Choose one to continue.`
        : "No matching sources found.",
    noSources: "No matching sources found. Try a more specific universe or character name.",
    use: ({ isRecommended }) => (isRecommended ? "Use this source ✓" : "Use this source"),
    reading: () => "Researching selected source and extracting character details…",
    read: "Research ready. Choose which details to add to your draft.",
    nothingFound: "No supported sourced details were found. Try another source or enter information manually.",
    sample: "Sample preview ready. These are fictional example values, not Internet research.",
    counted: (ticked, all) => `${ticked} selected / ${pluralize(all, "suggestion")}`,
    flags: { written: "Existing", private: "Sensitive", unsourced: "Unverified" },
    isSample: "Sample fixture",
    unsourced: "No cited source · review carefully",
    locked: "Replacement permission is required for existing values.",
    nothingTicked: "Select at least one suggested field.",
    applied: (count, isSample) =>
      `${pluralize(count, "field")} applied to your local character draft ✓ ${isSample ? "(sample data)" : "(review before publishing)"}`,
    discarded: "Suggestions discarded. Your draft was not changed.",
    renamed: {
      finding: "Name or universe changed during search. Search again.",
      reading: "Name or universe changed during research. Search again.",
      applying: "Name or universe changed. Search again before applying.",
    },
  },
  parts: {
    head: () => html`<summary><h2>Internet Autofill</h2></summary>`,
    find: "Find",
    // A sample is only needed where no research is possible.
    sample: findPublished("RerozoraCharacterAutofillTransport") ? "" : "Sample Preview",
    aboutSource,
    note: (isSample, address) =>
      isSample
        ? "SAMPLE DATA ONLY · No Internet lookup or factual source verification occurred."
        : `Source locked: ${address}`,
    ticksMany: true,
    // `lore.species` gives `lore`, which has no entry in `GROUPS` and gets a heading made from its
    // key. `public_description` has no dot, so the whole name is the group, and `GROUPS` has an
    // entry for it.
    groupOf(fact) {
      const [group = ""] = fact.split(".");
      return GROUPS.get(group) ?? labelFromKey(group);
    },
  },
});

/**
 * Without a summary only the link is shown. A long summary is cut after 250 characters, with no
 * mark at the cut.
 */
const aboutSource = ({ address, summary }: Source) => html`
  ${summary && html`<p>${summary.slice(0, 250)}</p>`}
  <a href="${address}" target="_blank" rel="noopener noreferrer">Open source ↗</a>`;

const SCOPE: readonly string[] = [DESCRIPTION, ...SHEET.keys()];

/** For groups whose key doesn't read well as a heading. */
const GROUPS = new Map([
  [DESCRIPTION, "Summary"],
  ["personality_profile", "Personality"],
  ["rp_behavior", "RP Behaviour"],
  ["knowledge_skills", "Knowledge & Skills"],
]);

const SAMPLE = {
  "identity.aliases": ["Lark"],
  "identity.occupation": "Keeper of a night library",
  "identity.languages": ["English", "Bell code"],
  "appearance.hair_color": "Copper, greying early",
  "appearance.eye_color": "Sea green",
  "personality_profile.traits": ["Curious", "Loyal"],
  "personality_profile.strengths": "Hears what is left out",
  "life_history.secrets": "The library has a door that she never opens",
  "rp_behavior.speech_style": "Soft, and never in a hurry",
};
