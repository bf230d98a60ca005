/*
 * Mounts the creator's step for who a persona is, from the name and age to origins and education.
 * Two tables of rows drive it: the same rows draw the inputs, tie them to the record and give the
 * published list of field names. A field added to one of the tables therefore appears in all
 * three.
 */
import { type Mountable, type StepController, type StepOptions, step } from "../../creators/shared/mounted-step";
import { notEmpty, recordForm, withAllFields } from "../../creators/shared/record-form";
import {
  cardHead,
  closingNote,
  type Form,
  fieldsMarkup,
  line,
  type Row,
  sheetRows,
  wideLine,
} from "../../creators/shared/step-cards";
import { draw, html, type Markup } from "../../kit/html";
import { publish } from "../../kit/publish";
import { textOf } from "../../kit/read";
import { ageFault } from "../age-faults";
import { inAllPlaces } from "../persona-record";
import { GENDERS, labelOf } from "./options";

/**
 * Written out by hand because the name lies at the top of the record, outside the profile's
 * groups. It is also the one field here that may not be empty.
 */
const NAME: Row = {
  path: "name",
  key: "name",
  group: "",
  label: "Persona Name",
  hint: "E.g. Mira",
  limit: 120,
  fault: notEmpty("Enter a name to continue."),
};

/**
 * Only the profile rows go through inAllPlaces, not the name. The full name lists a second path of
 * its own in "also", and a stored gender is shown by its label from GENDERS.
 */
const ESSENTIALS = [
  NAME,
  ...sheetRows("profile", "identity", {
    full_name: line("Full or canonical name", { limit: 200, also: ["profile.full_name"] }),
    age: line("E.g. 31", { limit: 80, fault: ageFault }),
    pronouns: line("she/her, he/him, they/them…", { limit: 100 }),
    gender: line("How your persona identifies", { limit: 120, shownAs: (value) => labelOf(GENDERS, textOf(value)) }),
    occupation: line("Their job, role or calling", { limit: 240 }),
  }).map(inAllPlaces),
];

const ORIGINS = sheetRows("profile", "identity", {
  aliases: wideLine("Other names people use", { limit: 800 }),
  birthday: line("E.g. 12 October", { limit: 120 }),
  birthplace: line("Where they were born", { limit: 180 }),
  nationality: line("Country or nationality", { limit: 180 }),
  languages: line("English, Portuguese, Elvish…", { limit: 400 }),
  sexuality: line("Optional", { limit: 160 }),
  education: wideLine("Studies, training, qualifications", { limit: 800 }),
});

const ROWS = [...ESSENTIALS, ...ORIGINS];
const fieldNames = Object.freeze(ROWS.map(({ key }) => key));

const FORM: Form = {
  prefix: "sai",
  id: ({ key }) => `sai-${key}`,
  faults: true,
  required: "name",
  // The age input points to its fault and to the note that personas must be adults, so screen
  // readers can announce both. The id sai-adults must match the paragraph in screen().
  marks: ({ key }) => (key === "age" ? { "aria-describedby": "sai-age-error sai-adults" } : {}),
};

export interface IdentityStep extends StepController {
  getFields(): Record<string, string>;
}

declare global {
  interface Window {
    RerozoraPersonaAdvancedIdentity?: Mountable<StepOptions, IdentityStep> & { fieldNames: readonly string[] };
  }
}

export function advancedIdentity(): void {
  publish("RerozoraPersonaAdvancedIdentity", { mount, fieldNames });
}

/**
 * Besides the drawn rows, "whole" gets three paths from the top of the record, each widened by
 * inAllPlaces.
 */
const mount = step<StepOptions, Pick<IdentityStep, "getFields">>({
  rootClass: "sai-root",
  refusal: "Provide a mount element",
  emptiesRoot: true,
  whole: withAllFields([...ROWS, ...["age_text", "pronouns", "occupation"].map((path) => inAllPlaces({ path }))]),
  event: { name: "rerozora:persona-advanced-identity-change", detail: { step: 1 } },
  draw(root, { record, change }, _, signal) {
    draw(root, screen());
    const { show, check } = recordForm(root, signal, { entries: ROWS, record, changed: change });
    // Reads the inputs as they stand at the time of the call, so the values are raw: neither
    // trimmed nor checked. If two inputs had the same data-field, the later one would win.
    const getFields = () =>
      Object.fromEntries(
        [...root.querySelectorAll<HTMLInputElement>("[data-field]")].map(({ dataset, value }) => [
          dataset.field ?? "",
          value,
        ]),
      );
    // The form's check is handed on because the name and the age can have faults that the host
    // must be able to ask for.
    return { show, check, more: { getFields } };
  },
});

const screen = (): Markup => html`
  <section class="card step-card sai-card">
    ${cardHead({
      prefix: "sai",
      head: "card-header",
      symbol: "card-icon",
      icon: "quick_info",
      eyebrow: "YOUR PERSONA",
      title: "The Essentials",
      lead: "Start with the person behind the story.",
    })}
    ${fieldsMarkup(FORM, ESSENTIALS)}
    <p class="step-hint" id="sai-adults">Personas must be adults (18+). All fields except Persona Name are optional.</p>
  </section>
  <section class="card step-card sai-card">
    ${cardHead({
      prefix: "sai",
      head: "card-header",
      symbol: "card-icon",
      icon: "locations",
      eyebrow: "OPTIONAL DETAILS",
      title: "Origins & Identity",
      lead: "A few details that make them unique.",
    })}
    ${fieldsMarkup(FORM, ORIGINS)}
  </section>
  ${closingNote(
    "sai",
    "Appearance, personality, life, RP style and lore all have their own steps. You can edit these details later.",
    "Make them yours.",
  )}
`;
