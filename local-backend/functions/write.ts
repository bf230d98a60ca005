/*
 * Maps action names to the handlers that list and change a member's creations, and change RPs and
 * memories; `functions` registers it.
 */
import type { Actions } from "../call";
import { create, listOwn, update } from "../library/creations";
import { addMemory, deleteMemory, updateMemory } from "../play/memories";
import { updateRp } from "../play/rps";

export const write: Actions = {
  list_my_content: listOwn,
  create_content: create,
  update_content: update,
  update_rp: updateRp,
  add_memory: addMemory,
  update_memory: updateMemory,
  delete_memory: deleteMemory,
};
