/*
 * Finds the screen for a linked record and goes there. `routeOf` chooses the screen by the
 * record's kind, then adds an address for a member of the cast or a relationship. These addresses
 * are made of identities rather than row ids, since several rows can be the same person.
 */
import { type Fields, looseTextOf, recordOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import type { RpData } from "../model/story-data";
import { pairId } from "../modules/relationships/pairs";
import { identityOf } from "./people";

/** Opens the screen that a record belongs to, and the record itself if it has an address of its own. */
export function openRecord({ navigate, model }: RpChatApp, record: unknown): void {
  const { type, kind, id } = recordOf(record);
  // A record with neither `type` nor `kind` gives the text "undefined", which is in no route and
  // so leads to the scene.
  navigate(routeOf(model.data, String(type ?? kind), looseTextOf(id)));
}

export function routeOf(data: Pick<RpData, "persona" | "cast" | "relationships">, kind: string, id: string): string {
  const route = ROUTES.get(kind) ?? "scene";
  // Somebody who is no longer in the story is identified by the id itself, so that their
  // relationships still have an address.
  const identity = (person: string) => identityOf(personIn(data, person) ?? { id: person });
  if (route === "cast" && data.cast.some((member) => member.id === id)) return below(route, identity(id));
  const pair = route === "relationships" && data.relationships.find((each) => each.id === id);
  // A pair of one person with themselves, or an id that isn't found, leads to the list.
  return pair && pair.a !== pair.b ? below(route, pairId(identity(pair.a), identity(pair.b))) : route;
}

const personIn = ({ persona, cast }: Pick<RpData, "persona" | "cast">, id: string): Fields | undefined =>
  [{ ...persona }, ...cast].find((person) => person.id === id);

/**
 * Encoded, so that a slash within an identity can't be taken for a further part of the route.
 */
const below = (route: string, view: string): string => `${route}/${encodeURIComponent(view)}`;

const ROUTES = new Map([
  ["character", "cast"],
  ["characters", "cast"],
  ["relationship", "relationships"],
  ["relationships", "relationships"],
  ["timeline", "timeline"],
  ["story_timeline", "timeline"],
]);
