import { pageAddress } from "../kit/address";
import type { PersonaId } from "./store/personas";

/** The creator, opened to edit this persona in the way that the menu before every Edit has just asked for. */
export const editAddress = (id: PersonaId): string =>
  pageAddress("persona-create", { id }, `${window.RerozoraEditMode ?? "simple"}/0`);
