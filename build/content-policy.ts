import { createHash } from "node:crypto";
import type { Plugin } from "vite";

/**
 * Writes into each built page what it may run, show and connect to, so that this applies wherever the site is hosted. A
 * host's own script and addresses come from the build's settings. The development server doesn't use this, because its
 * own scripts need more. It sends only the strictest part, as a header.
 */
export function contentPolicy(): Plugin {
  let settings: Record<string, string> = {};
  return {
    name: "content-policy",
    apply: "build",
    configResolved({ env }) {
      settings = env;
    },
    transformIndexHtml: {
      order: "post",
      handler: (markup) => {
        const inline = [...markup.matchAll(/<script>([\s\S]*?)<\/script>/g)].map(([, script = ""]) => script);
        const policy = `<meta http-equiv="Content-Security-Policy" content="${policyOf(settings, inline)}">`;
        return markup.replace('<meta charset="utf-8">', (first) => `${first}\n    ${policy}`);
      },
    },
  };
}

export function policyOf(settings: Record<string, string>, inlineScripts: readonly string[]): string {
  const backend = originOf(settings.VITE_BACKEND_URL);
  const hashes = inlineScripts.map((script) => `'sha256-${createHash("sha256").update(script).digest("base64")}'`);
  const rules = {
    "default-src": ["'none'"],
    "script-src": ["'self'", ...hashes, folderOf(settings.VITE_HOST_SCRIPT)],
    "style-src": ["'self'", "'unsafe-inline'"],
    "img-src": ["'self'", "https:", "data:", "blob:", backend],
    "font-src": ["'self'"],
    // Realtime connections are web sockets to the same service.
    "connect-src": ["'self'", backend, backend.replace(/^http/, "ws"), ...hostAddresses(settings)],
    "worker-src": ["'self'"],
    "manifest-src": ["'self'"],
    "base-uri": ["'none'"],
    "form-action": ["'self'"],
    "require-trusted-types-for": ["'script'"],
    "trusted-types": ["rerozora"],
  };
  return Object.entries(rules)
    .map(([name, sources]) => [name, ...sources.filter(Boolean)].join(" "))
    .join("; ");
}

const hostAddresses = ({ VITE_HOST_ADDRESSES = "" }: Record<string, string>): string[] =>
  VITE_HOST_ADDRESSES.split(/[\s,]+/).map(originOf);

/**
 * The host's script may load more files from its own folder. The rest of that site isn't allowed, because others may
 * keep files there.
 */
const folderOf = (address = ""): string =>
  originOf(address) && new URL(".", address).href.replace(/[;,]/g, (sign) => encodeURIComponent(sign));

/** Empty for a file of the site itself, which needs no rule, and for anything that isn't an address. */
const originOf = (address = ""): string => (URL.canParse(address) ? new URL(address).origin : "");
