import type { PersonaId } from "../device/personas";
import { pageAddress } from "../kit/address";

/** The creator, opened to edit this persona in the way that the menu before every Edit has just asked for. */
export const editAddress = (id: PersonaId): string =>
  pageAddress("persona-create", { id }, `${window.RerozoraEditMode ?? "simple"}/0`);
