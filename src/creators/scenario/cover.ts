/*
 * Shows the picture card for the cover and connects it both ways: the card reads and stores the
 * picture through the desk, and the page hears of a change only once it is stored.
 */
import { accountStore } from "../../backend/account-store";
import { partOf } from "../../kit/part-of";
import type { DraftDesk } from "../drafts/draft-desk";
import type { DraftPage } from "../shared/draft-page";
import { mountCreatorPicture } from "../shared/picture-card";
import { currentScenarioId } from "./draft";

/** The scenario's cover. Returns a function that shows it again. */
export function coverCard(root: HTMLElement, desk: DraftDesk, page: DraftPage): () => void {
  const place = partOf(root, ".creator-picture-host");
  const show = () => {
    // Without this, showing the cover again would add a second card.
    place.replaceChildren();
    mountCreatorPicture(place, {
      label: "Scenario cover",
      value: desk.picture(),
      draftId: () => currentScenarioId(accountStore),
      onChange(picture) {
        if (!desk.changePicture(picture)) throw new Error("This device doesn’t have enough space.");
        page.change(new Map());
      },
    });
  };
  show();
  return show;
}
