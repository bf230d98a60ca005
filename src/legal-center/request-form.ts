/*
 * Draws the page for one kind of request and turns what is typed into an email that the member
 * sends. The form element holds the current text, and its input event connects the parts: one
 * listener rebuilds the email link, another keeps the text in the history entry. Restoring kept
 * text fires the same event, so the link follows. For that reason updateMailLink has to run before
 * keepForWriter. Leaving the page with a filled form brings up the browser's question, except when
 * the email link was just pressed.
 */
import { storedMemberId } from "../backend/transport/session-storage";
import { pageAddress } from "../kit/address";
import { closestTo } from "../kit/closest-to";
import { copyText } from "../kit/copy-text";
import { onPageEvent } from "../kit/events";
import { attributes, draw, html, type Markup } from "../kit/html";
import { readFromHistory, storeInHistory } from "../kit/kept-view";
import { partOf } from "../kit/part-of";
import { recordOf, textOf } from "../kit/read";
import { redraw } from "../kit/redraw";
import { centreLink, type Translations, translate } from "./language";
import { OPERATOR } from "./operator";
import { fieldsFor, labelOf, type RequestField } from "./request-fields";
import { REQUEST_KINDS, type RequestKind } from "./request-kinds";
import { mailLink, requestText } from "./request-mail";

/**
 * The form for one kind of request. The text is only sent in the member's own email, so the browser asks before the
 * member leaves the page.
 */
export function requestForm(main: HTMLElement, asked: string): void {
  // An empty or unknown kind opens the general support form instead of an error.
  const kind = REQUEST_KINDS.has(asked) ? asked : "support";
  const request = REQUEST_KINDS.get(kind);
  // Satisfies the type checker: the kind was either found in the map or is "support", which the
  // map contains.
  if (!request) return;
  draw(main, html`<h1>${translate(request.title)}</h1>${kind === "tickets" ? ownTickets() : openForm(kind, request)}`);
  const form = main.querySelector("form");
  // The kind "tickets" shows a text and a link but no form, so there is nothing to connect.
  if (!form) return;
  // A form without an action would load this page again with its fields in the address, replacing
  // the parameters that chose the view.
  form.addEventListener("submit", (event) => event.preventDefault());
  updateMailLink(form, kind, request);
  keepForWriter(form);
  askBeforeLeaving(form);
}

const WRITTEN = "request";

/**
 * Keeps the typed text in the browser's history entry, so that it is still there after the member has read a policy.
 * Only the member who wrote it gets it back. A visitor's text goes to the member who signs in.
 */
function keepForWriter(form: HTMLFormElement): void {
  let kept = recordOf(readFromHistory(WRITTEN));
  const keep = () => {
    // An empty "by" marks the text of a visitor. FormData leaves out unticked boxes and disabled
    // controls, so neither is kept.
    kept = { by: storedMemberId() ?? "", words: Object.fromEntries(new FormData(form)) };
    storeInHistory(WRITTEN, kept);
  };
  // The event that show fires has the form itself as its target and is skipped. Otherwise the
  // fields emptied for another member would overwrite the text of its writer.
  form.addEventListener("input", ({ target }) => target !== form && keep());
  function show(): void {
    // A visitor's text has no owner and is shown to whoever signs in; keep below then stores it
    // under that member. If member A signs out, the fields are emptied, but A's text stays in the
    // history entry and returns when A signs in again, unless someone else types in between.
    const isTheirs = !kept.by || kept.by === storedMemberId();
    const words = isTheirs ? recordOf(kept.words) : {};
    for (const field of form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>("[name]")) {
      // A ticked box is recognised by its name being present, whatever its value.
      if (field instanceof HTMLInputElement && field.type === "checkbox") field.checked = field.name in words;
      else field.value = textOf(words[field.name]);
    }
    if (isTheirs) keep();
    // Updates the email link.
    form.dispatchEvent(new Event("input"));
  }
  show();
  // Some browsers fill in the fields by themselves when the member returns to the page.
  window.addEventListener("pageshow", show);
  // The owner is compared again, since another member, or nobody, may be signed in now.
  onPageEvent("rerozora:session", show);
}

/**
 * Puts the typed text into the email link. A text that is too long for a link has to be copied: it is never cut off.
 */
function updateMailLink(form: HTMLFormElement, kind: string, { title, desk }: RequestKind): void {
  // This element stays while its content is redrawn, so the click listener below goes on working
  // for new buttons.
  const place = partOf(form, ".request-way");
  const address = desk === "legal" ? OPERATOR.legal : OPERATOR.support;
  const written = () => requestText(kind, new FormData(form));
  let isCopied = false;
  const show = () => {
    // Null means that the text does not fit into a link. The link then opens an email without the
    // text, and the note asks the member to copy it.
    const whole = mailLink(address, translate(title), written());
    // Once the text is copied, that note replaces the one about the length.
    const note = isCopied ? COPIED : whole === null && TOO_LONG;
    redraw(
      place,
      html`
        <p>${translate(["You can attach evidence to the email.", "Pode anexar provas ao email."])}</p>
        <a class="button request-mail" href="${whole ?? mailLink(address, translate(title))}">
          ${translate(["Contact by email: ", "Contactar por email: "])}
          ${address}
        </a>
        <button type="button" class="button quiet" data-copy>${translate(["Copy the text", "Copiar o texto"])}</button>
        <p role="status">${note && translate(note)}</p>
      `,
    );
  };
  show();
  form.addEventListener("input", () => {
    // What was copied no longer matches the form after a change, so the note has to go.
    isCopied = false;
    show();
  });
  place.addEventListener("click", async (event) => {
    if (!closestTo(event, "[data-copy]")) return;
    isCopied = await copyText(written(), place);
    show();
  });
}

const TOO_LONG: Translations = [
  "Your text is too long for the link. Copy it first, then paste it into the email.",
  "O que escreveu é demasiado longo para a ligação. Copie primeiro o texto e cole-o no email.",
];
const COPIED: Translations = ["Copied. Paste it into your email.", "Copiado. Cole-o no seu email."];

function askBeforeLeaving(form: HTMLFormElement): void {
  // Browsers also ask before a link opens the mail program, although the page stays open.
  let isWriting = false;
  // Listens on the form because the link is redrawn with each input. The click is handled before
  // the browser follows the link, so the flag is set in time; the timer clears it, and a later
  // departure is questioned again.
  form.addEventListener("click", (event) => {
    if (!closestTo(event, ".request-mail")) return;
    isWriting = true;
    setTimeout(() => {
      isWriting = false;
    });
  });
  window.addEventListener("beforeunload", (event) => {
    // Cancelling this event makes the browser ask. An empty form can be left without a question.
    if (!isWriting && isFilled(form)) event.preventDefault();
  });
}

/**
 * A ticked box counts as filled. The evidence input must stay disabled for this to work: an
 * enabled file input without a file adds an empty File, which is not equal to "", and the form
 * would always seem filled.
 */
const isFilled = (form: HTMLFormElement): boolean => [...new FormData(form).values()].some((value) => value !== "");

/** Requests from the app are answered in the app, and emails by email. */
const ownTickets = (): Markup => html`
  <p>
    ${translate([
      "Sign in through the connected support service to view your own requests, replies and eligible reopening options. Guest access requires verified ownership of the contact email; a reference alone cannot unlock a case. We answer emailed requests by email.",
      "Inicie sessão através do serviço de apoio ligado para consultar os seus pedidos, respostas e opções de reabertura elegíveis. O acesso de visitantes exige verificação da titularidade do email; uma referência, por si só, não permite abrir um processo. Ao que enviou por email respondemos por email.",
    ])}
  </p>
  <a class="button" href="${pageAddress("support", { view: "tickets" })}">
    ${translate(["Open My Tickets", "Abrir os meus pedidos"])}
  </a>
`;

const POLICIES: Record<NonNullable<RequestKind["policy"]>, Translations> = {
  refunds: [
    "Read refund, cancellation & withdrawal policy",
    "Ler política de reembolsos, cancelamento e livre resolução",
  ],
  privacy: ["Read Privacy Policy", "Ler Política de Privacidade"],
};

/**
 * The empty element with the class "request-way" is filled by updateMailLink, which looks it up by
 * that class. The policy's name serves as the document key in the link, so a document with that
 * key has to exist.
 */
function openForm(kind: string, { about, policy }: RequestKind): Markup {
  return html`
    ${about && html`<p>${translate(about)}</p>`}
    ${policy && html`<p><a href="${centreLink({ doc: policy })}">${translate(POLICIES[policy])}</a></p>`}
    ${kind === "complaint" && outsideHelp()}
    <form class="request-form card">
      <p>
        ${translate([
          "Send us your request by email. Fill in the form, then press “Contact by email” at the end. Your email app opens with what you wrote, ready to send.",
          "O seu pedido chega-nos por email. Preencha o formulário e prima “Contactar por email” no fim: o seu programa de email abre com o que escreveu, e é daí que o envia.",
        ])}
      </p>
      ${fieldsFor(kind).map((field) => fieldMarkup(field, kind))}
      <div class="request-unconnected">${notConnectedYet()}</div>
      <div class="request-way"></div>
    </form>
  `;
}

const notConnectedYet = (): Markup => html`
  <p>
    ${translate([
      "Evidence attachments will be available when secure upload is connected. Do not include passwords or payment-card data.",
      "Os anexos de prova estarão disponíveis quando o carregamento seguro estiver ligado. Não inclua palavras-passe nem dados de cartões de pagamento.",
    ])}
  </p>
  <div class="field">
    <label for="request-evidence">
      ${translate(["Evidence upload unavailable", "Carregamento de provas indisponível"])}
    </label>
    <input type="file" id="request-evidence" name="evidence" disabled>
  </div>
  <p class="centre-notice">
    ${translate([
      "Online submission is not connected. Nothing entered here is sent, or stored outside this tab. Authentication and secure verification will be required where applicable.",
      "A submissão em linha não está ligada. Nada introduzido aqui é enviado, nem guardado fora deste separador. Serão exigidas autenticação e verificação segura quando aplicáveis.",
    ])}
  </p>
  <button type="submit" class="button" disabled>
    ${translate(["Submit — service unavailable", "Enviar — serviço indisponível"])}
  </button>
`;

const outsideHelp = (): Markup => html`
  <p>
    ${translate([
      "The internal complaint process does not replace Portugal’s official Livro de Reclamações.",
      "O processo interno de reclamação não substitui o Livro de Reclamações oficial português.",
    ])}
  </p>
  <ul class="centre-links">
    <li><a href="${OPERATOR.complaintsBook}">Livro de Reclamações Eletrónico</a></li>
    <li>
      <a href="${centreLink({ doc: "06_Complaints_and_ADR_RAL" })}">
        ${translate(["Consumer dispute resolution", "Resolução de litígios de consumo"])}
      </a>
    </li>
  </ul>
`;

function fieldMarkup(field: RequestField, kind: string): Markup {
  const { name, control, optional } = field;
  const words = translate(labelOf(field, kind));
  // The prefix is needed because the page already has an element with the id "content".
  const id = `request-${name}`;
  // Shared by the three sorts of control, so that the name, the id and the required state cannot
  // differ between them.
  const given = { id, name, required: !optional };
  if (control === "checkbox") {
    return html`<label class="request-check"><input type="checkbox" ${attributes(given)}> ${words}</label>`;
  }
  return html`<div class="field">
    <label for="${id}">${words}</label>
    ${
      control === "area"
        ? html`<textarea rows="5" ${attributes({ ...given, maxlength: 10_000 })}></textarea>`
        : html`<input ${attributes({ ...given, type: control, maxlength: control === "date" ? null : 1000 })}>`
    }
  </div>`;
}
