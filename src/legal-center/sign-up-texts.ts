import { publish } from "../kit/publish";
import { sha256 } from "../kit/sha256";
import { CATALOGUE, type LegalDocument } from "./catalogue";

/** A legal document's English text, for reading before signing up. What a member accepts comes from the service. */
export interface LegalDocumentText extends LegalDocument {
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

/** Each text is a file of its own, named after its document key. */
const files = import.meta.glob<string>("./texts/en/*.md", { query: "?raw", import: "default" });

let loading: Promise<LegalDocumentTexts> | null = null;

/** The texts are long: they come after the page, which doesn't wait for them. */
export function legalDocumentTexts(): void {
  loading = load().then((texts) => {
    publish("RerozoraLegalDocuments", texts);
    return texts;
  });
  loading.catch(() => {});
}

async function load(): Promise<LegalDocumentTexts> {
  const texts = await Promise.all(
    Object.entries(files).map(async ([path, read]) => [path.replace(/^.*\/|\.md$/g, ""), await read()] as const),
  );
  return documentsWith(new Map(texts));
}

export async function documentsWith(texts: ReadonlyMap<string, string>): Promise<LegalDocumentTexts> {
  const documents: Record<string, LegalDocumentText> = {};
  for (const [key, document] of Object.entries(CATALOGUE)) {
    const text = texts.get(key);
    if (text !== undefined) documents[key] = { ...document, text, contentHash: await sha256(text) };
  }
  return documents;
}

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
