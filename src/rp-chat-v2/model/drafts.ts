import { recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import type { RpData } from "./story-data";
import type { RpHealth } from "./types";

/**
 * What is typed and not yet sent or submitted, kept for each RP in this tab. A store that refuses is reported and holds
 * nothing up.
 */
export interface Drafts {
  read(rpId: string): string;
  /** Answers whether the text was kept. */
  keep(rpId: string, text: string): boolean;
  readForms(rpId: string): FormDrafts;
  keepForms(rpId: string, forms: FormDrafts): boolean;
}

type FormDrafts = RpData["formDrafts"];

export const draftsIn = (storage: Store | null, health: RpHealth): Drafts => ({
  read: (rpId) => storage?.read(keyOf(rpId)) ?? "",
  keep: (rpId, text) =>
    !storage || health.draft(() => (text ? storage.write(keyOf(rpId), text) : storage.remove(keyOf(rpId)))),
  readForms: (rpId) => (storage ? readJson(storage, formsKeyOf(rpId), readFormDrafts) : {}),
  keepForms(rpId, forms) {
    if (!storage) return true;
    const isEmpty = Object.values(forms).every((values) => Object.keys(values).length === 0);
    return isEmpty ? storage.remove(formsKeyOf(rpId)) : writeJson(storage, formsKeyOf(rpId), forms);
  },
});

const keyOf = (rpId: string): string => `rerozora.draft.${rpId}`;
const formsKeyOf = (rpId: string): string => `rerozora.form-drafts.${rpId}`;

const readFormDrafts = (kept: unknown): FormDrafts =>
  mapped(recordOf(kept), (values) => mapped(recordOf(values), (text) => textOf(text)));

const mapped = <Value>(record: object, read: (value: unknown) => Value): Record<string, Value> =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, read(value)]));
