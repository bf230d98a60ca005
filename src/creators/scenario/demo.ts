/*
 * Supplies one fixed, complete scenario when the page's address has a `demo` parameter, whatever
 * its value, and undefined otherwise. `scenarioDraft` can take such a scenario as `otherwise`: it
 * is then shown only while the device has no draft, so it never covers a member's own text.
 * Showing it stores nothing. Each call returns the same object, so code that reads it must not
 * change it in place.
 */
import type { Fields } from "../../kit/read";

/**
 * An example of a finished scenario, shown when a step is opened with `?demo` and there is no draft. It becomes the
 * member's own with their first change.
 */
export const demoScenario = (): Fields | undefined =>
  new URLSearchParams(location.search).has("demo") ? DEMO : undefined;

/**
 * These ids stand for the characters wherever the sample refers to them: in the cast, as keys of
 * the roles and positions, in the relationship and in `knownBy`. Sharing the constants keeps all
 * those references equal.
 */
const [OSRIC, ILVANE, LEANDER] = ["demo-osric", "demo-ilvane", "demo-leander"];

/**
 * It has no `id` and no `updatedAt`, so `scenarioDraft` gives it a fresh id when the first change
 * is written. Its parts refer to each other by id: the scene's `locationId` "loc-1" is Lantern
 * Square in `worldSetup.locations`, and whoever is in `presentCast` is also in `carry.cast`.
 * Change such an id in both places, or the scene points to nothing.
 */
const DEMO: Fields = {
  title: "The Lantern Festival",
  summary: "On the longest night, a kingdom celebrates while its sealed gate begins to hum.",
  premise: "The gate below the palace was closed with a promise that nobody alive remembers making.",
  source: "Original",
  genre: "Fantasy",
  tone: "Dark & Atmospheric",
  rating: "SFW",
  carry: {
    cast: [OSRIC, ILVANE, LEANDER],
    opening: "The last lantern is lit, and for a breath the whole square is silent. Then, far below, something knocks.",
  },
  castSetup: {
    leadId: OSRIC,
    roles: { [OSRIC]: "Captain of the guard", [ILVANE]: "Keeper of the gate", [LEANDER]: "Heir, against his will" },
    relationships: [
      { id: "sample-bond", a: OSRIC, b: ILVANE, type: "Allies", notes: "He once broke an order to save her life." },
    ],
    summary: "All three have sworn to keep the gate a secret, each for a different reason.",
  },
  worldSetup: {
    history_backstory: "Long ago the kingdom sealed a door beneath the palace, and built the festival to forget it.",
    current_state: "The city is full of guests, and the northern road has been closed since noon.",
    physical_continuity: "The only stair to the gate starts behind the chapel's altar.",
    locations: [
      { id: "loc-1", name: "Lantern Square", placeType: "Town / City", details: "A round square below the palace." },
      {
        id: "loc-2",
        name: "The Old Chapel",
        placeType: "Other",
        access: "Restricted",
        details: "Cold, and never empty.",
      },
    ],
    groups_factions: [{ id: "fac-1", name: "The Quiet Order", details: "They tend the seal and answer to nobody." }],
    important_objects: [
      { id: "obj-1", name: "The Ninth Lantern", details: "It has burned since the gate was closed." },
    ],
    world_rules: [{ id: "rule-1", name: "Promises bind", details: "Whoever breaks an oath loses its memory." }],
  },
  timelineSetup: {
    startingDateMode: "fictional",
    fictionalDate: "Longest Night, 802",
    fictionalTime: "Ninth bell",
    events: [
      {
        id: "event-1",
        when: "Two hundred years ago",
        title: "The gate is closed",
        milestone: true,
        details: "Nine people went down the stair, and eight came back.",
        impact: "Nobody speaks of the ninth.",
        knowledgeType: "fact",
        knowledgeScope: "all_cast",
      },
    ],
    hooks: [{ id: "hook-1", title: "Who knocks?", details: "It knows the rhythm of the old oath." }],
  },
  sceneSetup: {
    locationId: "loc-1",
    presentCast: [OSRIC, ILVANE],
    positions: { [OSRIC]: "At the foot of the palace stairs", [ILVANE]: "Beside the ninth lantern" },
    situation: "The festival has just begun, and the guests have not noticed anything yet.",
    rules: [{ id: "rule-a", text: "The gate never opens without somebody's promise." }],
  },
  reviewSetup: {
    secrets: [
      { id: "secret-1", title: "The ninth", details: "She is alive below.", kind: "secret", knownBy: [OSRIC] },
      {
        id: "secret-2",
        title: "The heir's oath",
        details: "He may be bound too.",
        kind: "suspicion",
        knownBy: [ILVANE],
      },
    ],
    continuityNotes: "The ninth lantern stays lit until somebody says its name.",
  },
};
