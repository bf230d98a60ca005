import { pageAddress } from "../../kit/address";
import { html } from "../../kit/html";
import type { PageDialog } from "../../kit/page-dialog";
import { type CreationKind, firstPage, type Method } from "../shared/methods";

/**
 * Opens the creator after `makeRoom` has put the current draft aside. When the device has no room for that, the draft
 * stays and a dialog says so.
 */
export function openCreator(
  kind: CreationKind,
  method: Method,
  { makeRoom, dialog }: { makeRoom(): boolean; dialog: PageDialog },
): void {
  if (makeRoom()) location.assign(pageAddress(firstPage(kind, method)));
  else {
    dialog.show(
      "Storage unavailable",
      html`<p>
        The ${kind} you were writing could not be saved on this device. Free up some space and try again.
      </p>`,
    );
  }
}
