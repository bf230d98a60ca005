/*
 * Turns a legal text into markup in two steps: blocksOf splits it into blocks such as headings and
 * lists, and runsOf splits the words of a block into runs such as bold text and links. Both
 * exported functions share this path and differ just in the Links they pass in, which decide how a
 * link is drawn. A change to blocks or runs therefore reaches both places, while a change to link
 * behaviour belongs in one of the two Links objects.
 */
import "./document-text.css";
import { pageAddress } from "../kit/address";
import { html, type Markup } from "../kit/html";
import { type Block, blocksOf, type Run, runsOf } from "./blocks";
import { CATALOGUE } from "./catalogue";
import { centreLink } from "./language";

/** Draws the links in a text: to other legal documents, and to everything else. */
interface Links {
  toDocument(key: string, words: string): Markup;
  elsewhere(address: string, words: string): Markup;
}

/** A legal text within the centre. */
export const documentText = (text: string): Markup => textMarkup(text, WITHIN_CENTRE);

/** The same next to a form. Links open in a new tab, so that nothing typed into the form is lost. */
export const documentBesideForm = (text: string): Markup => textMarkup(text, BESIDE_FORM);

const besideForm = (address: string, words: string): Markup =>
  html`<a href="${address}" target="_blank" rel="noopener noreferrer">${words}</a>`;

const WITHIN_CENTRE: Links = {
  toDocument: (doc, words) => html`<a href="${centreLink({ doc })}">${words}</a>`,
  elsewhere: (address, words) => html`<a href="${address}">${words}</a>`,
};
/**
 * Uses pageAddress because centreLink keeps the current path, and that would lead back to the page
 * that holds the form.
 */
const BESIDE_FORM: Links = {
  toDocument: (doc, words) => besideForm(pageAddress("legal", { doc }), words),
  elsewhere: besideForm,
};

function textMarkup(text: string, links: Links): Markup {
  const runMarkup = (run: Run): Markup => {
    if (run.kind === "bold") return html`<strong>${run.text}</strong>`;
    if (run.kind === "italic") return html`<em>${run.text}</em>`;
    if (run.kind === "link") return links.elsewhere(run.target, run.text);
    // A key that the catalogue lacks falls through to the last line, so the reader sees the plain
    // words rather than a link that leads nowhere.
    if (run.kind === "document" && Object.hasOwn(CATALOGUE, run.key)) return links.toDocument(run.key, run.text);
    return html`${run.text}`;
  };
  // Passed to blockMarkup as a function, so that the drawing of blocks needs to know nothing about
  // links.
  const words = (line: string): Markup => html`${runsOf(line).map(runMarkup)}`;
  return html`${blocksOf(text).map((block) => blockMarkup(block, words))}`;
}

/**
 * There is no default case: under strict type checks, a new kind of block fails to compile until
 * it is drawn here.
 */
function blockMarkup(block: Block, words: (text: string) => Markup): Markup {
  switch (block.kind) {
    case "heading":
      return heading(block.level, words(block.text));
    case "paragraph":
      return html`<p>${words(block.text)}</p>`;
    case "quote":
      return html`<blockquote>${block.lines.map((line) => html`<p>${words(line)}</p>`)}</blockquote>`;
    case "list": {
      const items = block.items.map((item) => html`<li>${words(item)}</li>`);
      // Keeps the number from the text: a list whose start is 3 counts 3, 4, 5 instead of
      // beginning again at 1.
      return block.ordered ? html`<ol start="${block.start}">${items}</ol>` : html`<ul>${items}</ul>`;
    }
    case "table": {
      // The first row is the head. A table without rows gets an empty head and an empty body.
      const [head = [], ...rows] = block.rows;
      return html`<div class="document-table" tabindex="0" role="group" aria-label="${head.join(", ")}">
        <table>
          <thead><tr>${head.map((cell) => html`<th scope="col">${words(cell)}</th>`)}</tr></thead>
          <tbody>${rows.map((row) => html`<tr>${row.map((cell) => html`<td>${words(cell)}</td>`)}</tr>`)}</tbody>
        </table>
      </div>`;
    }
  }
}

function heading(level: number, text: Markup): Markup {
  if (level === 1) return html`<h1>${text}</h1>`;
  if (level === 2) return html`<h2>${text}</h2>`;
  if (level === 3) return html`<h3>${text}</h3>`;
  // Any level other than 1 to 5 ends as h6, the deepest heading that HTML has.
  return level === 4 ? html`<h4>${text}</h4>` : level === 5 ? html`<h5>${text}</h5>` : html`<h6>${text}</h6>`;
}
