import { typedText } from "../../../backend/typed-text";
import { icon } from "../../../conversation/ui-components";
import { askFirst, isBeside } from "../../../kit/dialog";
import { attributes, html, type Markup } from "../../../kit/html";
import { parseJson } from "../../../kit/read";
import { allFit } from "../../../kit/whole-texts";
import { callTexting } from "../../client";
import type { TextingCharacter, TextingSources } from "../../core/records";
import { forget, keptHere } from "../kept";
import { face, idPath, includes, search, switchRow } from "../pieces";
import { listScenarios, readScenario } from "../scenarios";
import { head, type OpenScreen } from "../shell";
import { toast } from "../toast";
import { triesOf } from "../tries";
import {
  type FormChanges,
  laidOver,
  readChanges,
  type ScenarioForm,
  storedForm,
  withChange,
  writtenIn,
} from "./scenario-form";

const card = (drawing: string, title: string, sub: string, content: Markup): Markup =>
  html`<section class="tile tx-card" data-key="${title}">
    <h2>${icon(drawing)}${title}</h2>
    ${sub && html`<p class="muted">${sub}</p>`}
    ${content}
  </section>`;

interface Text {
  name: keyof ScenarioForm;
  label: string;
  marker: string;
  most?: number;
  rows?: number;
  placeholder: string;
}

export const create: OpenScreen = async (texting, [id = ""]) => {
  void texting.lease.leave();
  const [sources, edited, before] = await Promise.all([
    callTexting<TextingSources>("list_sources"),
    id ? readScenario(id) : null,
    id ? [] : listScenarios(),
  ]);
  const keptAs = `form:${id}`;
  const typed = typedText(`texting.${keptAs}`);
  const kept = keptHere(keptAs, () => ({ changes: readChanges(parseJson(typed.read())) }));
  const stored = storedForm(edited, sources);
  const form = () => laidOver(stored, kept.changes);
  const tries = triesOf("scenario", {
    before: before.map((each) => each.id),
    rows: listScenarios,
    whatIs: ({ title }) => title,
  });
  const saving = texting.keep(() => ({ isOn: false }));
  let picking: string | null = null;

  function change(given: FormChanges): void {
    kept.changes = withChange(stored, kept.changes, given);
    typed.keep(Object.keys(kept.changes).length > 0 ? JSON.stringify(kept.changes) : "");
    texting.draw();
  }

  /** What was changed here is laid over the scenario as it is now. */
  async function send(start: boolean): Promise<void> {
    writtenIn(form());
    // A scenario whose answer was lost is gone on with, not made a second time.
    const known = id || (await tries.arrived());
    const now = known ? await readScenario(known) : null;
    if (now?.scenario.status === "active" && !start && !(await askFirst(HIDES_CHATS))) return;
    const written = writtenIn(laidOver(storedForm(now, sources), kept.changes));
    const save = () =>
      callTexting<{ scenario_id: string }>("save_scenario", {
        ...(known && { scenario_id: known }),
        ...written,
        start,
      });
    const { scenario_id } = known ? await save() : await tries.make(form().title.trim(), save);
    forget(keptAs);
    typed.keep("");
    if (!texting.isHere()) return;
    toast(start ? "Scenario started." : "Draft saved.");
    texting.go(start ? idPath("s", scenario_id) : "/");
  }

  async function save(start: boolean): Promise<void> {
    if (saving.isOn) return;
    saving.isOn = true;
    texting.draw();
    try {
      await send(start);
    } catch (failure) {
      texting.fail(failure);
    }
    saving.isOn = false;
    texting.draw();
  }

  const isInIt = (character: string): boolean => stored.characters.includes(character);

  function toggle(character: string): void {
    const { characters = [] } = kept.changes;
    const others = characters.filter((each) => each !== character);
    change({ characters: others.length < characters.length ? others : [...characters, character] });
  }

  /** Whoever came with an imported story is none of the member's own characters. */
  const known: TextingCharacter[] = [
    ...sources.characters,
    ...(edited?.participants ?? []).map((each) => ({ ...each, id: each.content_id, tags: [] })),
  ];
  const chosen = (): TextingCharacter[] =>
    form().characters.flatMap((each) => known.find((character) => character.id === each) ?? []);

  /** Drawn with what is typed. It may be as long as the field takes, or as what is stored. */
  const text = ({ name, label, marker, most, rows, placeholder }: Text): Markup => {
    const value = String(form()[name]);
    const given = {
      name,
      "aria-label": label,
      "data-testid": marker,
      "data-draft": "",
      maxlength: most && Math.max(most, String(stored[name]).length),
      placeholder,
      autocomplete: "off",
    };
    return rows
      ? html`<textarea ${attributes({ ...given, rows })}>
${value}</textarea>`
      : html`<input type="text" ${attributes({ ...given, value })}>`;
  };

  const people = (): Markup => html`
    <div class="tx-picked" data-testid="picked-characters">
      ${chosen().map(
        ({ id: character, name, avatar_url }) =>
          html`<span data-key="${character}">
            ${face(avatar_url, "large")}
            ${
              !isInIt(character) &&
              html`<button type="button" class="btn icon-button tx-remove" data-act="toggle" data-takes
                  data-name="${character}" data-testid="remove-char-${character}" aria-label="Remove ${name}">
                ${icon("close")}
              </button>`
            }
            <small>${name}</small>
          </span>`,
      )}
      <button type="button" class="btn tx-add" data-act="pick" data-testid="add-characters">${icon("plus")}Add</button>
    </div>
    ${chosen().map(
      ({ id: character, name }) =>
        html`<label class="field" data-key="${character}">
          <span>${name} knows privately (optional)</span>
          <input type="text" data-draft maxlength="300" autocomplete="off" ${attributes({
            name: `secret:${character}`,
            value: form().secrets[character],
            placeholder: `A secret only ${name} knows`,
            "data-testid": `secret-${character}`,
          })}>
        </label>`,
    )}
  `;

  const picker = (query: string): Markup => html`
    <dialog class="tx-sheet" data-testid="character-picker" aria-labelledby="tx-sheet-title">
      <h2 id="tx-sheet-title">Your characters</h2>
      <p class="muted">From Character Studio and your Library.</p>
      ${search("Search characters", "Search characters…", "picker-search", query)}
      <div class="tx-list">
        ${sources.characters
          .filter(({ name }) => includes(name, query))
          .map(({ id: character, name, summary, avatar_url }) => {
            const isChosen = form().characters.includes(character);
            return html`<button type="button" class="tile tx-item" data-act="toggle" data-name="${character}"
                data-key="${character}" data-testid="pick-${character}" aria-pressed="${String(isChosen)}"
                ${attributes({ disabled: isInIt(character) })}>
              ${face(avatar_url, "medium")}
              <span><strong>${name}</strong><small>${isInIt(character) ? "Takes part already" : summary}</small></span>
              <span class="tx-tick" aria-hidden="true">${isChosen ? "✓" : "+"}</span>
            </button>`;
          })}
      </div>
      <button type="button" class="btn primary" data-act="picked" data-testid="picker-done">Done</button>
    </dialog>
  `;

  return {
    draw() {
      const now = form();
      return html`
        ${head({
          back: "/",
          title: id ? "Edit Texting RP" : "Create Texting RP",
          sub: "Set up your scenario and start a new conversation.",
        })}
        <form class="tx-form" ${attributes({ inert: saving.isOn })}>
          ${card(
            "book",
            "Scenario Title",
            "",
            html`
              ${text({
                name: "title",
                label: "Scenario Title",
                marker: "scenario-title",
                most: 100,
                placeholder: "e.g. The last ferry, Flat 4B…",
              })}
              <small class="muted">${now.title.length}/100</small>
            `,
          )}
          ${card(
            "longer",
            "Scenario Concept or Description",
            "",
            html`
              ${text({
                name: "description",
                label: "Scenario Concept or Description",
                marker: "scenario-description",
                most: 500,
                rows: 3,
                placeholder: "Describe the setting, situation, mood, or what you’d like to happen in this texting RP…",
              })}
              <small class="muted">${now.description.length}/500</small>
            `,
          )}
          ${card("people", "Choose Characters", "Add one or more characters to this scenario.", people())}
          ${card(
            "eye",
            "Persona",
            "Who you are in this scenario. Characters never write for you.",
            html`<select name="persona" aria-label="Persona" data-testid="persona-select">
              ${
                !stored.persona &&
                edited &&
                html`<option value="" ${attributes({ selected: !now.persona })}>
                  ${edited.scenario.persona_snapshot.name}
                </option>`
              }
              ${sources.personas.map(
                (persona) =>
                  html`<option ${attributes({ value: persona.id, selected: persona.id === now.persona })}>
                    ${persona.name}
                  </option>`,
              )}
            </select>`,
          )}
          ${card(
            "heart",
            "Relationships & knowledge",
            "Optional. One per line.",
            html`
              ${text({
                name: "relationships",
                label: "Relationships",
                marker: "relationships",
                rows: 2,
                placeholder: "Mira – Sam: grew up next door",
              })}
              ${text({
                name: "knowledge",
                label: "Shared knowledge",
                marker: "shared-knowledge",
                rows: 2,
                placeholder: "Shared facts everyone in the scenario knows",
              })}
            `,
          )}
          ${card(
            "sliders",
            "Group Chat (Optional)",
            "Create a group chat with multiple characters.",
            html`
              ${text({
                name: "groupTitle",
                label: "Group name",
                marker: "group-title",
                most: 80,
                placeholder: "Group name",
              })}
              ${switchRow("group", "Group chat", now.group, "group-chat-toggle")}
            `,
          )}
          ${card(
            "lock",
            "Content rating",
            "Required. Play builds only allow SFW.",
            html`<div class="tx-tabs" role="radiogroup" aria-label="Content rating">
              ${["SFW", "NSFW"].map(
                (rating) =>
                  html`<button type="button" class="btn" role="radio" data-act="rating" data-name="${rating}"
                    data-key="${rating}" ${attributes({
                      "data-testid": `rating-${rating.toLowerCase()}`,
                      "aria-checked": String(rating === now.rating),
                      disabled: rating === "NSFW" && texting.access.nsfw_allowed !== true,
                    })}>${rating}</button>`,
              )}
            </div>`,
          )}
          ${card(
            "speech",
            "Background Messages Inside This Scenario",
            "Characters may keep texting in other threads only while you stay inside this Texting RP.",
            html`
              <label class="field">
                <span>Max background turns per visit</span>
                <input type="number" name="limit" min="0" max="20" data-testid="background-limit"
                  ${attributes({ value: now.limit })}>
              </label>
              ${switchRow("background", "Background messages", now.background, "background-toggle")}
              ${
                now.background &&
                html`<p class="muted" data-testid="background-allowance-note">
                  Background messages count toward your message allowance and stop when your limit is reached. They only
                  happen while you stay inside this Texting RP.
                </p>`
              }
            `,
          )}
        </form>
        <footer class="tx-foot">
          <button type="button" class="btn" data-act="draft" data-testid="save-draft"
            ${attributes({ disabled: saving.isOn })}>Save Draft</button>
          <button type="button" class="btn primary" data-act="start" data-testid="start-scenario"
            ${attributes({ disabled: saving.isOn })}>Start Scenario →</button>
        </footer>
        ${picking !== null && picker(picking)}
      `;
    },
    drawn(root) {
      const sheet = root.querySelector<HTMLDialogElement>(".tx-sheet");
      if (!sheet || sheet.open) return;
      let beganBeside = false;
      sheet.addEventListener("pointerdown", (event) => {
        beganBeside = event.target === sheet && isBeside(sheet, event);
      });
      sheet.addEventListener("click", ({ target }) => {
        if (beganBeside && target === sheet) sheet.close();
      });
      sheet.addEventListener("close", () => {
        picking = null;
        texting.draw();
      });
      sheet.showModal();
    },
    pressed(act, { name = "" }, control) {
      if (act === "draft" || act === "start") return allFit(document) && save(act === "start");
      if (act === "picked") control.closest("dialog")?.close();
      else if (act === "toggle") toggle(name);
      else if (act === "rating") change({ rating: name });
      else if (act === "switch") {
        change(name === "group" ? { group: !form().group } : { background: !form().background });
      } else {
        picking = "";
        texting.draw();
      }
    },
    typed({ name, value }) {
      if (name.startsWith("secret:")) {
        change({ secrets: { ...kept.changes.secrets, [name.slice("secret:".length)]: value } });
      } else if (name !== "query") change({ [name]: value });
      else {
        picking = value;
        texting.draw();
      }
    },
  };
};

const HIDES_CHATS = {
  title: "Save it as a draft?",
  text: "Its chats are hidden until you start it again. Nothing in them is deleted.",
  confirm: "Save Draft",
};
