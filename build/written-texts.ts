import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { basename, join, resolve } from "node:path";
import type { Plugin } from "vite";
import { readHelp } from "../src/help-center/read-sources";
import { type Language, withFacts } from "../src/legal-center/operator";

const LEGAL = resolve(import.meta.dirname, "../src/legal-center/texts");
const HELP = resolve(import.meta.dirname, "../src/help-center");

/** Markdown files of a folder, by name. */
const filesIn = (folder: string): Map<string, string> =>
  new Map(
    readdirSync(folder)
      .filter((name) => name.endsWith(".md"))
      .map((name) => [basename(name, ".md"), readFileSync(join(folder, name), "utf8")]),
  );

/** The legal texts of one language by document key, with the operator's facts and the digest of what members read. */
export const legalTexts = (language: Language): Record<string, { text: string; hash: string }> =>
  Object.fromEntries(
    [...filesIn(join(LEGAL, language))].map(([key, written]) => {
      const text = withFacts(written, language);
      return [key, { text, hash: createHash("sha256").update(text).digest("hex") }];
    }),
  );

export const helpContent = () => readHelp(filesIn(join(HELP, "guides")), filesIn(join(HELP, "questions")));

/** The modules that pages import, made from the Markdown files. */
const MODULES = new Map<string, { from: string; make: () => unknown }>([
  ["virtual:legal-texts/en", { from: join(LEGAL, "en"), make: () => legalTexts("en") }],
  ["virtual:legal-texts/pt", { from: join(LEGAL, "pt"), make: () => legalTexts("pt") }],
  ["virtual:help-content", { from: HELP, make: helpContent }],
]);

export function writtenTexts(): Plugin {
  return {
    name: "written-texts",
    resolveId: (id) => (MODULES.has(id) ? `\0${id}` : null),
    load(id) {
      const module = MODULES.get(id.slice(1));
      if (!module) return null;
      for (const name of readdirSync(module.from, { recursive: true, encoding: "utf8" })) {
        if (name.endsWith(".md")) this.addWatchFile(join(module.from, name));
      }
      return `export default ${JSON.stringify(module.make())};`;
    },
    /** Also writes the guides to a separate file, for readers outside the site. */
    generateBundle() {
      this.emitFile({ type: "asset", fileName: "help-center/content.json", source: JSON.stringify(helpContent()) });
    },
  };
}
