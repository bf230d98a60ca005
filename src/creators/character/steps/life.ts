/*
 * Builds the fourth step of the character creator, about relationships, history and present life.
 * It has no controls of its own: four groups of rows from CHARACTER_FIELDS are spread over three
 * sheet cards, with links at the top that jump to them. characterStep gets this form together with
 * the neighbouring pages and the messages for a device without room.
 */
import { html } from "../../../kit/html";
import { jumpLinks } from "../../shared/jump-links";
import { CHARACTER_FIELDS } from "../fields";
import { sheetCard } from "../sheet-card";
import { characterStep } from "../step-page";
import { STEP_TEXTS, whyStepIsClosed } from "./texts";

/**
 * People and relating share the Relationships card as two titled parts; the other two groups fill
 * a card each.
 */
const { people, relating, history, present } = CHARACTER_FIELDS.life;

/**
 * The number given to whyStepIsClosed is that of the step behind this one, so it's always one less
 * than `number`: here 3, for a message that ends in "to Step 3 until this browser permits local
 * storage."
 */
export const characterLife = characterStep({
  step: "life",
  number: 4,
  back: {
    to: "creators/character/index",
    label: "Back to Personality and Preferences",
    noRoom: whyStepIsClosed(3),
  },
  onward: {
    to: "creators/character/rp-skills",
    next: "Step 5 · RP & Skills",
    noRoom: "Draft storage is required before moving to the next page. Nothing was uploaded.",
  },
  texts: STEP_TEXTS,
  // A link's target repeats the id of a card below, so rename both together. The 29 in the last
  // note is typed text and isn't counted from the groups.
  form: (research) => html`
    ${jumpLinks([
      { label: "Relationships", sign: "♡", target: "relationships" },
      { label: "History", sign: "✧", target: "history" },
      { label: "Current Life", sign: "⌂", target: "current-life" },
    ])}
    ${research}
    ${sheetCard({
      id: "relationships",
      icon: "overall_relationships",
      eyebrow: "PEOPLE WHO SHAPED THEM",
      title: "Relationships",
      lead: "Connections, attachments, and emotional patterns.",
      parts: [
        { title: "People & Connections", rows: people },
        { title: "How They Relate", rows: relating },
      ],
      note: "Relationships describe your character's established connections. Other characters should only know what is justified by their own knowledge.",
    })}
    ${sheetCard({
      id: "history",
      icon: "backstory",
      eyebrow: "THE STORY BEFORE TODAY",
      title: "Life History",
      lead: "The moments and memories that made them who they are.",
      parts: [{ rows: history }],
      note: "Secrets stay part of the private character profile; they are not automatically public knowledge in roleplay.",
    })}
    ${sheetCard({
      id: "current-life",
      icon: "current_state",
      eyebrow: "THE LIFE THEY LIVE NOW",
      title: "Current Life",
      lead: "Home, everyday routines, responsibilities, and goals.",
      parts: [{ rows: present }],
      note: "All 29 fields are optional. Your Character's identity, portrait, traits, settings and earlier details are preserved.",
    })}
  `,
});
