/*
 * Gives the pages their website features in a browser: a sidebar on wide windows, an install
 * button and a service worker. webShell starts it all and keeps the sidebar and the install offer
 * as shared state. The width listener and the install events change that state and then update the
 * page through updateSidebar and showOffer.
 */
import "./shell.css";
import { logoAddress } from "../backend/frontend-config";
import { insideApp } from "../backend/transport/calls";
import type { IconKey } from "../chrome/icons/keys";
import { icon } from "../chrome/icons/registry";
import { selectedPage } from "../chrome/navigation/selected-page";
import { appRoot, currentPage, pageAddress } from "../kit/address";
import { attributes, elementOf, html, type Markup, workerFile } from "../kit/html";

/** In a browser, the pages are a website that can be installed. Inside the Android app, none of this runs. */

const LINKS: readonly (readonly [label: string, page: string, icon: IconKey])[] = [
  ["Home", "home", "home"],
  ["Library", "library", "library"],
  ["Create", "create", "create"],
  ["My RPs", "rps", "my_rps"],
  ["Social", "social", "social_messaging"],
  ["Personas", "personas", "my_persona_playing_as"],
  ["My Drafts", "drafts", "my_drafts"],
  ["Favorites", "favorites-page", "favourites"],
  ["Notifications", "notifications", "notifications"],
  ["Profile", "profile", "profile"],
  ["Settings", "settings", "settings"],
  ["Support", "support", "support"],
];

/** The browser's offer to install the site. */
interface InstallPrompt extends Event {
  prompt(): Promise<unknown>;
  readonly userChoice: Promise<unknown>;
}

export function webShell(): void {
  if (insideApp()) return;
  const page = document.documentElement;
  const wide = matchMedia("(width >= 1024px)");
  let sidebar: HTMLElement | null = null;
  let offer: InstallPrompt | null = null;

  // Gives undefined until the sidebar has been built. An offer can arrive earlier, which is why
  // updateSidebar ends by calling showOffer.
  const installButton = () => sidebar?.querySelector<HTMLButtonElement>(".sor-web-install");
  const showOffer = () => {
    const button = installButton();
    if (button) button.hidden = offer === null;
  };

  // Runs once at the start and again when the window crosses 1024 pixels, so it must be harmless
  // to repeat.
  function updateSidebar(): void {
    // The page for choosing a cast has its own buttons in place of the tabs, but gets the sidebar as well.
    const hasSidebar = document.querySelector(".bottom-nav") !== null || isHere("create");
    page.classList.toggle("sor-web-wide", wide.matches);
    page.classList.toggle("sor-web-sidebar-on", wide.matches && hasSidebar);
    // The sidebar is built when it is first needed, and just once. Later changes of width hide or
    // show the same element, so its click listener stays.
    if (wide.matches && hasSidebar && !sidebar) {
      sidebar = elementOf(sidebarMarkup());
      // The sidebar goes after the skip links, so that they still come first for keyboard users.
      const skipLinks = document.querySelector(".skip-links");
      if (skipLinks) skipLinks.after(sidebar);
      else document.body.prepend(sidebar);
      installButton()?.addEventListener("click", async () => {
        // An install prompt can be used once, so the offer is cleared before the wait and a second
        // click finds none. If a new offer arrives meanwhile, showOffer brings the button back.
        const made = offer;
        offer = null;
        await made?.prompt();
        await made?.userChoice.catch(() => {});
        showOffer();
      });
    }
    if (sidebar) sidebar.hidden = !wide.matches || !hasSidebar;
    showOffer();
  }

  page.classList.add("sor-web");
  // Safari on iOS reports an installed site through navigator.standalone, which the standard type
  // lacks.
  const isInstalled =
    matchMedia("(display-mode: standalone)").matches || (navigator as { standalone?: boolean }).standalone === true;
  page.classList.toggle("sor-web-installed", isInstalled);
  window.addEventListener("beforeinstallprompt", (event) => {
    // This holds back the browser's own prompt, so that the kept event can be used when the button
    // is clicked.
    event.preventDefault();
    offer = event as InstallPrompt;
    showOffer();
  });
  // The site can also be installed from the browser's menu, so the offer is dropped here as well
  // as on a click.
  window.addEventListener("appinstalled", () => {
    offer = null;
    page.classList.add("sor-web-installed");
    showOffer();
  });
  wide.addEventListener("change", updateSidebar);
  updateSidebar();
  // Only a built site has the worker's file.
  if (import.meta.env.PROD) window.addEventListener("load", registerWorker, { once: true });
}

/**
 * Browsers allow service workers on secure pages and make an exception for localhost. Elsewhere
 * this returns quietly.
 */
function registerWorker(): void {
  const isSecure = location.protocol === "https:" || location.hostname === "localhost";
  if (!isSecure || !("serviceWorker" in navigator)) return;
  // The scope is the app's root, so that the worker covers the pages below it. A failed
  // registration is just logged, and the page works on without the worker.
  navigator.serviceWorker
    .register(workerFile(), { scope: appRoot().pathname })
    .catch((failure: unknown) => console.warn("[web] service worker", failure));
}

/**
 * The selected link is fixed when the markup is built. The install button starts hidden and waits
 * for showOffer.
 */
const sidebarMarkup = (): Markup => html`<aside class="sor-web-sidebar" aria-label="Main navigation">
  <a class="sor-web-brand" href="${pageAddress("home")}" aria-label="ZeduzuruRizi home">
    <img src="${logoAddress()}" alt="">ZeduzuruRizi
  </a>
  <nav class="sor-web-links" aria-label="Pages">
    ${LINKS.map(
      ([label, target, key]) =>
        html`<a ${attributes({
          href: pageAddress(target),
          class: isHere(target) && "selected",
          "aria-current": isHere(target) && "page",
        })}>${icon(key)}${label}</a>`,
    )}
  </nav>
  <button type="button" class="button sor-web-install" hidden>Install app</button>
</aside>`;

/**
 * Compares the target with the entry that selectedPage gives for the current page, not with the
 * page itself. The links and updateSidebar both rely on this.
 */
const isHere = (target: string): boolean => selectedPage(currentPage()) === target;
