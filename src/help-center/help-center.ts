/*
 * Draws the help centre into a given element and redraws its answers as the member types. The
 * address is read once, at mounting, and says which category, guide or question is wanted. After
 * that only the search text changes what is shown. `answerMarkup` chooses between one guide, one
 * question and the list, and the links put their choice into the address.
 */
import "./help-center.css";
import { settings } from "../backend/settings";
import { whenOwnerChanges } from "../device/device-changes";
import { pageAddress } from "../kit/address";
import { attributes, draw, html, type Markup } from "../kit/html";
import { keepView } from "../kit/kept-view";
import { partOf } from "../kit/part-of";
import { pluralize } from "../kit/pluralize";
import { findPublished, publish } from "../kit/publish";
import type {} from "./content";
import type { HelpArticle, HelpContent, HelpFaq } from "./help-record";
import { paragraphs, withBold } from "./help-text";
import { helpFor } from "./search";

/** Guides and questions, searchable. `available` says whether members may see them yet. */
export interface HelpCenter {
  available: boolean;
  /**
   * Leaves the element untouched if the help centre isn't available or its texts aren't published.
   */
  mount(root: HTMLElement): void;
}

declare global {
  interface Window {
    RerozoraHelpCenter?: HelpCenter;
  }
}

export const helpCenter = (available: boolean = settings.helpCenter): void =>
  void publish("RerozoraHelpCenter", {
    available,
    mount(root) {
      // Looked up at mounting, so the texts may be published after the help centre itself, as long
      // as they are there by now.
      const content = findPublished("RerozoraHelpContent");
      if (content && available) show(root, content);
    },
  });

/**
 * For example, a query with `faq` set to "faq-age" gives the support page's address with
 * `view=help` and `faq=faq-age`.
 */
const helpLink = (query: Record<string, string> = {}): string => pageAddress("support", { view: "help", ...query });

function show(root: HTMLElement, content: HelpContent): void {
  // A snapshot: later changes to the address don't alter it, so clearing the search brings back
  // what was first asked for.
  const asked = new URLSearchParams(location.search);
  root.classList.add("hc-content");
  document.title = "Help Center · ZeduzuruRizi";
  draw(
    root,
    html`
      <a class="hc-link" data-control="back" href="${pageAddress("support")}">Support</a>
      <h1>${content.title}</h1>
      <p class="support-caption">${content.intro}</p>
      <form class="support-search" role="search">
        <input type="search" name="q" value="${asked.get("q")}" placeholder="Search guides and questions…"
          aria-label="Search Help Center" autocomplete="off">
      </form>
      <nav class="hc-categories" aria-label="Help categories">
        ${[{ id: "", name: "All guides" }, ...content.categories].map(
          ({ id, name }) =>
            html`<a class="hc-link chip" href="${helpLink(id ? { category: id } : {})}"
              ${attributes({ "aria-current": isCurrentCategory(asked, id) && "page" })}>${name}</a>`,
        )}
      </nav>
      <div class="hc-answers"></div>
      <a class="hc-link button quiet" href="${pageAddress("support", { view: "contact" })}">Contact Us</a>
    `,
  );
  // Brings the current category into view in the row of links, and moves the page up or down only
  // if the link is out of sight. With a guide or question open no link is current, and nothing
  // scrolls.
  root.querySelector("[aria-current]")?.scrollIntoView({ block: "nearest", inline: "center" });
  const search = partOf<HTMLInputElement>(root, "input");
  const answers = partOf(root, ".hc-answers");
  // Redraws only the answers, so the search box keeps its focus and cursor. "  STRIKES " is
  // searched as "strikes", and spaces alone count as no search.
  const render = () => draw(answers, answerMarkup(content, asked, search.value.trim().toLocaleLowerCase()));
  const find = () => {
    // Keeps the text as typed, under the same name from which the box is filled at mounting.
    keepView({ q: search.value });
    render();
  };
  search.addEventListener("input", find);
  // The next member must not see what this one has searched for.
  whenOwnerChanges((before) => {
    // If there was no owner before, the text stays and the search merely runs again.
    if (before) search.value = "";
    find();
  });
  partOf(root, "form").addEventListener("submit", (event) => {
    // Otherwise the browser would send the form and load the page anew.
    event.preventDefault();
    render();
  });
  // The first drawing, which also answers a search that came with the address.
  render();
}

/**
 * A missing category counts as "", the id of "All guides", so that link is current at the plain
 * help address. An address with a guide or question has no current category.
 */
const isCurrentCategory = (asked: URLSearchParams, category: string): boolean =>
  !asked.get("article") && !asked.get("faq") && (asked.get("category") ?? "") === category;

/** A search takes precedence over the guide or question that the address names. */
function answerMarkup(content: HelpContent, asked: URLSearchParams, term: string): Markup {
  const [article, faq] = [asked.get("article"), asked.get("faq")];
  if (!term && article) return guide(content, article);
  if (!term && faq) return question(content, faq);
  // An empty category parameter is treated like a missing one.
  return list(content, asked.get("category") || null, term);
}

function list(content: HelpContent, category: string | null, term: string): Markup {
  const { articles, faqs } = helpFor(content, category, term);
  // A category id that isn't in the content gets the heading "Guides".
  const heading = category
    ? (content.categories.find(({ id }) => id === category)?.name ?? "Guides")
    : "Guides & Tutorials";
  // The status counts guides only, while the message about no matches needs both lists to be
  // empty. With 0 guides and 2 questions, the count is 0, the questions are listed and the message
  // stays away.
  return html`
    <h2>${heading}</h2>
    <p class="hc-count" role="status">${pluralize(articles.length, "guide")} found</p>
    <div class="hc-guide-grid">
      ${articles.map(
        ({ id, title, summary }) =>
          html`<section class="support-panel">
            <h3><a class="hc-link" href="${helpLink({ article: id })}">${title}</a></h3>
            <p>${summary}</p>
          </section>`,
      )}
    </div>
    <h2>Frequently Asked Questions</h2>
    ${
      articles.length + faqs.length === 0 &&
      html`<p class="empty-state">No matches. Try another word or browse a category.</p>`
    }
    ${faqs.map((each) => disclosure(each))}
  `;
}

function question({ faqs }: HelpContent, wanted: string): Markup {
  // The id comes from the address and may match nothing, so that case gets its own message.
  const found = faqs.find(({ id }) => id === wanted);
  if (!found) return html`<p class="empty-state">Question not found.</p>`;
  return html`<section class="support-panel"><h2>Frequently Asked Questions</h2>${disclosure(found, true)}</section>`;
}

/**
 * Lists must call this through an arrow function. Passed straight to `map`, it would receive the
 * index as `open`, and every question after the first would start unfolded. The field `question`
 * is renamed because a function here has that name.
 */
const disclosure = ({ id, question: asked, answer }: HelpFaq, open = false): Markup =>
  html`<details class="help-answer" ${attributes({ id, open })}>
    <summary>${asked}</summary>
    ${paragraphs(answer)}
    <a class="hc-link" href="${helpLink({ faq: id })}">Link to this question</a>
  </details>`;

/** The pages on which members can try what a guide teaches. */
const ACTIONS = new Map([
  ["hc-persona", ["Open Personas", "personas"]],
  ["hc-characters-vs-scenarios", ["Open Library", "library"]],
  ["hc-create-character", ["Open Character Creation", "creators/character/index"]],
  ["hc-create-scenario-simple", ["Open Simple Scenario Creation", "creators/scenario/simple"]],
  ["hc-create-scenario-advanced", ["Open Advanced Scenario Creation", "creators/scenario/identity"]],
]);

function guide({ articles, faqs }: HelpContent, wanted: string): Markup {
  const found = articles.find(({ id }) => id === wanted);
  if (!found) return html`<p class="empty-state">Guide not found.</p>`;
  // Keeps the order of `faq_ids` and drops ids without a question: if "x" is unknown, the ids a, x
  // and b give the questions a and b.
  const related = found.faq_ids.flatMap((id) => faqs.find((each) => each.id === id) ?? []);
  // The other guides of the same category, without the one being read.
  const others = articles.filter(({ id, category }) => category === found.category && id !== found.id);
  const items = (lines: readonly string[]) => lines.map((line) => html`<li>${withBold(line)}</li>`);
  return html`<article class="support-panel hc-article" id="${found.id}">
    <h2>${found.title}</h2>
    <p>${found.summary}</p>
    <h3>Beginner</h3>
    ${paragraphs(found.beginner)}
    <h3>Advanced</h3>
    <ul>${items(found.advanced)}</ul>
    <h3>Follow Along</h3>
    <ol>${items(found.walkthrough)}</ol>
    <h3>Try It Yourself</h3>
    ${paragraphs(found.exercise)}
    ${actionOf(found)}
    <h3>Helpful Tip</h3>
    ${paragraphs(found.help_tip)}
    <h3>Related Questions</h3>
    ${related.map((each) => disclosure(each))}
    <h3>Related Articles</h3>
    ${others.map(({ id, title }) => html`<a class="hc-link" href="${helpLink({ article: id })}">${title}</a>`)}
  </article>`;
}

function actionOf({ id }: HelpArticle): Markup | null {
  // For a guide without an entry both names are undefined, and the result is null instead of a
  // link.
  const [label, page] = ACTIONS.get(id) ?? [];
  return label && page ? html`<a class="hc-link button" href="${pageAddress(page)}">${label}</a>` : null;
}
