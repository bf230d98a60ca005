/*
 * Chooses what the support page shows from `view` in the address. Help goes to the published help
 * centre if that is available, and otherwise to the short answers from the topics list. The ticket
 * views are left alone here, and any other value gets the hub with its tiles, search and popular
 * topics. Moving between these screens happens through ordinary links, so the address holds the
 * whole state apart from the search text.
 */
import { icon } from "../chrome/icons/registry";
import "./support-hub.css";
import { whenOwnerChanges } from "../device/device-changes";
import { pageAddress } from "../kit/address";
import { attributes, draw, html, type Markup } from "../kit/html";
import { partOf } from "../kit/part-of";
import { findPublished } from "../kit/publish";
import { OPERATOR } from "../legal-center/operator";
import { type Topic, topicsFor } from "./topics";

/** The support page's first screen, and its help. The ticket screens draw what members write to the staff. */
export function supportHub(): void {
  // Comes before the check for the root, so community links are also set on a page without support
  // content.
  for (const link of document.querySelectorAll<HTMLAnchorElement>(".support-community")) link.href = OPERATOR.community;
  const root = document.getElementById("support-content");
  if (!root) return;
  const asked = new URLSearchParams(location.search);
  const view = asked.get("view") ?? "";
  const help = findPublished("RerozoraHelpCenter");
  // Both conditions matter: a help centre that is published but not available falls through to the
  // short answers.
  if (view === "help" && help?.available) help.mount(root);
  else if (view === "help") shortHelp(root, asked.get("topic") ?? "");
  else if (!TICKETS.includes(view)) hub(root);
}

/** The views that the ticket screens draw. */
const TICKETS = ["contact", "tickets", "ticket"];

const back = (page: string): Markup =>
  html`<a class="back" data-control="back" href="${pageAddress(page)}" aria-label="Back">‹</a>`;

/**
 * `view` goes into the link and is read again by `supportHub` on the next page. "help" is handled
 * there; the other two must be listed in `TICKETS`.
 */
const TILES = [
  { view: "help", icon: "help_center", title: "Help Center", caption: "Guides and FAQs" },
  { view: "tickets", icon: "my_tickets", title: "My Tickets", caption: "View your requests" },
  { view: "contact", icon: "contact_us", title: "Contact Us", caption: "Send a new ticket" },
] as const;

function hub(root: HTMLElement): void {
  document.title = "Support · ZeduzuruRizi";
  root.classList.add("support-hub");
  const help = pageAddress("support", { view: "help" });
  draw(
    root,
    html`
      ${back("profile")}
      <div class="support-heading">
        <h1>Support</h1>
        <a class="support-heading-help" href="${help}" aria-label="Open Help Center">?</a>
      </div>
      <p class="support-caption">We’re here to help. Find answers, browse guides or send us a message.</p>
      <input type="search" class="support-search" ${attributes({
        placeholder: "Search help topics…",
        "aria-label": "Search help topics",
        autocomplete: "off",
      })}>
      <nav class="support-tiles" aria-label="Support">
        ${TILES.map(
          ({ view, icon: picture, title, caption }) =>
            html`<a class="card" href="${pageAddress("support", { view })}">
              <span class="support-symbol">${icon(picture)}</span>
              <span><strong>${title}</strong><small>${caption}</small></span>
            </a>`,
        )}
      </nav>
      <section class="popular-topics-panel card">
        <h2><span class="support-flame">${icon("hot_topics")}</span>Popular Topics</h2>
        <div class="popular-topics"></div>
        <a class="support-wide" href="${help}">${icon("all_help_articles")} View All Help Articles</a>
      </section>
    `,
  );
  // These elements exist only after `draw`, so they can't be looked up earlier.
  const search = partOf<HTMLInputElement>(root, "input");
  const topics = partOf(root, ".popular-topics");
  // Redraws just the list of topics. The search field stays untouched, so it keeps its focus and
  // cursor while the member types.
  const render = () => {
    const found = topicsFor(search.value);
    draw(topics, found.length > 0 ? html`${found.map(topicLink)}` : html`<p>No matches. Try another word.</p>`);
  };
  search.addEventListener("input", render);
  // The next member must not see what this one has searched for.
  whenOwnerChanges((before) => {
    // Without a previous owner the typed text stays, and the list is drawn for it again.
    if (before) search.value = "";
    render();
  });
  // The list is empty in the markup above. This first call fills it, with all topics while the
  // field is empty.
  render();
}

/**
 * Carries the topic in two forms: `shortHelp` searches for the title, while the category names the
 * matching part of the published help centre.
 */
const topicLink = ({ title, category }: Topic): Markup =>
  html`<a href="${pageAddress("support", { view: "help", topic: title, category })}">${title}</a>`;

/**
 * `topic` is used as a search text. "App Features" leaves one answer, and a link without a topic
 * lists them all.
 */
function shortHelp(root: HTMLElement, topic: string): void {
  document.title = "Help Center · ZeduzuruRizi";
  draw(
    root,
    html`
      ${back("support")}
      <h1>Help Center</h1>
      <p class="support-caption">Browse guides and frequently asked questions.</p>
      <section class="card">
        ${topicsFor(topic).map(
          ({ title, answer }) =>
            html`<details class="help-answer"><summary>${title}</summary><p>${answer}</p></details>`,
        )}
      </section>
      <a class="support-wide" href="${pageAddress("support", { view: "contact" })}">Contact Support</a>
    `,
  );
}
