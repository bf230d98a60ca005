/*
 * Draws the short scenario form and keeps its draft on this device. Field edits, mode switches,
 * cast changes and both save buttons go through `change`, which writes the draft together with the
 * characters selected in the library at that moment. The library therefore owns the selection, and
 * the draft only holds a copy of it. Saving to the list adds a second step, which copies the
 * stored draft into the device's scenarios. When the draft or the library changes on the device,
 * the fields and the cast are shown again from there.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { whenDeviceChanges } from "../../device/device-changes";
import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { markChosen } from "../../kit/mark-chosen";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { motionIsReduced } from "../../kit/motion";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { say } from "../../kit/status";
import { castCharacter, chosenCast, keepCast } from "../cast/chosen-cast";
import type { Changes } from "../shared/changes";
import { clearOnSignOut } from "../shared/clear-on-sign-out";
import { onAction } from "../shared/controls";
import { footButton } from "../shared/creator-frame";
import type { Method } from "../shared/methods";
import { notEmpty, recordForm } from "../shared/record-form";
import { askForCharacter, castCard } from "./cast-strip";
import { addToScenarioList, LOCAL_SCENARIO_KEY, LOCAL_TONES, localScenario } from "./local-scenario";
import { panel, textField } from "./panels";
import { idsIn, peopleOf, sheetsOnDevice } from "./sheets";
import "../shared/steps.css";
import "../shared/creator-frame.css";

/** The short form of older scenarios, which My Drafts opens. Returns a function that switches between its two modes. */
export function localScenarioForm(root: HTMLElement): (mode: Method) => void {
  // `draft.now()` is read again wherever the record is needed, so the handlers below don't hold an
  // old copy of it.
  const draft = localScenario(accountStore);
  const dialog = pageDialog();
  // The screen has to be drawn first, because the lookups below search for elements that it
  // creates.
  draw(root, screen());
  const status = partOf(root, "#draft-status-text");
  const modes = root.querySelectorAll<HTMLElement>("[data-mode]");
  // Nothing keeps the `AbortController`, so its signal never aborts and the form goes on listening
  // for as long as the page lives. The same holds for the two `onAction` calls below.
  const form = recordForm(partOf(root, "#creator-form"), new AbortController().signal, {
    entries: [
      { path: "description", limit: 2000, fault: notEmpty("Describe the scenario first.") },
      { path: "opening", limit: 1000, fault: notEmpty("Write the opening message first.") },
      { path: "tone" },
      { path: "setting", limit: 200 },
    ],
    record: draft.now(),
    // The result can be dropped here, since `change` has already told the user whether the draft
    // was stored.
    changed: (changes) => void change(changes),
  });

  /** Stores changes together with the cast: the characters that are selected in the library. */
  function change(changes: Changes): boolean {
    // The selection is read anew for each change, so even `change(new Map())` does something: it
    // copies the current cast into the draft and renews its time.
    const { selected } = chosenCast(accountStore);
    // In a `Map` the last pair with a key wins. `selected` and `updated` stand at the end, so the
    // library's selection and the current time replace whatever the changes hold for these two.
    const written = new Map([...changes, ["selected", selected], ["updated", new Date().toISOString()]]);
    return showStatus(draft.change(written), "Draft saved · Private draft on this device");
  }
  // Hands `isKept` back unchanged, so that callers can show the result and return it in one step.
  // When storing failed, `text` is ignored and the fields aren't marked as saved.
  function showStatus(isKept: boolean, text: string): boolean {
    if (isKept) markFieldsSaved(root);
    say(status, isKept ? text : "Storage unavailable · Keep this page open", isKept ? "" : "failed");
    return isKept;
  }

  // Draws the cards from the library's selection, not from the draft's copy, and writes nothing.
  // Callers that changed the selection call `change` as well, to bring the copy up to date.
  function showCast(): void {
    const ids = idsIn(chosenCast(accountStore).selected);
    // `LocalScenario` declares neither `carry` nor `profile`, so the two parts that `peopleOf` is
    // given are put together here from the selected ids.
    const people = peopleOf({ carry: { cast: ids }, profile: {} }, sheetsOnDevice(accountStore));
    // The whole strip is replaced, including the link at its end. A selected character without a
    // sheet still gets a card, with an empty role.
    draw(
      partOf(root, ".cast-strip"),
      html`
        ${ids.map((id) => castCard(id, people, people.sheet(id)?.role ?? ""))}
        <a class="cast-more" href="${pageAddress("index")}">
          <span class="add-plus" aria-hidden="true">+</span>Add More
        </a>
      `,
    );
  }
  // Stores the mode before showing it, so each switch also saves the cast and the time. Callers
  // use this same function to set the mode when the page opens.
  function showMode(mode: Method): void {
    change(new Map([["mode", mode]]));
    markChosen(modes, (button) => button.dataset.mode === mode);
    // The section is only hidden, not emptied: tone and setting keep their values in simple mode
    // and are there again after a switch back.
    partOf(root, "#story-direction").hidden = mode !== "advanced";
  }
  // Saves the draft and then copies it into the list. The order matters: `addToScenarioList` reads
  // `draft.now()`, which must already hold the current selection. If the first write fails, `&&`
  // leaves the list alone. The last status replaces the one from `change`: "saved" gives "Scenario
  // saved", "draft" gives "Draft saved".
  function saveToList(status: "draft" | "saved"): boolean {
    const isSaved = change(new Map()) && addToScenarioList(accountStore, draft, status);
    return showStatus(isSaved, `${status === "saved" ? "Scenario" : "Draft"} saved · Private on this device`);
  }

  // The attribute's value is text, while the library may hold ids of another type. The search
  // compares them as text but passes on the id as the library has it: "7" finds the number 7.
  onAction(root, new AbortController().signal, "data-remove-cast", (gone) => {
    const id = chosenCast(accountStore).selected.find((each) => String(each) === gone);
    // The comparison with `undefined` matters, because a plain truth test would also skip an id of
    // 0.
    if (id !== undefined) castCharacter(accountStore, id, false);
    // This must follow `castCharacter`, or the draft would store the selection that still has the
    // removed character.
    change(new Map());
    showCast();
  });
  // Whatever the button says, only the two known modes get through: a value other than "advanced"
  // counts as "simple".
  onAction(root, new AbortController().signal, "data-mode", (mode) => showMode(mode === "advanced" ? mode : "simple"));
  partOf(root, "#create-simple").addEventListener("click", () => {
    // Without a library the page shows an example cast. Storing it keeps those characters selected.
    keepCast(accountStore);
    // The callback first copies the selection into the draft and then draws the strip, as after a
    // removal.
    askForCharacter(QUICK, () => {
      change(new Map());
      showCast();
    });
  });
  partOf(root, "#advanced-tools").addEventListener("click", () => {
    // The section has to be visible before the page scrolls to it, since a hidden element has no
    // place to scroll to.
    showMode("advanced");
    const behavior = motionIsReduced() ? "auto" : "smooth";
    partOf(root, "#story-direction").scrollIntoView({ block: "center", behavior });
  });
  // A draft skips `form.check()` and the question about the cast, so an unfinished scenario can be
  // put into the list too.
  partOf(root, "#save-draft").addEventListener("click", () => saveToList("draft"));
  partOf(root, "#save-scenario").addEventListener("click", () => {
    // The texts are checked before the cast, so the dialog about missing characters appears only
    // once the fields pass.
    if (!form.check()) return;
    const isEmpty = chosenCast(accountStore).selected.length === 0;
    if (isEmpty) {
      // Nothing is written in this case. If `saveToList` fails in the other one, no dialog opens
      // and the status line alone tells of it.
      dialog.show("Add your cast", html`<p>Choose at least one character before saving your scenario.</p>`);
    } else if (saveToList("saved")) {
      dialog.show(
        "Your story is ready",
        html`<p>Your scenario and character selection are saved on this device. You can return to them in My Drafts.</p>`,
      );
    }
  });
  clearOnSignOut(root);
  // After a Back, browsers fill the fields with what they held when the page was left, which may be outdated.
  window.addEventListener("pageshow", () => form.show(draft.now()));
  // This only shows what the device holds. The draft's own copy of the selection follows with the
  // next `change`.
  whenDeviceChanges([LOCAL_SCENARIO_KEY, CHARACTER_LIBRARY_KEY], () => {
    form.show(draft.now());
    showCast();
  });
  // The strip is an empty element until this first call.
  showCast();
  return showMode;
}

const QUICK = {
  title: "Create a character",
  role: "Role",
  save: "Add character",
  fault: "Enter a character name.",
  otherwise: "Adventurer",
};

/**
 * The name of each field is the path of its entry in `recordForm`: `textField` sets it from
 * `path`, and the tone's list, which is written out by hand, has to repeat it. Its options have no
 * `value`, so the visible words, such as "Cozy", are what gets stored.
 */
const screen = () => html`
  <header class="heading creation-page-heading">
    <div class="heading-text"><h1>Create Scenario</h1><p>Set the stage. Your story, your rules.</p></div>
    <div class="creator-tools">
      <a class="button quiet" href="${pageAddress("drafts")}">${icon("my_drafts")} My Drafts</a>
    </div>
  </header>
  <div class="two-ways" role="group" aria-label="Creation mode">
    <button type="button" class="button quiet creator-foot-button" data-mode="simple">
      <span>Simple</span>
      <small>Quick and easy</small>
    </button>
    <button type="button" class="button quiet creator-foot-button" data-mode="advanced">
      <span>Advanced</span>
      <small>More control</small>
    </button>
  </div>
  <div class="creator-form" id="creator-form">
    ${panel({
      id: "local-cast",
      icon: "cast_characters",
      title: "Characters",
      lead: "Select existing characters or create a new one for this scenario.",
      body: html`
        <div class="cast-strip"></div>
        <div class="cast-ways">
          <a class="creator-way card" href="${pageAddress("index")}">
            ${icon("choose_existing", true)}
            <span><strong>Choose Existing</strong><small>From your characters</small></span>
          </a>
          <button type="button" class="creator-way card" id="create-simple">
            ${icon("create_character", true)}
            <span><strong>Create Simple</strong><small>Quick character creator</small></span>
          </button>
        </div>
        <button type="button" class="creator-way card" id="advanced-tools">
          ${icon("advanced", true)}
          <span><strong>Create with Advanced Tools</strong><small>More options, deeper customization</small></span>
        </button>
      `,
    })}
    <section class="card step-card">
      ${textField({
        path: "description",
        label: "Scenario description",
        rows: 5,
        must: "required",
        counts: true,
        hint: "Describe the setting, situation, and what’s happening in this scenario.",
      })}
      ${textField({
        path: "opening",
        label: "Opening message",
        rows: 5,
        must: "required",
        counts: true,
        hint: "Write the first message the player will see to start the roleplay.",
      })}
    </section>
    <div id="story-direction" hidden>
      ${panel({
        id: "local-direction",
        icon: "advanced",
        title: "Story direction",
        lead: "Give your scenario a little more guidance.",
        body: html`
          <div class="step-field">
            <label for="tone">Tone</label>
            <select id="tone" name="tone">${LOCAL_TONES.map((tone) => html`<option>${tone}</option>`)}</select>
          </div>
          ${textField({ path: "setting", label: "World and setting", placeholder: "A moonlit kingdom…" })}
        `,
      })}
    </div>
  </div>
  <footer class="advanced-footer">
    <p class="status-line" id="draft-status-text" role="status">Private draft · Saved on this device</p>
    <div class="buttons">
      ${footButton("save-draft", "Save Draft", "Keep for later", "quiet", "save_draft")}
      ${footButton("save-scenario", "Save Scenario", "Continue when you’re ready", "", "save")}
    </div>
  </footer>
`;
