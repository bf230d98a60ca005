import "./texting.css";
import { currentMemberId } from "../../backend/client";
import { closestTo } from "../../kit/closest-to";
import { guardRowRemoval } from "../../kit/double-taps";
import { onPageEvent } from "../../kit/events";
import type { Markup } from "../../kit/html";
import { keepKeyboard } from "../../kit/keyboard-room";
import { latest } from "../../kit/latest";
import { recordOf } from "../../kit/read";
import { causeOf, isUnanswered } from "../../kit/reason";
import { redraw } from "../../kit/redraw";
import { callTexting } from "../client";
import { gateFailure, gateSettled } from "../gate";
import { busySign } from "./busy-sign";
import { deletedScreen, unavailableScreen } from "./error-screens";
import { createPresence, type Presence } from "./presence";
import { tapAgain } from "./tap-again";
import { toast } from "./toast";

/** What the signed-in member may do, according to the service. */
export interface Access {
  allowed: boolean;
  role?: string;
  nsfw_allowed?: boolean;
  capabilities?: { idempotent_send?: boolean };
}

/** A screen, which is drawn from its own data after each change. */
export interface Screen {
  draw(): Markup;
  /** A control with `data-act` was pressed. Returns a promise if the member has to wait. */
  pressed?(act: string, data: DOMStringMap, control: HTMLElement): unknown;
  /** `isDone` once a text field is left or a choice made. */
  typed?(field: Field, isDone: boolean): unknown;
  keyPressed?(event: KeyboardEvent): void;
  submitted?(): void;
  /**
   * Asks the service again at intervals while this screen is shown. Failures aren't reported, except that the content
   * was deleted.
   */
  every?: readonly [milliseconds: number, work: () => Promise<unknown>];
  /** Text that never arrived, to be shown if its conversation has been deleted. */
  unsent?(): string[];
  /** Called after each drawing. */
  drawn?(root: HTMLElement): void;
}
export type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

export interface Texting {
  readonly access: Access;
  readonly presence: Presence;
  go(address: string): void;
  /** Reads the screen's data again. */
  reload(): void;
  /** False once the member has gone to another address, so that late answers draw nothing. */
  isHere(): boolean;
  /**
   * Keeps state while the member stays at this address. The screen itself is made again each time they return to the
   * tab.
   */
  keep<State>(make: () => State): State;
  draw(): void;
  /** Returns true at the second press. At the first one, asks for another (`tap-again.ts`). */
  isConfirmed(what: string): boolean;
  fail(failure: unknown): void;
}

export type OpenScreen = (texting: Texting, ids: readonly string[], query: URLSearchParams) => Promise<Screen>;

export const HOME = "../home.html";
const RETRY_DELAY = 4000;

/** `screenAt` finds the screen for an address. An unknown address leads to the first screen. */
export function startTexting(
  root: HTMLElement,
  screenAt: (path: readonly string[]) => { open: OpenScreen; ids: string[] } | null,
): void {
  const visits = latest();
  const routes = latest();
  const presence = createPresence();
  let visit = newVisit(visits.start());
  /** The latest visit for which a screen was shown. */
  let shownVisit: Visit | null = null;
  let member: string | null = null;
  let access: Access | null = null;
  let shown: Screen | null = null;
  /** What is shown in place of a screen that couldn't be opened. */
  let failed: Screen | null = null;
  let timer: ReturnType<typeof setInterval> | undefined;
  /** What is shown at addresses whose content was deleted. The service isn't asked about them again. */
  const deleted = new Map<string, Screen>();
  let lastInbox = "/";
  /** The scroll positions of the lists. */
  const scrolledTo = new Map<string, number>();
  const busy = busySign();
  const taps = tapAgain(root);

  const leave = () => location.replace(HOME);

  async function route(): Promise<void> {
    const isLatest = routes.start();
    clearInterval(timer);
    taps.forget();
    if (gateFailure()) void window.RerozoraTextingGate?.refresh();
    await gateSettled();
    if (!isLatest()) return;
    member = currentMemberId();
    const gate = window.RerozoraTextingGate;
    const isFounder = gate?.serverGranted() || gate?.preview();
    if (!isFounder && !gateFailure()) return leave();
    try {
      if (!isFounder) throw gateFailure();
      access ??= await callTexting<Access>("access");
      if (!isLatest()) return;
      if (access.allowed !== true) return leave();
      const [path = "", query = ""] = currentAddress().split("?");
      const known = deleted.get(path);
      if (known) return show(known);
      const found = screenAt(path.split("/").filter(Boolean).map(decodeURIComponent));
      if (!found) return go("/");
      const screen = await found.open(textingFor(access, visit), found.ids, new URLSearchParams(query));
      if (!isLatest()) return;
      show(screen);
      if (!screen.every) return;
      const [pause, read] = screen.every;
      timer = setInterval(() => read().catch((cause) => isLatest() && isMissing(cause) && showDeleted()), pause);
    } catch (failure) {
      if (!isLatest()) return;
      const isDenied = isUnanswered(failure) ? false : access?.allowed !== true;
      if (isDenied || codeOf(failure) === "FORBIDDEN") return leave();
      if (isMissing(failure)) return showDeleted();
      // A member who has only returned to the tab keeps the screen.
      const isKept = visit === shownVisit && shown !== failed;
      if (isKept || isUnanswered(failure)) timer = setInterval(() => void route(), RETRY_DELAY);
      if (isKept) return;
      failed = unavailableScreen(failure, currentAddress() === "/" ? HOME : "/");
      show(failed);
    }
  }

  function show(screen: Screen): void {
    shown = screen;
    if (isInbox()) lastInbox = currentAddress();
    draw();
    // After a return to the tab, the focus and the scroll position stay as they are.
    if (visit === shownVisit) return;
    root.querySelector<HTMLElement>("h1")?.focus({ preventScroll: true });
    // After a reload the browser does this by itself.
    if (shownVisit) window.scrollTo({ top: scrolledTo.get(currentAddress()) ?? 0, behavior: "instant" });
    shownVisit = visit;
  }

  function showDeleted(): void {
    clearInterval(timer);
    const [path = ""] = currentAddress().split("?");
    const unsent = (visit === shownVisit && shown?.unsent?.()) || [];
    const screen = deletedScreen(path.startsWith("/t/") ? lastInbox : "/", unsent);
    deleted.set(path, screen);
    show(screen);
  }

  function draw(): void {
    if (!shown) return;
    redraw(root, shown.draw());
    shown.drawn?.(root);
  }

  const go = (address: string): void => {
    location.hash = address;
  };

  const textingFor = (allowed: Access, { isHere, keep }: Visit): Texting => ({
    access: allowed,
    presence: {
      get session() {
        return presence.session;
      },
      // A screen that was left while it was loading must not start a presence in its scenario.
      enter: async (...given) => void (isHere() && (await presence.enter(...given))),
      leave: async () => void (isHere() && (await presence.leave())),
    },
    go,
    reload: () => busy.during(route()),
    isHere,
    keep,
    draw() {
      if (isHere()) draw();
    },
    isConfirmed: taps.isConfirmed,
    fail(failure) {
      if (isHere()) toast(causeOf(failure, "Something went wrong."), "error");
    },
  });

  root.addEventListener("keydown", (event) => shown?.keyPressed?.(event));
  const press = guardRowRemoval(root, "[data-takes]");
  root.addEventListener("click", (event) => {
    const control = closestTo(event, "[data-go], [data-act]");
    if (!control || control.matches(":disabled")) return;
    const { go: address, act } = control.dataset;
    void press(event, control, () => {
      if (address !== undefined) go(address);
      else if (act) busy.during(shown?.pressed?.(act, control.dataset, control));
    });
  });
  for (const kind of ["input", "change"]) {
    root.addEventListener(kind, ({ target }) => busy.during(shown?.typed?.(target as Field, kind === "change")));
  }
  keepKeyboard(root, ".tx-composer > button");
  root.addEventListener("submit", (event) => {
    event.preventDefault();
    shown?.submitted?.();
  });
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") void presence.leave();
    else void route();
  });
  // Tries again to open a screen that failed without a connection. Other screens recover by themselves.
  window.addEventListener("online", () => shown === failed && void route());
  window.addEventListener("pagehide", () => void presence.leave());
  window.addEventListener(
    "scroll",
    () => {
      if (visit === shownVisit && (isInbox() || currentAddress() === "/"))
        scrolledTo.set(currentAddress(), window.scrollY);
    },
    { passive: true },
  );
  window.addEventListener("hashchange", () => {
    visit = newVisit(visits.start());
    busy.during(route());
  });
  // The member may have signed out or changed in another tab.
  onPageEvent("rerozora:session", () => {
    if (shown && currentMemberId() !== member) location.reload();
  });
  // A character has texted in another conversation of the scenario that is shown.
  window.addEventListener("texting:refresh", () => {
    if (isInbox()) void route();
  });
  void route();
}

/** The time that the member spends at one address. */
type Visit = Pick<Texting, "isHere" | "keep">;

function newVisit(isHere: () => boolean): Visit {
  let state: unknown;
  return {
    isHere,
    keep<State>(make: () => State) {
      state ??= make();
      return state as State;
    },
  };
}

const currentAddress = (): string => location.hash.slice(1) || "/";

const isInbox = (): boolean => /^\/s\/[^/]+$/.test(currentAddress());

const codeOf = (failure: unknown): unknown => recordOf(failure).code;
const isMissing = (failure: unknown): boolean => codeOf(failure) === "NOT_FOUND";
