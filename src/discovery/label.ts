/** Turns any stored value into a short plain text without markup, entities or line breaks. */
export function label(value: unknown): string {
  let text = value === null || value === undefined ? "" : String(value);
  if (text.includes("&")) text = decodeOnce(decodeOnce(text));
  if (text.includes("<")) {
    text = text.replace(/<(script|style)\b[^>]*>[\s\S]*?<\/\1\s*>/gi, "").replace(/<[^>]*>/g, "");
  }
  return text.replace(/\s+/g, " ").trim().slice(0, 100);
}

/** The form in which texts are compared: capitals, dashes and extra spaces make no difference. */
export const comparable = (value: unknown): string =>
  label(value)
    .toLocaleLowerCase()
    .replace(/[-–—]/g, " ")
    .replace(/\s*\/\s*/g, "/")
    .replace(/\s+/g, " ");

function decodeOnce(text: string): string {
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
