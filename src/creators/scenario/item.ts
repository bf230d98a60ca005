import type { Fields } from "../../kit/read";
import { profileEntry } from "./entries";
import { buildScenarioPreStorySeed } from "./pre-story-seed";
import { type Scenario, toneOf } from "./record";

/** A scenario as the account keeps it: what lists and searches need, and all of it as its content. */
export interface ScenarioItem extends Fields {
  item_type: "scenario";
  title: string;
  summary: string;
  payload: Fields;
}

/** The scenario with only what the simple form asks for. */
export const simpleItem = ({ title, summary, rating, carry }: Scenario): ScenarioItem => ({
  item_type: "scenario",
  title,
  summary,
  visibility: "Private",
  content_rating: rating,
  tags: [],
  payload: { scenario_description: summary, opening_message: carry.opening, cast_character_ids: carry.cast },
});

/** The scenario with everything that its six steps hold. */
export const advancedItem = (scenario: Scenario): ScenarioItem => ({
  item_type: "scenario",
  title: scenario.title,
  summary: scenario.summary,
  visibility: scenario.visibility,
  content_rating: scenario.rating,
  canon_mode: scenario.canon,
  source_name: scenario.source || "Original",
  tags: scenario.tags,
  payload: {
    ...identityOf(scenario),
    character_references_version: 2,
    cast_setup: scenario.castSetup,
    world_setup: scenario.worldSetup,
    timeline_setup: scenario.timelineSetup,
    scene_setup: scenario.sceneSetup,
    review_setup: scenario.reviewSetup,
    profile: { ...scenario.profile, story_timeline: commonHistory(scenario) },
  },
});

/** What the first step adds to the account's content. */
export const identityOf = (scenario: Scenario): Fields => ({
  ...scenario.carry.extras,
  premise: scenario.premise,
  tone_genre: { genre: scenario.genre, tone: toneOf(scenario) },
  opening_message: scenario.carry.opening.trim(),
  cast_character_ids: scenario.carry.cast,
});

const commonHistory = (scenario: Scenario): Fields[] =>
  buildScenarioPreStorySeed(scenario).publicFacts.map((fact) => {
    const { templateEventId, title, details, impact, involvedCharacterIds, knownPlaceId } = fact;
    return {
      ...profileEntry("story_timeline", templateEventId, "", {
        linked_character_ids: involvedCharacterIds,
        knowledge_type: "fact",
        knowledge_scope: "all_cast",
        known_place_id: knownPlaceId,
      }),
      details: [title, details, impact].filter(Boolean).join(" — "),
    };
  });

/** Why a simple scenario can't be saved yet. */
export const simpleFaults = ({ title, summary, rating, carry }: Scenario): string[] =>
  [
    !title.trim() && "A scenario title is required.",
    carry.cast.length === 0 && "Choose at least one character.",
    !summary.trim() && "A scenario description is required.",
    !carry.opening.trim() && "An opening message is required.",
    rating !== "SFW" && rating !== "NSFW" && "Select SFW or NSFW.",
  ].filter((fault) => typeof fault === "string");
