import type { Actions } from "../call";
import { legalProcedures } from "./legal";

/** Every remote procedure by its name. */
export const procedures: Actions = { ...legalProcedures };
