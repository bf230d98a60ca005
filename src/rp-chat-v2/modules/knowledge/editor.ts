/*
 * Draws the form of a knowledge entry and turns the submitted values back into a record. One list
 * of plain fields drives both directions, while holders, links, concealment and locks have their
 * own controls and their own merging. The names of the inputs tie the two halves together: a
 * holder is sent as "holder:" plus the person's id, and the locks share the name lockedFields. The
 * merged record ends in normalizeKnowledge, which decides what values are allowed.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import { capitalise } from "../../../kit/initial";
import { type Choices, choicesOf, options } from "../frame/choice";
import { editorField, type FieldLock, fieldLock } from "../frame/field";
import { applyCheckboxes, type FieldValues } from "../frame/field-values";
import {
  EVIDENCE,
  type Holder,
  IMPORTANCE,
  KINDS,
  KINDS_LABELS,
  type KnowledgeItem,
  LOCKABLE,
  normalizeKnowledge,
  STANCES,
} from "./records";

export interface PersonRef {
  id: string;
  name: string;
}
export interface LinkableRef {
  id: string;
  label: string;
  kind?: string;
}

/** The people and the records to which an entry can refer. */
export interface LinkTargets {
  people: readonly PersonRef[];
  linkables: readonly LinkableRef[];
}

interface Field {
  /**
   * Has to name a field that holds a string, because editedKnowledge writes trimmed text into it.
   */
  name: keyof KnowledgeItem;
  label: string;
  as?: "area" | Choices;
}

/**
 * A field added here is drawn and read back, but is lost on saving unless normalizeKnowledge
 * copies it too. Importance and story date are not in LOCKABLE, so they appear without a lock.
 */
const FIELDS: readonly Field[] = [
  { name: "title", label: "Entry title" },
  { name: "kind", label: "Knowledge classification", as: KINDS.map((kind) => [kind, KINDS_LABELS[kind]]) },
  { name: "summary", label: "Short explanation", as: "area" },
  { name: "details", label: "Additional context", as: "area" },
  { name: "evidence", label: "Evidence status", as: EVIDENCE.map((each) => [each, capitalise(each)] as const) },
  { name: "importance", label: "Significance", as: choicesOf(IMPORTANCE) },
  { name: "storyDate", label: "Story date, if known" },
];

/**
 * Fields not named here start empty. Together with the manual origin that editedKnowledge sets,
 * these defaults satisfy isEstablishedFact, so a new entry saved with them counts as
 * canon-supported. They differ from the fallbacks in normalizeKnowledge, which are theory and
 * speculation.
 */
const NEW: Partial<Record<keyof KnowledgeItem, string>> = {
  kind: "known_information",
  evidence: "explicit",
  importance: "Moderate",
};

/** A new entry has no locks, since there is nothing to protect yet. */
const lockOf = (item: KnowledgeItem | null, name: string): FieldLock | false =>
  item !== null &&
  LOCKABLE.includes(name) && {
    name: "lockedFields",
    value: name,
    isLocked: item.lockedFields.includes(name),
    text: "Protect field from autofill",
    title: "Manual field locks stop later AI processing from overwriting that field; you can still edit it yourself.",
  };

const lock = (item: KnowledgeItem | null, name: string): Markup | false => {
  const options = lockOf(item, name);
  return options && fieldLock(options);
};

export const knowledgeFields = (item: KnowledgeItem | null, { people, linkables }: LinkTargets): Markup => html`
  <div class="skt-formgrid">
    ${FIELDS.map(({ name, label, as }) =>
      editorField({
        id: `skt-field-${name}`,
        name,
        label,
        value: item ? String(item[name]) : (NEW[name] ?? ""),
        as,
        control: { rows: as === "area" && 3, "aria-required": name === "title" && "true" },
        lock: lockOf(item, name),
      }),
    )}
  </div>
  <fieldset class="module-choices">
    <legend>Character knowledge boundaries</legend>
    <p class="muted">Assign knowledge to individuals</p>
    ${people.map(({ id, name }) => {
      const stance = item?.holders.find(({ personId }) => personId === id)?.stance ?? "";
      return html`<label class="skt-holder">
        <span>${name}</span>
        <select ${attributes({
          name: `holder:${id}`,
          "aria-label": `${name} knowledge`,
        })}>${options([["", "Does not know"], ...choicesOf(STANCES)], stance)}</select>
      </label>`;
    })}
    ${lock(item, "holders")}
  </fieldset>
  <fieldset class="module-choices skt-links">
    <legend>Links to existing records</legend>
    ${linkables.map(
      ({ id, label, kind }) =>
        html`<label>
          <input type="checkbox" name="linkedIds" ${attributes({
            value: id,
            checked: item?.linkedIds.includes(id),
          })}>${" "}${label} (${kind || "Record"})
        </label>`,
    )}
    ${lock(item, "linkedIds")}
  </fieldset>
  <fieldset class="module-choices">
    <legend>Spoiler-safe display</legend>
    <label>
      <input type="checkbox" name="restricted" value="yes" ${attributes({ checked: item?.restricted })}> Conceal from
      the player until deliberately revealed
    </label>
    ${lock(item, "restricted")}
  </fieldset>
  <p class="muted">
    A claim can only be treated as established fact when classified as Known Information with explicit/supported
    evidence and an accepted canonical or manual source. Beliefs, rumors, suspicions and theories remain non-factual
    records.
  </p>
`;

export interface EditorInput {
  typed: FieldValues;
  values: FieldValues;
  known: LinkTargets;
  /**
   * Used for a new entry; an edited one keeps the id it has.
   */
  id: string;
  now: string;
}

/**
 * The entry with the values of the form. In a stored entry, only the fields that the member has changed are replaced.
 */
export function editedKnowledge(
  before: KnowledgeItem | null,
  { typed, values, known, id, now }: EditorInput,
): KnowledgeItem {
  // A new entry has no stored values to fall back on, so its untouched defaults have to be read as
  // well. In a stored entry, a field missing from the changes keeps what is stored.
  const changes = before ? typed : values;
  const texts = FIELDS.flatMap(({ name }) => {
    // An emptied field gives an empty string, which replaces the stored text. Undefined means that
    // the field was not submitted, and it is then left out.
    const value = changes[name]?.[0]?.trim();
    return value === undefined ? [] : [[name, value]];
  });
  // Later properties win over the stored entry. What the form does not show, such as the image,
  // the sources and the revision, comes through from the first spread. Links, concealment and
  // locks are read from all values in both cases; an unticked box sends nothing, so a missing
  // restricted means false.
  const [written] = normalizeKnowledge([
    {
      ...before,
      id: before?.id ?? id,
      ...Object.fromEntries(texts),
      holders: changedHolders(before?.holders ?? [], known.people, changes),
      linkedIds: applyCheckboxes(
        before?.linkedIds ?? [],
        known.linkables.map((each) => each.id),
        values.linkedIds,
      ),
      restricted: values.restricted?.includes("yes") === true,
      lockedFields: applyCheckboxes(before?.lockedFields ?? [], before ? LOCKABLE : [], values.lockedFields),
      origin: "manual",
      accepted: true,
      updatedAt: now,
    },
  ]);
  // A record without a usable id is dropped by normalizeKnowledge, which leaves nothing to return.
  if (!written) throw new Error("Host supplied an invalid record");
  return written;
}

/** What people know is only replaced for those for whom the member has changed it. */
function changedHolders(before: readonly Holder[], people: readonly PersonRef[], changes: FieldValues): Holder[] {
  // Has a key for each listed person whose choice is in the changes. "Does not know" is an empty
  // choice and maps to undefined: the key is there, but without a stance.
  const chosen = new Map(
    people.flatMap(({ id }) => {
      const choice = changes[`holder:${id}`]?.[0];
      return choice === undefined ? [] : [[id, STANCES.find((each) => each === choice)] as const];
    }),
  );
  // With p1 knows and p2 believes stored, an empty choice for p1 leaves p2 alone. Choosing
  // suspects for p1 gives p2 believes, then p1 suspects. Holders who are not among the listed
  // people are kept.
  return [
    ...before.filter(({ personId }) => !chosen.has(personId)),
    ...[...chosen].flatMap(([personId, stance]) => (stance ? [{ personId, stance }] : [])),
  ];
}
