import { valueAt } from "../../kit/field-paths";
import { labelFromKey } from "../../kit/label-from-key";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { minorAge } from "../shared/adult-age";
import { isPrivate, SHEET_STEPS } from "../shared/person-sheet";
import { asText } from "../shared/value-kinds";

/** One step of the sheet as the review shows it. */
export interface ReviewCard {
  title: string;
  page: string;
  rows: { label: string; text: string; isHidden: boolean }[];
}

interface ReviewedStep {
  title: string;
  page: string;
  /** Fields of the step that aren't in a group, with their labels. */
  own?: Readonly<Record<string, string>>;
}

/** In the order of `SHEET_STEPS`. */
const STEPS: readonly ReviewedStep[] = [
  {
    title: "Basic Information",
    page: "creators/character/identity",
    own: {
      title: "Character Name",
      description: "Description",
      content_rating: "Rating",
      source_name: "Source / Universe",
      visibility: "Visibility",
      canon_mode: "Canon Mode",
    },
  },
  {
    title: "Appearance",
    page: "creators/character/appearance",
    own: { appearance_overview: "Appearance Overview" },
  },
  { title: "Personality & Preferences", page: "creators/character/index" },
  { title: "Life & Relationships", page: "creators/character/life" },
  { title: "RP Behaviour & Skills", page: "creators/character/rp-skills" },
  { title: "Lore & Continuity", page: "creators/character/lore" },
];

/** For facts whose key doesn't read well as a label. */
const LABELS = new Map([
  ["magic_system_notes", "Magic System"],
  ["knows", "What They Know"],
  ["does_not_know", "What They Don’t Know"],
  ["distinguishing_features", "Distinctive Features"],
]);

const MAX_LENGTH = 165;

/** All that is filled in, step by step. Secrets are covered until the member asks for them. */
export const reviewCards = (character: Fields, showsSecrets: boolean): ReviewCard[] =>
  STEPS.map(({ title, page, own = {} }, at) => ({
    title,
    page,
    rows: [
      ...Object.entries(own).map(([name, label]) => row(label, character[name], false)),
      ...(SHEET_STEPS[at] ?? []).flatMap((group) =>
        Object.entries(recordOf(valueAt(character, `fields.${group}`))).map(([key, value]) =>
          row(LABELS.get(key) ?? labelFromKey(key), value, !showsSecrets && isPrivate(`${group}.${key}`, "hidden")),
        ),
      ),
    ].filter(({ text }) => text.trim()),
  }));

function row(label: string, value: unknown, isHidden: boolean): ReviewCard["rows"][number] {
  const text = asText(value, ", ");
  if (isHidden && text.trim()) return { label, text: "Private · hidden until revealed", isHidden };
  return { label, text: text.length > MAX_LENGTH ? `${text.slice(0, MAX_LENGTH)}…` : text, isHidden: false };
}

/** What keeps the character from being saved, each as a sentence. */
export function faultsOf(character: Fields): string[] {
  const rating = character.content_rating;
  return [
    !textOf(character.title).trim() && "Character Name is required.",
    rating !== "SFW" && rating !== "NSFW" && "Choose an SFW or NSFW rating in Basic Information.",
    ...ageFaultsOf(character),
  ].filter((fault) => typeof fault === "string");
}

/** The one fault that every way to save a character checks for. */
export const ageFaultsOf = (character: Fields): string[] =>
  minorAge(asText(valueAt(character, "fields.identity.age"), ", ")) ? ["Characters must be adults (18+)."] : [];
