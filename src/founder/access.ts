/*
 * Puts links to the founder page into the known places of a page once the server has confirmed the
 * role. A refresh runs at the start, at each session event and whenever a caller of the published
 * object asks. It removes the links before it asks again. The outcome is kept in `isGranted`, so
 * the pass that follows a redraw can restore links without another call to the server.
 */
import "./access.css";
import { founderRole } from "../account/founder-role";
import { currentMemberId } from "../backend/client";
import { icon } from "../chrome/icons/registry";
import { pageAddress } from "../kit/address";
import { onPageEvent } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { latest } from "../kit/latest";
import { addPass } from "../kit/passes";
import { findPublished, publish } from "../kit/publish";

/** Shows links to the founder tools to founders only. The pages behind the links check the role again. */
export interface FounderAccess {
  refresh(): Promise<void>;
}

declare global {
  interface Window {
    RerozoraFounderAccess?: FounderAccess;
  }
}

/**
 * `container` is a selector of which the first match is used, and `name` becomes the value of the
 * link's data attribute. `content` is a function, so its markup is built only when a link is
 * added.
 */
const PLACES = [
  {
    name: "profile",
    container: ".shortcuts",
    content: () => html`<span data-sor-icon-key="preferences"></span><strong>Founder / Admin Tools</strong>`,
    className: "card creator-dashboard-link",
  },
  { name: "home", container: ".home-welcome", content: () => html`Founder / Admin Tools`, className: "" },
  {
    name: "sidebar",
    container: ".sor-web-links",
    content: () => html`${icon("preferences")}Founder Tools`,
    className: "",
  },
];

export function founderAccess(): void {
  const checks = latest(currentMemberId);
  // After a grant this holds the check's own `current` test and not a plain true, so the answer is
  // worked out anew at each pass.
  let isGranted = () => false;

  async function refresh(): Promise<void> {
    checks.drop();
    isGranted = () => false;
    // Happens before the first await, so that no link stays on the page while the role is being
    // asked for.
    removeLinks();
    const backend = findPublished("RerozoraBackend");
    try {
      await backend?.ready;
      const current = checks.start();
      // Without a user the server isn't asked. `current()` comes last because another refresh may
      // have begun while the role was on its way.
      if (!backend?.user() || !(await founderRole(backend)) || !current()) return;
      isGranted = current;
      addLinks();
    } catch {
      // If the server doesn't confirm the role, no links are shown.
    }
  }

  publish("RerozoraFounderAccess", { refresh });
  onPageEvent("rerozora:session", () => void refresh());
  // Screens and the sidebar can be redrawn at any time, and then need their links again.
  addPass("founder-links", () => {
    if (isGranted()) addLinks();
  });
  void refresh();
}

function addLinks(): void {
  for (const { name, container, content, className } of PLACES) {
    const place = document.querySelector(container);
    // Skips places that this page lacks and those that have their link, so the function can run
    // any number of times without doubling links.
    if (!place || place.querySelector("[data-sor-founder-entry]")) continue;
    const address = pageAddress("founder-admin");
    place.append(
      elementOf(html`<a class="${className}" href="${address}" data-sor-founder-entry="${name}">${content()}</a>`),
    );
  }
}

function removeLinks(): void {
  for (const link of document.querySelectorAll("[data-sor-founder-entry]")) link.remove();
}
