import "./bottom-navigation.css";
import { assetAddress, currentPage, pageAddress } from "../../kit/address";
import { draw, html, type Markup } from "../../kit/html";
import { publish } from "../../kit/publish";
import { drawing } from "../drawings";
import { fallbackOptions } from "./fallback-options";

declare global {
  interface Window {
    /** Fills an element with the five tabs, for screens that build their own navigation. */
    mountRerozoraNavigation?: (nav?: Element | null) => void;
  }
}

/** The five tabs at the foot of the page. */
export function bottomNavigation(): void {
  publish("mountRerozoraNavigation", mountNavigation);
  mountNavigation(document.querySelector(".bottom-nav"));
  fallbackOptions();
}

interface Tab {
  label: string;
  page: string;
  className?: string;
  icon(): Markup;
}

const TABS: readonly Tab[] = [
  {
    label: "Home",
    page: "home",
    className: "nav-home",
    // Loaded lazily, since the icon passes soon put their own picture in its place.
    icon: () =>
      html`<img class="nav-icon custom-home-art" src="${assetAddress("home-cutout.png")}" width="34" height="34" loading="lazy" alt="" aria-hidden="true">`,
  },
  { label: "Library", page: "library", icon: () => drawing("book", "nav-icon") },
  {
    label: "Create",
    page: "create",
    className: "create-nav",
    icon: () => html`<span class="create-orb">${drawing("plus")}</span>`,
  },
  { label: "My RPs", page: "rps", icon: () => drawing("bubble", "nav-icon") },
  { label: "Profile", page: "profile", icon: () => drawing("person", "nav-icon") },
];

function mountNavigation(nav?: Element | null): void {
  if (!nav) return;
  const selected = tabOf(currentPage());
  nav.setAttribute("aria-label", "Main navigation");
  draw(nav, html`${TABS.map((tab) => drawnTab(tab, tab.page === selected))}`);
}

/** A story belongs to My RPs, on its own page and in the chat. */
const tabOf = (page: string): string => (page === "rp-detail" || page.startsWith("rp-chat-v2/") ? "rps" : page);

function drawnTab({ label, page, className = "", icon }: Tab, selected: boolean): Markup {
  return html`<a class="${`${className} ${selected ? "selected" : ""}`.trim()}" href="${pageAddress(page)}"
    data-page="${page}.html" ${selected && html`aria-current="page"`}>${icon()}<span>${label}</span></a>`;
}
