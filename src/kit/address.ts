import { findPublished } from "./publish";

/** Builds and checks the addresses of pages and pictures. No other file joins an address by hand. */

/** The app's root folder. The build writes its relative path into each page, as `data-root` of `<html>`. */
export function appRoot(): URL {
  return new URL(document.documentElement.dataset.root ?? "./", document.baseURI);
}

export type Query = Record<string, string | number | null | undefined>;

/**
 * Returns an absolute address, which works from every folder:
 * `pageAddress("rp-chat-v2/index", { rp: id }, "/control")`.
 */
export function pageAddress(page: string, query: Query = {}, route = ""): string {
  const address = new URL(`${page}.html`, appRoot());
  for (const [name, value] of Object.entries(query)) {
    if (value !== null && value !== undefined) address.searchParams.set(name, String(value));
  }
  address.hash = route;
  return address.href;
}

/** Returns null if the text isn't a valid address. */
export function readAddress(text: string, base?: string | URL): URL | null {
  try {
    return new URL(text, base);
  } catch {
    return null;
  }
}

/** The name of the page that an address leads to (`home`, `rp-chat-v2/index`), or null if it leads out of the app. */
export function pageNameOf(address: string): string | null {
  const root = appRoot();
  const target = readAddress(address, document.baseURI);
  if (!target || target.origin !== root.origin || !target.pathname.startsWith(root.pathname)) return null;
  const path = target.pathname.slice(root.pathname.length).replace(/\.html$/, "");
  return path === "" || path.endsWith("/") ? `${path}index` : path;
}

/**
 * Checks a link that came with data, such as a notification. Returns the address of a page of this app, and throws for
 * any other. Relative links start at the app's root, since the data can't know which page shows it.
 */
export function appDestination(address: string): string {
  const target = readAddress(address, appRoot());
  if (target?.origin !== appRoot().origin) throw new Error("Only app destinations are supported.");
  if (pageNameOf(target.href) === null || !target.pathname.endsWith(".html")) {
    throw new Error("Invalid app destination.");
  }
  return target.href;
}

export const currentPage = (): string => pageNameOf(location.href) ?? "";

/** The absolute address of a file under `assets/`. */
export const assetAddress = (path: string): string => new URL(`assets/${path}`, appRoot()).href;

export const isHttps = (value: unknown): boolean => typeof value === "string" && /^https:\/\//i.test(value);

/** A valid http or https address, as browsers write it; otherwise an empty string. */
export function webAddress(value: unknown): string {
  const address = typeof value === "string" ? readAddress(value) : null;
  return address && /^https?:$/.test(address.protocol) ? address.href : "";
}

/**
 * Checks the address of a picture that the server names. Only https is allowed, with one exception: a backend on this
 * machine works without https, so pictures from its own address count, too.
 */
export function pictureAddress(value: unknown, connection = findPublished("RerozoraConnection")?.url): string {
  if (typeof value !== "string") return "";
  const own = connection !== undefined && isThisMachine(connection) && value.startsWith(`${connection}/`);
  return own || isHttps(value) ? value : "";
}

function isThisMachine(address: string): boolean {
  const host = readAddress(address)?.hostname ?? "";
  return host === "localhost" || host === "127.0.0.1" || host === "[::1]";
}

/** Whether the value is a complete picture as a data URL, in a format that the service accepts. */
export const isPictureData = (value: unknown): boolean =>
  typeof value === "string" && /^data:image\/(png|jpeg|webp);base64,[A-Za-z0-9+/=\s]+$/.test(value);

/** `url("…")` for a style, or `none` if the value isn't a picture. */
export function cssPicture(value: unknown): string {
  const address = typeof value === "string" && isPictureData(value) ? value.replace(/\s/g, "") : pictureAddress(value);
  return address ? cssAddress(address) : "none";
}

/** The same for an address that is already known to be a picture's. */
export const cssAddress = (address: string): string =>
  `url("${address.replace(/["\\\n\r\f]/g, (sign) => `\\${sign.charCodeAt(0).toString(16)} `)}")`;
