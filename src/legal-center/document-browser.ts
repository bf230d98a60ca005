/*
 * Draws the reading view of the legal centre: a grouped list of documents with a search field,
 * beside the chosen document or a message that it was not found. The caller supplies the documents
 * and the key asked for. The whole view is drawn first, and then the search field in the drawn
 * list gets its listener. Opening another document follows an ordinary link with a new key, while
 * searching hides list entries in place.
 */
import "./document-browser.css";
import { attributes, draw, html, type Markup } from "../kit/html";
import { partOf } from "../kit/part-of";
import type { LegalDocument } from "./content";
import { documentText } from "./document-text";
import { centreLink, language, type Translations, translate } from "./language";

type Documents = Readonly<Record<string, LegalDocument>>;

/** One document beside the list of all. */
export function documentBrowser(main: HTMLElement, documents: Documents, asked: string): void {
  // An unknown key is kept as it is: no entry in the list is then marked as open, and the article
  // shows the message.
  const key = asked || "terms";
  // A key such as "toString" would otherwise find an inherited member of the object instead of a
  // document.
  const document = Object.hasOwn(documents, key) ? documents[key] : undefined;
  const heading = translate(["Legal documents", "Documentos legais"]);
  draw(
    main,
    html`<h1>${heading}</h1><div class="document-browser">
      <nav aria-label="${heading}">
        <input type="search" ${attributes({ placeholder: translate(SEARCH), "aria-label": translate(SEARCH) })}>
        ${GROUPS.map(
          ([category, title]) =>
            html`<h2>${translate(title)}</h2><ul>${Object.entries(documents)
              .filter(([, each]) => each.category === category)
              .map(([itsKey, each]) => entryMarkup(itsKey, each, itsKey === key))}</ul>`,
        )}
      </nav>
      <article lang="${language() === "pt" ? "pt-PT" : "en"}">${
        document
          ? documentMarkup(document)
          : html`<h2>${translate(["Document not found", "Documento não encontrado"])}</h2>`
      }</article>
    </div>`,
  );
  // In Portuguese, a text that begins with "# Termos" gives the title "Termos". Without a document
  // the window keeps the title it had.
  if (document) window.document.title = `REROZORA · ${titleOf(document)}`;
  // The list must already be drawn, because its search field is looked up here.
  filterList(partOf(main, "nav"));
}

const SEARCH: Translations = ["Search documents", "Pesquisar documentos"];
/**
 * The groups are listed in this order. A document whose category has no group here could be opened
 * by its key but would not be listed.
 */
const GROUPS: readonly (readonly [LegalDocument["category"], Translations])[] = [
  ["core", ["Terms & policies", "Termos e políticas"]],
  ["notice", ["Notices & rights", "Avisos e direitos"]],
];

/** A Portuguese text begins with its title, as a heading. */
const titleOf = ({ title, pt }: LegalDocument): string =>
  language() === "pt" ? (pt.split("\n")[0] ?? "").replace(/^# /, "") : title;

const entryMarkup = (key: string, document: LegalDocument, isOpen: boolean): Markup =>
  html`<li>
    <a href="${centreLink({ doc: key })}" ${attributes({ "aria-current": isOpen && "page" })}>${titleOf(document)}</a>
  </li>`;

const DISTRIBUTIONS: Record<LegalDocument["distribution"], Translations> = {
  all: ["All distributions", "Todas as distribuições"],
  play: ["Google Play / SFW", "Google Play / SFW"],
  direct: ["Direct", "Direct"],
};

/**
 * A version or an effective date without a value gets no span, so no label stands there alone.
 */
const documentMarkup = (document: LegalDocument): Markup => html`
  <p class="document-facts">
    <span>${translate(DISTRIBUTIONS[document.distribution])}</span>
    ${document.version && html`<span>${translate(["Version: ", "Versão: "])}${document.version}</span>`}
    ${
      document.effectiveDate &&
      html`<span>${translate(["Effective date: ", "Entrada em vigor: "])}${document.effectiveDate}</span>`
    }
  </p>
  <div class="document-text">${documentText(document[language()])}</div>
  <a class="button quiet" href="${centreLink()}">${translate(["All requests and support", "Todos os pedidos e apoio"])}</a>
`;

/** Typing reduces the list to the titles that contain the text. */
function filterList(list: HTMLElement): void {
  const search = partOf<HTMLInputElement>(list, "input");
  search.addEventListener("input", () => {
    const wanted = search.value.toLocaleLowerCase();
    for (const entry of list.querySelectorAll("li")) {
      // Both sides are in lower case, so "PRIV" finds "Privacy Policy". An empty search is
      // contained in every title and brings the whole list back.
      entry.hidden = !(entry.textContent ?? "").toLocaleLowerCase().includes(wanted);
    }
  });
}
