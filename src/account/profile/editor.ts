/*
 * Shows a profile in a form and passes the edited version to the caller's `save`. Typing marks the
 * form as changed and keeps the text, so that a later opening can bring it back. A submit first
 * checks that the owner is still signed in, then the required fields, then the profile as a whole;
 * the first check that fails ends it. Only a successful save or a confirmed discard forgets the
 * kept text.
 */
import { icon } from "../../chrome/icons/registry";
import "./editor.css";
import { unsavedChanges } from "../../backend/unsaved-changes";
import { whileBusy } from "../../kit/busy";
import { askToDiscard, closeCross, type Dialog, openDialog } from "../../kit/dialog";
import { html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { say } from "../../kit/status";
import type { PublicProfile } from "../../service/account";
import { accountProblem } from "../failure-text";
import { AS_TYPED, typedIn } from "../look/fields";
import { textField } from "../look/text-field";
import { type AccountProfile, profileProblem, withTyped } from "./profile";

export interface ProfileEditing {
  profile: AccountProfile;
  /** Whether the page still shows the member whose profile this is. */
  isCurrent(): boolean;
  /**
   * If this rejects, the dialog stays open with the typed text and the status line gives the
   * reason.
   */
  save(edited: AccountProfile): Promise<void>;
  closed(): void;
}

/**
 * Opens the form for the public profile. It closes once the profile is saved, and asks before it discards typed text.
 */
export function openEditor({ profile, isCurrent, save, closed }: ProfileEditing): Dialog {
  let isTyped = false;
  const dialog = openDialog({
    label: "Edit profile",
    className: "profile-editor",
    body: editorMarkup(profile),
    // The answer is due at once, but the member's decision takes time. So the close is refused
    // while there is typed text, and `discard` closes the dialog itself after a yes.
    mayClose() {
      if (isTyped) void discard();
      return !isTyped;
    },
    closed,
  });
  const form = partOf<HTMLFormElement>(dialog.element, "form");
  const submit = partOf<HTMLButtonElement>(form, "[type=submit]");
  const status = form.querySelector<HTMLElement>(".status-line");
  const unsaved = unsavedChanges("account", form, profile);
  // Text that was brought back counts as typed, so closing asks about it even if the member hasn't
  // touched a field.
  isTyped = unsaved.bringBack();
  form.addEventListener("input", () => {
    isTyped = true;
    unsaved.keep();
  });
  async function discard(): Promise<void> {
    // A disabled button means that a save is running: its text must not be thrown away before the
    // outcome is known.
    if (submit.disabled || !(await askToDiscard())) return;
    unsaved.forget();
    dialog.close();
  }

  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    if (!isCurrent()) return say(status, "Your account changed. Close this dialog and try again.", "failed");
    // Spaces alone aren't a name.
    for (const field of form.querySelectorAll<HTMLInputElement>("[required]")) field.value = field.value.trim();
    if (!form.reportValidity()) return;
    const edited = withTyped(profile, typedFields(form));
    const problem = profileProblem(profile, edited);
    if (problem) return say(status, problem, "failed");
    // Setting `textContent` removes the icon along with the words, so the button's own nodes are
    // kept and put back after the save, whether it worked or not.
    const label = [...submit.childNodes];
    submit.textContent = "Saving…";
    const saved = await whileBusy({ controls: [submit], status, failed: accountProblem }, () => save(edited));
    submit.replaceChildren(...label);
    if (!saved.done) return;
    // Another member may have signed in during the save. The kept text is then left alone, but the
    // dialog closes all the same.
    if (isCurrent()) unsaved.forget();
    dialog.close();
  });
  return dialog;
}

/**
 * These names must match the ones given to `textField` in `editorMarkup`, which become the `name`
 * and, after `auth-`, the `id` of each field.
 */
const typedFields = (form: HTMLFormElement): PublicProfile => ({
  name: typedIn(form, "name"),
  handle: typedIn(form, "handle"),
  bio: typedIn(form, "bio"),
  site: typedIn(form, "site"),
  social: typedIn(form, "social"),
});

const editorMarkup = ({ name, handle, bio, site, social }: AccountProfile): Markup => html`
  <form>
    ${closeCross()}
    <h2 tabindex="-1" autofocus>Edit profile</h2>
    ${textField({ name: "name", label: "Name", value: name, input: { required: true, maxlength: 60 } })}
    ${textField({
      name: "handle",
      label: "Handle",
      value: handle,
      // Long enough for an at sign and a long handle from sign-up, so that a pasted one isn't cut off without a word.
      input: { required: true, maxlength: 31, ...AS_TYPED },
    })}
    ${textField({ name: "bio", label: "Bio", value: bio, lines: 3, input: { maxlength: 500 } })}
    ${textField({
      name: "site",
      label: "Website",
      value: site,
      input: { maxlength: 200, inputmode: "url", ...AS_TYPED },
    })}
    ${textField({ name: "social", label: "Social handle", value: social, input: { maxlength: 60, ...AS_TYPED } })}
    <p class="field-hint">Other ZeduzuruRizi members can see your name and handle.</p>
    <footer>
      <p class="status-line" role="alert" aria-live="polite"></p>
      <button type="submit" class="button wide">${icon("save")} Save changes</button>
    </footer>
  </form>
`;
