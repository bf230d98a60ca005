/*
 * Builds the dialogs for creating, editing, renaming and inspecting drafts, all shown in the one
 * `PageDialog` that the caller hands over. The caller gets back the entry points, while renaming
 * and details are reached through the options dialog. Changes made in a form end in `finish`,
 * which closes the dialog and has the list drawn again, or reports that the device refused the
 * draft. Scenario drafts take another path: they lead to a different page, so the list isn't
 * redrawn.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { attributes, html } from "../../kit/html";
import { localTime } from "../../kit/local-time";
import type { PageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { type DraftEntry, isExample, isFromCreator, renameDraft, saveCharacterDraft } from "./draft-entries";
import { type DraftAddress, newScenario } from "./open-scenario";

/** The dialogs of My Drafts. `changed` draws the list again. */
export function draftDialogs(dialog: PageDialog, changed: () => void) {
  const refuse = () => dialog.refuse("Storage unavailable", "The draft could not be saved on this device.");
  // The list is redrawn only after a successful save. After a refusal, neither `close` nor
  // `changed` runs.
  const finish = (isKept: boolean) => {
    if (!isKept) return refuse();
    dialog.close();
    changed();
  };
  /** `address` is null if the device had no room for the draft. */
  const openDraftPage = (address: DraftAddress | null) => {
    if (address) location.assign(pageAddress(address.page, {}, address.route));
    else refuse();
  };

  // Takes just the fields it needs, so that `newDraft` can pass an entry that isn't stored yet.
  const editCharacter = (entry: Pick<DraftEntry, "source" | "id" | "title" | "description" | "row">) => {
    const element = dialog.show(
      "Edit character draft",
      html`<form>
        <label class="field"><span class="field-label">Character name</span>
          <input name="title" autofocus required maxlength="80" autocomplete="off" value="${entry.title}"></label>
        <label class="field"><span class="field-label">Role</span>
          <input name="description" maxlength="80" autocomplete="off" value="${entry.description}"></label>
        <button type="submit" class="button wide">${icon("save")} Save draft</button></form>`,
    );
    const form = partOf<HTMLFormElement>(element, "form");
    const name = partOf<HTMLInputElement>(form, "[name=title]");
    form.addEventListener("submit", (event) => {
      // Without this the browser would submit the form itself and load a page, ending the dialog
      // before the draft is saved.
      event.preventDefault();
      // Spaces alone aren't a name, but the browser accepts them.
      name.value = name.value.trim();
      // Checks the trimmed value: three spaces have become an empty text by now, which `required`
      // rejects with the browser's own message.
      if (!form.reportValidity()) return;
      const description = partOf<HTMLInputElement>(form, "[name=description]").value.trim();
      // Passes on just the fields that differ from the entry. If the name was "Mira" and "Mira "
      // is entered, trimming makes them equal and `title` is left out; an emptied role differs and
      // is passed as an empty text.
      finish(
        saveCharacterDraft(accountStore, entry, {
          ...(name.value !== entry.title && { title: name.value }),
          ...(description !== entry.description && { description }),
        }),
      );
    });
  };

  const rename = (entry: DraftEntry) => {
    const element = dialog.show(
      "Rename draft",
      html`<form><label class="field"><span class="field-label">Draft title</span>
        <input name="title" autofocus autocomplete="off" value="${entry.title}"></label>
        <button type="submit" class="button wide">${icon("save")} Save</button></form>`,
    );
    const form = partOf(element, "form");
    form.addEventListener("submit", (event) => {
      event.preventDefault();
      const title = partOf<HTMLInputElement>(form, "[name=title]").value.trim();
      // An empty title is ignored without a message, and the dialog stays open for another try.
      if (title) finish(renameDraft(accountStore, entry, title));
    });
  };

  const details = (entry: DraftEntry) => {
    const { title, type, updated } = entry;
    // False for an example, so the sentence about the last edit is left out.
    const edited = !isExample(entry) && localTime(updated);
    const kept = isExample(entry) ? "This is an example. Continue it to make it yours." : "Saved on this device.";
    dialog.show(title, html`<p>Private ${type} draft.${edited && ` Last edited ${edited}.`} ${kept}</p>`);
  };

  return {
    openDraftPage,
    editCharacter,
    // The rename button is hidden for drafts that come from a creator, but it stays in the markup,
    // so `partOf` finds it for each kind of draft.
    options(entry: DraftEntry) {
      const element = dialog.show(
        "Draft options",
        html`
          <button type="button" class="button quiet wide draft-option" data-option="rename"
            ${attributes({ hidden: isFromCreator(entry.source) })}>Rename</button>
          <button type="button" class="button quiet wide draft-option" data-option="details">Details</button>
        `,
      );
      partOf(element, "[data-option=rename]").addEventListener("click", () => rename(entry));
      partOf(element, "[data-option=details]").addEventListener("click", () => details(entry));
    },
    newDraft() {
      const element = dialog.show(
        "New Draft",
        html`
          <button type="button" class="button quiet wide draft-option" data-option="scenario">
            ${icon("my_drafts")}Scenario draft
          </button>
          <button type="button" class="button quiet wide draft-option" data-option="character">
            ${icon("cast_characters")}Character draft
          </button>
        `,
      );
      // `newScenario` is called on the click and not while the dialog is built, so opening this
      // dialog and leaving it again starts no scenario.
      partOf(element, "[data-option=scenario]").addEventListener("click", () =>
        openDraftPage(newScenario(accountStore)),
      );
      partOf(element, "[data-option=character]").addEventListener("click", () => {
        // The id is the time of the click in milliseconds. The entry exists only in memory until
        // the form is submitted, so closing the dialog before that leaves nothing behind.
        const id = Date.now();
        // The entry and its row begin with the same empty texts. Any name that passes the form's
        // check therefore counts as changed, while a role left blank doesn't.
        const words = { title: "", description: "" };
        const row = { id, type: "character", cover: "character", ...words };
        editCharacter({ source: "characters", id, ...words, row });
      });
    },
  };
}
