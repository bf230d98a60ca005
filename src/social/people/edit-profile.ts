/*
 * Shows a form filled from the stored profile, with the privacy settings below it. `save` is the
 * gate: the text limits and the handle must pass before `send` runs with the fields locked. `send`
 * hands the form's values to `patchOf` together with `before`, the profile as loaded, which is
 * also the baseline for the unsaved changes and for the message after saving. The picture is kept
 * in a variable beside the form.
 */
import "./edit-profile.css";
import { unsavedChanges } from "../../backend/unsaved-changes";
import { withFieldsLocked } from "../../kit/busy";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { allFit } from "../../kit/text-limits";
import { normalizeError } from "../contracts";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { avatar, button } from "../kit/controls";
import { onPress } from "../kit/press";
import { toast } from "../kit/toast";
import type { PublicUserProfile } from "../records";
import { HANDLE_RULE } from "./handle-check";
import { handleField } from "./handle-field";
import { privacySettings } from "./privacy";
import { messageAfterSaving, patchOf } from "./profile-patch";

/**
 * In bytes: 5 × 1024 × 1024 = 5,242,880. A file of exactly this size is still accepted.
 */
const MAX_PICTURE_SIZE = 5 * 1024 * 1024;

/** Edits the member's public profile, with the privacy settings below it. */
export const editProfile: SocialView = async (place, _params, hub) => {
  hub.setTitle("Edit profile");
  const before = await socialLayer().getProfile(hub.session.userId);
  draw(
    place,
    html`${formOf(before)}<section class="social-privacy"><h2>Privacy &amp; messaging</h2><div></div></section>`,
  );
  const form = partOf<HTMLFormElement>(place, "form");
  const chooser = partOf<HTMLInputElement>(form, "[type=file]");
  const bio = partOf<HTMLTextAreaElement>(form, "[name=bio]");
  const unsaved = unsavedChanges("profile", form, before);
  // Must come before `handleField` and `countLetters`, which read the fields as soon as they are
  // called. Values brought back here are then checked and counted without any typing.
  unsaved.bringBack();
  const handle = handleField(form, before.handle);
  // Holds the address to be saved, or null for the default avatar. The file field can't supply it,
  // since it is emptied after each choice.
  let picture = before.avatarUrl;

  function showPicture(address: string | null): void {
    picture = address;
    // Copies `before` with the new address, so the preview changes while the baseline for the
    // patch stays as loaded.
    draw(partOf(form, "[data-face]"), avatar({ ...before, avatarUrl: address }, "xl"));
  }

  function countLetters(): void {
    partOf(form, "[data-typed]").textContent = lengthOf(bio.value);
  }

  async function save(): Promise<void> {
    // The order matters: `isConfirmed` may ask the service and move the focus, so it is not called
    // when a text doesn't fit.
    if (allFit(form) && (await handle.isConfirmed())) await withFieldsLocked(form, send);
  }

  async function send(): Promise<void> {
    const fields = new FormData(form);
    const typedText = (name: string) => String(fields.get(name) ?? "");
    const patch = patchOf(before, {
      displayName: typedText("displayName"),
      handle: typedText("handle"),
      bio: typedText("bio"),
      website: typedText("website"),
      avatarUrl: picture,
    });
    let after: PublicUserProfile;
    try {
      after = await socialLayer().updateMyProfile(patch);
    } catch (failure) {
      const { code } = normalizeError(failure);
      // Both codes are shown as a lost handle, and the member stays in the form to choose another.
      // Other failures go on to the caller.
      if (code !== "HANDLE_TAKEN" && code !== "CONFLICT") throw failure;
      handle.wasTaken();
      return;
    }
    // Reached only after the service has accepted the patch, so a failed save doesn't discard the
    // unsaved changes.
    unsaved.forget();
    toast(messageAfterSaving(patch, before, after));
    // `sessionChanged` restarts the hub with the new name. If the member has opened a conversation in the meantime,
    // that would close it.
    if (!hub.isHere()) return;
    // Replaces the editor in the history, so going back doesn't lead to the finished form.
    hub.nav.go("profile", {}, { replace: true });
    socialLayer().sessionChanged();
  }

  countLetters();
  // Pressing Enter in a text field would otherwise submit the form natively and load a new page.
  form.addEventListener("submit", (event) => event.preventDefault());
  form.addEventListener("input", unsaved.keep);
  bio.addEventListener("input", countLetters);
  chooser.addEventListener("change", () => {
    const [file] = chooser.files ?? [];
    // No file means that nothing was chosen, so the picture stays as it is.
    if (!file) return;
    if (file.size > MAX_PICTURE_SIZE) toast("Choose an image under 5 MB.", "error");
    else showPicture(URL.createObjectURL(file));
    // Browsers report no change when the same file is picked twice. Emptying the field lets the
    // member choose it again, for example after going back to the default avatar.
    chooser.value = "";
  });
  onPress(form, { save, "change-picture": () => chooser.click(), "default-picture": () => showPicture(null) });
  // Not awaited, so the form is usable while the privacy settings still load.
  void privacySettings(partOf(place, ".social-privacy > div"));
  // Lets the hub cancel a handle check that still waits when the view ends.
  return handle.stop;
};

/**
 * `length` counts UTF-16 units, as `maxlength` does, so many emoji count as 2: “Hi 😀” gives
 * `5/300`. The 300 must agree with the `maxlength` of the biography.
 */
const lengthOf = (bio: string): string => `${bio.length}/300`;

/**
 * `editProfile` and `handleField` find their elements by the names, ids and data attributes used
 * here, so change them together.
 */
const formOf = (before: PublicUserProfile): Markup => html`<form class="social-editor">
  <div class="social-editor-picture">
    <span data-face>${avatar(before, "xl")}</span>
    ${
      socialLayer().supports("updateMyProfile", "avatarUrl") &&
      html`<div>
        ${button("Change picture", { action: "change-picture" })}
        ${before.avatarUrl && button("Use default avatar", { action: "default-picture" })}
      </div>`
    }
    <input type="file" accept="${PICTURE_KINDS.join()}" aria-label="Choose profile picture" hidden>
  </div>
  <label class="field">
    <span class="field-label">Display name</span>
    <input name="displayName" maxlength="40" value="${before.displayName}" autocomplete="off">
  </label>
  <div class="field">
    <label for="public-handle">Public handle</label>
    <span class="social-handle">
      <span aria-hidden="true">@</span>
      <input id="public-handle" name="handle" maxlength="24" value="${before.handle}" autocapitalize="none"
        autocomplete="off" autocorrect="off" spellcheck="false" aria-describedby="handle-hint">
    </span>
    <p class="field-hint" id="handle-hint" role="status">${HANDLE_RULE}</p>
  </div>
  <label class="field">
    <span class="field-label">Biography</span>
    <textarea name="bio" rows="4" maxlength="300">${before.bio}</textarea>
    <span class="field-hint" data-typed>${lengthOf(before.bio ?? "")}</span>
  </label>
  <label class="field">
    <span class="field-label">Link</span>
    <input name="website" maxlength="120" value="${before.website}" placeholder="Optional public link" inputmode="url"
      autocapitalize="none" autocomplete="off" spellcheck="false">
  </label>
  <p class="social-note">
    ${
      before.isBioPrivate
        ? "Others can see your name and handle. For now, only you can see your biography and link."
        : "Only these public details appear on your profile."
    } Email, real name, birth date, location and private RPs
    are never shown.
  </p>
  ${button("Save profile", { action: "save", look: "primary", testid: "profile-save" })}
</form>`;
