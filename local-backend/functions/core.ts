import { bootstrapAccount } from "../account/bootstrap";
import type { Actions } from "../call";
import { listPublic } from "../library/creations";
import { createPersona, listPersonas, updatePersona } from "../library/personas";
import { getRpBundle } from "../play/bundle";
import { saveState } from "../play/documents";
import { listRps } from "../play/rps";

export const core: Actions = {
  bootstrap_account: bootstrapAccount,
  list_personas: listPersonas,
  create_persona: createPersona,
  update_persona: updatePersona,
  list_public_content: listPublic,
  // Favourites are stored on the member's devices, but the page still asks for them.
  list_favorites: async () => [],
  list_rps: listRps,
  get_rp_bundle: getRpBundle,
  save_state: saveState,
};
