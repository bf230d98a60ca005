/*
 * Builds the form of a relationship pair and reads it back. Each input takes its name from
 * `PAIR_FIELDS`, and its lock has the same name after `lock_`; `patchIn` looks for exactly these
 * names, so a change on one side needs the same change on the other. The result is a pair of
 * patches, which `applyManualPatch` lays over a record.
 */
import { html, type Markup } from "../../../kit/html";
import { editorField } from "../frame/field";
import type { FieldValues } from "../frame/field-values";
import type { FormDialog } from "../frame/form-dialog";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { type CharacterIdentity, PAIR_FIELDS, type PairField, type PairPatch, type RelationshipPair } from "./pairs";

/** The dialog that adds or edits a pair. */
export const pairEditor = (asked: Pick<FormDialog, "key" | "title" | "body">): FormDialog => ({
  ...asked,
  text: storyOrStandalone(
    "What you write here takes priority, and anything you lock stays unchanged.",
    "Choose existing character identities, not typed names. Manual corrections and field locks are saved for this RP and shared with World Bible.",
  ),
  actions: () => html`<button type="submit" class="btn primary">Save relationship</button>`,
});

/** The fields for the two people of a new pair. They can't be changed later. */
export function peopleFields(people: readonly CharacterIdentity[]): Markup {
  const choices = people.map(
    ({ identityId, name, kind }) => [identityId, kind === "persona" ? `${name} · Persona` : name] as const,
  );
  // The adding dialog reads the answers as `values.a` and `values.b`. The empty choice comes first
  // and matches the initial value, so nobody is chosen in advance.
  const person = (name: string, label: string) =>
    editorField({
      id: `srl-${name}`,
      name,
      label,
      value: "",
      as: [["", "Choose existing character…"], ...choices],
      required: true,
    });
  return html`${person("a", "First character / Persona")}${person("b", "Second character / Persona")}`;
}

/**
 * Without a pair, as when one is added, the texts start empty and `isLocked` is undefined.
 */
export const pairFields = (pair?: RelationshipPair): Markup =>
  html`${PAIR_FIELDS.map((field) => {
    const { name, label } = field;
    const isLine = "isLine" in field;
    return editorField({
      id: `srl-${name}`,
      name,
      label,
      value: pair?.[name] ?? "",
      ...(!isLine && { as: "area", control: { rows: 3 } }),
      lock: {
        name: `lock_${name}`,
        isLocked: pair?.locks[name],
        text: "Lock",
        label: `Lock ${label} against automatic VESK changes`,
        title: "Lock against automatic VESK changes",
      },
      className: "module-field",
    });
  })}`;

/** What the member has changed: texts and locks, each by its field. */
export function patchIn(typed: FieldValues): { texts: PairPatch; locks: PairPatch } {
  const changed = (prefix: string, read: (values: readonly string[]) => unknown): PairPatch =>
    Object.fromEntries(
      PAIR_FIELDS.flatMap(({ name }): [PairField, unknown][] => {
        // A field without an entry stays out of the patch, so the record keeps its value. An empty
        // array still counts as an entry: `{ trust: [""], lock_trust: [] }` gives the text "" and
        // the lock false, which clears both.
        const values = typed[`${prefix}${name}`];
        return values ? [[name, read(values)]] : [];
      }),
    );
  return { texts: changed("", ([text]) => text), locks: changed("lock_", (ticked) => ticked.length > 0) };
}
