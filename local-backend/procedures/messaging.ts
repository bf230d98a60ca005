/*
 * Builds one action for each entry of a table of names and arguments. Each action calls the
 * database function of the same name as the member and passes on its JSON answer.
 */
import type { Actions } from "../call";
import { asMember } from "../tables/as-member";

const ARGUMENTS: Record<string, readonly string[]> = {
  create_direct: ["p_other"],
  create_group: ["p_title", "p_invitees"],
  accept_invite: ["p_thread"],
  decline_invite: ["p_thread"],
  add_group_member: ["p_thread", "p_user"],
  remove_group_member: ["p_thread", "p_user"],
  transfer_group: ["p_thread", "p_new_owner"],
  rename_group: ["p_thread", "p_title"],
  mark_read: ["p_thread", "p_seen"],
  delete_message: ["p_message"],
  report_thread: ["p_thread", "p_reason"],
};

/** Members' conversations. The database does all the work. */
export const messagingProcedures: Actions = Object.fromEntries(
  Object.entries(ARGUMENTS).map(([name, given]) => [
    `sc_social_${name}`,
    ({ sql, body }) =>
      asMember(sql, async () => {
        // For rename_group this gives "p_thread => $1, p_title => $2". Only names from the table
        // enter the SQL text; the values from the body are passed as parameters, with null for a
        // missing one.
        const places = given.map((each, at) => `${each} => $${at + 1}`).join(", ");
        const answer = await sql.row<{ answer: unknown }>(
          `select to_json(public.sc_social_${name}(${places})) as answer`,
          given.map((each) => body[each] ?? null),
        );
        return answer?.answer || undefined;
      }),
  ]),
);
