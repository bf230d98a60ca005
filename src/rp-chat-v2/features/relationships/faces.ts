/*
 * Finds the participants of a pair by identity id and turns them into one line of names or a row
 * of faces. The lookup is built once per call, so a changed list of people needs a new call.
 */
import { appRoot } from "../../../kit/address";
import { html, type Markup } from "../../../kit/html";
import { face, faceAddress } from "../frame/face";
import type { CharacterIdentity, RelationshipPair } from "./pairs";

/** The names and the pictures of the two people in a pair. */
export interface Faces {
  namesOf(pair: RelationshipPair): string;
  both(pair: RelationshipPair): Markup;
}

export function facesOf(people: readonly CharacterIdentity[]): Faces {
  const known = new Map(people.map((person) => [person.identityId, person]));
  // A participant who is not among the people still gets a name: a known Ana and a missing id read
  // "Ana ↔ Unknown".
  const nameOf = (id: string) => known.get(id)?.name ?? "Unknown";
  return {
    namesOf: ({ participants }) => participants.map(nameOf).join(" ↔ "),
    both: ({ participants }) =>
      html`<span class="srl-pair">
        ${participants.map((id) => face(nameOf(id), faceAddress(known.get(id)?.portrait ?? "", appRoot().href)))}
      </span>`,
  };
}
