/*
 * Collects everything that is wrong with an event instead of stopping at the first fault. General
 * checks on title, place, cast and knowledge come first, then those that `DATE_CHECKS` has for the
 * event's date mode. An empty result means that the event can be kept.
 */
import { isPersonal, type PreStoryEvent } from "./event";
import type { Scenario } from "./record";

type Check = readonly [isFaulty: boolean, text: string];

/** What is wrong with an event, in sentences for the member. `nameOf` turns a character's id into their name. */
export function eventFaults(
  event: PreStoryEvent,
  scenario: Scenario,
  nameOf: (id: string) => string = String,
): string[] {
  const { linkedCharacterIds, knowledgeCharacterIds: knowers, knowledgeType: type, knowledgeScope: scope } = event;
  const { cast } = scenario.carry;
  // Somebody who is both involved and a knower is in here twice if they left the cast.
  const absent = [...linkedCharacterIds, ...knowers].filter((id) => !cast.includes(id));
  const place = event.knownPlaceId;
  const checks: Check[] = [
    [!event.title.trim(), "Event name is required"],
    ...absent.map((id): Check => [true, `Character Sheet ${nameOf(id)} is no longer in this scenario cast`]),
    [place !== "" && !scenario.worldSetup.locations.some(({ id }) => id === place), "Linked Known Place is missing"],
    [type === "needs_review", "Choose fact, belief, suspicion, theory or open question"],
    [scope === "needs_review", "Choose who knows about the event"],
    [scope === "selected" && knowers.length === 0, "Choose at least one Character Sheet who knows"],
    [isPersonal(type) && scope !== "selected", "Beliefs and suspicions require specific Character Sheet knowers"],
    ...DATE_CHECKS[event.eventDateMode](event, scenario.timelineSetup),
  ];
  // The set drops repeated sentences, such as the two for such a character, and keeps the order of
  // the checks.
  return [...new Set(checks.flatMap(([isFaulty, text]) => (isFaulty ? [text] : [])))];
}

const DATE_CHECKS: Record<
  PreStoryEvent["eventDateMode"],
  (event: PreStoryEvent, start: Scenario["timelineSetup"]) => Check[]
> = {
  approximate: () => [],
  fictional: ({ fictionalDate, fictionalTime }) => [
    [!fictionalDate || !fictionalTime, "Enter both fictional event date and time"],
  ],
  // Written as a negation so that NaN is a fault too; `relativeAmount <= 0` would let it through.
  relative: ({ relativeAmount }) => [[!(relativeAmount > 0), "Relative time must be greater than zero"]],
  real(event, start) {
    const isWhole = event.realDate !== "" && event.realTime !== "";
    const isStartReal = start.startingDateMode === "real";
    const isStartWhole = start.realDate !== "" && start.realTime !== "";
    // Written like this, dates can be compared as text.
    const isLate = `${event.realDate}T${event.realTime}` >= `${start.realDate}T${start.realTime}`;
    // The comparison counts only when both moments are complete, since half a date still compares
    // as text. With a start at 20:00, an event at 19:59 that day passes and one at 20:00 is late.
    return [
      [!isWhole, "Enter both real event date and time"],
      [!isStartReal, "Real event date requires a real RP starting date"],
      [isStartReal && !isStartWhole, "Set the RP real starting date and time before validating this event"],
      [isStartReal && isStartWhole && isWhole && isLate, "Event must be before RP starting date and time"],
    ];
  },
};
