import { safetyProcedures } from "../account/safety";
import type { Actions } from "../call";
import { deleteFrom, editMessage, selectResponse } from "../play/rewriting";
import { founderProcedures } from "./founder";
import { legalProcedures } from "./legal";
import { messagingProcedures } from "./messaging";

/** Every remote procedure by its name. */
export const procedures: Actions = {
  ...legalProcedures,
  ...founderProcedures,
  ...messagingProcedures,
  ...safetyProcedures,
  zeduzururizi_select_response_v2: selectResponse,
  zeduzururizi_edit_from_here_app_v1: editMessage,
  zeduzururizi_delete_from_here: deleteFrom,
};
