/*
 * Draws the identity step of the advanced creator and keeps the text of each field in one map.
 * Mounting and `setData` fill the map from the places where a draft may hold a fact, and each
 * entry updates it and reports the result of `getData`. That result writes some facts twice, at
 * the top of the draft and in `profile.identity`. Faults appear when `validate` is called, not
 * during typing.
 */
import { draw, html, type Markup } from "../../kit/html";
import { mergeRecords } from "../../kit/merge";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { type Fields, recordOf, wordOf } from "../../kit/read";
import { minorAge } from "../age-rules";
import { cardHead, closingNote, type Form, fieldsMarkup, line, wideLine } from "./fields";
import { type Mountable, mountable, onEntry, type StepOptions, showFault } from "./step-kit";

const ESSENTIALS = [
  line("name", "Persona Name", "E.g. Mira", 120),
  line("full_name", "Full Name", "Full or canonical name", 200),
  line("age", "Age", "E.g. 31", 80),
  line("pronouns", "Pronouns", "she/her, he/him, they/them…", 100),
  line("gender", "Gender", "How your persona identifies", 120),
  line("occupation", "Occupation / Role", "Their job, role or calling", 240),
];

const ORIGINS = [
  wideLine("aliases", "Aliases & Nicknames", "Other names people use", 800),
  line("birthday", "Birthday", "E.g. 12 October", 120),
  line("birthplace", "Birthplace", "Where they were born", 180),
  line("nationality", "Nationality", "Country or nationality", 180),
  line("languages", "Languages", "English, Portuguese, Elvish…", 400),
  line("sexuality", "Sexuality", "Optional", 160),
  wideLine("education", "Education", "Studies, training, qualifications", 800),
];

const FIELDS = [...ESSENTIALS, ...ORIGINS];
const fieldNames = Object.freeze(FIELDS.map(({ key }) => key));

const FORM: Form = {
  prefix: "sai",
  limit: 120,
  // `input` and `showFaultOf` build their selectors from this form, the latter with `-error`
  // added.
  id: ({ key }) => `sai-${key}`,
  faults: true,
  required: "name",
  // Ties the age input to its own fault and to the note about adults below the fields, so that
  // screen readers announce both.
  marks: ({ key }) => (key === "age" ? { "aria-describedby": "sai-age-error sai-adults" } : {}),
};

export interface IdentityStep {
  getData(): Fields;
  validate(): boolean;
  getFields(): Record<string, string>;
  setData(data: Fields): void;
}

interface IdentityOptions extends StepOptions {
  onChange?: (data: Fields) => void;
}

declare global {
  interface Window {
    RerozoraPersonaAdvancedIdentity?: Mountable<IdentityOptions, IdentityStep> & { fieldNames: readonly string[] };
  }
}

export function advancedIdentity(): void {
  publish("RerozoraPersonaAdvancedIdentity", { mount, fieldNames });
}

const mount = mountable<IdentityOptions, IdentityStep>({
  rootClass: "sai-root",
  refusal: "Provide a mount element",
  emptiesRoot: true,
  draw(root, { initialData = {}, onChange }, life) {
    let profile = structuredClone(recordOf(initialData.profile));
    // Each text is cut to its field's limit here, as `maxlength` in a browser holds back typing
    // but not values set by code.
    const texts = new Map(
      FIELDS.map(({ key, limit }) => [key, firstText(sourcesOf(key, initialData)).slice(0, limit)] as const),
    );
    const input = (key: string) => partOf<HTMLInputElement>(root, `#sai-${key}`);
    const showFaultOf = (key: string, text: string) => showFault(input(key), partOf(root, `#sai-${key}-error`), text);
    const show = () => {
      for (const [key, text] of texts) input(key).value = text;
    };

    function getData(): Fields {
      // The name is taken out because it belongs at the top of the draft. All the other fields go
      // into the identity group.
      const { name = "", ...identity } = Object.fromEntries(texts);
      const trimmed = (key: string) => (texts.get(key) ?? "").trim();
      return {
        name: name.trim(),
        age_text: trimmed("age"),
        pronouns: trimmed("pronouns"),
        occupation: trimmed("occupation"),
        profile: { ...profile, identity: { ...recordOf(profile.identity), ...identity } },
      };
    }

    draw(root, screen());
    show();
    onEntry(root, life, (field) => {
      const key = field.dataset.field ?? "";
      texts.set(key, field.value);
      // The fault goes away with the first new character; the text isn't judged again until the
      // next `validate`.
      if (key === "name" || key === "age") showFaultOf(key, "");
      const data = getData();
      onChange?.(data);
      const detail = { step: 1, data };
      root.dispatchEvent(new CustomEvent("rerozora:persona-advanced-identity-change", { bubbles: true, detail }));
    });

    return {
      getData,
      getFields: () => Object.fromEntries(texts),
      validate() {
        const faults = {
          name: (texts.get("name") ?? "").trim() ? "" : "Enter a name to continue.",
          age: minorAge(texts.get("age") ?? ""),
        };
        // Both faults are shown or cleared together, but the focus goes to the first one, the name
        // before the age.
        showFaultOf("name", faults.name);
        showFaultOf("age", faults.age);
        if (faults.name || faults.age) input(faults.name ? "name" : "age").focus();
        return !faults.name && !faults.age;
      },
      setData(data) {
        const incoming = recordOf(data.profile);
        // Merged field by field, so an incoming group with nothing but a gender keeps the other
        // identity entries. It is built first because the spread in the next step would replace
        // the group whole.
        const identity = { ...recordOf(profile.identity), ...recordOf(incoming.identity) };
        profile = mergeRecords({ ...profile, ...structuredClone(incoming) }, { identity });
        for (const { key, limit } of FIELDS) {
          const sources = sourcesOf(key, data).slice(0, key === "full_name" ? 1 : undefined);
          // Absent or null everywhere means that the data say nothing of this field, and its text
          // stays. An empty text does count: `{ name: "" }` clears the name.
          if (sources.some((value) => value !== undefined && value !== null)) {
            texts.set(key, firstText(sources).slice(0, limit));
          }
        }
        // Only the inputs are refreshed. Unlike an entry, this calls no `onChange` and sends no
        // event.
        show();
      },
    };
  },
});

/** Where a field's text may stand in a draft, the best place first. */
function sourcesOf(key: string, data: Fields): unknown[] {
  const profile = recordOf(data.profile);
  const inGroup = recordOf(profile.identity)[key];
  if (key === "name") return [data.name];
  if (key === "age") return [data.age_text, inGroup];
  // The copy at the top goes before the one in the group. Gender isn't among these, as `getData`
  // writes it to the group alone.
  if (key === "pronouns" || key === "occupation") return [data[key], inGroup];
  return key === "full_name" ? [inGroup, profile.full_name] : [inGroup];
}

/**
 * Empty texts are passed over, so `["", "31"]` gives "31": an emptied first place doesn't hide a
 * filled later one.
 */
const firstText = (values: unknown[]): string => values.map((value) => wordOf(value)).find(Boolean) ?? "";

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
  ${closingNote("sai", "Appearance, personality, life, RP style and lore all have their own steps. You can edit these details later.", "Make them yours.")}`;
