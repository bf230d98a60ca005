/*
 * Builds the markup of the scene manager from one SceneState: a header, a tab bar, the body of the
 * chosen tab and a strip of update buttons. The functions here only turn state into Markup; a
 * click is described by data attributes that actionButton writes, and nothing here handles it.
 * sceneScreen is the entry point and looks up the body in BODIES by state.tab. Conditional parts
 * evaluate to false, null or an empty value when they don't apply, so the templates depend on html
 * printing nothing for those.
 */
import "./scene-manager.css";
import { searchBox } from "../../../chat-ui/search-box";
import { empty, icon } from "../../../chat-ui/ui-components";
import { appRoot } from "../../../kit/address";
import { attributes, html, type Markup, type MarkupValue } from "../../../kit/html";
import { capitalise, initialOf } from "../../../kit/initial";
import { ABOUT } from "../about";
import { portraitAddress } from "../frame/avatar";
import { type Choices, choice } from "../frame/choice";
import { isDrawnInStory } from "../frame/story-or-standalone";
import { FIELD_KEYS, rowOf, type SceneField } from "./fields";
import {
  type CharacterIdentity,
  type ClockAccuracy,
  filterHistory,
  type SceneHistoryEntry,
  type ScenePresence,
  type SceneRecord,
  type SceneThread,
  sceneCounts,
  whenOf,
} from "./records";

/**
 * Each row holds the tab's key, its label and its icon name, and the rows appear in this order.
 * With "as const" the keys become the union type of SceneState.tab, so a key added here also
 * demands an entry in BODIES before the code compiles.
 */
export const TABS = [
  ["current", "Current Scene", "scene"],
  ["history", "Scene History", "clock"],
  ["cast", "On Scene", "people"],
  ["threads", "Open Threads", "spark"],
  ["notes", "Scene Notes", "book"],
] as const;

export interface SceneState {
  scene: SceneRecord;
  tab: (typeof TABS)[number][0];
  search: string;
  /**
   * Together with search and branch, this matters to the history tab alone; the other bodies read
   * nothing but the scene.
   */
  kind: string;
  branch: string;
}

/**
 * Captions under the story time. They tell the reader how far the clock can be relied on, and the
 * Record type demands a caption for each accuracy.
 */
const CLOCKS: Record<ClockAccuracy, string> = {
  exact: "Exact story time",
  approximate: "Approximate story time",
  unknown: "Time not precisely established",
};

/**
 * The keys serve twice: presencePill looks up the label with them and also uses them as CSS
 * classes, so renaming one affects the styling too.
 */
const PRESENCE_LABELS: Record<ScenePresence, string> = {
  present: "Present",
  off_screen: "Off-screen",
  unknown: "Unknown",
};

/**
 * Common builder for the buttons on the screen and in the standalone page's lower bar. The action
 * goes into data-act, and details such as data-name or data-id come in through "more", so several
 * buttons can share one action. The class is trimmed because an empty kind would otherwise leave
 * "btn " with a trailing space.
 */
export const actionButton = (
  action: string,
  label: MarkupValue,
  kind = "",
  more: Parameters<typeof attributes>[0] = {},
): Markup =>
  html`<button type="button" class="${`btn ${kind}`.trim()}" data-act="${action}" ${attributes(more)}>
    ${label}
  </button>`;

/**
 * The tab buttons all carry the action "tab" and differ in data-name. The two update buttons
 * likewise share "update", with "update_missing" or "update_latest" as the name, and isUpdating
 * disables both at once so that no second update can be started from here meanwhile. BODIES is
 * declared at the end of the module, which works because it is read only when this function is
 * called.
 */
export const sceneScreen = (state: SceneState, isUpdating: boolean): Markup => html`
  <header class="module-hero sn-hero">
    <span class="eyebrow">STORY &amp; SCENE · RP CONTROL CENTRE</span>
    <h2>Scene Manager</h2>
    <p>${ABOUT.scenes}</p>
  </header>
  <nav class="module-tabs" aria-label="Scene Manager tabs">
    ${TABS.map(([tab, label, drawing]) =>
      actionButton("tab", html`${icon(drawing)}${label}`, tab === state.tab ? "selected" : "", {
        "data-name": tab,
        "data-key": tab,
        "aria-pressed": String(tab === state.tab),
        "aria-current": tab === state.tab && "page",
      }),
    )}
  </nav>
  ${BODIES[state.tab](state)}
  <section class="module-fill">
    <div><h3>Current scene</h3><p class="muted">Scene-only maintenance · accepted RP evidence</p></div>
    ${actionButton("update", html`${icon("spark")}Autofill from RP`, "", {
      "data-name": "update_missing",
      disabled: isUpdating,
    })}
    ${actionButton("update", html`${icon("refresh")}Update from latest messages`, "", {
      "data-name": "update_latest",
      disabled: isUpdating,
    })}
  </section>
`;

/**
 * The cast list stops after five people, in the order of scene.cast; the full list is on the cast
 * tab. Adding an event is offered twice, in the events card and among the quick controls, and both
 * buttons send the same "event" action.
 */
const currentTab = ({ scene }: SceneState): Markup => html`<div class="sn-current">
  <section class="tile sn-fields">${FIELD_KEYS.map((field) => sceneField(scene, field))}</section>
  <section class="tile sn-card">
    <header><h3>${icon("people")}Characters &amp; presence</h3>${openCast("Open Cast")}</header>
    <p class="muted">VESK tracks presence automatically. Uncertain whereabouts stay unknown.</p>
    <ul>
      ${scene.cast.slice(0, 5).map(
        (person) => html`<li data-key="${person.identityId}">
          ${avatar(person)}
          <span><strong>${person.name}</strong><small class="sn-role muted">${person.role}</small></span>
          ${presencePill(person)}
        </li>`,
      )}
    </ul>
  </section>
  <section class="tile sn-card">
    <header><h3>${icon("spark")}Active scene events</h3>${actionButton("event", html`${icon("plus")}Add event`)}</header>
    ${ongoingEvents(scene)}
  </section>
  <section class="tile sn-card">
    <header><h3>${icon("sliders")}Quick controls</h3></header>
    <div class="sn-quick">
      ${actionButton("event", html`${icon("plus")}Add scene event`)}
      ${actionButton("location", html`${icon("globe")}Correct current location`)}
      ${actionButton("time", html`${icon("clock")}Correct story time`)}
      ${actionButton("end", html`${icon("check")}End current scene`)}
    </div>
    <p class="muted">Manual actions are deliberate corrections. They never invent Persona actions.</p>
  </section>
</div>`;

/**
 * Draws one row of the current tab, with its value and a correction button. The button names the
 * field in data-name, so one "field" action covers all rows.
 */
function sceneField(scene: SceneRecord, field: SceneField): Markup | null {
  const { label, drawing } = rowOf(field);
  // Fields without an icon in their row have no place in this list, so FIELD_KEYS may contain more
  // fields than are drawn.
  if (!drawing) return null;
  // The story time goes through whenOf because it needs the whole scene, while other fields are
  // shown as stored. An empty result is replaced by the muted words "Not yet established".
  const text = field === "storyTime" ? whenOf(scene) : scene[field];
  return html`<div data-key="${field}">
    <div>
      <h3>
        ${icon(drawing)}
        ${label}
        ${scene.locks[field] && html`<span class="pill module-locked">${icon("lock")}Locked</span>`}
      </h3>
      <p class="${text ? "sn-value" : "sn-value muted"}">${text || "Not yet established"}</p>
      ${
        field === "storyTime" &&
        html`<small class="muted">${CLOCKS[scene.clockAccuracy]} · Not based on message count</small>`
      }
    </div>
    ${actionButton("field", icon("edit"), "icon-button", { "data-name": field, "aria-label": `Correct ${label}` })}
  </div>`;
}

/**
 * Lists only events whose status is "ongoing". The fallback sentence therefore appears both when
 * there are no events and when none of them is still running.
 */
function ongoingEvents({ events }: SceneRecord): Markup {
  const running = events.filter(({ status }) => status === "ongoing");
  if (running.length === 0) return html`<p class="muted">No ongoing events established.</p>`;
  return html`<ul>
    ${running.map(
      ({ id, text }) => html`<li data-key="${id}"><span>${text}</span><span class="pill present">Ongoing</span></li>`,
    )}
  </ul>`;
}

/**
 * A link to another section, used by the current tab and the cast tab with different labels. Its
 * data-name has to stay equal to the one on the Cast button in the standalone page's bar if both
 * are to lead to the same place.
 */
const openCast = (label: string): Markup =>
  actionButton("section", label, "text-link", { "data-name": "Cast & Characters" });

/**
 * Shows the portrait, with its address worked out against the app's root, or else the initial of
 * the name, or "?" if the name yields none. The alt text is empty because the name stands right
 * beside the picture, and a screen reader would otherwise read it twice.
 */
const avatar = ({ name, portrait }: CharacterIdentity): Markup =>
  html`<span class="avatar">${
    portrait
      ? html`<img src="${portraitAddress(portrait, appRoot().href)}" alt="" loading="lazy" decoding="async">`
      : html`<span>${initialOf(name) || "?"}</span>`
  }</span>`;

const presencePill = ({ presence: where }: CharacterIdentity): Markup =>
  html`<span class="pill ${where}">${PRESENCE_LABELS[where]}</span>`;

const head = (title: string, text: string, action?: Markup): Markup =>
  html`<div class="sn-head"><div><h3>${title}</h3><p class="muted">${text}</p></div>${action}</div>`;

/**
 * The first value of each pair becomes state.kind, and the second is what the member reads.
 * "checkpoint" is called a bookmark on the screen.
 */
const KINDS: Choices = [
  ["all", "All changes"],
  ["transition", "Transitions"],
  ["checkpoint", "Bookmarks"],
  ["time_skip", "Time skips"],
];

function historyTab(state: SceneState): Markup {
  // "main" comes first and the scene's own branch second, so both can be chosen even if no history
  // entry belongs to them. The Set drops repeats but keeps the first position: "main", "main" and
  // a history of "b2", "main" give "main", "b2".
  const branches = [...new Set(["main", state.scene.branchId, ...state.scene.history.map(({ branchId }) => branchId)])];
  // The state itself serves as the filter, since it carries search, kind and branch under those
  // names.
  const rows = filterHistory(state.scene, state);
  return html`
    ${head(
      "Scene History",
      "Browse accepted scene transitions and user bookmarks. Viewing a past scene never rewinds the RP.",
      actionButton("bookmark", html`${icon("plus")}Name a checkpoint`, "primary sn-primary"),
    )}
    <div class="module-tools">
      ${searchBox({
        value: state.search,
        placeholder: "Search scene history...",
        label: "Search scene history",
        control: { id: "sn-search", "data-field": "search" },
      })}
    </div>
    <div class="module-filters">
      ${choice({ field: "kind", label: "History type", chosen: state.kind, choices: KINDS })}
      ${choice({
        field: "branch",
        label: "Timeline branch",
        chosen: state.branch,
        choices: branches.map((branch) => [branch, branch === "main" ? "Main branch" : branch]),
      })}
    </div>
    <div class="module-cards">${rows.map(pastScene)}</div>
    ${rows.length === 0 && empty("No matching history items.")}
    <p class="note">${icon("info")}<span>Restore or branch from a checkpoint through RP Management only.</span></p>
  `;
}

/**
 * Kinds other than "checkpoint" and "time_skip" are labelled "Scene". The note is left out when it
 * merely repeats the title, and the separator dot appears only if there is a location before it.
 */
const pastScene = (row: SceneHistoryEntry): Markup => html`
  <article class="tile module-card" data-key="${row.id}">
    <div class="module-card-body">
      <h3>${row.title}</h3>
      <div class="module-chips">
        <span class="pill">
          ${row.kind === "checkpoint" ? "Bookmark" : row.kind === "time_skip" ? "Time skip" : "Scene"}
        </span>
      </div>
      <p>${row.location && `${row.location} · `}${row.storyTime || "Time unknown"}</p>
      ${row.note && row.note !== row.title && html`<p>${row.note}</p>`}
      <small class="muted">
        Source: ${row.source === "manual" ? "Manual note" : "Accepted canon"} · Branch: ${row.branchId}
      </small>
    </div>
  </article>
`;

/**
 * Shows the whole cast with the evidence for each person's presence. If evidence is missing, the
 * paragraph is dropped inside a story, but on a standalone page it says that none is available.
 */
function castTab({ scene }: SceneState): Markup {
  const counts = sceneCounts(scene);
  return html`
    ${head(
      "On Scene",
      "Automatic, evidence-backed presence from the accepted story.",
      openCast("Open Cast & Characters"),
    )}
    <div class="module-summary">
      <p>${counts.present} present · ${counts.off_screen} off-screen · ${counts.unknown} unknown</p>
    </div>
    <div class="sn-people">
      ${scene.cast.map(
        (person) =>
          html`<article class="tile sn-person" data-key="${person.identityId}">
            ${avatar(person)}
            <div>
              <h3>${person.name}</h3>
              <small class="sn-role muted">${person.role}</small>
              ${presencePill(person)}
              ${(person.evidence || !isDrawnInStory()) && html`<p>${person.evidence || "No evidence available"}</p>`}
            </div>
          </article>`,
      )}
    </div>
    <p class="note">
      ${icon("info")}
      <span>
        Presence is never a manual toggle. VESK updates it from canonical events without acting for the Persona.
      </span>
    </p>
  `;
}

/**
 * Thread states borrow the CSS classes of the presence pills to get their look: a resolved thread
 * is drawn like a person who is present, an open one like someone whose whereabouts are unknown.
 */
const THREAD_SIGNS = { open: "unknown", resolved: "present", abandoned: "off_screen" };

const threadsTab = ({ scene: { threads } }: SceneState): Markup => html`
  ${head(
    "Open Threads",
    "Evidence-backed promises, plans, conversations and mysteries.",
    actionButton("thread", html`${icon("plus")}Add story thread`, "primary sn-primary"),
  )}
  <div class="module-cards">${threads.map(threadCard)}</div>
  ${threads.length === 0 && empty("No story threads yet.")}
`;

/**
 * The edit button sends the same "thread" action as "Add story thread", and only its data-id tells
 * that an existing thread is meant. A thread without evidence is presented as a manual entry.
 */
const threadCard = ({ id, title, kind, locked, evidence, status }: SceneThread): Markup =>
  html`<article class="tile module-card" data-key="${id}">
    <div class="module-card-body">
      <h3>${title}</h3>
      <div class="module-chips">
        <span class="pill">${capitalise(kind)}</span>
        <span class="pill ${THREAD_SIGNS[status]}">${capitalise(status)}</span>
        ${locked && html`<span class="pill module-locked" role="img" aria-label="Locked">${icon("lock")}</span>`}
      </div>
      <p>Evidence: ${evidence || "Manual entry"}</p>
    </div>
    <div class="module-card-actions">${actionButton("thread", "Edit / Correct", "", { "data-id": id })}</div>
  </article>`;

/**
 * Editing the notes reuses the "field" action of the rows on the current tab, here with the name
 * "notes".
 */
const notesTab = ({ scene: { notes } }: SceneState): Markup => html`
  ${head(
    "Scene Notes",
    "Optional user notes that do not invent story events.",
    actionButton("field", html`${icon("edit")}Edit notes`, "", { "data-name": "notes" }),
  )}
  <p class="${notes ? "tile sn-notes" : "tile sn-notes muted"}">${notes || "No scene notes yet."}</p>
  <p class="note">${icon("info")}<span>Notes and manual corrections are shared with this RP’s current scene.</span></p>
`;

/**
 * This has to stay below currentTab, threadsTab and notesTab: they are constants, and reading them
 * before their declaration would throw while the module loads.
 */
const BODIES: Record<SceneState["tab"], (state: SceneState) => Markup> = {
  current: currentTab,
  history: historyTab,
  cast: castTab,
  threads: threadsTab,
  notes: notesTab,
};
