/*
 * Lists the member's saved stories and copies the chosen one into a new texting scenario. The
 * stories and the existing scenarios load together, since the scenarios are needed to recognize a
 * copy made by an earlier try. Choice, search text and the copying flag live in `form`, which
 * `draw` reads and the event handlers change. Pressing the import button runs `copy`, which looks
 * for an earlier result before asking the server for a new one, and then opens the scenario.
 */
import { attributes, html } from "../../../kit/html";
import { callTexting } from "../../client";
import type { TextingSources } from "../../core/records";
import { idPath, includes, search } from "../controls";
import { head } from "../head";
import { listScenarios } from "../scenarios";
import type { OpenScreen } from "../shell";
import { shortTime } from "../times";
import { toast } from "../toast";
import { rememberTries } from "../tries";

/** Copies a saved story into a texting scenario of its own. */
export const importFromGallery: OpenScreen = async (texting, _ids, query) => {
  void texting.presence.leave();
  const [{ story_rps }, scenarios] = await Promise.all([callTexting<TextingSources>("list_sources"), listScenarios()]);
  // Stories without an id can't be imported and are left out. The rest are sorted by comparing
  // `updated_at` as text, newest first, and a missing date counts as the empty string and so goes
  // last.
  const rps = story_rps
    .filter(({ id }) => id)
    .sort((one, other) => ((one.updated_at ?? "") < (other.updated_at ?? "") ? 1 : -1));
  // The address may name a story in `rp`. It is chosen in advance only if it is in the list, so an
  // unknown id leaves nothing selected.
  const form = texting.keep(() => ({
    chosen: rps.find(({ id }) => id === query.get("rp"))?.id ?? "",
    searched: "",
    isCopying: false,
  }));

  // Connects a try with the scenario it produced. `before` holds the scenarios present on opening,
  // `rows` reads the present ones, and `describe` yields the source story's id, the same value
  // that `copy` uses as its key.
  const tries = rememberTries("import", {
    before: scenarios.map(({ id }) => id),
    rows: listScenarios,
    describe: ({ imported_from_rp = "" }) => imported_from_rp,
  });

  async function newCopy(rp_id: string): Promise<string> {
    const { scenario_id } = await callTexting<{ scenario_id?: string }>("import_story_rp", { rp_id });
    // Without an id there is no scenario to open, so such a reply counts as a failure.
    if (!scenario_id) throw new Error("The server did not confirm the import.");
    return scenario_id;
  }

  async function copy(): Promise<void> {
    // The flag is set before the first `await`, so a second press can't start a second copy while
    // one is running.
    if (!form.chosen || form.isCopying) return;
    form.isCopying = true;
    // Draws at once to disable the button and show the progress text.
    texting.draw();
    try {
      const { chosen } = form;
      // A request may have succeeded although its answer was lost. Looking for its result first
      // avoids a duplicate scenario, and only when none is found does `newCopy` run.
      const copied = (await tries.findResult(chosen)) ?? (await tries.make(chosen, () => newCopy(chosen)));
      if (!texting.isHere()) return;
      toast("Your existing RP was copied to Texting RP. The original was not changed.");
      texting.go(idPath("s", copied));
    } catch (failure) {
      texting.fail(failure);
    }
    // Reached after a failure too, so the button works again and the member can retry.
    form.isCopying = false;
    texting.draw();
  }

  const row = (rp: TextingSources["story_rps"][number]) => {
    const isChosen = rp.id === form.chosen;
    // `filter` removes the parts that don't apply. If none are left, the row falls back to "Saved
    // Story RP".
    const line = [rp.persona_name && `Playing as ${rp.persona_name}`, rp.archived && "Archived"].filter(Boolean);
    return html`<button type="button" class="tile tx-item" data-act="choose" data-name="${rp.id}" data-key="${rp.id}"
        data-testid="gallery-rp-${rp.id}" aria-pressed="${String(isChosen)}">
      <span>
        <strong>${rp.title || rp.scenario_name || "Untitled RP"}</strong>
        <small>${line.join(" · ") || "Saved Story RP"}</small>
      </span>
      <span class="tx-side">
        <span class="pill">${isChosen ? "Selected" : "Choose"}</span>
        <small>${shortTime(rp.updated_at)}</small>
      </span>
    </button>`;
  };
  const status = () => {
    if (form.isCopying) return "Copying the selected RP…";
    return form.chosen
      ? "Copies this saved RP’s characters, Persona and established story context. No past Story RP dialogue will become fabricated texts."
      : "Choose an existing RP from your gallery.";
  };
  return {
    draw() {
      // The three names are searched as one text. `join` turns a missing one into an empty string,
      // so "undefined" can't match.
      const shown = rps.filter(({ title, scenario_name, persona_name }) =>
        includes([title, scenario_name, persona_name].join(" "), form.searched.trim()),
      );
      return html`
        ${head({
          back: "/",
          eyebrow: "My RPs",
          title: "Import an existing RP",
          sub: "Select a story you already play in REROZORA.",
        })}
        ${search("Search your RPs", "Search My RPs…", "gallery-rp-search", form.searched)}
        <div class="tx-list" data-testid="my-rps-import-list">
          ${shown.map(row)}
          ${
            rps.length === 0
              ? html`<p class="muted">No saved RPs yet. Start a Story RP first, then import it here.</p>`
              : shown.length === 0 && html`<p class="muted">No saved RPs match your search.</p>`
          }
        </div>
        <p role="status" data-testid="import-choice">${status()}</p>
        <p class="muted">
          The original RP stays untouched. This creates an independent Texting version using a snapshot of your existing
          story.
        </p>
        <footer class="tx-foot">
          <button type="button" class="btn primary" data-act="import" data-testid="confirm-rp-import"
            ${attributes({ disabled: !form.chosen || form.isCopying })}>Import selected RP →</button>
        </footer>
      `;
    },
    pressed(act, { name = "" }) {
      if (act === "import") return copy();
      // The choice is locked during a copy, so that the selected row remains the story being
      // copied.
      if (!form.isCopying) {
        form.chosen = name;
        texting.draw();
      }
    },
    typed({ value }) {
      form.searched = value;
      texting.draw();
    },
  };
};
