import type { PersonaId } from "../device/personas";
import { pageAddress } from "../kit/address";

/** The address that edits this persona in simple or advanced steps, as the member has just chosen in the menu. */
export const editAddress = (id: PersonaId): string =>
  pageAddress("persona-create", { id }, `${window.RerozoraEditMode ?? "simple"}/0`);
