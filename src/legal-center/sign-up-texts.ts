import { html, type Markup } from "../kit/html";
import { publish } from "../kit/publish";
import { CATALOGUE, type DocumentFacts } from "./catalogue";

/**
 * The English text of a legal document, to be read before signing up. The text that members accept comes from the
 * service.
 */
export interface LegalDocumentText extends Pick<DocumentFacts, "title" | "distribution" | "version" | "effectiveDate"> {
  text: string;
  /** SHA-256 of the text. */
  contentHash: string;
}

export type LegalDocumentTexts = Readonly<Record<string, LegalDocumentText>>;

declare global {
  interface Window {
    RerozoraLegalDocuments?: LegalDocumentTexts;
  }
}

let loading: Promise<LegalDocumentTexts> | null = null;

/** Loads the texts after the page, which doesn't wait for them because they are long. */
export function legalDocumentTexts(): void {
  loading = import("virtual:legal-texts/en").then(({ default: texts }) => {
    const documents = documentsWith(texts);
    publish("RerozoraLegalDocuments", documents);
    return documents;
  });
  loading.catch(() => {});
}

export const documentsWith = (texts: Readonly<Record<string, { text: string; hash: string }>>): LegalDocumentTexts =>
  Object.fromEntries(
    Object.entries(CATALOGUE).flatMap(([key, { title, distribution, version, effectiveDate }]) => {
      const written = texts[key];
      if (!written) return [];
      return [[key, { text: written.text, title, distribution, version, effectiveDate, contentHash: written.hash }]];
    }),
  );

/** A document's text, to be read next to the sign-up form. */
export async function readableDocument(key: string): Promise<Markup> {
  const [texts, draw] = await Promise.all([
    loading?.catch(() => null),
    import("./document-text").then(({ documentBesideForm }) => documentBesideForm).catch(() => null),
  ]);
  const text = readable(texts && draw && Object.hasOwn(texts, key) ? texts[key] : undefined);
  // The title is already shown above the text.
  return draw ? html`<div class="document-text">${draw(text.replace(/^# .*/, ""))}</div>` : html`${text}`;
}

export const readable = (document: LegalDocumentText | undefined): string =>
  document
    ? document.text
        .split(/\r?\n/)
        .filter((line) => !line.startsWith("Version"))
        .join("\n")
    : "This document is unavailable.";
