import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { whenDeviceChanges } from "../../device/device-changes";
import { closestTo } from "../../kit/closest-to";
import { attributes, draw, html, type Markup } from "../../kit/html";
import { pageDialog } from "../../kit/page-dialog";
import { editStoredCharacter } from "../character/edit-stored";
import { openCreator } from "../entry/open-creator";
import { editStoredScenario, SCENARIOS_KEY } from "../scenario/draft";
import { type Creation, creationsOn } from "./creations";
import "../../library/library-page.css";
import "./creations-page.css";

/** My Creations: what the member has saved privately, and the way back into the creator. */
export function creationsPage(): void {
  const list = document.getElementById("my-creations");
  if (!list) return;
  const dialog = pageDialog();
  let creations: readonly Creation[] = [];

  const show = () => {
    creations = creationsOn(accountStore);
    draw(list, creations.length > 0 ? html`${creations.map(creationCard)}` : NONE);
  };
  list.addEventListener("click", (event) => {
    const creation = creations[Number(closestTo(event, "[data-edit]")?.dataset.edit)];
    if (!creation) return;
    // The member has just said which.
    const method = window.RerozoraEditMode ?? "simple";
    const makeRoom = () => EDIT[creation.kind](accountStore, creation.row);
    openCreator(creation.kind, method, { makeRoom, dialog });
  });
  whenDeviceChanges([SCENARIOS_KEY, CHARACTER_LIBRARY_KEY], show);
  show();
}

const EDIT = { character: editStoredCharacter, scenario: editStoredScenario };

const creationCard = ({ kind, title, picture }: Creation, at: number): Markup => html`
  <article class="card creation-card">
    <div class="creation-picture" ${attributes({ style: picture || null })}></div>
    <div><h2 id="creation-${at}">${title}</h2>
      <p>${kind === "character" ? "Character" : "Scenario"} · Private on this device</p></div>
    <button type="button" data-control="edit" data-edit="${at}" aria-label="Edit" title="Edit" aria-describedby="creation-${at}">${icon("edit")}</button>
  </article>`;

const NONE = html`<p class="empty-state">No private creations saved here yet. Continue unfinished work in My Drafts. Submitted and published versions are managed in My Submissions.</p>`;
