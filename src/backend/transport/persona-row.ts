import { pictureAddress } from "../../kit/address";
import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";

/*
 * A persona to the service and back. The row calls the short description `notes`; what a member notes about the persona
 * is `notes` of its `profile`, which holds the persona as the device keeps it.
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
    id: wordOf(row.id),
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
