/*
 * Builds the form for a story memory and turns what was entered back into a memory. The two halves
 * are joined only by the control names: `memoryFields` writes them, and `writtenMemory` looks the
 * same names up in `typed` and `values`. A new memory takes everything the form holds, while a
 * stored one takes only changed texts, so that newer data in the other fields survives. Nothing is
 * saved or remembered here.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import { type Typed, tickedOver } from "../frame/typed";
import {
  ILLUSTRATIONS,
  MEMORY_TYPES,
  type MemoryPerson,
  normalizedMemory,
  SIGNIFICANCE,
  type StoryMemory,
  USUAL_ILLUSTRATION,
} from "./records";

/** Fields that a member can protect one by one. */
const LOCKABLE = ["title", "summary", "whoRemembers", "perspectives", "date"];

/**
 * These defaults stand in the form untouched, so they do not count as typed. That is why
 * `writtenMemory` reads `values` for a new memory.
 */
const NEW: Pick<StoryMemory, "type" | "significance" | "image"> & Partial<StoryMemory> = {
  type: "Conversation",
  significance: "Moderate",
  image: "campfire.webp",
};

/** The form is long, and Enter in its first line would save the rest unseen: it presses the first button, which does nothing. */
const NO_SAVE_BY_ENTER = html`<button type="submit" disabled hidden></button>`;

/**
 * Checks the shape and not the calendar: "2024-06-31" passes, "late spring" does not. A date input
 * cannot hold words, so `memoryFields` leaves it empty and shows them as a hint; as long as the
 * member does not touch the input, the stored words stay.
 */
const isDay = (date: string): boolean => /^\d{4}-\d\d-\d\d$/.test(date);

export function memoryFields(memory: StoryMemory | null, people: readonly MemoryPerson[]): Markup {
  const shown = memory ?? NEW;
  const { title = "", summary = "", date = "", evidenceKind = "fact", perspectives = {} } = shown;
  const locked = shown.lockedFields ?? [];
  // Adds the lock for lockable names. `whoRemembers` and `perspectives` are lockable too but are
  // drawn as groups outside this helper, so they bring their own lock.
  const field = (name: string, label: string, control: Markup) =>
    html`<div class="field module-field" data-key="${name}"><label for="smm-new-${name}">${label}</label>${control}${
      LOCKABLE.includes(name) && lock(name, locked)
    }</div>`;
  const list = (name: string, label: string, options: readonly Option[], chosen: string) =>
    field(name, label, select(name, options, chosen));
  // The title limit grows with a stored title: one of 200 characters gets 200 instead of 140 and
  // can still be edited. In a textarea the line break right after the opening tag is dropped by
  // the HTML parser; without it, text that begins with an empty line would lose that line.
  return html`${NO_SAVE_BY_ENTER}${field(
    "title",
    "Title",
    html`<input type="text" id="smm-new-title" name="title" autocomplete="off" ${attributes({
      value: title,
      maxlength: Math.max(140, title.length),
      placeholder: "e.g. A conversation after the mission",
    })}>`,
  )}<div class="smm-pair">${list("type", "Memory type", MEMORY_TYPES, shown.type)}${list(
    "significance",
    "Significance",
    SIGNIFICANCE,
    shown.significance,
  )}</div><div class="field-columns">${field(
    "date",
    "Date (if established)",
    html`<input type="date" id="smm-new-date" name="date" ${attributes({ value: isDay(date) ? date : "" })}>${
      date && !isDay(date) && html`<p class="field-hint">The story says: ${date}</p>`
    }`,
  )}${list("image", "Illustration", ILLUSTRATIONS, shown.image || USUAL_ILLUSTRATION)}</div>
  ${field(
    "summary",
    "Event / experience",
    html`<textarea id="smm-new-summary" name="summary" rows="4" placeholder="Record only what the story established">
${summary}</textarea>`,
  )}
  ${list("evidenceKind", "Evidence type", EVIDENCE, evidenceKind)}
  ${boxes("participants", "Who participated?", people, shown.participants)}
  ${boxes("whoRemembers", "Who remembers this?", people, shown.whoRemembers, lock("whoRemembers", locked))}
  <fieldset class="module-voices"><legend>Individual perspectives (optional for factual events)</legend>${lock("perspectives", locked)}${people.map(
    ({ id, name }) =>
      html`<label class="field" data-key="${id}"><span>${name}</span><textarea rows="2" ${attributes({
        name: perspectiveOf(id),
        placeholder: `Only what ${name} remembers or believes`,
      })}>
${Object.hasOwn(perspectives, id) && perspectives[id]}</textarea></label>`,
  )}</fieldset>
  <label class="module-lock"><input type="checkbox" name="isPrivate" value="yes" ${attributes({ checked: shown.isPrivate })}> Hidden / spoiler-sensitive — requires deliberate reveal</label>
  <p class="muted">Memory metadata and source provenance will remain with the host's existing record. Separate beliefs must not be automatically promoted to factual World Bible canon.</p>`;
}

const EVIDENCE = [
  ["fact", "Established event (objective)"],
  ["perspective", "Character's personal interpretation (subjective)"],
] as const;

/**
 * Used by the form and by `writtenMemory`, so both agree on one field per person: the id "p1"
 * gives "perspectives:p1".
 */
const perspectiveOf = (person: string): string => `perspectives:${person}`;

type Option = string | readonly [value: string, label: string];

/**
 * If `chosen` is not among the options, none is marked and the browser shows the first. For a
 * stored memory that display alone changes nothing, because only typed fields are taken.
 */
const select = (name: string, options: readonly Option[], chosen: string): Markup =>
  html`<select id="smm-new-${name}" name="${name}">${options.map((option) => {
    const [value, label] = typeof option === "string" ? [option, option] : option;
    return html`<option ${attributes({ value, selected: value === chosen })}>${label}</option>`;
  })}</select>`;

/**
 * All the locks share the name `lockedFields` and differ by value, so the ticked ones arrive
 * together as one list of field names.
 */
const lock = (name: string, locked: readonly string[]): Markup =>
  html`<label class="module-lock" title="Protect individual fields from VESK updates"><input type="checkbox" name="lockedFields" ${attributes(
    { value: name, checked: locked.includes(name), "aria-label": `Protect ${name} from automatic changes` },
  )}> Protect</label>`;

/**
 * Only the people passed in get a box. `tickedOver` is therefore given the former list and the
 * offered ids as well as the ticks, so that an unticked box can be told from one that was not
 * there.
 */
const boxes = (
  name: string,
  label: string,
  people: readonly MemoryPerson[],
  ticked: readonly string[] = [],
  more?: Markup,
): Markup =>
  html`<fieldset class="module-choices" data-key="${name}"><legend>${label}</legend>${more}${people.map(
    ({ id, name: person, isPersona }) =>
      html`<label data-key="${id}"><input type="checkbox" ${attributes({ name, value: id, checked: ticked.includes(id) })}> ${person}${isPersona && " · Persona"}</label>`,
  )}</fieldset>`;

export interface Written {
  /**
   * `typed` has only what the member changed, `values` has what the form holds altogether.
   */
  typed: Typed;
  values: Typed;
  people: readonly MemoryPerson[];
  /** For a new memory. */
  id: string;
  now: string;
}

const TEXTS = ["title", "summary", "type", "significance", "date", "image", "evidenceKind"];

/** The memory with what the member wrote. Of a stored one only changed fields are taken. */
export function writtenMemory(before: StoryMemory | null, { typed, values, people, id, now }: Written): StoryMemory {
  // If the member changes the title while the host updates the summary, `typed` has the title
  // alone and the newer summary stays.
  const changes = before ? typed : values;
  // Undefined means the field was not changed or not there; an empty string means the member
  // emptied it. The lines below depend on that difference.
  const text = (name: string) => changes[name]?.[0]?.trim();
  // Undefined has to go, or spreading it would overwrite the stored text. An emptied field stays
  // in as "" and does overwrite.
  const texts = TEXTS.map((name) => [name, text(name)] as const).filter(([, words]) => words !== undefined);
  const everybody = people.map((person) => person.id);
  const ticked = (name: "participants" | "whoRemembers") => tickedOver(before?.[name] ?? [], everybody, values[name]);
  // Starts from all stored perspectives, so people without a field in the form keep theirs. With
  // p1 "A" and p2 "B" stored, typing " C " for p1 and emptying p2 leaves only p1 "C".
  const perspectives = new Map(Object.entries(before?.perspectives ?? {}));
  for (const person of everybody) {
    const words = text(perspectiveOf(person));
    if (words) perspectives.set(person, words);
    else if (words === "") perspectives.delete(person);
  }
  // The order of the spreads counts: stored fields first, changed texts over them, then what is
  // set on every save. A stored memory keeps its own id, and the offered one serves only a new
  // memory. `isPrivate` is a single checkbox, so one value means ticked and none means unticked.
  return normalizedMemory({
    ...before,
    ...Object.fromEntries(texts),
    id: before?.id ?? id,
    participants: ticked("participants"),
    whoRemembers: ticked("whoRemembers"),
    perspectives: Object.fromEntries(perspectives),
    lockedFields: tickedOver(before?.lockedFields ?? [], LOCKABLE, values.lockedFields),
    isPrivate: values.isPrivate?.length === 1,
    origin: "manual",
    updatedAt: now,
  });
}
