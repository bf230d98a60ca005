/*
 * Draws one screen of the legal and support centre into the page's main element, chosen from the
 * query of the address. Before that it sets the page's language and adjusts the links that already
 * stand in the page, in both address and label. Links drawn afterwards get their address from
 * centreLink and their words from translate, so they need no such adjustment. A document is asked
 * for with `doc`, a form with `request` and the other screens with `view`; without a known one the
 * list of all of them appears.
 */
import "./centre.css";
import "./requests.css";
import { draw, html } from "../kit/html";
import { findPublished } from "../kit/publish";
import { cookiePlaceholder } from "./cookie-preferences";
import { documentBrowser } from "./document-browser";
import { centreLink, language, type Translations, translate } from "./language";
import { OPERATOR } from "./operator";
import { privacyView } from "./privacy-view";
import { requestForm } from "./request-form";
import { REQUEST_KINDS } from "./request-kinds";

/** The legal and support centre. The page's address decides what it shows. */
export function legalCentre(): void {
  const main = document.getElementById("content");
  if (!main) return;
  const asked = new URLSearchParams(location.search);
  // Screen readers and hyphenation go by this tag, so it names the European variant and not just
  // the "pt" used in addresses.
  document.documentElement.lang = language() === "pt" ? "pt-PT" : "en";
  keepLanguage();
  labelFixedLinks();

  const doc = asked.get("doc");
  const request = asked.get("request");
  // `doc` wins over `request`, and `request` over `view`. An empty "?doc=" still counts as asking
  // for a document, since only null means absent. Without published texts the browser gets an
  // empty record.
  if (doc !== null) documentBrowser(main, findPublished("RerozoraLegalContent") ?? {}, doc);
  else if (request !== null) requestForm(main, request);
  else if (asked.get("view") === "privacy") privacyView(main);
  else if (asked.get("view") === "cookies") cookiePlaceholder(main);
  else overview(main);
}

function overview(main: HTMLElement): void {
  const link = (address: string, title: Translations) => html`<li><a href="${address}">${translate(title)}</a></li>`;
  draw(
    main,
    html`
      <h1>${translate(["Legal & Support", "Informações legais e apoio"])}</h1>
      <p class="centre-lead">
        ${translate(["Policies, rights and support for every chapter.", "Políticas, direitos e apoio para cada capítulo."])}
      </p>
      <nav aria-label="${translate(["Support and legal requests", "Pedidos de apoio e jurídicos"])}">
        <ul class="centre-requests">
          ${[...REQUEST_KINDS].map(([kind, { title }]) => link(centreLink({ request: kind }), title))}
          ${link(centreLink({ doc: "terms" }), [
            "Legal documents — 24 policies and notices",
            "Documentos legais — 24 políticas e avisos",
          ])}
          ${link(centreLink({ view: "privacy" }), PRIVACY)}
          ${link(centreLink({ view: "cookies" }), COOKIES)}
        </ul>
      </nav>
    `,
  );
}

/**
 * Used for the overview and in FIXED_LINKS. The English words must stay the same as in the page's
 * own link, or labelFixedLinks no longer finds it.
 */
const PRIVACY: Translations = ["Privacy & Data", "Privacidade e dados"];
const COOKIES: Translations = ["Cookie preferences", "Preferências de cookies"];

/** The links in the page's header and footer, in both languages. */
const FIXED_LINKS: readonly Translations[] = [
  ["Legal & Support", "Informações legais e apoio"],
  PRIVACY,
  COOKIES,
  ["Terms", "Termos"],
  ["Privacy", "Privacidade"],
  ["Company information", "Informações do operador"],
  ["Consumer rights", "Direitos dos consumidores"],
  ["Formal complaints", "Reclamações formais"],
  ["Accessibility", "Acessibilidade"],
  ["Contact", "Contacto"],
  ["Skip to content", "Saltar para o conteúdo"],
  ["Return to app", "Voltar à aplicação"],
];

/**
 * Finds links by their trimmed English words, so "Terms" becomes "Termos". It relies on the page
 * being written in English; a link with other words keeps them.
 */
function labelFixedLinks(): void {
  for (const link of document.querySelectorAll("a")) {
    const pair = FIXED_LINKS.find(([english]) => link.textContent?.trim() === english);
    if (pair) link.textContent = translate(pair);
    // Goes by the data attribute alone, whether or not the link's words were found above.
    if (link.dataset.operator === "complaints-book") link.href = OPERATOR.complaintsBook;
  }
}

/** Links within the centre keep the language. The two language links keep the rest of the address. */
function keepLanguage(): void {
  // Only addresses that are a bare query are taken. They begin with the path once rewritten, so a
  // second run would leave them alone.
  for (const link of document.querySelectorAll<HTMLAnchorElement>('a[href^="?"]')) {
    const isSwitch = link.id === "english" || link.id === "portuguese";
    // A language link starts from the current query, so the reader stays on the same document or
    // form. The others start from their own.
    const query = new URLSearchParams(isSwitch ? location.search : (link.getAttribute("href") ?? ""));
    const leadsTo = isSwitch ? (link.id === "portuguese" ? "pt" : "en") : language();
    // `set` replaces a `lang` that is there already. In Portuguese, "?doc=terms" becomes the path
    // followed by "?doc=terms&lang=pt".
    query.set("lang", leadsTo);
    link.setAttribute("href", `${location.pathname}?${query}`);
    if (isSwitch && leadsTo === language()) link.setAttribute("aria-current", "true");
  }
}
