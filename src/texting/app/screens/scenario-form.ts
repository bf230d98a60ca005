import { eachOf, type Fields, recordOf, textOf, textsOf } from "../../../kit/read";
import type { TextingSources } from "../../core/records";
import type { OpenScenario } from "../scenarios";
import { relationshipsIn } from "./relationships";

const EMPTY = {
  title: "",
  description: "",
  characters: [] as string[],
  /** Empty if an edited scenario keeps its own persona. */
  persona: "",
  rating: "",
  background: false,
  limit: "5",
  group: true,
  groupTitle: "",
  secrets: {} as Record<string, string>,
  knowledge: "",
  relationships: "",
};
export type ScenarioForm = typeof EMPTY;

/** Only what the member has changed in the form. Everything else is taken from the scenario at the time of saving. */
export type FormChanges = Partial<ScenarioForm>;

export function storedForm(edited: OpenScenario | null, { personas }: TextingSources): ScenarioForm {
  const usual = personas.find(({ is_default }) => is_default) ?? personas[0];
  if (!edited) return { ...EMPTY, persona: usual?.id ?? "" };
  const { scenario, participants, threads } = edited;
  return {
    ...EMPTY,
    title: scenario.title,
    description: scenario.description,
    characters: participants.map(({ content_id }) => content_id).filter(Boolean),
    persona: personas.find(({ name }) => name === scenario.persona_snapshot.name)?.id ?? "",
    rating: scenario.rating,
    background: scenario.background_enabled === true,
    limit: String(scenario.background_limit ?? 5),
    // Otherwise each save would create another group.
    group: !threads.some(({ kind }) => kind === "group"),
  };
}

/** The form as the member sees it. Characters who already take part can't be removed. */
export const applyChanges = (stored: ScenarioForm, changes: FormChanges): ScenarioForm => ({
  ...stored,
  ...changes,
  characters: [...new Set([...stored.characters, ...(changes.characters ?? [])])],
});

/** Adds a change. A field that has its stored value again no longer counts as changed. */
export function withChange(stored: ScenarioForm, changes: FormChanges, change: FormChanges): FormChanges {
  const all = Object.entries({ ...changes, ...change });
  return Object.fromEntries(all.filter(([name, value]) => value !== stored[name as keyof ScenarioForm]));
}

/** Reads the changes that were kept on this device. */
export function readChanges(kept: unknown): FormChanges {
  const given = recordOf(kept);
  const read = (name: string, usual: unknown): unknown => {
    if (name === "characters") return textsOf(given[name]);
    if (name === "secrets") return eachOf(given[name], textOf);
    return typeof usual === "boolean" ? given[name] === true : textOf(given[name]);
  };
  const names = Object.entries(EMPTY).filter(([name]) => Object.hasOwn(given, name));
  return Object.fromEntries(names.map(([name, usual]) => [name, read(name, usual)]));
}

/** The form in the format of the service. Throws an error that tells the member what is wrong in it. */
export function toRequest(form: ScenarioForm): Fields {
  if (!form.rating) throw new Error("Choose SFW or NSFW.");
  const secrets = Object.entries(form.secrets).flatMap(([character, secret]) =>
    secret.trim() ? [[character, [secret.trim()]]] : [],
  );
  return {
    title: form.title,
    description: form.description,
    character_ids: form.characters,
    persona_id: form.persona,
    rating: form.rating,
    background_enabled: form.background,
    background_limit: Number(form.limit) || 0,
    group_chat: form.group,
    group_title: form.groupTitle,
    knowledge: form.knowledge
      .split("\n")
      .map((line) => line.trim())
      .filter(Boolean),
    relationships: relationshipsIn(form.relationships),
    secrets: Object.fromEntries(secrets),
  };
}
