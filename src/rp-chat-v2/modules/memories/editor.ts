/*
 * Builds the form for a story memory and turns the submitted values back into a memory. Both
 * directions share the field names, including one made-up name for each person's perspective, so a
 * name must change on both sides at once. A stored memory is the base of the result and is
 * overlaid with what was changed; a new one takes all values of the form. The result is normalized
 * but not checked for missing fields, which is left to the caller.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import { isCalendarDate } from "../../../kit/local-time";
import { choicesOf } from "../frame/choice";
import { type EditorField, editorField, type FieldLock, fieldLock } from "../frame/field";
import { applyCheckboxes, type FieldValues } from "../frame/field-values";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { MEMORY_LOCKS } from "./locks";
import {
  DEFAULT_ILLUSTRATION,
  ILLUSTRATIONS,
  MEMORY_TYPES,
  type MemoryPerson,
  normalizeMemory,
  SIGNIFICANCE,
  type StoryMemory,
} from "./records";

/**
 * The same list decides which text fields get a lock and which lock boxes are read back from the
 * form.
 */
const LOCKABLE = Object.keys(MEMORY_LOCKS);

/**
 * These values only fill the form. A new memory gets them back through the submitted values, not
 * from here.
 */
const NEW: Pick<StoryMemory, "type" | "significance" | "image"> & Partial<StoryMemory> = {
  type: "Conversation",
  significance: "Moderate",
  image: "campfire.webp",
};

/**
 * Enter in a line of text presses the form's first button. This one does nothing: otherwise Enter in the first line
 * would save a long form that the member has only begun.
 */
const NO_SAVE_BY_ENTER = html`<button type="submit" disabled hidden></button>`;

/**
 * Draws the form for a stored memory, or with the defaults if it is null. A title longer than 140
 * characters raises the limit to its own length, so a stored title of 200 still fits. A date in
 * words can't be shown in a date field, which therefore stays empty while a hint quotes the words.
 */
export function memoryFields(memory: StoryMemory | null, people: readonly MemoryPerson[]): Markup {
  const shown = memory ?? NEW;
  const { title = "", summary = "", date = "", evidenceKind = "fact", perspectives = {} } = shown;
  // All locks share one field name and differ in value, so the form yields them as one list of
  // protected fields.
  const lockOf = (name: string): FieldLock => ({
    name: "lockedFields",
    value: name,
    isLocked: shown.lockedFields?.includes(name),
    text: "Protect",
    label: `Protect ${MEMORY_LOCKS[name]} from automatic changes`,
    title: "Protect individual fields from VESK updates",
  });
  // Fields outside the lockable list get false instead of a lock. The further settings come last
  // and can replace any of the defaults.
  const field = (name: string, label: string, value: string, more: Partial<EditorField> = {}) =>
    editorField({
      id: `smm-new-${name}`,
      name,
      label,
      value,
      lock: LOCKABLE.includes(name) && lockOf(name),
      className: "module-field",
      ...more,
    });
  return html`
    ${NO_SAVE_BY_ENTER}
    ${field("title", "Title", title, {
      control: {
        maxlength: Math.max(140, title.length),
        placeholder: "e.g. A conversation after the mission",
        "aria-required": "true",
      },
    })}
    <div class="smm-pair">
      ${field("type", "Memory type", shown.type, { as: choicesOf(MEMORY_TYPES) })}
      ${field("significance", "Significance", shown.significance, { as: choicesOf(SIGNIFICANCE) })}
    </div>
    <div class="field-columns">
      ${field("date", "Date (if established)", isCalendarDate(date) ? date : "", {
        as: "date",
        hint: date !== "" && !isCalendarDate(date) && html`<p class="field-hint">The story says: ${date}</p>`,
      })}
      ${field("image", "Illustration", shown.image || DEFAULT_ILLUSTRATION, { as: ILLUSTRATIONS })}
    </div>
    ${field("summary", "Event / experience", summary, {
      as: "area",
      control: { placeholder: "Record only what the story established", "aria-required": "true" },
    })}
    ${field("evidenceKind", "Evidence type", evidenceKind, { as: EVIDENCE })}
    ${boxes("participants", "Who participated?", people, shown.participants)}
    ${boxes("whoRemembers", "Who remembers this?", people, shown.whoRemembers, fieldLock(lockOf("whoRemembers")))}
    <fieldset class="module-voices">
      <legend>Individual perspectives (optional for factual events)</legend>
      ${fieldLock(lockOf("perspectives"))}
      ${people.map(({ id, name }) =>
        editorField({
          id: `smm-new-${perspectiveOf(id)}`,
          name: perspectiveOf(id),
          label: name,
          value: (Object.hasOwn(perspectives, id) && perspectives[id]) || "",
          as: "area",
          control: { rows: 2, placeholder: `Only what ${name} remembers or believes` },
        }),
      )}
    </fieldset>
    <label class="module-lock">
      <input type="checkbox" name="isPrivate" value="yes" ${attributes({ checked: shown.isPrivate })}> Hidden /
      spoiler-sensitive — requires deliberate reveal
    </label>
    <p class="muted">
      ${storyOrStandalone(
        "Beliefs and mistaken memories don’t become facts in the World Bible.",
        "Memory metadata and source provenance will remain with the host's existing record. Separate beliefs must not be automatically promoted to factual World Bible canon.",
      )}
    </p>
  `;
}

const EVIDENCE = [
  ["fact", "Established event (objective)"],
  ["perspective", "Character's personal interpretation (subjective)"],
] as const;

/**
 * The prefix keeps a person's id apart from the other fields: somebody with the id "title" gets
 * "perspectives:title".
 */
const perspectiveOf = (person: string): string => `perspectives:${person}`;

/**
 * Every box of a group has the same name and a person's id as its value, so the group is read back
 * as a list of ids.
 */
const boxes = (
  name: string,
  label: string,
  people: readonly MemoryPerson[],
  ticked: readonly string[] = [],
  more?: Markup,
): Markup =>
  html`<fieldset class="${name === "whoRemembers" ? "module-choices is-needed" : "module-choices"}" data-key="${name}">
    <legend>${label}</legend>
    ${more}
    ${people.map(
      ({ id, name: person, isPersona }) =>
        html`<label data-key="${id}">
          <input type="checkbox" ${attributes({ name, value: id, checked: ticked.includes(id) })}> ${person}
          ${isPersona && " · Persona"}
        </label>`,
    )}
  </fieldset>`;

export interface EditorInput {
  /**
   * The fields that the member has changed. They are the source of texts and perspectives if the
   * memory is already stored.
   */
  typed: FieldValues;
  /**
   * All values of the form. Checkboxes are read from here even for a stored memory.
   */
  values: FieldValues;
  /**
   * These must be the people whose boxes and perspectives the form offered.
   */
  people: readonly MemoryPerson[];
  /** The id for a new memory. */
  id: string;
  now: string;
}

/**
 * The fields that hold one text each. Lists, perspectives and the private mark are put together
 * separately.
 */
const TEXTS = ["title", "summary", "type", "significance", "date", "image", "evidenceKind"];

/**
 * The memory with the values of the form. In a stored one, only the fields that the member has changed are replaced.
 */
export function editedMemory(before: StoryMemory | null, { typed, values, people, id, now }: EditorInput): StoryMemory {
  // A stored date such as "The third winter" survives here: its field was shown empty but not
  // changed, so it isn't among the typed values.
  const changes = before ? typed : values;
  // Gives undefined for a field that isn't among the changes, but an empty text for one that was
  // emptied. The steps below rely on this difference.
  const text = (name: string) => changes[name]?.[0]?.trim();
  const texts = TEXTS.map((name) => [name, text(name)] as const).filter(([, words]) => words !== undefined);
  const everybody = people.map((person) => person.id);
  const ticked = (name: "participants" | "whoRemembers") =>
    applyCheckboxes(before?.[name] ?? [], everybody, values[name]);
  // Starts from the stored perspectives, so those of people without a field in this form are kept.
  const perspectives = new Map(Object.entries(before?.perspectives ?? {}));
  for (const person of everybody) {
    // Words replace the perspective, an emptied field removes it, and an unchanged one leaves it
    // alone.
    const words = text(perspectiveOf(person));
    if (words) perspectives.set(person, words);
    else if (words === "") perspectives.delete(person);
  }
  // The order counts: the stored memory comes first, and everything after it wins. Each edit marks
  // the memory as manual and gives it a new time, even if no text has changed.
  return normalizeMemory({
    ...before,
    ...Object.fromEntries(texts),
    id: before?.id ?? id,
    participants: ticked("participants"),
    whoRemembers: ticked("whoRemembers"),
    perspectives: Object.fromEntries(perspectives),
    lockedFields: applyCheckboxes(before?.lockedFields ?? [], LOCKABLE, values.lockedFields),
    isPrivate: values.isPrivate?.length === 1,
    origin: "manual",
    updatedAt: now,
  });
}
