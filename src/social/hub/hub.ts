import "./hub.css";
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { elementOf, html } from "../../kit/html";
import { latest } from "../../kit/latest";
import { partner } from "../../kit/publish";
import { redraw } from "../../kit/redraw";
import type { Component } from "../../page/run";
import { normalizeError } from "../contracts";
import { type SocialChange, socialLayer } from "../data";
import { hostsTurn } from "../hosts-turn";
import { loading } from "../kit/controls";
import { answerFollowButtons } from "../kit/people";
import { onPress } from "../kit/press";
import { closeSheets } from "../kit/sheet";
import { errorState, fill } from "../kit/states";
import { toast } from "../kit/toast";
import { entryIn, forNewSession, hubQuery, paramsOf, wayUp, withParam } from "./address";
import { previewActions, previewBanner } from "./preview-banner";
import { isRoot, sectionOf, type ViewName, viewNamed } from "./sections";
import { sectionTabs, type UnreadCounts } from "./tabs";
import { type HubContext, type HubNavigation, notBuilt, type SocialViews } from "./view";

declare global {
  interface Window {
    /** A host that has set some before the page's components run shows its own in place of these. */
    RerozoraSocialViews?: SocialViews;
  }
}

/** The hub: four sections and the view that the address names. */
export const socialHub =
  (views: SocialViews): Component =>
  () => {
    const root = document.getElementById("social-app");
    if (!root) return;
    window.RerozoraSocialViews = { ...views, ...window.RerozoraSocialViews };
    startHub(root, window.RerozoraSocialViews);
  };

const CAPTION = "Real people, creators and conversations. Separate from your roleplays.";

function startHub(root: HTMLElement, views: SocialViews): void {
  const tabs = elementOf(html`<div class="social-tabs" role="tablist" aria-label="Social sections"></div>`);
  const banner = elementOf(html`<section class="card social-preview" hidden></section>`);
  const stage = elementOf(html`<div class="social-stage"></div>`);
  const renders = latest();
  let leave: (() => void) | undefined;
  let typedInto = false;
  let session: Promise<HubContext["session"]> | null = null;
  let counts: UnreadCounts = {};
  /** Counts of one member are none of the next one's. */
  let layer = 0;

  const params = () => paramsOf(location.search);
  const shownView = () => viewNamed(params().view);
  const drawTabs = () => redraw(tabs, sectionTabs(sectionOf(shownView()), counts));

  function drawBanner(): void {
    const said = previewBanner();
    banner.hidden = said === null;
    redraw(banner, said ?? html``);
  }

  const nav: HubNavigation = {
    go: (view, given, options) => open(hubQuery(view, given), options),
    back() {
      if (entryIn(history.state)?.depth) history.back();
      else open(wayUp(location.search), { replace: true });
    },
  };

  function open(query: string, { replace = false } = {}): void {
    const depth = entryIn(history.state)?.depth ?? 0;
    const address = location.pathname + query;
    if (replace) history.replaceState({ social: true, depth }, "", address);
    else history.pushState({ social: true, depth: depth + 1 }, "", address);
    void render();
    scrollTo(0, 0);
  }

  async function render(): Promise<void> {
    const current = renders.start();
    leave?.();
    leave = undefined;
    typedInto = false;
    setChatMode(false);
    const view = shownView();
    drawBanner();
    drawTabs();
    showHead(view);
    const hadFocus = stage.contains(document.activeElement);
    // The page keeps its height, so that whoever only sees the same view anew stays where they were.
    stage.style.minBlockSize = `${stage.offsetHeight}px`;
    fill(stage, loading());
    try {
      const place = elementOf(html`<div class="social-view" data-view="${view}" tabindex="-1"></div>`);
      place.addEventListener("input", () => {
        if (current()) typedInto = true;
      });
      const context = contextOf(await knownSession(), view, current);
      if (!current()) return;
      const ended = await (views[view] ?? notBuilt(view))(place, params(), context);
      if (!current()) return ended?.();
      leave = ended ?? undefined;
      fill(stage, place);
      if (hadFocus) place.focus({ preventScroll: true });
    } catch (failure) {
      const problem = normalizeError(failure);
      if (problem.code === "NOT_CONNECTED") await hostsTurn();
      if (!current()) return;
      setChatMode(false);
      fill(stage, errorState(problem, render));
    }
    stage.style.minBlockSize = "";
    void updateBadges();
  }

  const contextOf = (session: HubContext["session"], view: ViewName, current: () => boolean): HubContext => ({
    session,
    nav,
    setTitle(text) {
      if (current() && !isRoot(view)) setHead(text, "");
    },
    setChrome(mode) {
      if (current()) setChatMode(mode === "chat");
    },
    setParam(name, value) {
      if (current())
        history.replaceState(history.state, "", location.pathname + withParam(location.search, name, value));
    },
    refresh: render,
    updateBadges: () => void updateBadges(),
  });

  /** Asked once for all views. Who was asked for before the layer changed is known to older renders alone. */
  function knownSession(): Promise<HubContext["session"]> {
    if (session) return session;
    const asked = socialLayer().session();
    session = asked;
    asked.catch(() => {
      if (session === asked) session = null;
    });
    return asked;
  }

  async function updateBadges(): Promise<void> {
    const data = partner("RerozoraSocialData");
    if (!data?.supports("unreadCounts")) return;
    const asked = layer;
    try {
      const answer = await data.unreadCounts();
      if (asked !== layer) return;
      counts = answer;
      drawTabs();
    } catch {
      // The tabs say what they said.
    }
  }

  function layerChanged(change: SocialChange): void {
    session = null;
    counts = {};
    layer += 1;
    closeSheets();
    if (change === "session") open(forNewSession(location.search), { replace: true });
    else void render();
  }

  root.replaceChildren(banner, tabs, stage);
  onPress(banner, previewActions(render));
  answerFollowButtons(document.body);
  document.addEventListener("click", (event) => {
    const query = closestTo(event, "[data-opens]")?.dataset.opens;
    if (!query) return;
    closeSheets();
    open(query);
  });
  document.getElementById("settings-back")?.addEventListener("click", (event) => {
    if (isRoot(shownView())) return;
    event.preventDefault();
    nav.back();
  });
  window.addEventListener("popstate", () => {
    closeSheets();
    void render();
  });
  window.addEventListener("online", () => void (typedInto || isChatMode() ? updateBadges() : render()));
  window.addEventListener("offline", () => toast("You’re offline. Social will refresh when you reconnect.", "error"));
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "visible") void updateBadges();
  });
  partner("RerozoraSocialData")?.onChange(layerChanged);
  if (!entryIn(history.state)) history.replaceState({ social: true, depth: 0 }, "");
  void render();
}

const setChatMode = (on: boolean): void => void document.body.classList.toggle("sx-chat-mode", on);

const isChatMode = (): boolean => document.body.classList.contains("sx-chat-mode");

function showHead(view: ViewName): void {
  setHead("Social", CAPTION);
  const back = document.getElementById("settings-back");
  back?.setAttribute("href", isRoot(view) ? pageAddress("home") : "#");
}

function setHead(title: string, caption: string): void {
  const places = { "settings-heading": title, "settings-caption": caption };
  for (const [id, text] of Object.entries(places)) {
    const place = document.getElementById(id);
    if (place) place.textContent = text;
  }
}
