/*
 * Shows members their strikes and takes appeals against them, as procedures called by name. An
 * appeal is kept as JSON in the row of its strike, so a strike holds one appeal at a time.
 */
import { randomUUID } from "node:crypto";
import type { Actions } from "../call";
import { text, uuid } from "../input";
import { memberOf } from "../member";
import { notFound, Refusal } from "../refusal";

interface Strike {
  status: string;
  appeal: { status: string } | null;
}

/**
 * An appeal with another status doesn't stop a new one, as long as the strike is active.
 */
const OPEN_APPEALS = ["submitted", "under_review"];

export const safetyProcedures: Actions = {
  async zeduzururizi_my_hard_safety_state(call) {
    const { id } = memberOf(call);
    const account = await call.sql.row<{ account_status: string }>(
      "select account_status from profiles where id = $1",
      [id],
    );
    // Only the status and decision of an appeal are passed on, not its reason. Without an appeal
    // the case gives null.
    const strikes = await call.sql.rows<Strike>(
      `select id, strike_number, status, category, created_at,
              case when appeal is not null
                then json_build_object('status', appeal -> 'status', 'decision', appeal -> 'decision') end as appeal
         from safety_strikes where user_id = $1 order by created_at desc, strike_number desc`,
      [id],
    );
    // The list holds strikes of every status, while the count takes only the active ones.
    return {
      ok: true,
      active_strikes: strikes.filter(({ status }) => status === "active").length,
      strike_limit: 3,
      account_status: account?.account_status ?? "active",
      strikes,
    };
  },

  async zeduzururizi_submit_hard_safety_appeal(call) {
    // The lookup and the update both use this pair as $1 and $2, so neither can reach another
    // member's strike.
    const mine = [memberOf(call).id, uuid(call.body.p_strike_id)];
    const reason = text(call.body.p_reason).trim();
    if (reason.length < 10 || reason.length > 4000) throw new Refusal(400, "An appeal needs 10 to 4,000 characters.");
    const strike = await call.sql.row<Strike>(
      "select status, appeal from safety_strikes where user_id = $1 and id = $2",
      mine,
    );
    // A strike of another member ends here too, as if it didn't exist.
    if (!strike) throw notFound();
    if (strike.status !== "active") throw new Refusal(409, "Only an active strike can be appealed.");
    if (strike.appeal && OPEN_APPEALS.includes(strike.appeal.status)) {
      throw new Refusal(409, "This decision is already under appeal.");
    }
    // Takes the place of an earlier appeal that is no longer open, under a new id.
    const appeal = { id: randomUUID(), reason, status: "submitted", decision: null };
    await call.sql.rows("update safety_strikes set appeal = $3 where user_id = $1 and id = $2", [
      ...mine,
      JSON.stringify(appeal),
    ]);
    return { ok: true, appeal_id: appeal.id, status: appeal.status };
  },
};
