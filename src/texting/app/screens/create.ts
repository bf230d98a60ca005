/*
 * Runs the form that creates or edits a scenario. The member's changes are held apart from the
 * stored scenario, and the form on screen is the two combined. `change` updates them and keeps a
 * copy as text, from which they are read when no page state exists. Both footer buttons lead
 * through `save` to `send`, which applies the changes to a fresh reading of the scenario. They are
 * dropped only once the service has answered.
 */
import { typedText } from "../../../backend/typed-text";
import { askFirst, isOutside } from "../../../kit/dialog";
import { attributes, html } from "../../../kit/html";
import { parseJson } from "../../../kit/read";
import { allFit } from "../../../kit/text-limits";
import { callTexting } from "../../client";
import type { TextingSources } from "../../core/records";
import { idPath } from "../controls";
import { head } from "../head";
import { forgetPageState, pageState } from "../page-state";
import { listScenarios, readScenario } from "../scenarios";
import type { OpenScreen } from "../shell";
import { toast } from "../toast";
import { rememberTries } from "../tries";
import { characterPicker, type FormContext, scenarioCards } from "./scenario-cards";
import { applyChanges, type FormChanges, readChanges, storedForm, toRequest, withChange } from "./scenario-form";

export const create: OpenScreen = async (texting, [id = ""]) => {
  // The presence clears its session before its first wait, so the form can load without waiting
  // for the service to end it.
  void texting.presence.leave();
  // Editing needs the scenario itself. Creating needs the list of those that already exist, whose
  // ids are passed to `tries`.
  const [sources, edited, before] = await Promise.all([
    callTexting<TextingSources>("list_sources"),
    id ? readScenario(id) : null,
    id ? [] : listScenarios(),
  ]);
  const keptAs = `form:${id}`;
  const typed = typedText(`texting.${keptAs}`);
  const kept = pageState(keptAs, () => ({ changes: readChanges(parseJson(typed.read())) }));
  const stored = storedForm(edited, sources);
  const form = () => applyChanges(stored, kept.changes);
  const tries = rememberTries("scenario", {
    before: before.map((each) => each.id),
    rows: listScenarios,
    describe: ({ title }) => title,
  });
  const saving = texting.keep(() => ({ isOn: false }));
  // Null means that the picker is closed. Empty text means that it is open with nothing typed yet,
  // so the check has to be against null.
  let picking: string | null = null;

  function change(given: FormChanges): void {
    kept.changes = withChange(stored, kept.changes, given);
    typed.keep(Object.keys(kept.changes).length > 0 ? JSON.stringify(kept.changes) : "");
    texting.draw();
  }

  /** Saves the changes made here, and takes everything else from the scenario as it is now. */
  async function send(start: boolean): Promise<void> {
    toRequest(form());
    // If an earlier attempt has made the scenario and only its answer was lost, that scenario is saved instead of a
    // second one.
    const known = id || (await tries.findResult());
    const now = known ? await readScenario(known) : null;
    // Only turning an active scenario into a draft needs an answer from the member. Declining ends
    // here, with the changes still kept.
    if (now?.scenario.status === "active" && !start && !(await askFirst(DRAFT_QUESTION))) return;
    const written = toRequest(applyChanges(storedForm(now, sources), kept.changes));
    const save = () =>
      callTexting<{ scenario_id: string }>("save_scenario", {
        ...(known && { scenario_id: known }),
        ...written,
        start,
      });
    const { scenario_id } = known ? await save() : await tries.make(form().title.trim(), save);
    // This comes after the answer, so a failed save loses nothing. It also happens when the member
    // has left the screen, and only the message and the move to another screen are skipped then.
    forgetPageState(keptAs);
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
    // A failure or a declined question gets here as well, so the form can be used again.
    saving.isOn = false;
    texting.draw();
  }

  function toggle(character: string): void {
    const { characters = [] } = kept.changes;
    // A shorter list shows that the character was in it. From a and b, toggling b leaves a, while
    // toggling c gives a, b and c.
    const others = characters.filter((each) => each !== character);
    change({ characters: others.length < characters.length ? others : [...characters, character] });
  }

  // The scenario's own participants are added under their content ids, so they can be found even
  // if the sources don't list them.
  const shown = (): FormContext => ({
    form: form(),
    stored,
    sources,
    people: [
      ...sources.characters,
      ...(edited?.participants ?? []).map((each) => ({ ...each, id: each.content_id, tags: [] })),
    ],
    ownPersona: edited?.scenario.persona_snapshot.name,
    mayBeNsfw: texting.access.nsfw_allowed === true,
  });

  return {
    draw() {
      return html`
        ${head({
          back: "/",
          title: id ? "Edit Texting RP" : "Create Texting RP",
          sub: "Set up your scenario and start a new conversation.",
        })}
        <form class="tx-form" ${attributes({ inert: saving.isOn })}>
          ${scenarioCards(shown())}
        </form>
        <footer class="tx-foot">
          <button type="button" class="btn" data-act="draft" data-testid="save-draft"
            ${attributes({ disabled: saving.isOn })}>Save Draft</button>
          <button type="button" class="btn primary" data-act="start" data-testid="start-scenario"
            ${attributes({ disabled: saving.isOn })}>Start Scenario →</button>
        </footer>
        ${picking !== null && characterPicker(shown(), picking)}
      `;
    },
    drawn(root) {
      const sheet = root.querySelector<HTMLDialogElement>(".tx-sheet");
      // This runs after each drawing. A sheet that is open already has its listeners, and going on
      // would add them again.
      if (!sheet || sheet.open) return;
      let beganOutside = false;
      // Selecting text inside the sheet and letting go outside also ends in a click on the sheet.
      // Remembering where the press began keeps that from closing it.
      sheet.addEventListener("pointerdown", (event) => {
        beganOutside = event.target === sheet && isOutside(sheet, event);
      });
      sheet.addEventListener("click", ({ target }) => {
        if (beganOutside && target === sheet) sheet.close();
      });
      // Escape, a press outside and the picker's own button all end in this event, so the state is
      // reset in one place.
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
        // The current value comes from the combined form, because the changes hold no value for a
        // switch that hasn't been touched.
        change(name === "group" ? { group: !form().group } : { background: !form().background });
      } else {
        picking = "";
        texting.draw();
      }
    },
    typed({ name, value }) {
      if (name.startsWith("secret:")) {
        // The part of the name after the prefix says whose secret it is: "secret:42" changes the
        // entry "42" and leaves the others as they are.
        change({ secrets: { ...kept.changes.secrets, [name.slice("secret:".length)]: value } });
      } else if (name !== "query") change({ [name]: value });
      else {
        // The search text isn't part of the scenario, so it is neither kept nor saved.
        picking = value;
        texting.draw();
      }
    },
  };
};

const DRAFT_QUESTION = {
  title: "Save it as a draft?",
  text: "Its chats are hidden until you start it again. Nothing will be deleted.",
  confirm: "Save Draft",
};
