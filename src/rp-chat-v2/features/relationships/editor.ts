/*
 * Builds the form fields for a pair of characters and reads the member's changes back out of them.
 * `pairFields` names each control after its field, with `lock_` in front for the lock, and
 * `patchIn` relies on exactly these names.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import type { Typed } from "../frame/typed";
import { type CharacterIdentity, PAIR_FIELDS, type PairField, type PairPatch, type RelationshipPair } from "./pairs";

/** Who is to be joined. Of an existing pair the people stay. */
export const peopleFields = (people: readonly CharacterIdentity[]): Markup =>
  html`${[
    ["a", "First character / Persona"],
    ["b", "Second character / Persona"],
  ].map(
    ([name, label]) =>
      html`<label class="field"><span>${label}</span><select ${attributes({ name, required: true })}><option value="">Choose existing character…</option>${people.map(
        (person) =>
          html`<option value="${person.identityId}">${person.name}${person.kind === "persona" && " · Persona"}</option>`,
      )}</select></label>`,
  )}`;

/**
 * Without a pair the texts are empty and the locks unticked. The line break that opens the
 * textarea is dropped by the HTML parser, so one at the start of the text survives.
 */
export const pairFields = (pair?: RelationshipPair): Markup =>
  html`${PAIR_FIELDS.map((field) => {
    const { name, label } = field;
    const value = pair?.[name] ?? "";
    return html`<div class="field module-field" data-key="${name}"><label for="srl-${name}">${label}</label>${
      "isLine" in field
        ? html`<input type="text" autocomplete="off" ${attributes({ id: `srl-${name}`, name, value })}>`
        : html`<textarea rows="3" ${attributes({ id: `srl-${name}`, name })}>
${value}</textarea>`
    }<label class="module-lock" title="Lock against automatic VESK changes"><input type="checkbox" ${attributes({
      name: `lock_${name}`,
      checked: pair?.locks[name],
      "aria-label": `Lock ${label} against automatic VESK changes`,
    })}> Lock</label></div>`;
  })}`;

/** What the member has changed: texts and locks, each by its field. */
export function patchIn(typed: Typed): { texts: PairPatch; locks: PairPatch } {
  const changed = (prefix: string, read: (values: readonly string[]) => unknown): PairPatch =>
    Object.fromEntries(
      PAIR_FIELDS.flatMap(({ name }): [PairField, unknown][] => {
        // A field that was not changed is left out of the patch. Emptied texts and unticked locks
        // remain, because `[""]` and `[]` are both truthy: they become "" and false.
        const values = typed[`${prefix}${name}`];
        return values ? [[name, read(values)]] : [];
      }),
    );
  return { texts: changed("", ([text]) => text), locks: changed("lock_", (ticked) => ticked.length > 0) };
}
