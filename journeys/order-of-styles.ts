/*
 * Checks that the look of a page doesn't depend on the order in which its style sheets load. The
 * sources are read from disk once, when the module loads, and split into the shared ones, whose
 * order is fixed, and the rest. The exported function applies both in the page, compares the
 * computed styles of each element under two orders, and reports the differences.
 */
import { readdirSync, readFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { expect } from "./fixtures";

const sourceOf = (name: string) => readFileSync(`src/${name}`, "utf8");
const names = readdirSync("src", { recursive: true, encoding: "utf8" }).filter((name) => name.endsWith(".css"));
/**
 * An import of "./base.css" captures "/base.css" and becomes "page/base.css", the form that the
 * names relative to src have. The order of the imports is kept.
 */
const shared = Array.from(sourceOf("page/look.css").matchAll(/^@import "\.(.+)"/gm), ([, name]) => `page${name}`);

const SHARED = shared.map(sourceOf);
const OTHERS = names.filter((name) => !shared.includes(name)).map(sourceOf);

/**
 * The shared style sheets come first. All others load as pages need them, so their order differs between development,
 * the built site and each visit. The page must look the same with all of them, and with their order reversed.
 */
export async function expectSameLookInAnyOrder(page: Page): Promise<void> {
  const changed = await page.evaluate(
    ([shared, sheets]) => {
      const elements = [...document.querySelectorAll("body, body *")];
      const looksWith = (sources: string[]) => {
        // The added last rule stops transitions. Otherwise a swap of sheets could start one, and
        // the computed style would be read partway through it.
        document.adoptedStyleSheets = [...sources, "*, ::before, ::after { transition: none !important }"].map(
          (text) => {
            const sheet = new CSSStyleSheet();
            sheet.replaceSync(text);
            return sheet;
          },
        );
        return elements.map((element) => {
          const style = getComputedStyle(element);
          return Array.from(style, (name) => `${name}: ${style.getPropertyValue(name)}`).join("\n");
        });
      };
      // Adopted sheets aren't part of document.styleSheets, so this turns off just what the page
      // loaded itself.
      for (const sheet of document.styleSheets) sheet.disabled = true;
      const looks = looksWith([...shared, ...sheets]);
      // reverse works in place, but on the browser's copy of the list and after the first look was
      // taken.
      const reversed = looksWith([...shared, ...sheets.reverse()]);
      for (const sheet of document.styleSheets) sheet.disabled = false;
      document.adoptedStyleSheets = [];

      // An empty array drops an unchanged element. For a changed one, the lines that only the
      // reversed order yields are reported, such as "p.note: color: blue" where the first order
      // gave red.
      return elements.flatMap((element, at) => {
        if (looks[at] === reversed[at]) return [];
        const look = looks[at]?.split("\n");
        const other = reversed[at]?.split("\n").filter((line) => !look?.includes(line));
        return `${element.localName}.${element.className}: ${other?.join("; ")}`;
      });
    },
    [SHARED, OTHERS] as const,
  );
  expect.soft(changed, `${page.url()}: a rule wins by coming later, and needs a stronger selector`).toEqual([]);
}
