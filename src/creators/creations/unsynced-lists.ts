import { LARGEST_VALUE } from "../../backend/cloud-sync/decision";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { PERSONAS_KEY } from "../../device/personas";
import { html, type Markup } from "../../kit/html";
import type { Store } from "../../kit/storage";
import { SAVED_CHARACTERS_KEY } from "../character/draft";
import { SCENARIOS_KEY } from "../scenario/draft";

/** The names that members see for the device's lists. */
const LISTS = [
  [SAVED_CHARACTERS_KEY, "saved character drafts"],
  [CHARACTER_LIBRARY_KEY, "list of characters to cast"],
  [SCENARIOS_KEY, "list of scenarios"],
  [PERSONAS_KEY, "personas"],
] as const;

/** Says which of the member's lists have grown too large to follow them to other devices. */
export function unsyncedListsNote(device: Store): Markup | false {
  const names = LISTS.filter(([key]) => (device.read(key)?.length ?? 0) > LARGEST_VALUE).map(([, name]) => name);
  return (
    names.length > 0 &&
    html`<p class="library-status">
      Too large to sync to your other devices: your ${names.join(", your ")}. Nothing is lost, but anything new in there
      stays on this device until you save it to your account.
    </p>`
  );
}
