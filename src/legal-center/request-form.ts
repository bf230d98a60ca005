import { pageAddress } from "../kit/address";
import { attributes, draw, html, type Markup } from "../kit/html";
import { partOf } from "../kit/part-of";
import { centreLink, type Pair, said } from "./language";
import { OPERATOR } from "./operator";
import { fieldsFor, type RequestField } from "./request-fields";
import { REQUEST_KINDS, type RequestKind } from "./request-kinds";

/**
 * The form of one kind of request. It tells what the desk will need and where to write; nothing that is typed into it
 * leaves the page, so the browser asks before it lets go of it.
 */
export function requestForm(main: HTMLElement, asked: string): void {
  const kind = REQUEST_KINDS.has(asked) ? asked : "support";
  const request = REQUEST_KINDS.get(kind);
  if (!request) return;
  draw(main, html`<h1>${said(request.title)}</h1>${kind === "tickets" ? ownTickets() : openForm(kind, request)}`);
  const form = main.querySelector("form");
  if (!form) return;
  form.addEventListener("submit", (event) => event.preventDefault());
  askBeforeLeaving(form);
}

function askBeforeLeaving(form: HTMLFormElement): void {
  // A link to a mail program leaves the page too, as browsers see it, though it stays open.
  let isWriting = false;
  partOf(form, ".request-mail").addEventListener("click", () => {
    isWriting = true;
    setTimeout(() => {
      isWriting = false;
    });
  });
  window.addEventListener("beforeunload", (event) => {
    if (!isWriting && isFilled(form)) event.preventDefault();
  });
}

const isFilled = (form: HTMLFormElement): boolean => [...new FormData(form).values()].some((value) => value !== "");

/** Members read their tickets in the app, where the text's own words lead. */
function ownTickets(): Markup {
  const service = said(["connected support service", "serviço de apoio ligado"]);
  const [before, after] = said([
    "Sign in through the connected support service to view your own requests, replies and eligible reopening options. Guest access requires verified ownership of the contact email; a reference alone cannot unlock a case.",
    "Inicie sessão através do serviço de apoio ligado para consultar os seus pedidos, respostas e opções de reabertura elegíveis. O acesso de visitantes exige verificação da titularidade do email; uma referência, por si só, não permite abrir um processo.",
  ]).split(service);
  return html`
    <p>${before}<a href="${pageAddress("support", { view: "tickets" })}">${service}</a>${after}</p>
    <button type="button" class="button" disabled>${said(["Sign in / Verify email", "Iniciar sessão / Verificar email"])}</button>`;
}

const POLICIES: Record<NonNullable<RequestKind["policy"]>, Pair> = {
  refunds: [
    "Read refund, cancellation & withdrawal policy",
    "Ler política de reembolsos, cancelamento e livre resolução",
  ],
  privacy: ["Read Privacy Policy", "Ler Política de Privacidade"],
};

function openForm(kind: string, { about, policy, desk }: RequestKind): Markup {
  const address = desk === "legal" ? OPERATOR.legal : OPERATOR.support;
  return html`
    ${about && html`<p>${said(about)}</p>`}
    ${policy && html`<p><a href="${centreLink({ doc: policy })}">${said(POLICIES[policy])}</a></p>`}
    ${kind === "complaint" && outsideHelp()}
    <form class="request-form card">
      ${fieldsFor(kind).map((field) => drawnField(field, kind))}
      <p>${said([
        "Evidence attachments will be available when secure upload is connected. Do not include passwords or payment-card data.",
        "Os anexos de prova estarão disponíveis quando o carregamento seguro estiver ligado. Não inclua palavras-passe nem dados de cartões de pagamento.",
      ])}</p>
      <div class="field"><label for="evidence">${said(["Evidence upload unavailable", "Carregamento de provas indisponível"])}</label>
        <input type="file" id="evidence" name="evidence" disabled></div>
      <p class="centre-notice">${said([
        "Online submission is not connected. Nothing entered here is sent or stored. Authentication and secure verification will be required where applicable.",
        "A submissão em linha não está ligada. Nada introduzido aqui é enviado ou guardado. Serão exigidas autenticação e verificação segura quando aplicáveis.",
      ])}</p>
      <button type="submit" class="button" disabled>${said(["Submit — service unavailable", "Enviar — serviço indisponível"])}</button>
      <a class="request-mail" href="mailto:${address}">${said(["Contact by email: ", "Contactar por email: "])}${address}</a>
    </form>`;
}

const outsideHelp = (): Markup => html`
  <p>${said([
    "The internal complaint process does not replace Portugal’s official Livro de Reclamações.",
    "O processo interno de reclamação não substitui o Livro de Reclamações oficial português.",
  ])}</p>
  <ul class="centre-links">
    <li><a href="${OPERATOR.complaintsBook}">Livro de Reclamações Eletrónico</a></li>
    <li><a href="${centreLink({ doc: "06_Complaints_and_ADR_RAL" })}">${said(["Consumer dispute resolution", "Resolução de litígios de consumo"])}</a></li>
  </ul>`;

function drawnField({ name, control, label, optional }: RequestField, kind: string): Markup {
  const words = said(typeof label === "function" ? label(kind) : label);
  const given = { id: name, name, required: !optional };
  if (control === "checkbox") {
    return html`<label class="request-check"><input type="checkbox" ${attributes(given)}> ${words}</label>`;
  }
  return html`<div class="field"><label for="${name}">${words}</label>${
    control === "area"
      ? html`<textarea rows="5" ${attributes({ ...given, maxlength: 10_000 })}></textarea>`
      : html`<input ${attributes({ ...given, type: control, maxlength: control === "date" ? null : 1000 })}>`
  }</div>`;
}
