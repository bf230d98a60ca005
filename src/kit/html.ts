import { appRoot } from "./address";
import { closeBidiMarks } from "./bidi";

/**
 * Markup that is safe by construction: every value is escaped unless it is itself the result of `html`.
 *
 *   draw(element, html`<h2>${title}</h2>${rows.map((row) => html`<li>${row.name}</li>`)}`);
 *
 * Pages accept markup only through the Trusted Types policy below, so a string joined by hand can't reach them.
 */
export class Markup {
  readonly #text: string;

  /** Only this file has the key, so no other file can turn a string into markup. */
  constructor(key: typeof MADE_HERE, text: string) {
    if (key !== MADE_HERE) throw new TypeError("Markup is made with html`…`.");
    this.#text = text;
  }

  toString(): string {
    return this.#text;
  }
}

export type MarkupValue = Markup | string | number | boolean | null | undefined | readonly MarkupValue[];

const MADE_HERE = Symbol("markup");
const ESCAPES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };

/** For hosts that build their markup by hand. The app itself uses `html`, which escapes every value. */
export const escapeText = (text: string): string => text.replace(/[&<>"']/g, (sign) => ESCAPES[sign] ?? sign);

/**
 * `true` and `false` draw nothing, so `${isOpen && html`…`}` works. Line breaks only lay out the code: beside a tag and
 * between two values they disappear, within a sentence they become a space. Write `${" "}` where a space is needed.
 */
export function html(parts: TemplateStringsArray, ...values: MarkupValue[]): Markup {
  const { texts, places } = templateOf(parts);
  let text = texts[0] ?? "";
  values.forEach((value, at) => {
    text += WRITERS[places[at] ?? "text"](value) + texts[at + 1];
  });
  return new Markup(MADE_HERE, text);
}

/** Attributes that may be absent: `<button ${attributes({ disabled: busy })}>`. Text values are escaped. */
export function attributes(named: Record<string, string | number | boolean | null | undefined>): Markup {
  const written = Object.entries(named).flatMap(([name, value]) => {
    if (!/^[a-z][a-z0-9-]*$/.test(name) || name.startsWith("on"))
      throw new TypeError(`"${name}" can't be an attribute.`);
    if (value === false || value === null || value === undefined) return [];
    if (value === true) return [name];
    return [`${name}="${escapeText(ADDRESS_NAMES.has(name) ? safeAddress(String(value)) : String(value))}"`];
  });
  return new Markup(MADE_HERE, written.join(" "));
}

/** Replaces the element's content. */
export function draw(element: Element, markup: Markup): void {
  element.innerHTML = trusted(markup);
}

/** The markup's nodes, not yet on the page. */
export function contentOf(markup: Markup): DocumentFragment {
  const template = document.createElement("template");
  template.innerHTML = trusted(markup);
  return template.content;
}

/** The first element of the markup, not yet on the page. */
export function elementOf<Kind extends Element = HTMLElement>(markup: Markup): Kind {
  const element = contentOf(markup).firstElementChild;
  if (!element) throw new TypeError("The markup holds no element.");
  return document.adoptNode(element) as unknown as Kind;
}

/**
 * Text with its character references (`&amp;`, `&#8217;`) read as the characters they stand for. The browser reads each
 * reference alone, in a template that belongs to no page, so no other markup is ever parsed.
 */
export function decodeReferences(text: string): string {
  const template = document.createElement("template");
  return text.replace(/&(?:#\d+|#x[\da-f]+|[a-z][a-z\d]*);/gi, (reference) => {
    template.innerHTML = trusted(new Markup(MADE_HERE, reference));
    return template.content.textContent ?? reference;
  });
}

type Place = "text" | "field" | "value" | "address" | "tag";
const ADDRESS_NAMES = new Set(["href", "src", "action", "formaction", "poster", "xlink:href"]);
const WRITERS: Record<Place, (value: MarkupValue) => string> = {
  text: (value) => render(value, (text) => escapeText(closeBidiMarks(text))),
  // Text in a field gets saved again, so `closeBidiMarks` must not change it. Browsers drop its first line break, so
  // one is added.
  field: (value) => `\n${render(value, escapeText)}`,
  value: (value) => render(value, escapeText),
  address: (value) => escapeText(safeAddress(render(value, String))),
  tag: bareAttribute,
};
const templates = new WeakMap<TemplateStringsArray, Template>();

interface Template {
  texts: string[];
  places: Place[];
}

/** Parses each template only once. */
function templateOf(parts: TemplateStringsArray): Template {
  const before = templates.get(parts);
  if (before) return before;
  const places = placesOf(parts);
  const texts = parts.map((part, at) => {
    const isBetweenValues = places[at - 1] === "text" && places[at] === "text";
    if (isBetweenValues && /^\s*\n\s*$/.test(part)) return "";
    const begun = at === 0 ? part.replace(/^\s*\n\s*/, "") : part;
    const ended = at === places.length ? begun.replace(/\s*\n\s*$/, "") : begun;
    return ended.replace(/>\s*\n\s*/g, ">").replace(/\s*\n\s*</g, "<");
  });
  const template = { texts, places };
  templates.set(parts, template);
  return template;
}

/** Finds out what each value is part of (a text, an attribute, a tag), and throws where no value can be safe. */
function placesOf(parts: TemplateStringsArray): Place[] {
  let before = "";
  return parts.slice(0, -1).map((part): Place => {
    before += part;
    const tag = before.slice(before.lastIndexOf("<"));
    if (!/^<[a-z]/i.test(tag) || tag.includes(">")) return /^<textarea\b/i.test(tag) ? "field" : "text";
    const [, name = "", quote, begun = ""] = /([\w:-]+)\s*=\s*(["']?)([^"']*)$/.exec(tag) ?? [];
    if (!name || (!quote && /\s/.test(begun)))
      return /["']\S*$|\s$/.test(tag) && !isInsideQuotes(tag) ? "tag" : "value";
    if (!quote) throw new TypeError(`Put the value of "${name}" between quotes.`);
    if (/^on/i.test(name)) throw new TypeError(`"${name}" would run its value. Listen for the event instead.`);
    return ADDRESS_NAMES.has(name.toLowerCase()) && !begun ? "address" : "value";
  });
}

const isInsideQuotes = (tag: string): boolean => /["']/.test(tag.replace(/"[^"]*"|'[^']*'/g, ""));

/** Between attributes, only a bare name (`disabled`) or the result of `attributes` is allowed. */
function bareAttribute(value: MarkupValue): string {
  const written = render(value, escapeText);
  if (value instanceof Markup || (/^[a-z-]*$/.test(written) && !written.startsWith("on"))) return written;
  throw new TypeError("Write attributes that vary with attributes({ … }).");
}

/** Replaces an address that would run as a script with `about:blank`. */
function safeAddress(address: string): string {
  const scheme = /^([a-z][a-z0-9+.-]*):/i.exec(address.replace(/[\s\p{Cc}]/gu, ""))?.[1]?.toLowerCase();
  if (!scheme || ["https", "http", "mailto", "tel", "blob", "zeduzururizi"].includes(scheme)) return address;
  return scheme === "data" && /^data:image\/(png|jpeg|webp|gif);/i.test(address) ? address : "about:blank";
}

function render(value: MarkupValue, write: (text: string) => string): string {
  if (value instanceof Markup) return String(value);
  if (Array.isArray(value)) return value.map((each) => render(each, write)).join("");
  if (value === null || value === undefined || typeof value === "boolean") return "";
  return write(String(value));
}

/** The address of the service worker, the only script that a page may add: `register(workerFile())`. */
export const workerFile = (): string => policy.createScriptURL(workerAddress());

const workerAddress = (): string => new URL("sw.js", appRoot()).href;

interface PagePolicy {
  createHTML(text: string): string;
  createScriptURL(address: string): string;
}
interface PolicyFactory {
  createPolicy(name: string, rules: PagePolicy): PagePolicy;
}

const policy: PagePolicy = (() => {
  const rules: PagePolicy = {
    createHTML: (text) => text,
    createScriptURL(address) {
      if (address !== workerAddress()) throw new TypeError("No other script can be added to a page.");
      return address;
    },
  };
  const factory = (globalThis as { trustedTypes?: PolicyFactory }).trustedTypes;
  return factory ? factory.createPolicy("rerozora", rules) : rules;
})();

const trusted = (markup: Markup): string => policy.createHTML(String(markup));
