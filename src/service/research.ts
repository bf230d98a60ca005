import { webAddress } from "../kit/address";
import { type Fields, isRecord, recordOf, recordsOf, textOf, textsOf, wordOf } from "../kit/read";

/** What the service finds out about a character that has been written about elsewhere. */
export interface Researcher {
  invoke(name: string, body: Fields): Promise<unknown>;
}

export interface Wanted {
  name: string;
  /** Where the character comes from; empty for one of the member's own. */
  source: string;
}

/** A page that may be about the character. */
export interface Source {
  address: string;
  title: string;
  summary: string;
  isRecommended: boolean;
}

/** What a page says of one fact (`identity.age`, or `public_description`), and where it stands. */
export interface Fact {
  fact: string;
  value: unknown;
  sources: string[];
}

export interface Reference {
  title: string;
  url: string;
}

export interface Research {
  facts: Fact[];
  references: Reference[];
  /** The facts that the service says to have looked for; null when it doesn't say that it kept to some. */
  scope: string[] | null;
  /** The page that it has read, where it says so. */
  address: string;
}

const SCOPE = "stage-research-v1";

export async function findSources(researcher: Researcher, wanted: Wanted): Promise<Source[]> {
  const answer = await ask(researcher, { ...wanted, action: "resolve" });
  return recordsOf(answer.candidates).flatMap(({ url, title, summary, recommended }) => {
    const address = webAddress(url);
    return address
      ? {
          address,
          title: textOf(title).trim() || address,
          summary: textOf(summary),
          isRecommended: recommended === true,
        }
      : [];
  });
}

/** Reads these facts, and no others, from the page at the address. */
export const researchFacts = async (
  researcher: Researcher,
  wanted: Wanted,
  address: string,
  facts: readonly string[],
): Promise<Research> =>
  readResearch(
    await ask(researcher, {
      ...wanted,
      action: "autofill",
      selected_source_url: address,
      requested_fields: facts,
      scope_version: SCOPE,
    }),
  );

/** Reads all that the page says. */
export const researchAll = async (researcher: Researcher, wanted: Wanted, address: string): Promise<Research> =>
  readResearch(await ask(researcher, { ...wanted, selected_source_url: address }));

async function ask({ invoke }: Researcher, body: Fields): Promise<Fields> {
  const answer = recordOf(await invoke("zeduzururizi-character-autofill", body));
  if (answer.error) throw new Error(wordOf(answer.error));
  return answer;
}

export function readResearch(answer: unknown): Research {
  const { fields, field_sources, sources, scope_applied, scope_version, processed_fields, selected_source_url } =
    recordOf(answer);
  return {
    facts: valuesIn(recordOf(fields)).map(([fact, value]) => ({
      fact,
      value,
      sources: sourcesOf(fact, field_sources),
    })),
    references: recordsOf(sources).flatMap(({ title, url }) =>
      webAddress(url) ? { title: textOf(title), url: textOf(url) } : [],
    ),
    scope: scope_applied === true && scope_version === SCOPE ? textsOf(processed_fields) : null,
    address: webAddress(selected_source_url),
  };
}

/** Every value with its place, however deep it stands. */
const valuesIn = (fields: Fields, place = ""): [string, unknown][] =>
  Object.entries(fields).flatMap(([name, value]): [string, unknown][] => {
    if (["__proto__", "prototype", "constructor"].includes(name)) return [];
    return isRecord(value) ? valuesIn(value, `${place}${name}.`) : [[place + name, value]];
  });

/** They stand under the fact's whole name, or under its group and key. */
function sourcesOf(fact: string, sources: unknown): string[] {
  const [group = "", key = ""] = fact.split(".");
  const given = own(sources, fact) ?? own(own(sources, group), key);
  return [given].flat().flatMap((address) => webAddress(address) || []);
}

const own = (record: unknown, name: string): unknown =>
  isRecord(record) && Object.hasOwn(record, name) ? record[name] : undefined;
