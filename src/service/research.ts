import { webAddress } from "../kit/address";
import { type Fields, isRecord, looseTextOf, recordOf, recordsOf, textOf, textsOf } from "../kit/read";

/** Sends requests to the service that looks up characters from existing works on the web. */
export interface Researcher {
  invoke(name: string, body: Fields): Promise<unknown>;
}

export interface WantedCharacter {
  name: string;
  /** The work that the character comes from; empty for a character of the member's own. */
  source: string;
}

/** A web page that may be about the character. */
export interface Source {
  address: string;
  title: string;
  summary: string;
  isRecommended: boolean;
}

/** What was found about one fact (such as `identity.age` or `public_description`), and the pages that say so. */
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
  /** The facts that the service has looked for. Null if it doesn't confirm that it kept to the requested ones. */
  scope: string[] | null;
  /** The page that the service has read; empty if it doesn't say. */
  address: string;
}

const SCOPE = "stage-research-v1";

export async function findSources(researcher: Researcher, wanted: WantedCharacter): Promise<Source[]> {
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

/** Looks for these facts only, on the page at the address. */
export const researchFacts = async (
  researcher: Researcher,
  wanted: WantedCharacter,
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

/** Looks for every fact on the page. */
export const researchAll = async (
  researcher: Researcher,
  wanted: WantedCharacter,
  address: string,
): Promise<Research> => readResearch(await ask(researcher, { ...wanted, selected_source_url: address }));

async function ask({ invoke }: Researcher, body: Fields): Promise<Fields> {
  const answer = recordOf(await invoke("zeduzururizi-character-autofill", body));
  if (answer.error) throw new Error(looseTextOf(answer.error));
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

/** Each value with its path, such as `identity.age`, from all levels of the record. */
const valuesIn = (fields: Fields, place = ""): [string, unknown][] =>
  Object.entries(fields).flatMap(([name, value]): [string, unknown][] => {
    if (["__proto__", "prototype", "constructor"].includes(name)) return [];
    return isRecord(value) ? valuesIn(value, `${place}${name}.`) : [[place + name, value]];
  });

/** The pages that name a fact. They are listed under its whole name, or under its group and then its key. */
function sourcesOf(fact: string, sources: unknown): string[] {
  const [group = "", key = ""] = fact.split(".");
  const given = own(sources, fact) ?? own(own(sources, group), key);
  return [given].flat().flatMap((address) => webAddress(address) || []);
}

const own = (record: unknown, name: string): unknown =>
  isRecord(record) && Object.hasOwn(record, name) ? record[name] : undefined;
