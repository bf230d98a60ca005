import { translate } from "./language";
import { fieldsFor, labelOf } from "./request-fields";

/** Some systems cut off longer links without saying so. */
const MAX_LENGTH = 1900;

/** The filled-in form as the text of an email. */
export const requestText = (kind: string, given: FormData): string =>
  fieldsFor(kind)
    .flatMap((field) => {
      const label = translate(labelOf(field, kind));
      const value = String(given.get(field.name) ?? "").trim();
      if (!value) return [];
      return field.control === "checkbox" ? label : `${label}:\n${value}`;
    })
    .join("\n\n");

/** Returns null if the text doesn't fit into a link. */
export function mailLink(address: string, subject: string, text = ""): string | null {
  try {
    const body = encodeURIComponent(text.replace(/\r?\n/g, "\r\n"));
    const link = `mailto:${address}?subject=${encodeURIComponent(subject)}${body && `&body=${body}`}`;
    return link.length > MAX_LENGTH ? null : link;
  } catch {
    // The text contains half of a surrogate pair, as a cut text may. It can't be encoded.
    return null;
  }
}
