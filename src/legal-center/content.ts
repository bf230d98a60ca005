/*
 * Joins the catalogue's facts with the English and Portuguese texts by their common key, and
 * publishes the result under the name that the legal centre looks up.
 */
import english from "virtual:legal-texts/en";
import portuguese from "virtual:legal-texts/pt";
import { publish } from "../kit/publish";
import { CATALOGUE, type DocumentFacts } from "./catalogue";

export interface LegalDocument extends DocumentFacts {
  /** Digests of the two texts. */
  sourceHash: string;
  translationHash: string;
  en: string;
  pt: string;
}

declare global {
  interface Window {
    RerozoraLegalContent?: Readonly<Record<string, LegalDocument>>;
  }
}

/** Every legal document with its facts and both its texts. */
export const legalDocuments = (): Readonly<Record<string, LegalDocument>> =>
  Object.fromEntries(
    Object.entries(CATALOGUE).map(([key, facts]) => {
      const [en, pt] = [english[key], portuguese[key]];
      // One missing text in either language stops the whole record, so nothing is published with a
      // gap in it.
      if (!en || !pt) throw new Error(`The legal document "${key}" has no text.`);
      return [key, { ...facts, sourceHash: en.hash, translationHash: pt.hash, en: en.text, pt: pt.text }];
    }),
  );

export const legalContent = (): void => void publish("RerozoraLegalContent", legalDocuments());
