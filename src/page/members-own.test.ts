/*
 * Checks through accountPlace that the listed storage keys count as a member's own, and that a
 * known key keeps its position.
 */
import { expect, test } from "vitest";
import { accountPlace } from "../backend/transport/account-keys";
import { CHARACTER_LIBRARY_KEY } from "../device/character-library";
import { PERSONAS_KEY } from "../device/personas";
import { LOCAL_RPS_KEY, SAVED_CHATS_KEY } from "../library/device-rps/device-rps";
import { DRAFT_KEYS } from "../library/drafts/draft-entries";
import { DETAILS_KEY, FAVOURITES_KEY } from "../library/favourites/favourites";

test.each([
  CHARACTER_LIBRARY_KEY,
  LOCAL_RPS_KEY,
  SAVED_CHATS_KEY,
  FAVOURITES_KEY,
  DETAILS_KEY,
  PERSONAS_KEY,
  ...Object.values(DRAFT_KEYS),
])("the next member on the same device doesn't see what is stored under %s", (key) => {
  expect(accountPlace(key)).not.toBeNull();
});

// A key inserted ahead of this one would shift it from 26 and fail the test; one appended after it
// would not.
test("a newer version still finds a member's stored data, since new keys go to the end of the list", () => {
  expect(accountPlace("rerozora-chat-preview:1")?.at).toBe(26);
});
