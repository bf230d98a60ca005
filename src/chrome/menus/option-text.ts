import { decodeReferences } from "../../kit/html";
import { isRecord } from "../../kit/read";

/** An option's text without the markup that some stored texts carry. Pages with a discovery model clean with its rules. */
export function optionText(text: string): string {
  const discovery: unknown = Reflect.get(window, "RerozoraDiscovery");
  if (isRecord(discovery) && typeof discovery.label === "function") return String(discovery.label(text));
  return decodeReferences(text)
    .replace(/<(script|style)\b[^>]*>[\s\S]*?(<\/\1\s*>|$)/gi, "")
    .replace(/<\/?[a-z!][^>]*>/gi, "")
    .trim();
}
