/*
 * Reads the founder mark from the member's profiles row, as a plain answer or as a guard that
 * throws 403.
 */
import type { Call } from "../call";
import { memberOf } from "../member";
import { Refusal } from "../refusal";

/** Checked again with each call, whatever the page shows. */
export async function isFounder(call: Call): Promise<boolean> {
  const { id } = memberOf(call);
  // Only a stored true counts; a missing row or a null gives false.
  return (
    (await call.sql.row<{ founder: boolean }>("select founder from profiles where id = $1", [id]))?.founder === true
  );
}

export async function requireFounder(call: Call): Promise<void> {
  if (!(await isFounder(call))) throw new Refusal(403, "This is available only to founders.", "FORBIDDEN");
}
