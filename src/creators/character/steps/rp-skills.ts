/*
 * Builds the fifth step of the character creator, about how a character speaks and reacts and what
 * they can and can't do. Four groups of rows from CHARACTER_FIELDS fill two sheet cards, with jump
 * links above and a reminder about the user's Persona below. characterStep gets this form along
 * with the way back to step 4 and onward to step 6.
 */
import { html } from "../../../kit/html";
import { jumpLinks } from "../../shared/jump-links";
import { CHARACTER_FIELDS } from "../fields";
import { reminder, sheetCard } from "../sheet-card";
import { characterStep } from "../step-page";
import { STEP_TEXTS, whyStepIsClosed } from "./texts";

/**
 * The groups are used in pairs: voice and reactions for behaviour, abilities and limits for
 * knowledge.
 */
const { voice, reactions, abilities, limits } = CHARACTER_FIELDS.rp;

/**
 * The step is called "rp" here, while the neighbouring steps link to it as rp-skills. The two
 * names are not interchangeable.
 */
export const characterRpSkills = characterStep({
  step: "rp",
  number: 5,
  back: { to: "creators/character/life", label: "Back to Life and Relationships", noRoom: whyStepIsClosed(4) },
  onward: {
    to: "creators/character/lore",
    next: "Step 6 · Lore & Canon",
    noRoom: "Your draft could not be saved. Nothing was uploaded.",
  },
  texts: STEP_TEXTS,
  // Both jump targets repeat a card's id, rp-behaviour and knowledge-skills, so they have to
  // change together.
  form: (research) => html`
    ${jumpLinks([
      { label: "RP Behaviour", sign: "✧", target: "rp-behaviour" },
      { label: "Knowledge & Skills", sign: "✦", target: "knowledge-skills" },
    ])}
    ${research}
    ${sheetCard({
      id: "rp-behaviour",
      icon: "narrative_boundaries",
      eyebrow: "THEIR VOICE & REACTIONS",
      title: "RP Behaviour",
      lead: "How they talk, text, connect, and handle conflict.",
      parts: [
        { title: "Voice & Communication", rows: voice },
        { title: "Emotions & Interactions", rows: reactions },
      ],
      note: "These are portrayal guidelines, not forced reactions. Your character should respond to what is actually happening in the roleplay.",
    })}
    ${sheetCard({
      id: "knowledge-skills",
      icon: "knowledge_theories",
      eyebrow: "CAPABILITIES & LIMITS",
      title: "Knowledge & Skills",
      lead: "What they're good at, trained in, or unaware of.",
      parts: [
        { title: "Abilities & Training", rows: abilities },
        { title: "Limits & Knowledge", rows: limits },
      ],
      note: "Knowledge boundaries matter: a character can't automatically know another person's private thoughts, secrets, or off-scene events.",
    })}
    ${reminder(
      "User agency reminder",
      "Your Persona always belongs to you.",
      "Character behaviour never gives an RP model permission to write the user's Persona dialogue, actions, thoughts, or decisions.",
    )}
  `,
});
