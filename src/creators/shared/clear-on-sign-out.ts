import { whenOwnerChanges } from "../../device/device-changes";
import { markFieldsSaved } from "../../kit/mark-fields-saved";

/**
 * A member's draft leaves the device when they sign out. This also clears the rest of the page: open dialogs, and text
 * that was typed but not added. Such text is in fields without a name.
 */
export const clearOnSignOut = (root: HTMLElement): void =>
  whenOwnerChanges((before) => {
    if (!before) return;
    for (const dialog of document.querySelectorAll(".app-dialog")) dialog.remove();
    for (const field of root.querySelectorAll<HTMLInputElement>("input:not([name])")) field.value = "";
    markFieldsSaved(root);
  });
