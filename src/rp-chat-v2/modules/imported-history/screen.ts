/*
 * Turns the state of the imported history screen into markup, without changing that state or
 * listening for events. The chosen import is looked up first, then messages, entries and steps are
 * narrowed to it and handed to the view that belongs to the current tab. The views filter, sort
 * and page those rows themselves, so each render starts again from the full data. Buttons name
 * their action in data attributes, and whatever mounts the screen has to act on them and render
 * again. Restricted rows keep their place in unsearched lists, with their text replaced.
 */
import { emphasise } from "../../../chat-ui/emphasised";
import { searchBox } from "../../../chat-ui/search-box";
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { type Fields, looseTextOf, numberOf } from "../../../kit/read";
import { type Choices, choice } from "../frame/choice";
import { paginate } from "../frame/paginate";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { canOpen, countExtracted, EXTRACTED, type ImportedData, searchRows } from "./records";

/** The state of one mounted screen. */
export interface HistoryState {
  /**
   * Expected to be limited to the open story already: the code here narrows rows by import and
   * doesn't compare rpId again.
   */
  data: ImportedData;
  title: string;
  /**
   * The id of the shown import as a text. If no import has it, the whole screen is empty.
   */
  importId: string;
  /**
   * A key of VIEWS. An unknown key shows the overview.
   */
  tab: string;
  /**
   * Shared by the message search and the search of extracted records, so the text applies to both
   * unless it is reset on a change of tab.
   */
  query: string;
  /**
   * Either "all" or the exact role of a message; it narrows the messages tab only.
   */
  role: string;
  /**
   * Either "all" or a kind from EXTRACTED; it narrows the extracted and linked tabs.
   */
  kind: string;
  /** Counted from 0. */
  page: number;
  showsMenu: boolean;
}

const PER_PAGE = 7;
/**
 * The first text of each pair must also be a key of VIEWS, or the tab would open the overview
 * while being marked as selected.
 */
const TABS = [
  ["overview", "Overview"],
  ["messages", "Imported Messages"],
  ["extracted", "Extracted Content"],
  ["linked", "Linked Entries"],
  ["log", "Processing Log"],
] as const;

/**
 * Limits how much of an imported value reaches the page. The end is dropped without an ellipsis,
 * so a text of 200 characters shows its first 160 by default.
 */
const cut = (value: unknown, length = 160): string => looseTextOf(value).slice(0, length);
/**
 * A button that does nothing by itself: the action and the extra attributes are there for a
 * listener on the page. The standalone page builds its buttons with it too, so both share one
 * form.
 */
export const actionButton = (
  action: string,
  label: Markup | string,
  extra: Parameters<typeof attributes>[0] = {},
): Markup => html`<button type="button" class="btn" data-action="${action}" ${attributes(extra)}>${label}</button>`;

/**
 * Draws the frame around the current view: heading, batch choice, tabs and export. The frame stays
 * the same for each tab, and only the part taken from VIEWS differs.
 */
export function historyScreen(state: HistoryState, inFolder: (name: string) => string): Markup {
  const { data, importId, title } = state;
  const current = data.imports.find(({ id }) => looseTextOf(id) === importId);
  if (!current) return html``;
  // Ids are compared as texts, so that an id stored as another type on one side can still match.
  const ofImport = (rows: readonly Fields[]) => rows.filter((row) => looseTextOf(row.importId) === importId);
  const rows: ImportRows = {
    current,
    messages: ofImport(data.messages),
    entries: ofImport(data.entries),
    steps: ofImport(data.steps),
  };
  // An import without a file name is listed by its id. The choice is drawn only from two imports
  // on, since one leaves nothing to choose.
  const batches: Choices = data.imports.map((each) => [looseTextOf(each.id), cut(each.sourceFilename || each.id, 70)]);
  return html`<div class="sih-layout">
    <header class="module-hero sih-hero">
      <span class="eyebrow sih-eyebrow">VESK &amp; Continuity · Current RP Only</span>
      <h2>Imported RP History</h2>
      <p>
        Explore the conversation imported into this RP, its original source, and how its history was processed into your
        story.
      </p>
    </header>
    <div class="module-filters">
      <span class="pill sih-current">
        <img src="${inFolder(pictureOf(current.image, "blackridge.webp"))}" alt="Current RP">Current RP ·
        ${cut(title, 90) || "Untitled RP"}
      </span>
      ${batches.length > 1 && choice({ field: "importId", label: "Import batch", chosen: importId, choices: batches })}
    </div>
    <div class="module-tabs" role="tablist" aria-label="Imported history sections">
      ${TABS.map(
        ([tab, label]) =>
          html`<button type="button" role="tab" class="btn" data-action="tab" data-key="${tab}" data-tab="${tab}"
            aria-selected="${String(tab === state.tab)}">${label}</button>`,
      )}
    </div>
    ${(VIEWS.get(state.tab) ?? overview)(state, rows, inFolder)}
    <div class="module-fill">
      <p class="muted">
        Source metadata and extracted history are read-only. Original message timestamps never replace your RP story
        clock.
      </p>
      ${actionButton("export", "Export summary (JSON)")}
    </div>
  </div>`;
}

/** The shown import, with everything that belongs to it. */
interface ImportRows {
  current: Fields;
  messages: Fields[];
  entries: Fields[];
  steps: Fields[];
}

/**
 * Writes a date and time in British style, in the time zone of the device. Empty or unreadable
 * values give the fallback instead of "Invalid Date".
 */
function timeOf(value: unknown, otherwise = "Unknown"): string {
  const time = new Date(looseTextOf(value) || Number.NaN);
  if (Number.isNaN(time.getTime())) return otherwise;
  return time.toLocaleString("en-GB", {
    day: "numeric",
    month: "short",
    year: "numeric",
    hour: "2-digit",
    minute: "2-digit",
  });
}

/**
 * The common signature lets the screen call a view by its tab alone. Filters come from the state
 * and rows from the chosen import; a view that needs less leaves parameters out.
 */
type View = (state: HistoryState, rows: ImportRows, inFolder: (name: string) => string) => Markup;

/**
 * The only file names that an imported record can select.
 */
const PICTURES = ["blackridge", "campfire", "letter", "harbour", "library"].map((name) => `${name}.webp`);
/**
 * Matches the name against the list, so a text from an import never becomes a path. A missing name
 * gives the fallback, but an unlisted one gives blackridge.webp even where the fallback is
 * campfire.webp.
 */
const pictureOf = (name: unknown, otherwise: string): string =>
  PICTURES.find((picture) => picture === (name || otherwise)) ?? "blackridge.webp";

/**
 * Builds the landing tab from the same rows the other tabs use, with shortcuts into the messages
 * and extracted tabs.
 */
const overview: View = (state, rows, inFolder) => {
  const { current, messages, entries, steps } = rows;
  // Entries that share a targetId count as one, so a figure here can be lower than the number of
  // rows listed for that kind.
  const counts = countExtracted(entries);
  // Only a real number counts as reported. For a text such as "120" this stays null, and the
  // stored messages are counted instead.
  const reported = typeof current.messageCount === "number" ? numberOf(current.messageCount) : null;
  // Serves as both the visible label and a class name for styling, so renaming a status also
  // changes its look.
  const status = cut(current.status || "pending", 25);
  const recent = state.data.entries
    .slice(-5)
    .reverse()
    .filter((row) => looseTextOf(row.importId) === state.importId);
  // Pairs of term and value, in display order. Optional values get a phrase when empty, so that no
  // term stands without an answer.
  const facts: readonly (readonly [string, Markup | string])[] = [
    ["Imported on", timeOf(current.importedAt)],
    ["Status", html`<span class="pill sih-status ${status}">${status}</span>`],
    ["Source", cut(current.sourceType)],
    ["File name", cut(current.sourceFilename, 90) || "Not provided"],
    ["Original date range", cut(current.originalDateRange, 130) || "Unknown / no reliable source date"],
    ["Imported messages", `${reported ?? messages.length}${reported ? " reported by source" : ""}`],
  ];
  return html`<div class="sih-columns">
    <section class="tile">
      <h3>Import Summary</h3>
      <img src="${inFolder(pictureOf(current.image, "blackridge.webp"))}" alt="Imported RP artwork" loading="lazy">
      <dl>${facts.map(([term, value]) => html`<dt>${term}</dt><dd>${value}</dd>`)}</dl>
    </section>
    <section class="tile">
      <h3>Extracted Content</h3>
      <p class="muted">Linked to this RP only</p>
      <p>
        ${storyOrStandalone(
          "Details found in the imported conversation.",
          "These counts reflect the supplied extraction records, not AI guesses or other RPs.",
        )}
      </p>
      ${EXTRACTED.map(([kind, label, drawing]) =>
        actionButton("kind", html`${icon(drawing)}${label} <strong>${counts[kind]}</strong>`, {
          "data-kind": kind,
          "data-key": kind,
        }),
      )}
    </section>
    <section class="tile">
      <h3>Recently Linked Entries</h3>
      ${items(recent)}
      ${actionButton("tab", "View all extracted content", { "data-tab": "extracted", "data-key": "all" })}
    </section>
    <section class="tile">
      <h3>Import Preview</h3>
      <img src="${inFolder(pictureOf(current.previewImage, "campfire.webp"))}" alt="Illustration for this import"
        loading="lazy">
      <p>Original imported conversation for <strong>${cut(state.title) || "this RP"}</strong>.</p>
      ${actionButton("tab", html`${icon("speech")}View Imported Messages`, { "data-tab": "messages", "data-key": "read" })}
    </section>
    <section class="tile"><h3>Processing Details</h3>${log(steps, false)}</section>
    <section class="tile">
      <h3>Continuity Notes</h3>
      <p>
        Import records are tied to this RP alone. Extracted claims keep their original evidence and knowledge
        boundaries. Imported material is not promoted to canon simply by appearing here.
      </p>
    </section>
  </div>`;
};

const search = (value: string, label: string): Markup =>
  searchBox({ value, placeholder: label, label, control: { "data-field": "query" }, className: "sih-search" });

/**
 * Lists the messages in steps: search, then role, then order by index, then one page. Paging comes
 * last so that the totals and page numbers describe the filtered list.
 */
const messagesView: View = ({ query, role, page }, { messages }) => {
  // Taken from all messages of the import, not from the search result, so the choices don't shrink
  // while someone types.
  const roles = [...new Set(messages.map((row) => looseTextOf(row.role)).filter(Boolean))];
  // The sort works in place, which is harmless here because the filters have already made a new
  // array.
  const listed = searchRows(messages, query, "speaker", "content")
    .filter((row) => role === "all" || looseTextOf(row.role) === role)
    .sort((one, other) => numberOf(one.index) - numberOf(other.index));
  // The state counts pages from 0 and paginate from 1, hence the added 1.
  const shown = paginate(listed, page + 1, PER_PAGE);
  // The target goes back into the state and counts from 0. With page 3 on show, the previous
  // button carries 1 and the next one 3. On page 1 the previous target would be -1, so that button
  // is disabled.
  const pageButton = (to: number, sign: string, label: string, disabled: boolean) =>
    actionButton("page", sign, { "data-page": to, "data-key": label, "aria-label": label, disabled });
  return html`
    <h3>Imported Messages</h3>
    <p class="muted">Read-only original source history from this RP.</p>
    <div class="module-tools">${search(query, "Search imported messages")}</div>
    <div class="module-filters">
      ${choice({
        field: "role",
        label: "Speaker",
        chosen: role,
        choices: [["all", "All speakers"], ...roles.map((each) => [each, cut(each, 40)] as const)],
      })}
    </div>
    ${shown.rows.map(message)}
    ${shown.total === 0 && html`<p>No matching imported messages.</p>`}
    <nav class="module-pager sih-pagination" aria-label="Pages">
      <span class="muted">Showing ${shown.total ? `${shown.first}–${shown.last}` : 0} of ${shown.total}</span>
      ${pageButton(shown.page - 2, "‹", "Previous page", shown.page === 1)}
      <span>${shown.page} / ${shown.pages}</span>
      ${pageButton(shown.page, "›", "Next page", shown.page === shown.pages)}
    </nav>
  `;
};

/**
 * Draws one message. The stored index counts from 0, so index 0 reads "Message 1".
 */
function message(row: Fields): Markup {
  // Replaces the speaker and the content on the way into the markup, so the original text isn't in
  // the page at all. canOpen applies the same flag and withholds the source button.
  const hidden = row.restricted === true;
  return html`<article class="tile sih-message" data-key="${looseTextOf(row.id)}">
    <header>
      <strong>${hidden ? "Restricted message" : cut(row.speaker, 80) || cut(row.role) || "Unknown"}</strong>
      <small class="muted">
        Message ${numberOf(row.index) + 1}${looseTextOf(row.storyTime) && ` · ${cut(row.storyTime, 50)}`}
      </small>
    </header>
    <p class="module-prose">
      ${hidden ? "Content hidden — not included in this view." : emphasise(looseTextOf(row.content))}
    </p>
    ${canOpen(row, "sourceMessageId") && actionButton("source", "Open source ›", { "data-id": looseTextOf(row.id) })}
  </article>`;
}

/**
 * Finds the drawing by kind, so EXTRACTED stays the one place where kinds and their drawings are
 * paired.
 */
const DRAWINGS = new Map<string, string>(EXTRACTED.map(([kind, , drawing]) => [kind, drawing]));

/**
 * Shared by the overview and both lists of extracted records. A restricted row shows its kind but
 * neither name nor description, and a row without a targetId gets no button.
 */
const items = (rows: readonly Fields[]): Markup =>
  html`
    ${rows.map((row) => {
      const hidden = row.restricted === true;
      const kind = looseTextOf(row.kind);
      return html`<article class="sih-item" data-key="${looseTextOf(row.id)}">
        ${icon(DRAWINGS.get(kind))}
        <div>
          <strong>${hidden ? "Restricted record" : cut(row.name)}</strong>
          <p>${hidden ? "Details unavailable in this view" : cut(row.description, 1500)}</p>
          <small class="muted">${cut(kind)}</small>
        </div>
        ${canOpen(row, "targetId") && actionButton("entry", "View ›", { "data-id": looseTextOf(row.id) })}
      </article>`;
    })}
    ${rows.length === 0 && html`<p>No matching extracted records for this RP.</p>`}
  `;

const KINDS: Choices = [["all", "All categories"], ...EXTRACTED.map(([kind, label]) => [kind, label] as const)];

/**
 * Makes the view for one of two tabs. Both search and filter alike; the linked one also drops rows
 * without a targetId, as these lead to no entry.
 */
const extracted =
  (isLinked: boolean): View =>
  ({ query, kind }, { entries }) => {
    // Any search text removes restricted rows, while an empty search keeps them as placeholders.
    const rows = searchRows(entries, query, "name", "description")
      .filter((row) => kind === "all" || row.kind === kind)
      .filter((row) => !isLinked || looseTextOf(row.targetId) !== "");
    return html`
      <h3>${isLinked ? "Linked Canon Entries" : "Extracted Content"}</h3>
      <p class="muted">
        ${
          isLinked
            ? "Links open the authoritative entry in its own section. No duplicate editing is available here."
            : storyOrStandalone(
                "Details found in the import, each with its source. They’re kept separate from the story’s canon.",
                "Extraction records remain distinguishable from canon; confidence and evidence are preserved by the backend.",
              )
        }
      </p>
      <div class="module-tools">${search(query, "Search extracted records")}</div>
      <div class="module-filters">${choice({ field: "kind", label: "Category", chosen: kind, choices: KINDS })}</div>
      ${items(rows)}
    `;
  };

/**
 * Statuses with a mark of their own; log falls back to the check for the others.
 */
const MARKS = new Map<unknown, string>([
  ["failed", "info"],
  ["pending", "clock"],
]);

/**
 * Draws the steps from oldest to newest. The overview leaves out the details, and the log tab asks
 * for them with isFull.
 */
function log(steps: readonly Fields[], isFull: boolean): Markup {
  // A missing or unreadable time becomes 0, the start of 1970, which puts such steps before recent
  // ones. Without it, NaN would make the order unreliable.
  const timeIn = ({ at }: Fields) => Date.parse(looseTextOf(at)) || 0;
  // Copied first because sort would reorder the caller's array. Steps with equal times keep their
  // given order.
  const inOrder = [...steps].sort((one, other) => timeIn(one) - timeIn(other));
  return html`
    ${inOrder.map(
      (step) =>
        html`<p class="sih-step">
          <span class="sih-step-icon ${cut(step.status)}">${icon(MARKS.get(step.status) ?? "check")}</span>
          ${" "}
          ${cut(step.label, 120)}
          ${isFull && html`<br>${cut(step.detail, 1500)}`} <small class="muted">${timeOf(step.at, "—")}</small>
        </p>`,
    )}
    ${steps.length === 0 && html`<p>No processing log was provided for this import.</p>`}
  `;
}

/**
 * Has to stay below the views: the map is filled while the module loads, and extracted is called
 * right then, which would throw before its definition.
 */
const VIEWS = new Map<string, View>([
  ["overview", overview],
  ["messages", messagesView],
  ["extracted", extracted(false)],
  ["linked", extracted(true)],
  ["log", (_state, { steps }) => html`<h3>Processing Log</h3>${log(steps, true)}`],
]);
