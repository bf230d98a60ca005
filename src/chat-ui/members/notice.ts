/*
 * Shows the member a short message in the element `messaging-notice`.
 */
import { toastLine } from "../../kit/toast";

export const notice = toastLine({ id: "messaging-notice" });
