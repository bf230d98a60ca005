import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { lavender } from "./logo.mjs";

const { resolve } = createRequire(import.meta.url);

/** The logo of a network on which members can follow the service, in the app's colours. */
export function socialIcon(network) {
  const sign = readFileSync(resolve(`@phosphor-icons/core/fill/${network}-logo-fill.svg`), "utf8");
  return sign
    .replace(' fill="currentColor"', "")
    .replace(
      /(<svg[^>]*>)(.*)(<\/svg>)/s,
      `$1<linearGradient id="light" x2="0" y2="1"><stop stop-color="${lavender.light}"/><stop offset="1" stop-color="${lavender.middle}"/></linearGradient><g fill="url(#light)">$2</g>$3\n`,
    );
}
