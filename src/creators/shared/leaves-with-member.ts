import { whenOwnerChanges } from "../../device/device-changes";
import { nothingUnsaved } from "../../kit/typed-work";

/**
 * A draft leaves the device with its member. So does what the page shows besides: open dialogs, and what was typed and
 * not yet added. Only fields of the draft have names.
 */
export const leavesWithMember = (root: HTMLElement): void =>
  whenOwnerChanges((before) => {
    if (!before) return;
    for (const dialog of document.querySelectorAll(".app-dialog")) dialog.remove();
    for (const field of root.querySelectorAll<HTMLInputElement>("input:not([name])")) field.value = "";
    nothingUnsaved(root);
  });
