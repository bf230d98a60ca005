/*
 * Decides whether enough policies are in force (five rows pass, four don't) and draws them as a
 * list.
 */
import type { LegalDocumentRow } from "../../backend/transport/registration";
import { html, type Markup } from "../../kit/html";

/** The five are: terms, privacy, acceptable use, safety and the distribution's own terms. */
export const isWholeSet = (documents: readonly LegalDocumentRow[]): boolean => documents.length >= 5;

/**
 * A row with the key `acceptable_use` and version `2` reads "acceptable use · 2". Without a public
 * address, the name is plain text.
 */
export const policiesInForce = (documents: readonly LegalDocumentRow[]): Markup => html`
  <ul class="auth-documents">
    ${documents.map(({ document_key, version, public_url }) => {
      const name = `${document_key.replaceAll("_", " ")} · ${version}`;
      return html`<li>
        ${public_url ? html`<a href="${public_url}" target="_blank" rel="noopener noreferrer">${name}</a>` : name}
      </li>`;
    })}
  </ul>
`;
