import { said } from "./language";
import { fieldsFor, labelOf } from "./request-fields";

/** Some systems cut longer links without a word. */
const LONGEST = 1900;

/** What was written into the form, as the desk reads it. */
export const requestText = (kind: string, given: FormData): string =>
  fieldsFor(kind)
    .flatMap((field) => {
      const label = said(labelOf(field, kind));
      const value = String(given.get(field.name) ?? "").trim();
      if (!value) return [];
      return field.control === "checkbox" ? label : `${label}:\n${value}`;
    })
    .join("\n\n");

/** Null where the text doesn't fit into a link. */
export function mailLink(address: string, subject: string, text = ""): string | null {
  try {
    const body = encodeURIComponent(text.replace(/\r?\n/g, "\r\n"));
    const link = `mailto:${address}?subject=${encodeURIComponent(subject)}${body && `&body=${body}`}`;
    return link.length > LONGEST ? null : link;
  } catch {
    // Half a sign, as a cut text may end in, can't stand in an address.
    return null;
  }
}
