/*
 * Reads and saves a founder's own settings, one row per member. All four procedures go through
 * settingsOf, which checks the caller and creates the row if needed; the two that save do so
 * before they look at the given values. Models and context budgets are accepted only from the
 * fixed lists here.
 */
import { requireFounder } from "../account/founder";
import type { Actions, Call } from "../call";
import { text } from "../input";
import { memberOf } from "../member";
import { Refusal } from "../refusal";

const MODELS = [
  { key: "swift", label: "Swift" },
  { key: "deep", label: "Deep" },
];
const CONTEXTS = ["16K", "32K", "64K"];

/** The founder's settings. Each call checks again that the caller is a founder. */
async function settingsOf(call: Call): Promise<{ id: string; settings: Record<string, unknown> }> {
  const { id } = memberOf(call);
  await requireFounder(call);
  // The procedures that save use a plain update, which would change nothing if the row didn't
  // exist. A row that is already there keeps its values.
  await call.sql.rows("insert into founder_settings (user_id) values ($1) on conflict do nothing", [id]);
  const settings = await call.sql.row<Record<string, unknown>>("select * from founder_settings where user_id = $1", [
    id,
  ]);
  return { id, settings: settings ?? {} };
}

export const founderProcedures: Actions = {
  async zeduzururizi_founder_beta_state_v2(call) {
    const { beta_enabled, context_mode, diagnostics_enabled } = (await settingsOf(call)).settings;
    return { beta_enabled, context_mode, diagnostics_enabled };
  },
  async zeduzururizi_founder_beta_save_v2(call) {
    const { id } = await settingsOf(call);
    const { p_enabled, p_context_mode, p_diagnostics } = call.body;
    if (!CONTEXTS.includes(text(p_context_mode))) throw new Refusal(400, "Choose a context budget.");
    // Only a real true switches something on: a missing value or the text "true" is stored as
    // false.
    await call.sql.rows(
      "update founder_settings set beta_enabled = $2, context_mode = $3, diagnostics_enabled = $4 where user_id = $1",
      [id, p_enabled === true, text(p_context_mode), p_diagnostics === true],
    );
    return {};
  },
  zeduzururizi_founder_models_v2: async (call) => ({
    models: MODELS,
    selected_model: (await settingsOf(call)).settings.selected_model ?? null,
  }),
  async zeduzururizi_founder_set_model_v2(call) {
    const { id } = await settingsOf(call);
    // An empty or missing key becomes null, which skips the check against the list and clears the
    // selection.
    const key = text(call.body.p_model_key) || null;
    if (key !== null && !MODELS.some((model) => model.key === key)) throw new Refusal(400, "Choose a listed model.");
    await call.sql.rows("update founder_settings set selected_model = $2 where user_id = $1", [id, key]);
    return {};
  },
};
