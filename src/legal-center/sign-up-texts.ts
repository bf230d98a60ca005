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

/** The text as a member reads it in a dialog. */
export async function readableDocument(key: string): Promise<string> {
  const texts = await loading?.catch(() => null);
  return readable(texts && Object.hasOwn(texts, key) ? texts[key] : undefined);
}

export const readable = (document: LegalDocumentText | undefined): string =>
  document
    ? document.text
        .split(/\r?\n/)
        .filter((line) => !line.startsWith("Version"))
        .join("\n")
    : "This document is unavailable.";
