/** Any stored value as one short plain text: no markup, no entities, no line breaks. */
export function label(value: unknown): string {
  let text = value === null || value === undefined ? "" : String(value);
  if (text.includes("&")) text = decoded(decoded(text));
  if (text.includes("<")) {
    text = text.replace(/<(script|style)\b[^>]*>[\s\S]*?<\/\1\s*>/gi, "").replace(/<[^>]*>/g, "");
  }
  return text.replace(/\s+/g, " ").trim().slice(0, 100);
}

/** Two texts that a reader would call the same have the same comparison form. */
export const comparable = (value: unknown): string =>
  label(value)
    .toLocaleLowerCase()
    .replace(/[-–—]/g, " ")
    .replace(/\s*\/\s*/g, "/")
    .replace(/\s+/g, " ");

function decoded(text: string): string {
  return ENTITIES.reduce((result, [entity, sign]) => result.replace(entity, sign), text);
}

/** The ampersand comes last, so that one pass never decodes twice. */
const ENTITIES: readonly (readonly [RegExp, string])[] = [
  [/&lt;|&#0*60;|&#x0*3c;/gi, "<"],
  [/&gt;|&#0*62;|&#x0*3e;/gi, ">"],
  [/&quot;|&#34;/gi, '"'],
  [/&#39;|&apos;/gi, "'"],
  [/&amp;/gi, "&"],
];
