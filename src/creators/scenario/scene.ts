import { eachOf, type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import { firstText, profileEntry, readEntries, type ScenarioEntry, withoutMoved } from "./entries";
import type { Scenario } from "./record";
import { idsIn, type People } from "./sheets";
import type { WorldEntry } from "./world";

/** Where and how the story opens, and what it may not do. */
export interface SceneSetup extends Fields {
  /** A place of the scenario's world, `OWN_PLACE`, or empty. */
  locationId: string;
  customLocation: string;
  customDetail: string;
  presentCast: readonly string[];
  /** By character id. A position stays when its character leaves the cast. */
  positions: Readonly<Record<string, string>>;
  situation: string;
  opening: string;
  rules: readonly ScenarioRule[];
}

export interface ScenarioRule extends ScenarioEntry {
  text: string;
}

/** Stands for a place that only this scene has. */
export const OWN_PLACE = "__custom";

/** A draft without a scene takes it from its profile. */
export function readSceneSetup(
  value: unknown,
  { profile, opening, places }: { profile: Fields; opening: string; places: readonly WorldEntry[] },
): SceneSetup {
  const setup = recordOf(value);
  const noted = recordOf(profile.starting_scene);
  const notedPlace = looseTextOf(noted.location).trim();
  const knownPlace = places.find(({ name }) => name === notedPlace)?.id;
  const locationId = looseTextOf(setup.locationId).trim() || (notedPlace && (knownPlace ?? OWN_PLACE));
  return {
    ...setup,
    locationId,
    customLocation: looseTextOf(setup.customLocation ?? (locationId === OWN_PLACE ? notedPlace : "")).trim(),
    customDetail: looseTextOf(setup.customDetail).trim(),
    presentCast: presentIds(setup.presentCast ?? noted.present_cast),
    positions: eachOf(setup.positions, (position) => textOf(position)),
    situation: looseTextOf(setup.situation ?? noted.situation ?? profile.starting_situation).trim(),
    opening,
    rules: readEntries(setup.rules ?? profile.hard_scenario_rules, (text) => ({ text }), readRule).filter(
      ({ text }) => text !== "",
    ),
  };
}

const presentIds = (list: unknown): string[] =>
  idsIn(Array.isArray(list) ? list.map((each) => (isRecord(each) ? each.id || each.name : each)) : []);

function readRule(entry: ScenarioEntry): ScenarioRule {
  const text = firstText(entry.text, entry.details, entry.title);
  return { ...withoutMoved(entry, ["details", "title"], [text]), text };
}

/** The name of the place where the story opens. Empty when there is none. */
export const openingLocation = ({ sceneSetup, worldSetup }: Scenario): string =>
  sceneSetup.locationId === OWN_PLACE
    ? sceneSetup.customLocation
    : (worldSetup.locations.find(({ id }) => id === sceneSetup.locationId)?.name ?? "");

/** `starting` is what the timeline says of the same moment. */
export const sceneProfile = (scenario: Scenario, people: People, starting: Fields): Fields => {
  const { situation, presentCast, positions, rules } = scenario.sceneSetup;
  // `presentCast` keeps characters who have left the cast, in case they come back. The profile leaves them out.
  const present = presentCast.filter((id) => people.cast.includes(id) || !people.sheet(id));
  return {
    starting_scene: {
      ...starting,
      location: openingLocation(scenario),
      present_cast: present.map((id) => ({
        id,
        name: people.nameOrId(id),
        position: (positions[id] ?? "").trim(),
      })),
      situation,
    },
    starting_situation: situation,
    hard_scenario_rules: rules.map(({ id, text }) => profileEntry("hard_scenario_rules", id, text)),
  };
};
