import "./texting.css";
import { currentMemberId } from "../../backend/client";
import { backArrow } from "../../kit/control-art";
import { hear } from "../../kit/events";
import { html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { causeOf } from "../../kit/reason";
import { redraw } from "../../kit/redraw";
import { callTexting } from "../client";
import { gateSettled } from "../gate";
import { createLease, type Lease } from "./lease";
import { toast } from "./toast";

/** What may be done by whoever is here, as the service said it. */
export interface Access {
  allowed: boolean;
  role?: string;
  nsfw_allowed?: boolean;
  capabilities?: { idempotent_send?: boolean };
}

/** One screen: drawn from what it knows, again after each change. */
export interface Screen {
  draw(): Markup;
  /** A control with `data-act` was pressed. */
  pressed?(act: string, data: DOMStringMap, control: HTMLElement): void;
  /** `isDone` once a text field is left or a choice made. */
  typed?(field: Field, isDone: boolean): void;
  keyPressed?(event: KeyboardEvent): void;
  submitted?(): void;
  /** Asks the service again from time to time, while this screen is shown. */
  every?: readonly [milliseconds: number, work: () => unknown];
  /** It has been drawn, for the first time or again. */
  drawn?(root: HTMLElement): void;
}
export type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

export interface Texting {
  readonly access: Access;
  readonly lease: Lease;
  go(address: string): void;
  /** Reads the screen's data anew. */
  reload(): void;
  /** False as soon as the member has gone on to another address: late answers draw nothing. */
  isHere(): boolean;
  /**
   * What is chosen and typed at this address, and what is on its way. The screen itself is made anew whenever the member
   * comes back to the page.
   */
  keep<State>(make: () => State): State;
  draw(): void;
  /** True for the second of two presses, each begun by itself: a double tap or a held key confirms nothing. */
  confirmed(what: string): boolean;
  fail(failure: unknown): void;
}

export type OpenScreen = (texting: Texting, ids: readonly string[], query: URLSearchParams) => Promise<Screen>;

export const HOME = "../home.html";
const TAP_AGAIN = 4000;
const NEW_PRESS = 500;

/** `screenAt` finds the screen of an address; without one the first is shown. */
export function startTexting(
  root: HTMLElement,
  screenAt: (path: readonly string[]) => { open: OpenScreen; ids: string[] } | null,
): void {
  const visits = latest();
  const routes = latest();
  const lease = createLease();
  let visit = newVisit(visits.start());
  let entered: Visit | null = null;
  let member: string | null = null;
  let access: Access | null = null;
  let shown: Screen | null = null;
  /** What stands in place of a screen that couldn't be opened. */
  let failed: Screen | null = null;
  let timer: ReturnType<typeof setInterval> | undefined;
  let pressedAt = 0;
  let armed: { what: string; at: number } | null = null;

  const leave = () => location.replace(HOME);

  async function route(): Promise<void> {
    const isLatest = routes.start();
    clearInterval(timer);
    armed = null;
    await gateSettled();
    if (!isLatest()) return;
    member = currentMemberId();
    const gate = window.RerozoraTextingGate;
    if (!gate?.serverGranted() && !gate?.preview()) return leave();
    try {
      access ??= await callTexting<Access>("access");
      if (!isLatest()) return;
      if (access.allowed !== true) return leave();
      const [path = "", query = ""] = (location.hash.slice(1) || "/").split("?");
      const found = screenAt(path.split("/").filter(Boolean).map(decodeURIComponent));
      if (!found) return go("/");
      const screen = await found.open(textingFor(access, visit), found.ids, new URLSearchParams(query));
      if (!isLatest()) return;
      shown = screen;
      draw();
      // Whoever comes back to the page goes on where they were.
      if (visit !== entered) root.querySelector<HTMLElement>("h1")?.focus({ preventScroll: true });
      entered = visit;
      if (screen.every) timer = setInterval(screen.every[1], screen.every[0]);
    } catch (failure) {
      if (!isLatest()) return;
      if (access?.allowed !== true || (failure as { code?: unknown }).code === "FORBIDDEN") return leave();
      failed = unavailable(failure);
      shown = failed;
      draw();
    }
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
    lease: {
      get session() {
        return lease.session;
      },
      // A screen that was left while it was loading doesn't bring its scenario to life.
      enter: async (...given) => void (isHere() && (await lease.enter(...given))),
      leave: async () => void (isHere() && (await lease.leave())),
    },
    go,
    reload: () => void route(),
    isHere,
    keep,
    draw() {
      if (isHere()) draw();
    },
    confirmed(what) {
      const now = performance.now();
      const isSecond = armed?.what === what && pressedAt >= armed.at + NEW_PRESS && now <= armed.at + TAP_AGAIN;
      armed = isSecond ? null : { what, at: now };
      if (!isSecond) toast("Tap again to confirm.");
      return isSecond;
    },
    fail(failure) {
      if (isHere()) toast(causeOf(failure, "Something went wrong."), "error");
    },
  });

  const began = () => {
    pressedAt = performance.now();
  };
  root.addEventListener("pointerdown", began);
  root.addEventListener("keydown", (event) => {
    if (!event.repeat) began();
    shown?.keyPressed?.(event);
  });
  root.addEventListener("click", ({ target }) => {
    const control = target instanceof Element && target.closest<HTMLElement>("[data-go], [data-act]");
    if (!control || control.matches(":disabled")) return;
    const { go: address, act } = control.dataset;
    if (address !== undefined) go(address);
    else if (act) shown?.pressed?.(act, control.dataset, control);
  });
  for (const kind of ["input", "change"]) {
    root.addEventListener(kind, ({ target }) => shown?.typed?.(target as Field, kind === "change"));
  }
  root.addEventListener("submit", (event) => {
    event.preventDefault();
    shown?.submitted?.();
  });
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") void lease.leave();
    else void route();
  });
  // What couldn't be opened without a connection opens once it is back. Other screens go on by themselves.
  window.addEventListener("online", () => shown === failed && void route());
  window.addEventListener("pagehide", () => void lease.leave());
  window.addEventListener("hashchange", () => {
    visit = newVisit(visits.start());
    void route();
  });
  // Members come and go in other tabs as well.
  hear("rerozora:session", () => {
    if (shown && currentMemberId() !== member) location.reload();
  });
  // A character has texted in another conversation of the scenario that is shown.
  window.addEventListener("texting:refresh", () => {
    if (/^#\/s\/[^/]+$/.test(location.hash)) void route();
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

const unavailable = (failure: unknown): Screen => ({
  draw: () =>
    html`${head({ back: "/", title: "Unavailable" })}<p data-testid="texting-error" role="alert">${causeOf(failure, "Something went wrong.")}</p>`,
});

interface Head {
  /** Where the arrow leads: an address of this page, or another page's. */
  back: string;
  kicker?: string;
  title: string;
  sub?: string;
  actions?: Markup;
}

export const head = ({ back, kicker, title, sub, actions }: Head): Markup =>
  html`<header class="tx-head"><div>${
    back.startsWith("/")
      ? html`<button type="button" class="btn icon-button" data-go="${back}" data-testid="texting-back" aria-label="Back">${backArrow()}</button>`
      : html`<a class="btn icon-button" href="${back}" data-testid="texting-back" aria-label="Back">${backArrow()}</a>`
  }<span class="tx-brand">REROZORA</span>${actions}</div>
    ${kicker && html`<small class="eyebrow">${kicker}</small>`}<h1 tabindex="-1" data-testid="texting-title">${title}</h1>${sub && html`<p class="muted">${sub}</p>`}</header>`;
