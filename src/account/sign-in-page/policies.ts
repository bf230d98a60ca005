import { installation } from "../../backend/frontend-config";
import { pageAddress } from "../../kit/address";
import { openDialog } from "../../kit/dialog";
import { html, type Markup } from "../../kit/html";
import { readableDocument } from "../../legal-center/sign-up-texts";

const DOCUMENTS: Readonly<Record<string, () => string>> = {
  "Terms of Service": () => "terms",
  "Privacy Policy": () => "privacy",
  "Acceptable Use": () => "aup",
  "Acceptable Use Policy": () => "aup",
  Safety: () => "safety",
  "Distribution Terms": () => (installation().distribution === "play" ? "play-terms" : "direct-terms"),
};

/** The document that the name shown to the member stands for. */
export const documentKey = (name: string): string => (Object.hasOwn(DOCUMENTS, name) && DOCUMENTS[name]?.()) || "";

/** A link to the policy's page that opens its text right here. */
export const policyLink = (name: string): Markup =>
  html`<a href="${pageAddress("legal", { doc: documentKey(name) })}" data-policy="${name}">${name}</a>`;

export function openPolicies(root: HTMLElement): void {
  root.addEventListener("click", (event) => {
    const link = event.target instanceof Element ? event.target.closest<HTMLElement>("[data-policy]") : null;
    if (!link) return;
    event.preventDefault();
    const name = link.dataset.policy ?? "";
    void readableDocument(documentKey(name)).then((text) => openNotice(name, text));
  });
}

/** The page's one text dialog. */
export function openNotice(title: string, text: string): void {
  const { element } = openDialog({
    label: title,
    className: "auth-dialog",
    body: html`
      <button type="button" class="auth-dialog-close" data-close aria-label="Close">×</button>
      <h2 id="auth-dialog-title">${title}</h2>
      <div id="auth-dialog-text" tabindex="0">${text}</div>
      <div class="app-dialog-actions"><button type="button" class="button" data-close>Done</button></div>`,
  });
  element.id = "auth-dialog";
}
