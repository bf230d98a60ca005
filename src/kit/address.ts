import { partner } from "./publish";

/**
 * Addresses: pages of the app, pictures, and pictures inside a style. Nothing else builds one by hand.
 */

/** The app's root folder, which every page knows from its own depth. */
export function appRoot(): URL {
  return new URL(document.documentElement.dataset.root ?? "./", document.baseURI);
}

export type Query = Record<string, string | number | null | undefined>;

/** `pageAddress("rp-chat-v2/index", { rp: id }, "/control")`: absolute, so it holds from every folder. */
export function pageAddress(page: string, query: Query = {}, route = ""): string {
  const address = new URL(`${page}.html`, appRoot());
  for (const [name, value] of Object.entries(query)) {
    if (value !== null && value !== undefined) address.searchParams.set(name, String(value));
  }
  address.hash = route;
  return address.href;
}

/** Null for what is no address. */
export function readAddress(text: string, base?: string | URL): URL | null {
  try {
    return new URL(text, base);
  } catch {
    return null;
  }
}

/** The page an address of the app names (`home`, `rp-chat-v2/index`), or null when it leads elsewhere. */
export function pageNameOf(address: string): string | null {
  const root = appRoot();
  const target = readAddress(address, document.baseURI);
  if (!target || target.origin !== root.origin || !target.pathname.startsWith(root.pathname)) return null;
  const path = target.pathname.slice(root.pathname.length).replace(/\.html$/, "");
  return path === "" || path.endsWith("/") ? `${path}index` : path;
}

/**
 * The one check for links that came with data: a page of this app, or a failure that says why not. Data knows nothing
 * of the folder in which it is shown.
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

/** A file under `assets/`, from any page. */
export const assetAddress = (path: string): string => new URL(`assets/${path}`, appRoot()).href;

export const isHttps = (value: unknown): boolean => typeof value === "string" && /^https:\/\//i.test(value);

/** An address of the web as browsers write it, else an empty text. */
export function webAddress(value: unknown): string {
  const address = typeof value === "string" ? readAddress(value) : null;
  return address && /^https?:$/.test(address.protocol) ? address.href : "";
}

/**
 * The one rule for pictures that the server names: https addresses. A backend on this very machine answers
 * without https; pictures of the connection's own address count too, but only then.
 */
export function pictureAddress(value: unknown, connection = partner("RerozoraConnection")?.url): string {
  if (typeof value !== "string") return "";
  const own = connection !== undefined && isThisMachine(connection) && value.startsWith(`${connection}/`);
  return own || isHttps(value) ? value : "";
}

function isThisMachine(address: string): boolean {
  const host = readAddress(address)?.hostname ?? "";
  return host === "localhost" || host === "127.0.0.1" || host === "[::1]";
}

/** A picture held on the device as data, whole and of a kind that the service takes. */
export const isPictureData = (value: unknown): boolean =>
  typeof value === "string" && /^data:image\/(png|jpeg|webp);base64,[A-Za-z0-9+/=\s]+$/.test(value);

/** `url("…")` for a style, or `none` when the value is no picture. */
export function cssPicture(value: unknown): string {
  const address = typeof value === "string" && isPictureData(value) ? value.replace(/\s/g, "") : pictureAddress(value);
  return address ? cssAddress(address) : "none";
}

/** `url("…")` for a style, for an address that is known to be a picture's. */
export const cssAddress = (address: string): string =>
  `url("${address.replace(/["\\\n\r\f]/g, (sign) => `\\${sign.charCodeAt(0).toString(16)} `)}")`;
