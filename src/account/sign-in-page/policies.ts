import { installation } from "../../backend/frontend-config";
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { closeCross, openDialog } from "../../kit/dialog";
import { elementOf, html, type Markup } from "../../kit/html";
import { readableDocument } from "../../legal-center/sign-up-texts";
import { accountService } from "../account-service";

/** The policy's name on this page, its document, and the service's name for its acceptance. */
const POLICIES: ReadonlyMap<string, readonly [document: () => string, acceptance: string]> = new Map([
  ["Terms of Service", [() => "terms", "terms"]],
  ["Privacy Policy", [() => "privacy", "privacy"]],
  ["Acceptable Use", [() => "aup", "aup"]],
  ["Acceptable Use Policy", [() => "aup", "aup"]],
  ["Safety", [() => "safety", "safety_acknowledgement"]],
  ["Distribution Terms", [distributionTerms, "distribution_terms"]],
]);

function distributionTerms(): string {
  return installation().distribution === "play" ? "play-terms" : "direct-terms";
}

const documentKey = (name: string): string => POLICIES.get(name)?.[0]() ?? "";

/** A link to the policy's own page. A click opens the text in a dialog instead. */
export const policyLink = (name: string): Markup =>
  html`<a href="${pageAddress("legal", { doc: documentKey(name) })}" data-policy="${name}">${name}</a>`;

export function openPolicies(root: HTMLElement): void {
  root.addEventListener("click", (event) => {
    const link = closestTo(event, "[data-policy]");
    if (!link) return;
    event.preventDefault();
    const name = link.dataset.policy ?? "";
    void readableDocument(documentKey(name)).then((text) => linkVersionInForce(name, openNotice(name, text)));
  });
}

/** Adds a link to the version that the service has in force, since only that one counts. */
async function linkVersionInForce(name: string, dialog: HTMLElement): Promise<void> {
  const documents = await accountService()
    .then((backend) => backend.legalDocuments())
    .catch(() => []);
  const inForce = documents.find(({ acceptance_type }) => acceptance_type === POLICIES.get(name)?.[1]);
  if (!inForce?.public_url) return;
  dialog.querySelector("#auth-dialog-text")?.after(
    elementOf(html`<p><a href="${inForce.public_url}" target="_blank" rel="noopener noreferrer">Open the current
      version</a> (${inForce.version})</p>`),
  );
}

/** Shows a text in a dialog. */
export function openNotice(title: string, text: string | Markup): HTMLElement {
  const { element } = openDialog({
    label: title,
    body: html`
      ${closeCross()}
      <h2 id="auth-dialog-title">${title}</h2>
      <div id="auth-dialog-text" tabindex="0">${text}</div>
      <div class="app-dialog-actions"><button type="button" class="button" data-close>Done</button></div>`,
  });
  element.id = "auth-dialog";
  return element;
}
