/*
 * Draws the form for editing one character and turns the typed values back into a character. A
 * single table of fields drives the inputs, the lock boxes and the reading back, so the three stay
 * in step. The dialog draws its body from the current character, while editedMember lays the typed
 * values over the member it is given and throws when the name or portrait is unusable. It returns
 * a new object and leaves storing it to the caller.
 */
import type { Attributes } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { looseTextOf } from "../../../kit/read";
import { editorField, fieldLock } from "../frame/field";
import { editorKey, type FieldValues } from "../frame/field-values";
import type { FormDialog } from "../frame/form-dialog";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { type CastMember, identityKey } from "./cast";

interface EditorField {
  /**
   * The same name serves as the input's name, as the end of its id, as the key in lockFields and,
   * after "lock_", as the name of the lock box. Renaming one therefore affects reading as well as
   * drawing.
   */
  name: "name" | "role" | "notes" | "details" | "background" | "portrait";
  label: string;
  /** The label of the field's lock. */
  short: string;
  /**
   * The maxlength of the input, unless the stored text is already longer.
   */
  limit: number;
  as?: "area";
  required?: boolean;
  control?: Attributes;
}

const FIELDS: readonly EditorField[] = [
  { name: "name", label: "Character Name", short: "Name", limit: 120, required: true },
  { name: "role", label: "Role (not scene presence)", short: "Role", limit: 140 },
  { name: "notes", label: "RP Character Notes", short: "RP Notes", limit: 2500, as: "area" },
  { name: "details", label: "Character Details", short: "Details", limit: 3000, as: "area" },
  { name: "background", label: "Established Background", short: "Background", limit: 5000, as: "area" },
  {
    name: "portrait",
    label: "Portrait URL (optional)",
    short: "Portrait",
    limit: 2000,
    control: { placeholder: "https://...", inputmode: "url" },
  },
];

/**
 * Details and background sit inside the loosely typed profile and need converting to text; the
 * other fields are strings on the member itself.
 */
const textIn = (member: CastMember, field: EditorField["name"]): string =>
  field === "details" || field === "background" ? looseTextOf(member.profile[field]) : member[field];

/** `now` returns the character as they are now. */
export const castEditor = (member: CastMember, now: () => CastMember): FormDialog => ({
  key: editorKey(identityKey(member), member.name),
  formId: "scc-edit-form",
  title: `Edit ${member.name}`,
  // Asks for the character again at each drawing, whereas the key and title stay as they were when
  // the dialog was created.
  body: () => editorFields(now()),
  actions: () => html`<button type="submit" class="btn primary scc-primary">Save Character Details</button>`,
});

/**
 * A stored text longer than its limit raises the maxlength to its own length, so it still fits its
 * input: notes of 2,600 characters get 2,600 instead of 2,500. A field's own control attributes
 * are spread last and would win over that maxlength.
 */
const editorFields = (member: CastMember): Markup =>
  html`
    ${FIELDS.map(({ name, label, limit, as, required, control }) => {
      const value = textIn(member, name);
      const maxlength = Math.max(limit, value.length);
      return editorField({
        id: `scc-field-${name}`,
        name,
        label,
        value,
        as,
        required,
        control: { maxlength, ...control },
      });
    })}
    <fieldset class="module-choices">
      <legend>Protect individual fields from automatic changes</legend>
      ${FIELDS.map(({ name, short }) =>
        fieldLock({ name: `lock_${name}`, isLocked: member.lockFields[name] === true, text: short, className: "" }),
      )}
    </fieldset>
    <p class="muted">
      These locks protect character information, <em>not</em> scene presence. VESK tracks presence automatically.
      ${storyOrStandalone(
        "What you write here takes priority, in the World Bible too.",
        "Manual edits are authoritative and will sync to World Bible through the host adapter.",
      )}
    </p>
  `;

/** The character with what the member has changed in the editor. */
export function editedMember(
  member: CastMember,
  typed: FieldValues,
  isPicture: (address: string) => boolean,
): CastMember {
  // A field absent from the typed values keeps its stored text, but a cleared one becomes empty,
  // because ?? passes over undefined and not "". So ["  Ally "] gives "Ally", [""] gives "", and
  // no entry gives the member's present role.
  const text = (name: EditorField["name"]) => typed[name]?.[0]?.trim() ?? textIn(member, name);
  if (!text("name")) throw new Error("Name cannot be empty.");
  const portrait = text("portrait");
  // The address is checked only if the form supplied one, so an untouched stored portrait never
  // blocks saving. An empty address passes, since the portrait is optional.
  if (typed.portrait && portrait && !isPicture(portrait)) {
    throw new Error("Use a valid HTTPS image URL or an existing asset path.");
  }
  // An empty list means the box was shown and left unticked, which unlocks the field; a missing
  // entry means there is no answer, and the stored lock stays.
  const isLocked = (name: string) => {
    const box = typed[`lock_${name}`];
    return box ? box.length > 0 : member.lockFields[name] === true;
  };
  // The spreads come first so that whatever the editor doesn't cover survives: other member
  // properties, profile entries such as bio, and locks under other names.
  return {
    ...member,
    name: text("name"),
    role: text("role"),
    notes: text("notes"),
    portrait,
    profile: { ...member.profile, details: text("details"), background: text("background") },
    lockFields: { ...member.lockFields, ...Object.fromEntries(FIELDS.map(({ name }) => [name, isLocked(name)])) },
  };
}
