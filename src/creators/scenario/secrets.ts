/*
 * Reads the secrets and final notes of a scenario, and writes the secrets into its profile. The
 * two directions use different field names, such as `knownBy` and `known_by_ids`, and reading
 * accepts both, so a list taken back from the profile keeps its meaning.
 */
import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";
import { choiceIn, profileEntry, readEntries, type ScenarioEntry } from "./entries";
import { idsIn } from "./sheets";

/** Who knows what when the story begins, and what has to hold throughout. */
export interface ReviewSetup extends Fields {
  secrets: readonly ScenarioSecret[];
  continuityNotes: string;
}

export interface ScenarioSecret extends ScenarioEntry {
  title: string;
  details: string;
  kind: SecretKind;
  knownBy: readonly string[];
  /** When the story may reveal it. */
  reveal: string;
}

export const SECRET_KINDS = {
  secret: "Hidden Fact",
  fact: "Known Fact",
  belief: "Character Belief",
  suspicion: "Suspicion / Theory",
  question: "Open Question",
};
export type SecretKind = keyof typeof SECRET_KINDS;

export const MAX_SECRETS = 40;

/** A draft without secrets takes them from its profile. */
export function readReviewSetup(value: unknown, profile: Fields): ReviewSetup {
  const setup = recordOf(value);
  // An empty list counts as the draft's own, so secrets that were all removed don't come back from
  // the profile.
  const secrets = Array.isArray(setup.secrets) ? setup.secrets : profile.secrets_knowledge;
  return {
    ...setup,
    secrets: readEntries(secrets, (details) => ({ details }), readSecret).filter(
      ({ title, details }) => title || details,
    ),
    continuityNotes: textOf(setup.continuityNotes),
  };
}

export function readSecret(entry: ScenarioEntry): ScenarioSecret {
  // The draft's names win over the profile's. An entry with a `stable_key` but no title gets a
  // stock title, which also keeps it from being filtered out as empty.
  const { stable_key, title, details, kind, knownBy, known_by_ids, reveal, reveal_condition, ...others } = entry;
  return {
    ...others,
    title: looseTextOf(title).trim() || (stable_key ? "Knowledge Entry" : ""),
    details: looseTextOf(details).trim(),
    kind: choiceIn(SECRET_KINDS, kind, "secret"),
    knownBy: idsIn(knownBy ?? known_by_ids),
    reveal: looseTextOf(reveal ?? reveal_condition).trim(),
  };
}

/**
 * "secret" and "fact" are missing here because both are written as "fact". The profile also stores
 * `kind`, which keeps them apart when read back.
 */
const EPISTEMIC_TYPES = { belief: "character_belief", suspicion: "character_suspicion", question: "open_question" };

export const secretsProfile = ({ secrets }: ReviewSetup): Fields => ({
  secrets_knowledge: secrets.map(({ id, title, details, kind, knownBy, reveal }) => ({
    ...profileEntry("secrets_knowledge", id, "", { title }),
    details,
    kind,
    known_by_ids: knownBy,
    reveal_condition: reveal,
    epistemic_type: kind === "secret" || kind === "fact" ? "fact" : EPISTEMIC_TYPES[kind],
  })),
});
