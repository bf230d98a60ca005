/*
 * Draws the member's saved characters and scenarios from two sources: the device's own lists,
 * which are there at once, and the account, which answers later or not at all. `load` asks the
 * account and puts the result into `account`, and `show` joins that with the device and redraws
 * both areas. The buttons on a card carry only its position in `creations`, so that list is
 * replaced in the same step that redraws the cards. Clicks then look the creation up there, to
 * start it or to open it in its creator.
 */
import { accountStore } from "../../backend/account-store";
import { currentMemberId } from "../../backend/client";
import type { ContentItem } from "../../backend/transport/records";
import { icon } from "../../chrome/icons/registry";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { whenDeviceChanges } from "../../device/device-changes";
import { rememberPictures } from "../../device/scenario-pictures";
import { pictureAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { onPageEvent } from "../../kit/events";
import { attributes, html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { pageDialog } from "../../kit/page-dialog";
import { recordOf } from "../../kit/read";
import { redraw } from "../../kit/redraw";
import { portraitStyle } from "../../kit/sample-portrait";
import { whenPageIsSetUp } from "../../kit/wait";
import { listOwnCreations } from "../../service/library";
import { openCreator } from "../new-creation/open-creator";
import { takeFromAccount } from "../playing/make-playable";
import { startOwn } from "../playing/start-own";
import { SCENARIOS_KEY } from "../scenario/draft";
import { idsIn } from "../scenario/sheets";
import { accountId } from "../shared/private-save";
import { readyBackend } from "../shared/save-button";
import { creationsOf, type OwnCreation, openCreation } from "./creations";
import { unsyncedListsNote } from "./unsynced-lists";
import "../../library/library-page.css";
import "./creations-page.css";

/** What the account has returned so far. A visitor has no account to ask. */
interface Account {
  /**
   * `asked` while the answer is awaited, `missing` when the request failed, and `known` when it
   * was answered or there was no account to ask.
   */
  state: "asked" | "missing" | "known";
  /**
   * Null means that no list was received, which differs from an empty list: the account answered
   * and has nothing.
   */
  items: readonly ContentItem[] | null;
}

/** My Creations: what the member has saved privately, on whichever device, and the way back into the creator. */
export function creationsPage(): void {
  const list = document.getElementById("my-creations");
  const notes = document.getElementById("creations-notes");
  if (!list || !notes) return;
  const dialog = pageDialog();
  let creations: readonly OwnCreation[] = [];
  let account = ASKED;

  const show = () => {
    const { state, items } = account;
    creations = creationsOf(accountStore, items);
    // Creations on the device appear even while the account is still being asked. The state's own
    // text is drawn only when there is nothing else to show.
    redraw(list, creations.length > 0 ? html`${creations.map(creationCard)}` : EMPTY_STATES[state]);
    // With an empty list, the failure and its retry button already stand in the list itself, so
    // the note is added only beside cards.
    redraw(
      notes,
      html`${state === "missing" && creations.length > 0 && INCOMPLETE_NOTE}${unsyncedListsNote(accountStore)}`,
    );
  };

  const loads = latest(currentMemberId);
  const load = async () => {
    // Drops the earlier answer, so that a reload after a change of session does not go on showing
    // the last member's items from `account`.
    account = ASKED;
    show();
    // A backend that can't be had gives null, which then takes the same way as a visitor:
    // `NO_ACCOUNT`, with the device's creations only.
    const backend = await readyBackend().catch(() => null);
    // The load starts only here, because only now is it known which member it is for.
    const current = loads.start();
    const answer = await (backend?.user() ? askedFor(listOwnCreations(backend)) : NO_ACCOUNT);
    // An overtaken answer stops here, before it can replace `account` or be written to the device.
    if (!current()) return;
    account = answer;
    // This comes before `show`, because `creationsOf` reads the device again and should find what
    // was just taken over.
    takeFromAccount(accountStore, answer.items ?? []);
    if (answer.items) rememberPictures(answer.items);
    show();
  };

  // One listener on the list serves all cards, since the cards themselves come and go with each
  // redraw.
  list.addEventListener("click", (event) => {
    if (closestTo(event, "[data-again]")) return void load();
    // A click elsewhere gives `Number(undefined)`, which is NaN, and no creation is found at NaN.
    // The code then goes on to the edit button. Position 0 works, because the creation is tested
    // and not the number.
    const scenario = creations[Number(closestTo(event, "[data-start]")?.dataset.start)];
    if (scenario) return startOwn({ ...scenario, saved: scenario.newer ?? scenario.row }, account.items);
    const creation = creations[Number(closestTo(event, "[data-edit]")?.dataset.edit)];
    if (!creation) return;
    // The dialog before this has asked the member which page to use.
    const method = window.RerozoraEditMode ?? "simple";
    // `edit` runs only when `openCreator` calls it, so the member's current draft is not replaced
    // by the click alone.
    openCreator(creation.kind, method, { makeRoom: () => edit(creation, account.items ?? []), dialog });
  });
  notes.addEventListener("click", (event) => {
    if (closestTo(event, "[data-again]")) void load();
  });
  // A change on the device needs only a redraw. A change of session, below, needs a new request.
  whenDeviceChanges([SCENARIOS_KEY, CHARACTER_LIBRARY_KEY], show);
  onPageEvent("rerozora:session", () => void load());
  // Draws the device's creations at once, without waiting for the page setup that the request
  // waits for.
  show();
  whenPageIsSetUp(() => void load());
}

const ASKED: Account = { state: "asked", items: null };
const NO_ACCOUNT: Account = { state: "known", items: null };

/**
 * Both outcomes become a value, so the `await` in `load` does not throw when the list can't be
 * fetched.
 */
const askedFor = (answer: Promise<ContentItem[]>): Promise<Account> =>
  answer.then(
    (items) => ({ state: "known", items }),
    () => ({ state: "missing", items: null }),
  );

/** Opens a creation in its creator. A scenario's cast has to be on the device, too. */
function edit(creation: OwnCreation, account: readonly ContentItem[]): boolean {
  // The account's version is used when it is newer, so the cast is read from the same version that
  // is opened.
  const { payload } = creation.newer ?? creation.row;
  takeFromAccount(accountStore, account, idsIn(recordOf(payload).cast_character_ids));
  return openCreation(accountStore, creation);
}

const pictureOf = ({ image }: OwnCreation): string | null => (pictureAddress(image) ? portraitStyle({ image }) : null);

/**
 * `at` is the position in `creations`, and it also links the buttons to the card's heading for
 * screen readers. The key includes the kind, so a character and a scenario with the id 7 stay
 * apart as `character/7` and `scenario/7`.
 */
function creationCard(creation: OwnCreation, at: number): Markup {
  const { kind, id, title, isSaved } = creation;
  return html`
    <article class="card creation-card" data-key="${kind}/${id}">
      <div class="creation-picture" ${attributes({ style: pictureOf(creation) })}></div>
      <div>
        <h2 id="creation-${at}">${title}</h2>
        <p>
          ${kind === "character" ? "Character" : "Scenario"} · Private ${isSaved ? "in your account" : "on this device"}
        </p>
      </div>
      <div class="creation-actions">
        ${
          canStart(creation) &&
          html`<button type="button" class="button quiet" data-start="${at}" aria-describedby="creation-${at}">
            ${icon("play")} Start
          </button>`
        }
        <button type="button" data-control="edit" data-edit="${at}" aria-label="Edit" title="Edit"
          aria-describedby="creation-${at}">${icon("edit")}</button>
      </div>
    </article>
  `;
}

/** The service can only start scenarios that are in the account. */
const canStart = ({ kind, row }: OwnCreation): boolean => kind === "scenario" && accountId(row) !== "";

/**
 * Used in the list and in the notes, which is why both click listeners look for `data-again`.
 */
const AGAIN = html`<button type="button" class="button quiet" data-again>Try again</button>`;
/**
 * Typed by the states of `Account`, so a new state without a text does not compile.
 */
const EMPTY_STATES: Record<Account["state"], Markup> = {
  asked: html`<p class="empty-state" role="status">Loading your creations…</p>`,
  missing: html`<div class="empty-state" role="alert"><p>Your creations could not be loaded.</p>${AGAIN}</div>`,
  known: html`<p class="empty-state">
    No private creations saved here yet. Continue unfinished work in My Drafts. Submitted and published versions are
    managed in My Submissions.
  </p>`,
};
const INCOMPLETE_NOTE = html`<p class="library-status">
  The creations in your account could not be loaded. These are the ones saved on this device. ${AGAIN}
</p>`;
