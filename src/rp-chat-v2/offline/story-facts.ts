import { type Fields, looseTextOf, textOf } from "../../kit/read";
import type { StoryDate } from "../model/story-data";
import { isCertain } from "./canon";
import { committedReply, type StoredStory } from "./stored-story";

/** Whether a person is in the scene. Undefined if neither the story nor the member has said so. */
export function isPresent({ derived }: StoredStory, person: Fields): boolean | undefined {
  const fact = derived.find(({ key }) => key === `presence:${looseTextOf(person.id)}`);
  if (fact) return fact.value === true;
  return person.presence === "unknown" || typeof person.present !== "boolean" ? undefined : person.present;
}

/**
 * The time of day in the story. A correction by the member counts until a reply that is committed later names another
 * time. `manualAfterTurns` is the number of committed replies at the time of the correction.
 */
export function phaseOf({ turns }: StoredStory, { phase = "", manualPhase, manualAfterTurns }: StoryDate): string {
  const latest = turns
    .flatMap((turn) => committedReply(turn) ?? [])
    .flatMap(({ events }, place) =>
      events.flatMap(({ key, value, evidence }) =>
        key === "time:phase" && isCertain(evidence) ? [{ place, phase: textOf(value) }] : [],
      ),
    )
    .at(-1);
  const isCorrected = manualPhase && (!latest || latest.place < (manualAfterTurns ?? Number.POSITIVE_INFINITY));
  return isCorrected ? phase : latest?.phase || phase;
}
