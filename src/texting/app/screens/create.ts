import { wasRefused } from "../../../account/refused";
import { typedText } from "../../../backend/typed-text";
import { icon } from "../../../conversation/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { eachOf, type Fields, isRecord, parseJson, textOf, textsOf } from "../../../kit/read";
import { allFit } from "../../../kit/whole-texts";
import { callTexting } from "../../client";
import type { TextingCharacter, TextingSources } from "../../core/records";
import { forget, keptHere } from "../kept";
import { face, idPath, includes, search } from "../pieces";
import { listScenarios, type OpenScenario, readScenario } from "../scenarios";
import { head, type OpenScreen } from "../shell";
import { toast } from "../toast";
import { relationshipsIn } from "./relationships";

const newForm = () => ({
  title: "",
  description: "",
  characters: [] as string[],
  persona: "",
  rating: "",
  background: false,
  limit: "5",
  group: true,
  groupTitle: "",
  secrets: {} as Record<string, string>,
  knowledge: "",
  relationships: "",
  /** The title under which it was sent, as long as nobody knows whether it arrived. */
  unconfirmed: "",
  /** The scenarios that there were before. */
  others: [] as string[],
});
type Form = ReturnType<typeof newForm>;

function formOf(edited: OpenScenario | null, { personas }: TextingSources): Form {
  const usual = personas.find(({ is_default }) => is_default)?.id ?? "";
  if (!edited) return { ...newForm(), persona: usual };
  const { scenario, participants, threads } = edited;
  return {
    ...newForm(),
    title: scenario.title,
    description: scenario.description,
    characters: participants.map(({ content_id }) => content_id).filter(Boolean),
    persona: personas.find(({ name }) => name === scenario.persona_snapshot.name)?.id ?? usual,
    rating: scenario.rating,
    background: scenario.background_enabled === true,
    limit: String(scenario.background_limit ?? 5),
    // Otherwise each save would open one more.
    group: !threads.some(({ kind }) => kind === "group"),
  };
}

/** The form as it was filled in before the page was loaded anew. */
function filledIn(form: Form, kept: unknown): Form {
  if (!isRecord(kept)) return form;
  const { characters, background, group, secrets, others } = kept;
  return Object.assign(form, eachOf(kept, textOf), {
    characters: textsOf(characters),
    background: background === true,
    group: group === true,
    secrets: eachOf(secrets, textOf),
    others: textsOf(others),
  });
}

/** What the form says, as the service takes it. Fails with what is at fault in it. */
function writtenIn(form: Form): Fields {
  if (!form.rating) throw new Error("Choose SFW or NSFW.");
  const secrets = Object.entries(form.secrets).flatMap(([character, secret]) =>
    secret.trim() ? [[character, [secret.trim()]]] : [],
  );
  return {
    title: form.title,
    description: form.description,
    character_ids: form.characters,
    persona_id: form.persona,
    rating: form.rating,
    background_enabled: form.background,
    background_limit: Number(form.limit) || 0,
    group_chat: form.group,
    group_title: form.groupTitle,
    knowledge: form.knowledge
      .split("\n")
      .map((line) => line.trim())
      .filter(Boolean),
    relationships: relationshipsIn(form.relationships),
    secrets: Object.fromEntries(secrets),
  };
}

/** A scenario whose answer was lost is gone on with, not made a second time. */
async function arrived({ unconfirmed, others }: Form): Promise<string | undefined> {
  if (!unconfirmed) return undefined;
  return (await listScenarios()).find(({ id, title }) => title === unconfirmed && !others.includes(id))?.id;
}

const card = (drawing: string, title: string, sub: string, content: Markup): Markup =>
  html`<section class="tile tx-card" data-key="${title}"><h2>${icon(drawing)}${title}</h2>${sub && html`<p class="muted">${sub}</p>`}${content}</section>`;

interface Text {
  name: keyof Form & string;
  label: string;
  marker: string;
  most?: number;
  rows?: number;
  placeholder: string;
}

const text = (form: Form, { name, label, marker, most, rows, placeholder }: Text): Markup => {
  const value = String(form[name]);
  const given = { name, "aria-label": label, "data-testid": marker, maxlength: most, placeholder, autocomplete: "off" };
  return rows
    ? html`<textarea ${attributes({ ...given, rows })}>
${value}</textarea>`
    : html`<input type="text" ${attributes({ ...given, value })}>`;
};

export const create: OpenScreen = async (texting, [id = ""]) => {
  await texting.lease.leave();
  const [sources, edited, before] = await Promise.all([
    callTexting<TextingSources>("list_sources"),
    id ? readScenario(id) : null,
    id ? [] : listScenarios(),
  ]);
  const keptAs = `form:${id}`;
  const typed = typedText(`texting.${keptAs}`);
  const form = keptHere(keptAs, () => {
    const unchanged = { ...formOf(edited, sources), others: before.map((each) => each.id) };
    return filledIn(unchanged, parseJson(typed.read()));
  });
  const saving = texting.keep(() => ({ isOn: false }));
  let picking: string | null = null;

  function changed(): void {
    typed.keep(JSON.stringify(form));
    texting.draw();
  }

  async function save(start: boolean): Promise<void> {
    if (saving.isOn) return;
    saving.isOn = true;
    texting.draw();
    const { unconfirmed } = form;
    try {
      const known = id || (await arrived(form));
      const written = writtenIn(form);
      form.unconfirmed = form.title.trim();
      changed();
      const answer = await callTexting<{ scenario_id: string }>("save_scenario", {
        ...(known && { scenario_id: known }),
        ...written,
        start,
      });
      forget(keptAs);
      typed.keep("");
      if (!texting.isHere()) return;
      toast(start ? "Scenario started." : "Draft saved.");
      texting.go(start ? idPath("s", answer.scenario_id) : "/");
    } catch (failure) {
      if (wasRefused(failure)) form.unconfirmed = unconfirmed;
      texting.fail(failure);
    }
    saving.isOn = false;
    texting.draw();
  }

  function toggle(character: string): void {
    form.characters = form.characters.includes(character)
      ? form.characters.filter((each) => each !== character)
      : [...form.characters, character];
  }

  const chosen = (): TextingCharacter[] =>
    form.characters.flatMap((each) => sources.characters.find((character) => character.id === each) ?? []);

  const people = (): Markup => html`<div class="tx-picked" data-testid="picked-characters">${chosen().map(
    ({ id: character, name, avatar_url }) =>
      html`<span data-key="${character}">${face(name, avatar_url, "large")}<button type="button" class="btn icon-button tx-remove" data-act="toggle" data-name="${character}" data-testid="remove-char-${character}" aria-label="Remove ${name}">${icon("close")}</button><small>${name}</small></span>`,
  )}<button type="button" class="btn tx-add" data-act="pick" data-testid="add-characters">${icon("plus")}Add</button></div>
    ${chosen().map(
      ({ id: character, name }) =>
        html`<label class="field" data-key="${character}"><span>${name} knows privately (optional)</span><input type="text" maxlength="300" autocomplete="off" ${attributes(
          {
            name: `secret:${character}`,
            value: form.secrets[character],
            placeholder: `A secret only ${name} knows`,
            "data-testid": `secret-${character}`,
          },
        )}></label>`,
    )}`;

  const picker = (
    query: string,
  ): Markup => html`<dialog class="tx-sheet" data-testid="character-picker" aria-labelledby="tx-sheet-title"><h2 id="tx-sheet-title">Your characters</h2><p class="muted">From Character Studio and your Library.</p>
    ${search("Search characters", "Search characters…", "picker-search", query)}
    <div class="tx-list">${sources.characters
      .filter(({ name }) => includes(name, query))
      .map(({ id: character, name, summary, avatar_url }) => {
        const isChosen = form.characters.includes(character);
        return html`<button type="button" class="tile tx-item" data-act="toggle" data-name="${character}" data-key="${character}" data-testid="pick-${character}" aria-pressed="${String(isChosen)}">${face(name, avatar_url, "medium")}<span><strong>${name}</strong><small>${summary}</small></span><span class="tx-tick" aria-hidden="true">${isChosen ? "✓" : "+"}</span></button>`;
      })}</div>
    <button type="button" class="btn primary" data-act="picked" data-testid="picker-done">Done</button></dialog>`;

  const onOff = (act: string, label: string, isOn: boolean, marker: string): Markup =>
    html`<button type="button" class="btn tx-switch" role="switch" data-act="${act}" data-testid="${marker}" aria-checked="${String(isOn)}">${label}</button>`;

  return {
    draw: () => html`${head({
      back: "/",
      title: id ? "Edit Texting RP" : "Create Texting RP",
      sub: "Set up your scenario and start a new conversation.",
    })}<form class="tx-form">
      ${card("book", "Scenario Title", "", html`${text(form, { name: "title", label: "Scenario Title", marker: "scenario-title", most: 100, placeholder: "e.g. The last ferry, Flat 4B…" })}<small class="muted">${form.title.length}/100</small>`)}
      ${card("edit", "Scenario Concept or Description", "", html`${text(form, { name: "description", label: "Scenario Concept or Description", marker: "scenario-description", most: Math.max(500, form.description.length), rows: 3, placeholder: "Describe the setting, situation, mood, or what you’d like to happen in this texting RP…" })}<small class="muted">${form.description.length}/500</small>`)}
      ${card("people", "Choose Characters", "Add one or more characters to this scenario.", people())}
      ${card(
        "eye",
        "Persona",
        "Who you are in this scenario. Characters never write for you.",
        html`<select name="persona" aria-label="Persona" data-testid="persona-select">${sources.personas.map(
          (persona) =>
            html`<option ${attributes({ value: persona.id, selected: persona.id === form.persona })}>${persona.name}</option>`,
        )}</select>`,
      )}
      ${card("heart", "Relationships & knowledge", "Optional. One per line.", html`${text(form, { name: "relationships", label: "Relationships", marker: "relationships", rows: 2, placeholder: "Mira – Sam: grew up next door" })}${text(form, { name: "knowledge", label: "Shared knowledge", marker: "shared-knowledge", rows: 2, placeholder: "Shared facts everyone in the scenario knows" })}`)}
      ${card("sliders", "Group Chat (Optional)", "Create a group chat with multiple characters.", html`${text(form, { name: "groupTitle", label: "Group name", marker: "group-title", most: 80, placeholder: "Group name" })}${onOff("group", "Group chat", form.group, "group-chat-toggle")}`)}
      ${card(
        "lock",
        "Content rating",
        "Required. Play builds only allow SFW.",
        html`<div class="tx-tabs" role="radiogroup" aria-label="Content rating">${["SFW", "NSFW"].map(
          (rating) =>
            html`<button type="button" class="btn" role="radio" data-act="rating" data-name="${rating}" data-key="${rating}" ${attributes(
              {
                "data-testid": `rating-${rating.toLowerCase()}`,
                "aria-checked": String(rating === form.rating),
                disabled: rating === "NSFW" && texting.access.nsfw_allowed !== true,
              },
            )}>${rating}</button>`,
        )}</div>`,
      )}
      ${card(
        "send",
        "Background Messages Inside This Scenario",
        "Characters may keep texting in other threads only while you stay inside this Texting RP.",
        html`<label class="field"><span>Max background turns per visit</span><input type="number" name="limit" min="0" max="20" data-testid="background-limit" ${attributes({ value: form.limit })}></label>${onOff("background", "Background messages", form.background, "background-toggle")}${
          form.background &&
          html`<p class="muted" data-testid="background-allowance-note">Background messages count toward your message allowance and stop when your limit is reached. They only happen while you stay inside this Texting RP.</p>`
        }`,
      )}</form>
      <footer class="tx-foot"><button type="button" class="btn" data-act="draft" data-testid="save-draft" ${attributes({ disabled: saving.isOn })}>Save Draft</button>
        <button type="button" class="btn primary" data-act="start" data-testid="start-scenario" ${attributes({ disabled: saving.isOn })}>Start Scenario →</button></footer>
      ${picking !== null && picker(picking)}`,
    drawn(root) {
      const sheet = root.querySelector<HTMLDialogElement>(".tx-sheet");
      if (!sheet || sheet.open) return;
      sheet.addEventListener("close", () => {
        picking = null;
        texting.draw();
      });
      sheet.showModal();
    },
    pressed(act, { name = "" }, control) {
      if (act === "draft" || act === "start") return void (allFit(document) && save(act === "start"));
      if (act === "picked") return control.closest("dialog")?.close();
      if (act === "pick") picking = "";
      else if (act === "toggle") toggle(name);
      else if (act === "rating") form.rating = name;
      else if (act === "group") form.group = !form.group;
      else if (act === "background") form.background = !form.background;
      changed();
    },
    typed({ name, value }) {
      if (name === "query") picking = value;
      else if (name.startsWith("secret:")) form.secrets[name.slice("secret:".length)] = value;
      else Object.assign(form, { [name]: value });
      changed();
    },
  };
};
