/*
 * Looks up the two people of a pair by id and gives their names as one text and their pictures as
 * markup.
 */
import { appRoot } from "../../../kit/address";
import { html, type Markup } from "../../../kit/html";
import { avatar, portraitAddress } from "../frame/avatar";
import type { CharacterIdentity, RelationshipPair } from "./pairs";

/** The names and the pictures of the two people in a pair. */
export interface PairPortraits {
  namesOf(pair: RelationshipPair): string;
  portraitsOf(pair: RelationshipPair): Markup;
}

export function pairPortraits(people: readonly CharacterIdentity[]): PairPortraits {
  const known = new Map(people.map((person) => [person.identityId, person]));
  // An id can be missing here: when only the characters are updated, the pairs of somebody who is
  // gone stay in the list.
  const nameOf = (id: string) => known.get(id)?.name ?? "Unknown";
  return {
    namesOf: ({ participants }) => participants.map(nameOf).join(" ↔ "),
    portraitsOf: ({ participants }) =>
      html`<span class="srl-pair">
        ${participants.map((id) => avatar(nameOf(id), portraitAddress(known.get(id)?.portrait ?? "", appRoot().href)))}
      </span>`,
  };
}
