/*
 * Draws a member's submissions as cards under a row of filter buttons and hands presses on a
 * card's buttons to functions the host page supplies. The host calls the published window function
 * with raw items and an adapter; readSubmissions turns the items into typed records, and show
 * redraws from three shared variables: items, adapter and the chosen filter. For each card, policy
 * decides which actions are allowed, and the adapter must also provide the matching function.
 */
import { whileBusy } from "../../kit/busy";
import { closestTo } from "../../kit/closest-to";
import { draw, html, type Markup } from "../../kit/html";
import { markChosen } from "../../kit/mark-chosen";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { policy, type SubmissionAction, type SubmissionPolicy, statuses } from "./policy";
import { readSubmissions, type Submission } from "./submissions";
import "../library-page.css";
import "./submissions-page.css";

type Act = (submission: { submissionId: string; creationId: unknown; requiresRevision: boolean }) => unknown;

/** What a host page provides with the submissions: whether a member is connected, and what the buttons do. */
export interface SubmissionAdapter extends Partial<Record<SubmissionAction, Act>> {
  /**
   * Counts only when exactly true. Without it policy refuses every action, viewing included.
   */
  verified?: boolean;
}

declare global {
  interface Window {
    renderRerozoraSubmissions?: (items: unknown, adapter?: SubmissionAdapter | null) => void;
  }
}

/**
 * Null lets everything through, so an item with an unlisted or empty status appears under the
 * first filter only. One filter can cover several statuses, as "published" and "approved" share a
 * button.
 */
const FILTERS: readonly (readonly [label: string, shows: readonly string[] | null])[] = [
  ["All Submissions", null],
  ["Pending Review", ["pending_review"]],
  ["Changes Requested", ["changes_requested"]],
  ["Update Pending", ["update_pending"]],
  ["Approved / Published", ["published", "approved"]],
  ["Rejected", ["rejected"]],
];

/** My Submissions: the state of each review, and what the member can do next. */
export function submissionsPage(): void {
  const bar = document.getElementById("submission-filters");
  // On a page without the filter bar nothing is published either, so a host there finds no render
  // function.
  if (!bar) return;
  const content = partOf(document, "#submissions-content");
  const status = partOf(document, "#submissions-status");
  const wanted = new URLSearchParams(location.search).get("id");
  draw(bar, html`${FILTERS.map(([label]) => html`<button type="button">${label}</button>`)}`);
  const buttons = Array.from(bar.querySelectorAll("button"));

  let items: readonly Submission[] = [];
  let adapter: SubmissionAdapter = {};
  let chosen = 0;

  const show = () => {
    const isConnected = adapter.verified === true;
    const shows = FILTERS[chosen]?.[1];
    // With filter 4 chosen, shows is ["published", "approved"], so an approved item stays and a
    // rejected one drops out.
    const shown = items.filter((item) => !shows || shows.includes(item.status));
    markChosen(buttons, (button) => button === buttons[chosen]);
    draw(
      content,
      shown.length > 0
        ? html`${shown.map((item) => submissionCard(item, policy(item, isConnected), adapter))}`
        : isConnected
          ? NONE
          : NOT_CONNECTED,
    );
    // The wanted card exists only after the host has supplied it and while the filter includes it,
    // so this is tried after every draw.
    if (wanted) document.getElementById(`submission-${wanted}`)?.scrollIntoView({ block: "center" });
  };

  // Listening on the container covers cards that are drawn later.
  content.addEventListener("click", (event) => {
    const button = closestTo<HTMLButtonElement>(event, "[data-act]");
    const item = items.find(({ id }) => id === button?.dataset.submission);
    const act = adapter[button?.dataset.act as SubmissionAction];
    if (!button || !item || !act) return;
    const { requiresRevision } = policy(item, adapter.verified === true);
    const { id: submissionId, creationId } = item;
    // The async wrapper turns an error thrown at once by the host's function into a rejection,
    // like a failed promise. Calling through the adapter keeps it as "this" for hosts whose
    // functions rely on it.
    void whileBusy(
      {
        controls: [button],
        status,
        failed: () => "The action could not be completed. Your submitted version has not been changed by this page.",
      },
      async () => act.call(adapter, { submissionId, creationId, requiresRevision }),
    );
  });
  for (const [at, button] of buttons.entries()) {
    button.addEventListener("click", () => {
      chosen = at;
      show();
    });
  }
  // Each call replaces both items and adapter, so leaving out the adapter drops the earlier one
  // and its actions. The chosen filter stays.
  publish("renderRerozoraSubmissions", (given, host) => {
    items = readSubmissions(given);
    adapter = host ?? {};
    show();
  });
  // Until the host calls, there are no items and no connection, so this draws NOT_CONNECTED.
  show();
}

const NONE = html`<div class="empty-state"><h2>No matching submissions</h2>
  <p>Submitted characters and scenarios will appear here. Drafts stay in My Drafts.</p></div>`;
const NOT_CONNECTED = html`<div class="empty-state">
  <h2>Your submissions</h2>
  <p>You can’t track reviews here yet. Your drafts are in My Drafts, and your saved work is in My Creations.</p>
</div>`;

function submissionCard(item: Submission, allowed: SubmissionPolicy, adapter: SubmissionAdapter): Markup {
  // A button can be shown yet disabled: a rejected item with appealPermitted true gets an Appeal
  // button, but it stays disabled if the adapter has no appeal function.
  const action = (act: SubmissionAction, label: string) =>
    html`<button type="button" class="button quiet" data-act="${act}" data-submission="${item.id}"
      ${(!allowed[act] || !adapter[act]) && "disabled"}>${label}</button>`;
  const { version, publishedVersion, feedback } = item;
  return html`<article class="card submission-card" id="submission-${item.id}">
    ${item.image && html`<img src="${item.image}" alt="Creation artwork">`}
    <div>
      <h2>${item.title || "Untitled creation"}</h2>
      <p>${item.type === "character" ? "Character" : "Scenario"} · ${item.visibility || "Visibility unavailable"}</p>
      <p><strong>${Object.hasOwn(statuses, item.status) ? statuses[item.status] : "Status unavailable"}</strong></p>
      <p>${item.date || "Date unavailable"}</p>
      ${
        version &&
        html`<p>Submitted version: ${version}${publishedVersion && html` · Published version: ${publishedVersion}`}</p>`
      }
    </div>
    ${feedback && html`<section><h3>Moderator feedback</h3><p class="submission-feedback">${feedback}</p></section>`}
    <div class="submission-actions">
      ${action("view", item.status === "update_pending" ? "View proposed revision" : "View submission")}
      ${allowed.edit && action("edit", allowed.requiresRevision ? "Edit a separate revision" : "Edit")}
      ${allowed.resubmit && action("resubmit", "Edit & Resubmit")}
      ${allowed.appeal && action("appeal", "Appeal")}
    </div>
  </article>`;
}
