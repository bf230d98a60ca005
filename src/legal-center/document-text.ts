import { html, type Markup } from "../kit/html";
import { type Block, blocksOf, type Run, runsOf } from "./blocks";
import { CATALOGUE } from "./catalogue";
import { centreLink } from "./language";

/** A legal text as members read it. */
export const documentText = (text: string): Markup => html`${blocksOf(text).map(drawnBlock)}`;

const words = (text: string): Markup => html`${runsOf(text).map(drawnRun)}`;

function drawnRun(run: Run): Markup {
  if (run.kind === "bold") return html`<strong>${run.text}</strong>`;
  if (run.kind === "italic") return html`<em>${run.text}</em>`;
  if (run.kind === "link") return html`<a href="${run.target}">${run.text}</a>`;
  if (run.kind === "document" && Object.hasOwn(CATALOGUE, run.key)) {
    return html`<a href="${centreLink({ doc: run.key })}">${run.text}</a>`;
  }
  return html`${run.text}`;
}

function drawnBlock(block: Block): Markup {
  switch (block.kind) {
    case "heading":
      return heading(block.level, words(block.text));
    case "paragraph":
      return html`<p>${words(block.text)}</p>`;
    case "quote":
      return html`<blockquote>${block.lines.map((line) => html`<p>${words(line)}</p>`)}</blockquote>`;
    case "list": {
      const items = block.items.map((item) => html`<li>${words(item)}</li>`);
      return block.ordered ? html`<ol start="${block.start}">${items}</ol>` : html`<ul>${items}</ul>`;
    }
    case "table": {
      const [head = [], ...rows] = block.rows;
      return html`<div class="document-table" tabindex="0" role="group" aria-label="${head.join(", ")}"><table>
        <thead><tr>${head.map((cell) => html`<th scope="col">${words(cell)}</th>`)}</tr></thead>
        <tbody>${rows.map((row) => html`<tr>${row.map((cell) => html`<td>${words(cell)}</td>`)}</tr>`)}</tbody>
      </table></div>`;
    }
  }
}

function heading(level: number, text: Markup): Markup {
  if (level === 1) return html`<h1>${text}</h1>`;
  if (level === 2) return html`<h2>${text}</h2>`;
  if (level === 3) return html`<h3>${text}</h3>`;
  return level === 4 ? html`<h4>${text}</h4>` : level === 5 ? html`<h5>${text}</h5>` : html`<h6>${text}</h6>`;
}
