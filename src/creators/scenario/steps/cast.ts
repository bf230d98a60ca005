import { askFirst } from "../../../kit/dialog";
import { attributes, draw, html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { redraw } from "../../../kit/redraw";
import { onEntry } from "../../shared/controls";
import {
  joins,
  RELATIONSHIP_STATUSES,
  RELATIONSHIP_TYPES,
  type Relationship,
  readRelationship,
  relationshipFault,
  withoutCharacter,
} from "../cast";
import { castPlaces, castStrip } from "../cast-strip";
import { editEntry, trimmed } from "../entry-editor";
import { entryList, withEntry } from "../entry-list";
import { mark, panel, textField } from "../panels";
import { counted } from "../review";
import type { People } from "../sheets";
import { type Autofill, autofillPanel, explainsAutofill, type StepTools, scenarioStep } from "../step-page";
import { castSizeOf, scenarioWords } from "../words";
import "./cast.css";

declare global {
  interface Window {
    RerozoraScenarioAdvancedStep2?: {
      snapshot(): Fields;
      getCast(): { id: string; name: string; scenario_role: string }[];
      getRelationships(): Relationship[];
      scope: readonly string[];
    };
  }
}

const AUTOFILL: Autofill = {
  lead: "Only the character and relationship fields for this stage.",
  title: "Characters & Relationships",
  covers: "Key characters · Relationship setup",
  hint: "Live research stays disabled until the scenario backend accepts scoped field requests. Any future AI suggestions will need manual review.",
  notice: [
    "Scenario Autofill currently researches broad scenario details. When the backend supports field-scoped research, this control will request only key_characters and relationship_setup, show sources, and ask before changing anything. No AI request is made now.",
  ],
};

export const scenarioCast = scenarioStep({
  number: 2,
  title: "Characters & Relationships",
  lead: "Choose who belongs in your story.",
  entries: [{ path: "castSetup.summary", limit: 2000 }],
  back: { to: "creators/scenario/identity", label: "Identity & Setup" },
  onward: { to: "creators/scenario/world", next: "World & Setting" },
  words: scenarioWords({
    notKept: "Device storage unavailable. Keep this page open.",
    copied: [
      "Draft Saved",
      "Your scenario and linked characters are saved on this device. No production changes were made.",
    ],
    none: "No saved Advanced Scenario drafts yet.",
    about: (draft, saved) => `${saved || "Local draft"} · ${castSizeOf(draft)} characters`,
  }),
  form: html`
    ${panel({
      ...{ id: "cast-title", icon: "cast_characters", title: "Your Characters" },
      lead: "Select existing characters or create a new one for this scenario.",
      body: html`<p class="list-head"><span class="step-filled" id="cast-count"></span><span class="step-caption">From your Character Library</span></p>
        ${castPlaces("Quick character creator")}
        <p class="step-hint">Characters added here are linked to this scenario. Removing someone from the cast won't delete their character.</p>`,
    })}
    ${panel({
      ...{ id: "roles-title", icon: "role", title: "Cast Roles", lead: "Who are they in this particular story?" },
      body: html`
        <div class="step-field"><label for="lead">Main Character${mark("optional")}</label><select id="lead"></select></div>
        <fieldset class="entry-boxes"><legend>Secondary Characters${mark("optional")}</legend><div id="secondary"></div></fieldset>
        <div id="roles"></div>
        <p class="step-hint">Scenario roles don't change the character's permanent library profile.</p>`,
    })}
    ${panel({
      ...{ id: "relationships-title", icon: "relationships", title: "Relationships" },
      lead: "Link characters, shared history, dynamics, and who knows what.",
      body: html`<div class="list-head"><span class="step-filled" id="relationship-count"></span>
          <button type="button" class="button quiet" id="add-relationship">+ Add Relationship</button></div>
        <div class="entry-list" data-list="relationships"></div>
        ${textField({
          ...{
            path: "castSetup.summary",
            label: "Overall Relationship Setup",
            must: "optional",
            rows: 4,
            counts: true,
          },
          hint: "Shared history, existing tensions, and important boundaries.",
          placeholder: "The royal court is still divided by an old betrayal between Osric and Ilvane…",
        })}`,
    })}
    ${autofillPanel(AUTOFILL)}`,
  more(root, tools) {
    const { now, people, page, change } = tools;
    const showStrip = castStrip(root, {
      ...{ page, now, from: "cast", remove: (id) => void leave(id), changed: show },
      none: "No characters selected yet. Choose existing characters or create your own.",
      roleOf: (id, { castSetup }, known) => castSetup.roles[id] || known.sheet(id)?.role || "Character",
      quick: {
        title: "Create Simple Character — Local Preview Only",
        role: "Role",
        save: "Add Character",
        fault: "Enter a character name.",
      },
    });
    const showRoles = castRoles(root, tools, () => showStrip());
    const showRelationships = relationships(root, tools);
    explainsAutofill(root, page, AUTOFILL);

    async function leave(id: string): Promise<void> {
      const linked = now().castSetup.relationships.filter((each) => joins(each, id)).length;
      const agreed =
        linked === 0 ||
        (await askFirst({
          title: `Remove ${people().label(id)}?`,
          text: `This character is linked to ${linked} relationship(s). Removing them from the cast will preserve those links and flag them in Final Review. Continue?`,
          confirm: "Remove",
        }));
      if (!agreed) return;
      change(withoutCharacter(now(), id));
      show();
    }

    function show(): void {
      showStrip();
      const known = people();
      partOf(root, "#cast-count").textContent = `${known.cast.filter(known.hasSheet).length} selected`;
      showRoles();
      showRelationships();
    }
    show();
    publish("RerozoraScenarioAdvancedStep2", {
      snapshot: () => structuredClone(now()),
      getCast: () =>
        now().carry.cast.map((id) => ({
          id,
          name: people().sheet(id)?.name ?? "",
          scenario_role: now().castSetup.roles[id] ?? "",
        })),
      getRelationships: () => structuredClone([...now().castSetup.relationships]),
      scope: ["key_characters", "relationship_setup"],
    });
    return {
      show,
      isStopped() {
        const isEmpty = now().carry.cast.length === 0;
        if (isEmpty) page.explain("Add Your Cast", "Choose at least one character before continuing.");
        return isEmpty;
      },
    };
  },
});

/** Who leads, who follows, and what each of them is in this story. Answers what shows it anew. */
function castRoles(root: HTMLElement, { now, people, page, change }: StepTools, renamed: () => void): () => void {
  const lead = partOf<HTMLSelectElement>(root, "#lead");
  const secondary = partOf(root, "#secondary");
  const roles = partOf(root, "#roles");

  function show(): void {
    const { castSetup } = now();
    const known = people();
    const cast = known.cast.filter(known.hasSheet);
    const leadId = cast.includes(castSetup.leadId) ? castSetup.leadId : "";
    const option = (id: string, name: string) =>
      html`<option value="${id}" ${attributes({ selected: id === leadId })}>${name}</option>`;
    draw(lead, html`${option("", "No designated lead")}${cast.map((id) => option(id, known.label(id)))}`);
    lead.dispatchEvent(new Event("rerozora:sync"));
    const others = cast.filter((id) => id !== leadId);
    redraw(
      secondary,
      others.length > 0
        ? html`${others.map(
            (id) =>
              html`<label class="entry-tick" data-key="${id}"><input type="checkbox" value="${id}" ${attributes({ checked: castSetup.secondaryIds.includes(id) })}> <bdi>${known.label(id)}</bdi></label>`,
          )}`
        : html`<p class="step-hint">Choose additional cast members above to assign secondary characters.</p>`,
    );
    redraw(
      roles,
      known.cast.length > 0
        ? html`${cast.map((id) => roleField(id, known.label(id), castSetup.roles[id] ?? ""))}`
        : html`<p class="step-hint">Choose characters above to assign their roles in this scenario.</p>`,
    );
  }

  lead.addEventListener("change", () => {
    const { secondaryIds } = now().castSetup;
    change(
      new Map<string, unknown>([
        ["castSetup.leadId", lead.value],
        ["castSetup.secondaryIds", secondaryIds.filter((id) => id !== lead.value)],
      ]),
    );
    show();
  });
  secondary.addEventListener("change", ({ target }) => {
    const { value, checked } = target as HTMLInputElement;
    const others = now().castSetup.secondaryIds.filter((id) => id !== value);
    change(new Map([["castSetup.secondaryIds", checked ? [...others, value] : others]]));
    show();
  });
  onEntry(roles, new AbortController().signal, ({ dataset, value }) => {
    page.enter(new Map([["castSetup.roles", { ...now().castSetup.roles, [dataset.role ?? ""]: value }]]));
    show();
    renamed();
  });
  return show;
}

const roleField = (id: string, name: string, role: string): Markup => html`
  <label class="role-field" data-key="${id}"><span class="sheet-initial" aria-hidden="true">${name.charAt(0)}</span>
    <span><bdi>${name}</bdi><input type="text" data-role="${id}" value="${role}" maxlength="${Math.max(150, role.length)}" autocomplete="off"
      placeholder="E.g. Bodyguard, rival, detective…" aria-label="${name} scenario role"></span></label>`;

const VISIBILITIES = new Map([
  ["public", "Common knowledge"],
  ["limited", "Only selected characters"],
  ["private", "Private / between them"],
]);

/** Answers what shows the relationships anew. */
function relationships(root: HTMLElement, { now, people, page, change }: StepTools): () => void {
  const all = () => now().castSetup.relationships;
  const put = (entries: readonly Relationship[]) => {
    change(new Map([["castSetup.relationships", entries]]));
    count();
  };
  const count = () => {
    partOf(root, "#relationship-count").textContent = counted(all(), "relationship");
  };
  const nameOf = (id: string, known: People) => known.sheet(id)?.name || "Missing Character Sheet";
  const called = ({ a, b }: Relationship) => `${people().sheet(a)?.name || a} and ${people().sheet(b)?.name || b}`;

  const show = entryList<Relationship>(root, {
    ...{ name: "relationships", entries: all, change: put, called },
    none: html`<p class="step-hint">No relationships defined yet. Add a connection when the story needs one.</p>`,
    labels: { edit: (both) => `Edit relationship ${both}`, remove: (both) => `Delete relationship ${both}` },
    row({ a, b, type, status, dynamics, notes }) {
      const known = people();
      const isMissing = !known.cast.includes(a) || !known.cast.includes(b);
      const details = [type, status, dynamics || notes].filter(Boolean).join(" · ");
      return html`<h3><bdi>${nameOf(a, known)}</bdi> ↔ <bdi>${nameOf(b, known)}</bdi></h3>
        <p>${isMissing && html`<strong class="entry-warning">⚠ Missing from cast · </strong>`}${details}</p>`;
    },
    edit(relationship) {
      const { cast } = people();
      if (cast.includes(relationship.a) && cast.includes(relationship.b)) edit(relationship);
      else {
        page.explain(
          "Restore Missing Cast Member",
          "Add both linked Character Sheets back to the scenario cast before editing their relationship.",
        );
      }
    },
  });

  function edit(stored: Relationship | null): void {
    const known = people();
    const [first = "", second = ""] = known.cast;
    const cast = new Map(known.cast.filter(known.hasSheet).map((id) => [id, known.label(id)]));
    const listed = (words: readonly string[]) => new Map(words.map((each) => [each, each]));
    const { a, b } = { a: first, b: second, ...stored };
    const start = (id: string) => (cast.has(id) ? id : ([...cast.keys()][0] ?? ""));
    editEntry(stored?.id ?? "", {
      title: stored ? "Edit Relationship" : "Add Relationship",
      save: stored ? "Save Relationship" : "Add Relationship",
      people: known,
      entry: { type: "Allies", status: "Established", visibility: "public", ...stored, a: start(a), b: start(b) },
      fields: [
        { name: "a", label: "First character", as: "choice", choices: cast },
        { name: "b", label: "Second character", as: "choice", choices: cast },
        { name: "type", label: "Relationship type", as: "choice", choices: listed(RELATIONSHIP_TYPES) },
        { name: "status", label: "Current relationship status", as: "choice", choices: listed(RELATIONSHIP_STATUSES) },
        {
          ...{ name: "dynamics", label: "How do they interact?", as: "area", limit: 900 },
          placeholder: "E.g. Protective, cautious, playful, hostile…",
        },
        {
          ...{ name: "history", label: "Shared history", as: "area", limit: 1400 },
          placeholder: "E.g. They met during the siege and have worked together since.",
        },
        {
          ...{ name: "aView", label: "First character’s perspective", as: "area", limit: 700 },
          placeholder: "Their own feelings, beliefs, or suspicions (optional).",
        },
        {
          ...{ name: "bView", label: "Second character’s perspective", as: "area", limit: 700 },
          placeholder: "May be different from the first character’s perspective.",
        },
        { name: "visibility", label: "Who knows about this relationship?", as: "choice", choices: VISIBILITIES },
        {
          ...{ name: "knownBy", label: "Characters allowed to know about this relationship", as: "boxes" },
          isAsked: ({ visibility }) => visibility === "limited",
        },
        {
          ...{ name: "notes", label: "What is their relationship?", as: "area", limit: 1000 },
          placeholder: "E.g. They were once rivals, but now share a secret…",
        },
      ],
      submit(entered) {
        const written = readRelationship({
          ...stored,
          ...trimmed(entered),
          id: stored?.id ?? `relation-${Date.now()}`,
          knownBy: entered.visibility === "limited" ? entered.knownBy : [],
        });
        const fault = relationshipFault(written, all());
        if (fault) return { text: fault };
        put(withEntry(all(), written));
        show();
        return null;
      },
    });
  }
  partOf(root, "#add-relationship").addEventListener("click", () => {
    if (now().carry.cast.length < 2) {
      page.explain("Add Characters First", "Select at least two characters to define a relationship.");
    } else edit(null);
  });
  return () => {
    show();
    count();
  };
}
