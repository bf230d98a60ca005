/*
 * Makes the one toast function that its importers share.
 */
import { toastLine } from "../../kit/toast";

export const toast = toastLine({ "data-testid": "texting-toast" });
