import type {} from "../../discovery/model";
import { decodeReferences } from "../../kit/html";
import { partner } from "../../kit/publish";

/** An option's text without the markup that some stored texts carry. Pages with a discovery model clean with its rules. */
export function optionText(text: string): string {
  const discovery = partner("RerozoraDiscovery");
  if (discovery) return discovery.label(text);
  return decodeReferences(text)
    .replace(/<(script|style)\b[^>]*>[\s\S]*?(<\/\1\s*>|$)/gi, "")
    .replace(/<\/?[a-z!][^>]*>/gi, "")
    .trim();
}
