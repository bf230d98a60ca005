/*
 * Builds the sixth step of the character creator, about a character's world, powers, canon and
 * secrets. Four groups of rows from CHARACTER_FIELDS fill two sheet cards with two titled parts
 * each, and a reminder about the user's agency closes the form. From here the way onward leads to
 * the review page instead of another numbered step.
 */
import { html } from "../../../kit/html";
import { jumpLinks } from "../../shared/jump-links";
import { CHARACTER_FIELDS } from "../fields";
import { reminder, sheetCard } from "../sheet-card";
import { characterStep } from "../step-page";
import { STEP_TEXTS, whyStepIsClosed } from "./texts";

/**
 * `canon` and `secrets` are separate groups but share one card, so that what must stay true stands
 * beside who may know it.
 */
const { origins, powers, canon, secrets } = CHARACTER_FIELDS.lore;

/**
 * `onward` has a label of its own here, "Review & Create", which the steps before this one don't
 * pass. Going back leads to step 5, hence the 5 for whyStepIsClosed.
 */
export const characterLore = characterStep({
  step: "lore",
  number: 6,
  back: { to: "creators/character/rp-skills", label: "Back to RP Behaviour and Skills", noRoom: whyStepIsClosed(5) },
  onward: {
    to: "creators/character/review",
    label: "Review & Create",
    next: "Check your character",
    noRoom: "Your draft could not be saved. Nothing was uploaded.",
  },
  texts: STEP_TEXTS,
  // The jump links use the card ids fantasy-lore and continuity-canon, and break if just one side
  // is renamed.
  form: (research) => html`
    ${jumpLinks([
      { label: "Fantasy & Lore", sign: "☾", target: "fantasy-lore" },
      { label: "Continuity & Canon", sign: "✧", target: "continuity-canon" },
    ])}
    ${research}
    ${sheetCard({
      id: "fantasy-lore",
      icon: "species",
      eyebrow: "WORLDS & WONDERS",
      title: "Fantasy & Lore",
      lead: "Origins, affiliations, powers, and their limits.",
      parts: [
        { title: "Origins & Identity", rows: origins },
        { title: "Abilities & Worldbuilding", rows: powers },
      ],
      note: "These fields can also be left blank for realistic, non-fantasy characters. Powers and limits should remain consistent with the chosen world.",
    })}
    ${sheetCard({
      id: "continuity-canon",
      icon: "core_canon",
      eyebrow: "THE RULES OF THEIR STORY",
      title: "Continuity & Canon",
      lead: "What stays true, and who is allowed to know it.",
      parts: [
        { title: "What Must Remain True", rows: canon },
        { title: "Secrets & Boundaries", rows: secrets },
      ],
      note: "Secrets are creator-authored canon, not public knowledge. NPCs may learn them only through supported in-story events and the knowledge permissions you set.",
    })}
    ${reminder(
      "Roleplay agency reminder",
      "User agency is protected.",
      'Character canon and "must never happen" rules do not grant the AI control over the user\'s Persona, dialogue, feelings, actions, or decisions.',
    )}
  `,
});
