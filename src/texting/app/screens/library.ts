/*
 * Shows the member's scenarios as a list that can be filtered and searched, with ways to create or
 * import one. The list is read once on opening. Filter and search text are kept in page state, and
 * each change to them draws the list again from the same items without another request. Founders
 * also get a button to the cost dashboard.
 */
import { icon } from "../../../chat-ui/ui-components";
import { html } from "../../../kit/html";
import type { TextingScenario } from "../../core/records";
import { idPath, includes, search, tabs } from "../controls";
import { head } from "../head";
import { pageState } from "../page-state";
import { listScenarios } from "../scenarios";
import { HOME, type OpenScreen } from "../shell";
import { shortTime } from "../times";

/**
 * These names belong to the tabs and aren't all stored statuses. `matchesFilter` translates them.
 */
const FILTERS = [
  ["all", "All"],
  ["active", "Active"],
  ["drafts", "Drafts"],
  ["imported", "Imported"],
] as const;

/**
 * "imported" looks at the origin and ignores the status, so an imported draft appears under both
 * "Imported" and "Drafts".
 */
const matchesFilter = ({ status, imported_from_rp }: TextingScenario, filter: string): boolean => {
  if (filter === "imported") return Boolean(imported_from_rp);
  // The tab is called "drafts" but the status is "draft", so that one name is mapped. "active" is
  // the same in both and is compared directly.
  return filter === "all" || status === (filter === "drafts" ? "draft" : filter);
};

/** The member's scenarios. A press opens an active one and continues with a draft. */
export const library: OpenScreen = async (texting) => {
  void texting.presence.leave();
  const items = await listScenarios();
  // Both values start out neutral, so at first every scenario is shown.
  const chosen = pageState("library", () => ({ filter: "all", query: "" }));
  // Only the status "active" leads to the inbox. Any other leads to the create form with the
  // scenario's id. The label on the right shows "Draft" for a draft and the content rating
  // otherwise.
  const row = ({ id, title, description, status, rating, updated_at }: TextingScenario) =>
    html`<button type="button" class="tile tx-item"
        data-go="${status === "active" ? idPath("s", id) : idPath("create", id)}" data-key="${id}"
        data-testid="scenario-${id}">
      <span><strong>${title}</strong><small>${description.slice(0, 90) || "No description"}</small></span>
      <span class="tx-side">
        <span class="pill">${status === "draft" ? "Draft" : rating}</span>
        <small>${shortTime(updated_at)}</small>
      </span>
    </button>`;
  return {
    draw() {
      const { filter, query } = chosen;
      // A scenario must pass both the tab and the search. The search covers the whole description,
      // so it can match words beyond the 90 characters shown in the row.
      const shown = items.filter(
        (each) => matchesFilter(each, filter) && includes(`${each.title} ${each.description}`, query),
      );
      // Two empty cases are told apart: `items` is empty when the member has no scenarios at all,
      // while an empty `shown` just means that the filter or search hides them.
      return html`
        ${head({
          back: HOME,
          eyebrow: "Texting RP",
          title: "Your Texting RPs",
          sub: "Private founder beta.",
          actions:
            texting.access.role === "founder"
              ? html`<button type="button" class="btn" data-go="/dashboard" data-testid="open-dashboard">Costs</button>`
              : html``,
        })}
        <div class="tx-actions">
          <button type="button" class="btn primary" data-go="/create" data-testid="create-texting-rp">
            ${icon("plus")}Create Texting RP
          </button>
          <button type="button" class="btn" data-go="/import" data-testid="import-story-rp">Import from My RPs</button>
        </div>
        ${search("Search scenarios", "Search scenarios…", "scenario-search", query)}
        ${tabs("filter", "scenario-filter", FILTERS, filter)}
        <div class="tx-list" data-testid="scenario-list">
          ${shown.map(row)}
          ${
            items.length === 0
              ? html`<p class="muted" data-testid="scenario-empty">
                No Texting RPs yet. Create one or import a Story RP.
              </p>`
              : shown.length === 0 && html`<p class="muted">No scenarios match.</p>`
          }
        </div>
      `;
    },
    // The tabs are the controls here that report a name. Without one, the filter goes back to
    // "all".
    pressed(_act, { name = "all" }) {
      chosen.filter = name;
      texting.draw();
    },
    // The search box is the one text field on this screen, so its name needn't be checked.
    typed({ value }) {
      chosen.query = value;
      texting.draw();
    },
  };
};
