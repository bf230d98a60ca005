import "./hub.css";
import { closestTo } from "../../kit/closest-to";
import type { Component } from "../../kit/component";
import { elementOf, html } from "../../kit/html";
import { latest } from "../../kit/latest";
import { findPublished } from "../../kit/publish";
import { redraw } from "../../kit/redraw";
import { whenPageVisible } from "../../kit/wait";
import { normalizeError, SocialError } from "../contracts";
import type { SocialChange } from "../data";
import { loading } from "../kit/controls";
import { answerFollowButtons } from "../kit/follow-button";
import { closeSheets } from "../kit/sheet";
import { errorState, fill } from "../kit/states";
import { toast } from "../kit/toast";
import { VIEW_BUILDERS } from "../people/builders";
import { waitForHost } from "../wait-for-host";
import { forNewSession, hubQuery, paramsOf, parentAddress } from "./address";
import { communityPage, hasCreationView, registerHostCreationView } from "./creation-place";
import { addressesBefore, depthNow, enter, enterFirst, keepInAddress } from "./entries";
import { isChatMode, setChatMode, setHead, showHead } from "./head";
import { hubMember } from "./member";
import { previewBanner } from "./preview-banner";
import { keepScrollAndFocus } from "./scroll-and-focus";
import { isRoot, sectionOf, type ViewName, viewNamed } from "./sections";
import { moveBetweenTabs, sectionTabs } from "./tabs";
import { type HubContext, type HubNavigation, notBuilt, type SocialViews } from "./view";

declare global {
  interface Window {
    /**
     * A host can set its own views here before the page's components run: they replace the hub's. Afterwards it finds
     * here the builders that the hub's views are made of.
     */
    RerozoraSocialViews?: SocialViews & Partial<typeof VIEW_BUILDERS>;
  }
}

/** The hub: four sections and the view that the address names. */
export const socialHub =
  (views: SocialViews): Component =>
  () => {
    const root = document.getElementById("social-app");
    if (!root) return;
    if (window.RerozoraSocialViews?.creation) registerHostCreationView();
    window.RerozoraSocialViews = { ...VIEW_BUILDERS, ...views, ...window.RerozoraSocialViews };
    startHub(root, window.RerozoraSocialViews);
  };

const SLOW = 400;
/** How often unread messages are counted while the member stays on one screen. */
const COUNT_INTERVAL = 60_000;

function startHub(root: HTMLElement, views: SocialViews): void {
  const tabs = elementOf(html`<div class="social-tabs" role="tablist" aria-label="Social sections"></div>`);
  const stage = elementOf(
    html`<div class="social-stage" role="tabpanel" aria-labelledby="settings-heading" tabindex="-1"></div>`,
  );
  const renders = latest();
  const scrollAndFocus = keepScrollAndFocus(stage);
  let shownQuery: string | null = null;
  let shownMemberId = "";
  let leave: (() => void) | undefined;
  let typedInto = false;

  const params = () => paramsOf(location.search);
  const shownView = () => viewNamed(params().view);
  const drawTabs = () => redraw(tabs, sectionTabs(sectionOf(shownView()), member.unread()));
  const member = hubMember(drawTabs);
  const refresh = () => render();
  const banner = previewBanner(refresh);

  const nav: HubNavigation = {
    go: (view, given, options) => open(hubQuery(view, given), options),
    back() {
      if (depthNow() > 0) history.back();
      else open(parentAddress(location.search), { replace: true });
    },
  };

  function open(query: string, { replace = false } = {}): void {
    const before = addressesBefore();
    const at = replace ? before.map(screenAt).lastIndexOf(screenAt(query)) : -1;
    // The member came from this screen. Replacing the current one with it would make Back show it twice.
    if (at >= 0) {
      history.go(at - before.length);
      return;
    }
    scrollAndFocus.remember(depthNow());
    enter(query, { replace });
    void render();
    scrollTo(0, 0);
  }

  async function render(backFrom: string | null = null): Promise<void> {
    const current = renders.start();
    const before = shownQuery;
    shownQuery = location.search;
    leave?.();
    leave = undefined;
    typedInto = false;
    const view = shownView();
    banner.draw();
    drawTabs();
    if (before === shownQuery) showLoadingWhenSlow(current);
    else {
      setChatMode(false);
      showHead(view);
      fill(stage, loading());
    }
    try {
      const place = elementOf(html`<div class="social-view" data-view="${view}"></div>`);
      place.addEventListener("input", () => {
        if (current()) typedInto = true;
      });
      const session = await member.session();
      if (!current()) return;
      shownMemberId = session.userId;
      const { id } = params();
      if (view === "creation" && id && !hasCreationView()) return location.replace(communityPage(id));
      const ended = await (views[view] ?? notBuilt(view))(place, params(), contextOf(session, view, current));
      if (!current()) return ended?.();
      leave = ended ?? undefined;
      fill(stage, place);
    } catch (failure) {
      const problem = normalizeError(failure);
      if (problem.code === "NOT_CONNECTED") await waitForHost();
      if (!current()) return;
      // Back skips what no longer exists, such as a group that the member has left.
      if (problem.code === "NOT_FOUND" && backFrom !== null) {
        const isFirst = depthNow() === 0;
        nav.back();
        // From the hub's first entry this leads to its section. A member who has just left that section leaves the hub.
        if (isFirst && location.search === backFrom) history.back();
        return;
      }
      showFailure(navigator.onLine ? problem : new SocialError("OFFLINE"));
    }
    if (before !== null) scrollAndFocus.restore(depthNow(), backFrom);
    void member.count();
  }

  function showFailure(problem: SocialError): void {
    setChatMode(false);
    fill(stage, errorState(problem, problem.code === "NOT_CONNECTED" ? () => location.reload() : refresh));
  }

  /** When a view is drawn again, the old one stays for a moment to avoid flickering. It can't be used any more. */
  function showLoadingWhenSlow(current: () => boolean): void {
    scrollAndFocus.remember(depthNow());
    const old = stage.firstElementChild;
    old?.toggleAttribute("inert", true);
    setTimeout(() => {
      if (current() && old?.isConnected) fill(stage, loading());
    }, SLOW);
  }

  /**
   * What identifies the screen at an address, which also holds the chosen tab or a search. Without `user`, a profile is
   * the member's own.
   */
  function screenAt(query: string): string {
    const { view, id, user = shownMemberId } = paramsOf(query);
    return JSON.stringify([view, id, user]);
  }

  /** Returns a function that tells whether the same member is still on the current screen. */
  function stayingHere(): () => boolean {
    const screen = () => JSON.stringify([shownMemberId, depthNow(), screenAt(location.search)]);
    const here = screen();
    return () => screen() === here;
  }

  function contextOf(session: HubContext["session"], view: ViewName, current: () => boolean): HubContext {
    const isHere = stayingHere();
    return {
      session,
      isHere,
      nav: { go: onlyIf(isHere, nav.go), back: onlyIf(isHere, nav.back) },
      setTitle: onlyIf(current, (text) => isRoot(view) || setHead(text, "")),
      setChrome: onlyIf(current, (mode) => setChatMode(mode === "chat")),
      setParam: onlyIf(current, keepInAddress),
      refresh: async () => {
        if (isHere()) await render();
      },
      updateBadges: () => void member.count(),
    };
  }

  function layerChanged(change: SocialChange): void {
    member.forget();
    // Nothing of the last member may stay visible, and their late answers must not open anything.
    shownQuery = null;
    shownMemberId = "";
    closeSheets();
    if (change === "session") enter(forNewSession(location.search), { replace: true });
    void render();
  }

  root.replaceChildren(banner.element, tabs, stage);
  answerFollowButtons(document.body);
  document.addEventListener("click", (event) => {
    const query = closestTo(event, "[data-opens]")?.dataset.opens;
    if (!query) return;
    closeSheets();
    open(query);
  });
  document.addEventListener("keydown", moveBetweenTabs);
  document.getElementById("settings-back")?.addEventListener("click", (event) => {
    if (isRoot(shownView())) return;
    event.preventDefault();
    nav.back();
  });
  window.addEventListener("popstate", () => {
    closeSheets();
    void render(shownQuery);
  });
  // Conversations and their list load new messages by themselves, and stay visible until the service can be reached.
  const isSelfUpdating = () => isChatMode() || stage.querySelector(':scope > [data-view="messages"]') !== null;
  window.addEventListener("online", () => void (typedInto || isSelfUpdating() ? member.count() : render()));
  window.addEventListener("offline", () => toast("You’re offline. Social will refresh when you reconnect.", "error"));
  whenPageVisible(() => void member.count());
  setInterval(() => document.hidden || isChatMode() || void member.count(), COUNT_INTERVAL);
  findPublished("RerozoraSocialData")?.onChange(layerChanged);
  enterFirst();
  void render();
}

const onlyIf =
  <Given extends unknown[]>(isSo: () => boolean, work: (...given: Given) => unknown) =>
  (...given: Given): void => {
    if (isSo()) work(...given);
  };
