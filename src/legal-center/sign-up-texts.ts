import { html, type Markup } from "../kit/html";
import { publish } from "../kit/publish";
import { CATALOGUE, type DocumentFacts } from "./catalogue";

/** A legal document's English text, for reading before signing up. What a member accepts comes from the service. */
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

/** The texts are long: they come after the page, which doesn't wait for them. */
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

/** The text as somebody reads it beside the half-filled form. */
export async function readableDocument(key: string): Promise<Markup> {
  const [texts, draw] = await Promise.all([
    loading?.catch(() => null),
    import("./document-text").then(({ documentBesideForm }) => documentBesideForm).catch(() => null),
  ]);
  const text = readable(texts && draw && Object.hasOwn(texts, key) ? texts[key] : undefined);
  // Its own title stands above it already.
  return draw ? html`<div class="document-text">${draw(text.replace(/^# .*/, ""))}</div>` : html`${text}`;
}

export const readable = (document: LegalDocumentText | undefined): string =>
  document
    ? document.text
        .split(/\r?\n/)
        .filter((line) => !line.startsWith("Version"))
        .join("\n")
    : "This document is unavailable.";
