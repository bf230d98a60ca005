import { pictureAddress } from "../../kit/address";
import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";

/*
 * Converts a persona to the service's row and back. The row's own `notes` is the short description. What the member
 * notes about the persona is `profile.notes`: `profile` holds the fields as the device stores them.
 */

export interface PersonaRecord extends Fields {
  id: string;
  kind: "persona";
  name: string;
  description: string;
  fields: Fields;
  image: string;
  remote: true;
  mode: string;
}

export function mapPersona(given: unknown): PersonaRecord {
  const row = recordOf(given);
  const profile = recordOf(row.profile);
  return {
    ...row,
    id: looseTextOf(row.id),
    name: textOf(row.name),
    kind: "persona",
    description: textOf(row.notes) || textOf(profile.description),
    fields: profile,
    image: pictureAddress(row.image_url),
    remote: true,
    mode: textOf(profile.mode) || "simple",
  };
}

export function personaRow({ name, description, fields, mode }: Fields, picture: string): Fields {
  const notes = textOf(description);
  return {
    name,
    notes,
    image_url: picture,
    profile: { ...recordOf(fields), description: notes, mode: mode || "simple" },
  };
}
