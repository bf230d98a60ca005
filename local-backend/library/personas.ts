/*
 * Lists, creates and changes the personas of the calling member. Each query is bound to the
 * member's id, and `fields` reads the submitted persona for both `createPersona` and
 * `updatePersona`.
 */
import type { Call } from "../call";
import { record, requiredText, text, uuid } from "../input";
import { memberOf } from "../member";
import { notFound } from "../refusal";

export interface Persona {
  id: string;
  name: string;
  image_url: string;
  is_default: boolean;
}

export async function listPersonas(call: Call): Promise<{ items: Persona[] }> {
  const items = await call.sql.rows<Persona>(
    "select * from personas where user_id = $1 order by is_default desc, created_at desc, id",
    [memberOf(call).id],
  );
  return { items };
}

export async function createPersona(call: Call): Promise<Persona | undefined> {
  // The first persona becomes the default: `not exists` is true only while the member has none.
  return call.sql.row<Persona>(
    `insert into personas (user_id, name, notes, image_url, profile, is_default)
     values ($1, $2, $3, $4, $5, not exists (select 1 from personas where user_id = $1)) returning *`,
    [memberOf(call).id, ...fields(call)],
  );
}

/**
 * Replaces all four fields at once, so notes left out of the call become empty. `is_default` stays
 * as it was.
 */
export async function updatePersona(call: Call): Promise<Persona> {
  const persona = await call.sql.row<Persona>(
    `update personas set name = $3, notes = $4, image_url = $5, profile = $6
      where user_id = $1 and id = $2 returning *`,
    [memberOf(call).id, uuid(call.body.id), ...fields(call)],
  );
  if (!persona) throw notFound();
  return persona;
}

function fields({ body }: Call): unknown[] {
  const { name, notes, image_url, profile } = record(body.persona);
  // The order must match the placeholders: `$2` to `$5` when creating, `$3` to `$6` when updating.
  return [requiredText(name, "Give this persona a name."), text(notes), text(image_url), record(profile)];
}
