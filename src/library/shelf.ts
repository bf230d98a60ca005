import { type Backend, currentMemberId } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { storedMemberId } from "../backend/transport/session-storage";
import { rememberPictures } from "../device/scenario-pictures";
import { hear } from "../kit/events";
import { latest } from "../kit/latest";
import { partner } from "../kit/publish";
import { reasonOf } from "../kit/reason";
import { withTimeout } from "../kit/wait";
import { listPublished, PUBLISHED_KINDS } from "../service/library";
import { notice } from "./notice";

/** What a page has loaded of the library, and how it shows that. */
export interface Shelf {
  items: readonly ContentItem[];
  /** The kinds that lie on it. The others are on their way or could not come. */
  kinds: readonly string[];
  render(): void;
}

export const emptyShelf = (): Shelf => ({ items: [], kinds: [], render() {} });

const kindsOf = (category: string): readonly string[] =>
  PUBLISHED_KINDS.includes(category) ? [category] : PUBLISHED_KINDS;

export const holds = (shelf: Shelf, category: string): boolean =>
  kindsOf(category).every((kind) => shelf.kinds.includes(kind));

/** The items that the member's filters let through, in the order asked for. */
export function filtered(items: readonly ContentItem[]): readonly ContentItem[] {
  const discovery = partner("RerozoraDiscovery");
  const state = partner("RerozoraDiscoveryState");
  return discovery && state ? discovery.apply(items, state) : items;
}

export interface ShelfPage {
  backend: Backend;
  shelf: Shelf;
  grid: HTMLElement;
  /** What the page shows now. */
  category(): string;
  /** Says that the stories are on their way. */
  loading(): void;
  /**
   * Asks for what stands above the stories. Once it is known who the member is, they wait a moment until it
   * has its place.
   */
  above?(): (current: () => boolean) => Promise<unknown>;
  /** Takes back what it said while they were on their way. */
  failed?(): void;
  /** For a failure without words of its own. */
  sorry: string;
}

/**
 * Fills the page's shelf, now and whenever another member is here: first with what the page shows, then with the rest,
 * for which nobody waits. `show` is for a category that was chosen since.
 */
export function stock(page: ShelfPage): { show(): void } {
  const { backend, shelf, grid } = page;
  const loads = latest(currentMemberId);
  let asked = new Map<string, Promise<ContentItem[]>>();

  /** Each kind is asked for once, and again after it has failed. */
  const ask = (kind: string): Promise<ContentItem[]> => {
    const known = asked.get(kind);
    if (known) return known;
    const coming = listPublished(backend, kind);
    const mine = asked.set(kind, coming);
    coming.catch(() => mine.delete(kind));
    return coming;
  };
  const put = async (kinds: readonly string[], current: () => boolean, above?: Promise<unknown>) => {
    const items = (await Promise.all(kinds.map(ask))).flat();
    if (above) await withTimeout(above, A_MOMENT, () => null);
    if (!current()) return;
    grid.ariaBusy = null;
    Object.assign(shelf, { items, kinds });
    // A visitor sees a few of them only.
    if (backend.user() && kinds.includes("scenario")) rememberPictures(items);
    // The Filters panel draws the grid as well, once it offers what the new items have.
    const refresh = partner("RerozoraDiscoveryRefresh") ?? shelf.render;
    refresh();
  };

  const load = async () => {
    Object.assign(shelf, emptyStock);
    page.loading();
    grid.ariaBusy = "true";
    // The stories are the same for every member, so they set out at once.
    const early = storedMemberId();
    if (early) for (const kind of kindsOf(page.category())) ask(kind);
    const above = page.above?.();
    // Who the member is shows only now; until then no load could tell whose it is.
    await backend.ready.catch(() => null);
    // A session that had ended was refused, but visitors see the stories too.
    if (early && !storedMemberId()) asked = new Map();
    const current = loads.start();
    try {
      await put(kindsOf(page.category()), current, above?.(current));
    } catch (failure) {
      if (!current()) return;
      grid.ariaBusy = null;
      page.failed?.();
      notice(grid, reasonOf(failure, page.sorry), load);
      return;
    }
    // Who asks for the others before they are here, or after they could not come, loads anew.
    if (current()) await put(PUBLISHED_KINDS, current).catch(() => null);
  };

  hear("rerozora:session", () => {
    asked = new Map();
    void load();
  });
  void load();
  return { show: () => (holds(shelf, page.category()) ? shelf.render() : void load()) };
}

/** In milliseconds. What comes later than this has no place above them any more. */
const A_MOMENT = 1000;

const emptyStock: Pick<Shelf, "items" | "kinds"> = { items: [], kinds: [] };
