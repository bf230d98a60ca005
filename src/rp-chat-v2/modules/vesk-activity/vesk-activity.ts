/*
 * Mounts the activity screen on a host element and keeps its state. A press or a changed field
 * goes from the frame to an action, which alters the state through setState and draws the whole
 * screen again. Opening, navigating and going back are handed to host callbacks, or answered with
 * a notice if there are none. The returned handle lets the host replace the data, read the state
 * and take the screen down.
 */
import "./vesk-activity.css";
import { assetAddress } from "../../../kit/address";
import { downloadFile } from "../../../kit/download";
import { publish } from "../../../kit/publish";
import { scrollToDetail } from "../frame/columns";
import { type ListView, restoreListView } from "../frame/list-view";
import { moduleFrame } from "../frame/module-frame";
import { type ActivityRef, exportActivityCsv, exportActivityJson, normalizeActivity } from "./records";
import { type ActivityState, activityScreen, filteredEvents, PER_PAGE } from "./screen";
import { NOT_CONNECTED, standalonePage } from "./standalone";

/**
 * A source or link together with the id of the event it was opened from.
 */
type OpenedReference = ActivityRef & { activityId: string };

export interface ActivityOptions {
  /**
   * Goes through normalizeActivity before use, both on mounting and in updateData.
   */
  events?: unknown;
  people?: readonly { id: string; name: string }[];
  /**
   * Picture names are appended directly, so this must end with a slash.
   */
  assetBaseUrl?: string;
  /** The current time, from which the date filters count back. */
  now?: number;
  /**
   * Only an explicit false hides the shell.
   */
  showShell?: boolean;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  onOpenSource?: (source: OpenedReference) => unknown;
  onOpenEntry?: (link: OpenedReference) => unknown;
  onShellNavigate?: (area: string) => unknown;
  onBack?: () => unknown;
  /**
   * Replaces the download. The host then gets the content and has to save it.
   */
  onExport?: (file: { format: "csv" | "json"; content: string; filename: string }) => unknown;
}

export interface ActivityHandle {
  updateData(next: Pick<ActivityOptions, "events" | "people">): void;
  getFilters(): unknown;
  destroy(): void;
}

declare global {
  interface Window {
    RerozoraVeskActivity?: { mountVeskActivity: typeof mountVeskActivity };
  }
}

const peopleIn = (given: ActivityOptions["people"]) => (Array.isArray(given) ? given : []);

/**
 * Holds the current handle of each element. The weak keys don't keep a removed element in memory.
 */
const mounted = new WeakMap<HTMLElement, ActivityHandle>();
/**
 * The state keys that a choice may set. A control with another data-field value is ignored rather
 * than written into the state.
 */
const FILTERS = ["status", "character", "date", "sort"] as const;

export function mountVeskActivity(root: HTMLElement, options: ActivityOptions = {}): ActivityHandle {
  if (!(root instanceof HTMLElement)) throw new TypeError("A host HTML element is required");
  // Mounting again on the same element first takes down the earlier screen, so two frames never
  // share it.
  mounted.get(root)?.destroy();

  const base = options.assetBaseUrl || assetAddress("features/vesk-activity/");
  const state: ActivityState = {
    events: normalizeActivity(options.events),
    people: peopleIn(options.people),
    tab: "all",
    status: "all",
    character: "all",
    date: "all",
    search: "",
    sort: "newest",
    page: 1,
    selected: "",
    revealed: new Set(),
    showsFilters: false,
    mobileMenu: false,
    ...(options.now !== undefined && { now: options.now }),
  };
  // Runs before the frame is made, because the frame needs the returned function. Revealed items,
  // unfolded filters and the open menu aren't among these keys.
  const storeListView = restoreListView(
    state,
    ["tab", "status", "character", "date", "search", "sort", "page", "selected"],
    options.list,
  );
  const frame = moduleFrame(root, {
    prefix: "sva",
    drawn: storeListView,
    screen: () =>
      standalonePage(
        activityScreen(state, (picture) => `${base}${picture}`),
        { showShell: options.showShell !== false, isMenuOpen: state.mobileMenu },
      ),
    // Compares with undefined because a bare attribute such as data-menu reads as an empty string,
    // which is falsy.
    pressed: ({ dataset }) => ACTIONS.find(([name]) => dataset[name] !== undefined)?.[1](dataset),
    changed({ dataset, value }) {
      const field = FILTERS.find((each) => each === dataset.field);
      // A new filter can shorten the list, so it starts again at page 1 and drops the selection. A
      // search resets only the page and keeps the event open if it still matches.
      if (field) setState({ [field]: value, page: 1, selected: "" });
      else if (dataset.search !== undefined) setState({ search: value, page: 1 });
    },
  });

  // Changes the one state object in place, since the frame's screen function and the actions all
  // hold on to it.
  function setState(change: Partial<ActivityState>): void {
    Object.assign(state, change);
    frame.draw();
  }

  const notConnected = () => frame.showNotice(NOT_CONNECTED);

  /** Has the host open a source or a linked record of the event that is being read. */
  function open(
    kind: "sources" | "links",
    id: string | undefined,
    callback?: (reference: OpenedReference) => unknown,
  ): void {
    const list = filteredEvents(state);
    // Uses the same fallback as the screen. Without it, links of the event shown by default would
    // do nothing until it was selected.
    const event = list.find((each) => each.id === state.selected) ?? list[0];
    const reference = event?.[kind].find((each) => each.id === id);
    if (!event || !reference) return;
    if (callback) callback({ ...reference, activityId: event.id });
    else notConnected();
  }

  function exportAs(format: "csv" | "json"): void {
    // Exports all events, whatever the tab, search or filters show.
    const content = format === "csv" ? exportActivityCsv(state.events) : exportActivityJson(state.events);
    const filename = `rerozora-vesk-activity.${format}`;
    const type = format === "csv" ? "text/csv;charset=utf-8" : "application/json;charset=utf-8";
    if (options.onExport) options.onExport({ format, content, filename });
    else downloadFile(filename, content, type);
  }

  /** By the data attribute of the control. If a control has several, the first in this list counts. */
  const ACTIONS: readonly (readonly [attribute: string, act: (dataset: DOMStringMap) => void])[] = [
    ["tab", ({ tab = "all" }) => setState({ tab, page: 1, selected: "" })],
    [
      "select",
      ({ select: selected = "" }) => {
        setState({ selected });
        scrollToDetail(root);
      },
    ],
    ["page", ({ page }) => setState({ page: Number(page) })],
    ["reveal", ({ reveal = "" }) => setState({ revealed: new Set(state.revealed).add(reveal) })],
    ["export", ({ export: format }) => exportAs(format === "csv" ? "csv" : "json")],
    ["openSource", ({ openSource }) => open("sources", openSource, options.onOpenSource)],
    ["openEntry", ({ openEntry }) => open("links", openEntry, options.onOpenEntry)],
    [
      "shell",
      ({ shell = "" }) => {
        // Closes the menu first, so it doesn't stay open after the host has navigated or the
        // notice has appeared.
        setState({ mobileMenu: false });
        if (options.onShellNavigate) options.onShellNavigate(shell);
        else notConnected();
      },
    ],
    ["menu", () => setState({ mobileMenu: !state.mobileMenu })],
    ["filters", () => setState({ showsFilters: !state.showsFilters })],
    ["back", () => (options.onBack ? options.onBack() : notConnected())],
  ];

  frame.draw();
  const handle: ActivityHandle = {
    updateData(next) {
      // Tests for the key, not the value: leaving out events keeps the old ones, while an explicit
      // undefined is normalised and replaces them. People are replaced only by a truthy value.
      // Filters, page and selection stay as they are.
      if ("events" in next) state.events = normalizeActivity(next.events);
      if (next.people) state.people = peopleIn(next.people);
      frame.draw();
    },
    // Returns a shallow copy with its own set of revealed items, so changing that set doesn't
    // affect the screen. The events array is still the one in use.
    getFilters: () => ({ ...state, revealed: new Set(state.revealed), perPage: PER_PAGE, message: frame.notice }),
    destroy() {
      frame.destroy();
      // Without this, a later mount on the element would destroy this handle a second time.
      mounted.delete(root);
    },
  };
  mounted.set(root, handle);
  return handle;
}

export const activityModule = (): void => void publish("RerozoraVeskActivity", { mountVeskActivity });
