import type {} from "../../discovery/model";
import { decodeReferences } from "../../kit/html";
import { findPublished } from "../../kit/publish";

/**
 * An option's text without the markup that some stored texts contain. Pages with a discovery model use its rules. A
 * persona's name such as "<Nyx>" isn't markup, and stays.
 */
export function optionText(text: string): string {
  if (!holdsMarkup(text)) return text.trim();
  const discovery = findPublished("RerozoraDiscovery");
  if (discovery) return discovery.label(text);
  return decodeReferences(text)
    .replace(/<(script|style)\b[^>]*>[\s\S]*?(<\/\1\s*>|$)/gi, "")
    .replace(/<\/?[a-z!][^>]*>/gi, "")
    .trim();
}

const holdsMarkup = (text: string): boolean =>
  /&(#\d+|#x[\da-f]+|[a-z][a-z\d]*);/i.test(text) ||
  Array.from(text.matchAll(/<[/!]?([a-z][a-z\d]*)\b[^>]*>/gi), ([, name = ""]) => document.createElement(name)).some(
    (element) => !(element instanceof HTMLUnknownElement),
  );
