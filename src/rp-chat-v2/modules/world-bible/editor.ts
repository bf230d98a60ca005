import { attributes, html, type Markup } from "../../../kit/html";
import { type Fields, looseTextOf } from "../../../kit/read";
import { choicesOf } from "../frame/choice";
import { type EditorField, editorField } from "../frame/field";
import { applyCheckboxes, type FieldValues } from "../frame/field-values";
import { storyOrStandalone } from "../frame/story-or-standalone";
import type { WorldBibleCategorySpec, WorldBibleFieldSpec } from "./categories";
import { titleOf, type WorldBibleEntry } from "./entries";

/** The editor's fields for one entry; `known` are the characters that it can be linked to. */
export const entryFields = (
  { fields }: WorldBibleCategorySpec,
  entry: WorldBibleEntry | null,
  known: readonly Fields[],
): Markup => html`
  <div class="swb-form-grid">${fields.map((field) => entryField(field, entry))}</div>
  <fieldset class="module-choices">
    <legend>${storyOrStandalone("Link existing characters", "Link existing characters (stable identity)")}</legend>
    ${
      known.length === 0 &&
      html`<p class="muted">
        ${storyOrStandalone("There’s nobody in the cast yet.", "No characters are supplied by the host yet.")}
      </p>`
    }
    ${known.map((character) => {
      const id = looseTextOf(character.id);
      const checked = entry?.relatedIds.includes(id);
      return html`<label>
        <input type="checkbox" name="relatedIds" ${attributes({ value: id, checked })}>
        ${" "}
        ${titleOf(character) || "Untitled"}
      </label>`;
    })}
  </fieldset>
  <p class="muted">
    Manual changes are authoritative. Protect fields individually. No new character is created by linking one here.
  </p>
`;

const textFor = (entry: WorldBibleEntry | null, key: string): string => {
  if (key === "name" || key === "description") return entry?.[key] ?? "";
  return entry && Object.hasOwn(entry.fields, key) ? looseTextOf(entry.fields[key]) : "";
};

/** How long a text can get. A stored text that is longer is kept whole. */
const LIMITS: Readonly<Record<string, number>> = { text: 260, textarea: 6000 };

const controlOf = (type: string): EditorField["as"] => {
  if (type === "text") return undefined;
  return type === "textarea" ? "area" : choicesOf(type.slice("select:".length).split("|"));
};

/** Labels for use in a story, where members never see an id. */
const STORY_LABELS: Readonly<Record<string, string>> = {
  "Who knows? (established IDs)": "Who knows?",
  "Member IDs / roles": "Members and their roles",
  "Character / object ID": "Character or object",
};

function entryField(field: WorldBibleFieldSpec, entry: WorldBibleEntry | null): Markup {
  const { key, type, required } = field;
  const label = storyOrStandalone(STORY_LABELS[field.label] ?? field.label, field.label);
  const value = textFor(entry, key);
  const limit = LIMITS[type];
  return editorField({
    id: `swb-${key}`,
    name: key,
    label,
    value,
    as: controlOf(type),
    required: required && !lacks(entry, key),
    control: { maxlength: limit && Math.max(limit, value.length) },
    lock: {
      name: "lockedFields",
      value: key,
      isLocked: entry?.lockedFields.includes(key),
      text: "Protect",
      label: `Protect ${label}`,
      title: "Prevent automatic overwrites of this field",
    },
    className: "module-field",
  });
}

/** Whether a stored entry already lacks this field. Then the field isn't required. */
const lacks = (entry: WorldBibleEntry | null, key: string): boolean => entry !== null && textFor(entry, key) === "";

/** The first required field that would be empty. */
export const missingField = (
  { fields }: WorldBibleCategorySpec,
  values: FieldValues,
  before: WorldBibleEntry | null,
): WorldBibleFieldSpec | undefined =>
  fields.find(({ key, required }) => required && !lacks(before, key) && !values[key]?.[0]?.trim());

export interface EditorInput {
  typed: FieldValues;
  values: FieldValues;
  /** The ids of the characters for which the editor had a box. */
  known: readonly string[];
  /** The id for a new entry. */
  id: string;
  now: string;
}

/**
 * The entry with the values of the form. In a stored entry, only the fields that the member has changed are replaced: a
 * list in the form may lack the stored option.
 */
export function editedEntry(
  { id: category, fields }: WorldBibleCategorySpec,
  before: WorldBibleEntry | null,
  { typed, values, known, id, now }: EditorInput,
): WorldBibleEntry {
  const changes = before ? typed : values;
  const text = (key: string) => changes[key]?.[0]?.trim();
  const keys = fields.map(({ key }) => key);
  const others = keys
    .filter((key) => key !== "name" && key !== "description")
    .flatMap((key) => {
      const value = text(key);
      return value === undefined ? [] : [[key, value] as const];
    });
  return {
    id: before?.id ?? id,
    category,
    name: text("name") ?? before?.name ?? "",
    description: text("description") ?? before?.description ?? "",
    fields: { ...before?.fields, ...Object.fromEntries(others) },
    relatedIds: applyCheckboxes(before?.relatedIds ?? [], known, values.relatedIds),
    lockedFields: applyCheckboxes(before?.lockedFields ?? [], keys, values.lockedFields),
    source: "manual",
    active: before?.active ?? true,
    updatedAt: now,
    image: before?.image ?? "",
  };
}
