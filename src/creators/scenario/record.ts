import { sameJson } from "../../kit/json";
import { type Fields, looseTextOf, recordOf, recordsOf, textOf } from "../../kit/read";
import { type CastSetup, castProfile, readCastSetup } from "./cast";
import { readSceneSetup, type SceneSetup, sceneProfile } from "./scene";
import { type ReviewSetup, readReviewSetup, secretsProfile } from "./secrets";
import { type CharacterSheet, idsIn, peopleOf } from "./sheets";
import { readTimelineSetup, type TimelineSetup, timelineProfile } from "./timeline";
import { readWorldSetup, type WorldSetup, worldProfile } from "./world";

/** A scenario as its author writes it. Each step has a part of its own. */
export interface Scenario extends Fields {
  id: string;
  title: string;
  summary: string;
  premise: string;
  source: string;
  genre: string;
  /** One of the given tones, or `Custom` for the author's own. */
  tone: string;
  customTone: string;
  visibility: string;
  canon: string;
  rating: string;
  tags: readonly string[];
  /** The fields that the simple form edits, too. */
  carry: { cast: readonly string[]; opening: string; extras: Fields };
  castSetup: CastSetup;
  worldSetup: WorldSetup;
  timelineSetup: TimelineSetup;
  sceneSetup: SceneSetup;
  reviewSetup: ReviewSetup;
  /** The same content in the form that a story takes over. */
  profile: Fields;
  updatedAt: string;
}

export const OWN_TONE = "Custom";

export function readScenario(value: unknown): Scenario {
  const stored = recordOf(value);
  const { title, summary, premise, source, genre, tone, customTone, visibility, canon, rating, updatedAt } = stored;
  const carry = recordOf(stored.carry);
  const profile = recordOf(stored.profile);
  const opening = looseTextOf(carry.opening);
  const worldSetup = readWorldSetup(stored.worldSetup, profile);
  return {
    ...stored,
    id: looseTextOf(stored.id),
    title: looseTextOf(title),
    summary: looseTextOf(summary),
    premise: looseTextOf(premise),
    source: looseTextOf(source ?? "Original"),
    genre: looseTextOf(genre),
    tone: looseTextOf(tone),
    customTone: looseTextOf(customTone),
    visibility: textOf(visibility) || "Private",
    canon: textOf(canon) || "Full AU",
    rating: textOf(rating),
    tags: idsIn(stored.tags),
    carry: { ...carry, cast: idsIn(carry.cast), opening, extras: recordOf(carry.extras) },
    castSetup: readCastSetup(stored.castSetup, profile),
    worldSetup,
    timelineSetup: readTimelineSetup(stored.timelineSetup, profile),
    sceneSetup: readSceneSetup(stored.sceneSetup, { profile, opening, places: worldSetup.locations }),
    reviewSetup: readReviewSetup(stored.reviewSetup, profile),
    profile,
    updatedAt: textOf(updatedAt),
  };
}

/**
 * Reads a scenario that has changed since it was first read. Its fields are no longer filled in from its profile, or a
 * text that the member has emptied would come back.
 */
export function readChanged(value: unknown): Scenario {
  const changed = recordOf(value);
  return { ...readScenario({ ...changed, profile: {} }), profile: recordOf(changed.profile) };
}

/** The tone in words. */
export const toneOf = ({ tone, customTone }: Scenario): string => (tone === OWN_TONE ? customTone : tone);

/**
 * Updates the profile to what the steps say. Parts that say the same as `before` stay as they are, with whatever other
 * apps have added there.
 */
export function withProfile(scenario: Scenario, sheets: readonly CharacterSheet[], before = scenario): Scenario {
  const { profile } = scenario;
  // Compared by the names in the profile, so that characters who were renamed since are updated.
  const known = profileOf(withNotedCast(before), []);
  const isNew = ([name, said]: [string, unknown]) => !(name in profile) || !sameJson(said, known[name]);
  return {
    ...scenario,
    profile: { ...profile, ...Object.fromEntries(Object.entries(profileOf(scenario, sheets)).filter(isNew)) },
  };
}

/**
 * The scenario with the cast that its profile was written for. The simple form can change the cast without the profile.
 */
const withNotedCast = (scenario: Scenario): Scenario => {
  const { key_characters: noted } = scenario.profile;
  if (!Array.isArray(noted)) return scenario;
  return { ...scenario, carry: { ...scenario.carry, cast: idsIn(recordsOf(noted).map(({ id }) => id)) } };
};

/** What the steps say, in the form that a story takes over. */
function profileOf(scenario: Scenario, sheets: readonly CharacterSheet[]): Fields {
  const people = peopleOf(scenario, sheets);
  const timeline = timelineProfile(scenario);
  return {
    ...castProfile(scenario, people),
    ...worldProfile(scenario, people),
    ...timeline,
    ...sceneProfile(scenario, people, recordOf(timeline.starting_scene)),
    ...secretsProfile(scenario.reviewSetup),
  };
}
