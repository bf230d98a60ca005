import { type Backend, currentMemberId } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { storedMemberId } from "../backend/transport/session-storage";
import { rememberPictures } from "../device/scenario-pictures";
import { onPageEvent } from "../kit/events";
import { latest } from "../kit/latest";
import { findPublished } from "../kit/publish";
import { reasonOf } from "../kit/reason";
import { withTimeout } from "../kit/wait";
import { listPublished, PUBLISHED_KINDS } from "../service/library";
import { showNotice } from "./notice";

/** The part of the library that a page has loaded, and how the page shows it. */
export interface LoadedItems {
  items: readonly ContentItem[];
  /** The kinds that have been loaded. The others are still loading or have failed. */
  kinds: readonly string[];
  render(): void;
}

export const noItemsYet = (): LoadedItems => ({ items: [], kinds: [], render() {} });

const kindsOf = (category: string): readonly string[] =>
  PUBLISHED_KINDS.includes(category) ? [category] : PUBLISHED_KINDS;

export const hasLoaded = (loaded: LoadedItems, category: string): boolean =>
  kindsOf(category).every((kind) => loaded.kinds.includes(kind));

/** The items that match the member's filters, in the chosen order. */
export function filtered(items: readonly ContentItem[]): readonly ContentItem[] {
  const discovery = findPublished("RerozoraDiscovery");
  const state = findPublished("RerozoraDiscoveryState");
  return discovery && state ? discovery.apply(items, state) : items;
}

export interface LibraryPage {
  backend: Backend;
  loaded: LoadedItems;
  grid: HTMLElement;
  /** The category that the page shows now. */
  category(): string;
  /** Shows that the stories are loading. */
  loading(): void;
  /**
   * Starts to load what the page shows above the stories. Once the member is known, the stories wait up to a second
   * until the space for it is fixed.
   */
  above?(): (current: () => boolean) => Promise<unknown>;
  /** Removes the message from `loading`. */
  failed?(): void;
  /** The message for a failure that has none of its own. */
  failureMessage: string;
}

/**
 * Loads the stories now, and again after each change of member: first those that the page shows, then the others in the
 * background. Call `show` when the member has chosen another category.
 */
export function loadLibrary(page: LibraryPage): { show(): void } {
  const { backend, loaded, grid } = page;
  const loads = latest(currentMemberId);
  let asked = new Map<string, Promise<ContentItem[]>>();

  /** Requests each kind only once, unless the request has failed. */
  const ask = (kind: string): Promise<ContentItem[]> => {
    const known = asked.get(kind);
    if (known) return known;
    const coming = listPublished(backend, kind);
    const mine = asked.set(kind, coming);
    coming.catch(() => mine.delete(kind));
    return coming;
  };
  const loadKinds = async (kinds: readonly string[], current: () => boolean, above?: Promise<unknown>) => {
    const items = (await Promise.all(kinds.map(ask))).flat();
    if (above) await withTimeout(above, INSERT_TIMEOUT, () => null);
    if (!current()) return;
    grid.ariaBusy = null;
    Object.assign(loaded, { items, kinds });
    // Visitors get only a few scenarios.
    if (backend.user() && kinds.includes("scenario")) rememberPictures(items);
    // If there is a Filters panel, it adds the options of the new items and then draws the grid.
    const refresh = findPublished("RerozoraDiscoveryRefresh") ?? loaded.render;
    refresh();
  };

  const load = async () => {
    Object.assign(loaded, NOTHING_LOADED);
    page.loading();
    grid.ariaBusy = "true";
    // The stories are the same for every member, so they are requested before the member is confirmed.
    const early = storedMemberId();
    if (early) for (const kind of kindsOf(page.category())) ask(kind);
    const above = page.above?.();
    // `loads` compares members, so it can start only when the member is known.
    await backend.ready.catch(() => null);
    // If the session had ended, these requests were refused. Visitors can see stories too, so they are requested again.
    if (early && !storedMemberId()) asked = new Map();
    const current = loads.start();
    try {
      await loadKinds(kindsOf(page.category()), current, above?.(current));
    } catch (failure) {
      if (!current()) return;
      grid.ariaBusy = null;
      page.failed?.();
      showNotice(grid, reasonOf(failure, page.failureMessage), load);
      return;
    }
    // The other kinds. If a member chooses one that is still loading or has failed, `show` loads again.
    if (current()) await loadKinds(PUBLISHED_KINDS, current).catch(() => null);
  };

  onPageEvent("rerozora:session", () => {
    asked = new Map();
    void load();
  });
  void load();
  return { show: () => (hasLoaded(loaded, page.category()) ? loaded.render() : void load()) };
}

/** In milliseconds. After this, nothing more is inserted above the stories. */
const INSERT_TIMEOUT = 1000;

const NOTHING_LOADED: Pick<LoadedItems, "items" | "kinds"> = { items: [], kinds: [] };
