import { readFileSync } from "node:fs";
import type { Call } from "../call";
import { requiredText, text, textList } from "../input";
import { projectFile } from "../project";
import { Refusal } from "../refusal";

/**
 * Looks nothing up: every search finds the same few sample notes, which say so themselves. Each is a page of this
 * server, so that its link works.
 */
interface Notes {
  title: string;
  /** By the fact's name, such as `identity.age`. */
  facts: Record<string, string | string[]>;
  /** Facts that are returned without a source. */
  hearsay: Record<string, string | string[]>;
}

let cache: Map<string, Notes> | undefined;

function notes(): Map<string, Notes> {
  cache ??= new Map(Object.entries(JSON.parse(readFileSync(projectFile("seeds/research/notes.json"), "utf8"))));
  return cache;
}

const addressOf = (name: string): string => `/storage/v1/research/${name}`;

/** Pages on which the character may be described. */
export async function findSources({ body }: Call) {
  requiredText(body.name, "Name the character first.");
  return {
    candidates: [...notes()].map(([name, { title, facts }], at) => ({
      url: addressOf(name),
      title,
      summary: text(facts.public_description),
      recommended: at === 0,
    })),
  };
}

/** Only the requested facts of the chosen page. */
export async function researchFacts(call: Call) {
  const requested = textList(call.body.requested_fields);
  if (requested.length === 0) throw new Refusal(400, "Choose which fields to research.");
  return {
    ...factsIn(call, (fact) => requested.includes(fact)),
    scope_applied: true,
    scope_version: text(call.body.scope_version),
    processed_fields: requested,
  };
}

/** All facts of the chosen page. */
export const researchAll = async (call: Call) => factsIn(call, () => true);

function factsIn({ body }: Call, isWanted: (fact: string) => boolean) {
  const address = text(body.selected_source_url);
  const found = [...notes()].find(([name]) => addressOf(name) === address);
  if (!found) throw new Refusal(400, "This source cannot be read.");
  const [, { title, facts, hearsay }] = found;
  const fields: Record<string, unknown> = {};
  for (const [fact, value] of Object.entries({ ...facts, ...hearsay }).filter(([each]) => isWanted(each))) {
    const [group = "", key] = fact.split(".");
    fields[group] = key ? { ...Object(fields[group]), [key]: value } : value;
  }
  const sourced = Object.keys(facts).filter(isWanted);
  return {
    selected_source_url: address,
    fields,
    field_sources: Object.fromEntries(sourced.map((fact) => [fact, [address]])),
    sources: [{ title, url: address }],
  };
}

/** The notes as a page, for members who open their link. */
export function notesPage(name: string): string | null {
  const found = notes().get(name);
  if (!found) return null;
  const lines = Object.entries(found.facts).map(([fact, value]) => `${fact}: ${[value].flat().join(", ")}`);
  return `${found.title}\n\nMade up for trying out research. Nothing was looked up.\n\n${lines.join("\n")}\n`;
}
