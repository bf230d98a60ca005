/*
 * Keeps named text values for each member, so that several devices can share them. A device pulls
 * copies with their update times and sends that time back as the base when it replaces or deletes
 * one. If the stored time is different, the change is refused with 409 and nothing is written.
 */
import type { Call } from "../call";
import { requiredText, text, textList } from "../input";
import { memberOf } from "../member";
import { Refusal } from "../refusal";

interface Copy {
  key: string;
  value: string;
  updated_at: Date;
}

export async function pullCopies(call: Call): Promise<{ items: Copy[] }> {
  const items = await call.sql.rows<Copy>(
    "select key, value, updated_at from device_copies where user_id = $1 and key = any($2) order by key",
    [memberOf(call).id, textList(call.body.keys)],
  );
  return { items };
}

export async function pushCopy(call: Call): Promise<{ updated_at: Date }> {
  const key = await keyOfSeenCopy(call);
  // An empty string may be stored, so the type is checked and not the content.
  if (typeof call.body.value !== "string") throw new Refusal(400, "Send a value to store.");
  await call.sql.rows(
    `insert into device_copies (user_id, key, value, updated_at) values ($1, $2, $3, $4)
     on conflict (user_id, key) do update set value = excluded.value, updated_at = excluded.updated_at`,
    [memberOf(call).id, key, call.body.value, call.now],
  );
  // This is the time just stored, which the device needs as the base of its next change.
  return { updated_at: call.now };
}

export async function removeCopy(call: Call): Promise<void> {
  const key = await keyOfSeenCopy(call);
  await call.sql.rows("delete from device_copies where user_id = $1 and key = $2", [memberOf(call).id, key]);
}

/** Only a device that has seen the stored copy may replace or delete it. */
async function keyOfSeenCopy(call: Call): Promise<string> {
  const key = requiredText(call.body.key, "Name the copy.");
  const stored = await call.sql.row<Copy>("select updated_at from device_copies where user_id = $1 and key = $2", [
    memberOf(call).id,
    key,
  ]);
  const seen = text(call.body.base_updated_at);
  // Without a stored copy only an empty base matches. Otherwise the base must be spelled exactly
  // as toISOString does it, since the two are compared as text.
  if ((stored?.updated_at.toISOString() ?? "") !== seen) {
    throw new Refusal(409, "CONFLICT: a newer copy is stored.");
  }
  return key;
}
