import "./edit-profile.css";
import { typedText } from "../../backend/typed-text";
import { withWordsHeld } from "../../kit/busy";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { parseJson, recordOf, textOf } from "../../kit/read";
import { nothingUnsaved } from "../../kit/typed-work";
import { allFit } from "../../kit/whole-texts";
import { normalizeError } from "../contracts";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { avatar, button } from "../kit/controls";
import { onPress } from "../kit/press";
import { toast } from "../kit/toast";
import type { PublicUserProfile } from "../records";
import { askAboutHandle, CHECKING, HANDLE_RULE, type HandleAnswer, handleAsTyped, judged } from "./handle-check";
import { privacySettings } from "./privacy";
import { patchOf, savedWords } from "./profile-patch";

const LARGEST_PICTURE = 5 * 1024 * 1024;
const TYPING_PAUSE = 300;

/** The public side of one's account, and below it who may see it. */
export const editProfile: SocialView = async (place, _params, hub) => {
  hub.setTitle("Edit profile");
  const before = await socialLayer().getProfile(hub.session.userId);
  const stored = (name: string) => textOf(recordOf(before)[name]);
  // What was changed and not saved stays in this tab, until it is stored otherwise.
  const typed = typedText("profile");
  draw(
    place,
    html`${formOf(before)}<section class="social-privacy"><h2>Privacy &amp; messaging</h2><div></div></section>`,
  );
  const form = partOf<HTMLFormElement>(place, "form");
  const face = partOf(form, "[data-face]");
  const chooser = partOf<HTMLInputElement>(form, "[type=file]");
  const handle = partOf<HTMLInputElement>(form, "[name=handle]");
  const hint = partOf(form, "#handle-hint");
  const bio = partOf<HTMLTextAreaElement>(form, "[name=bio]");
  const bioLength = partOf(form, "[data-typed]");
  const unsaved = recordOf(parseJson(typed.read()));
  for (const field of form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>("[name]")) {
    const { was, now } = recordOf(unsaved[field.name]);
    if (was === stored(field.name)) field.value = textOf(now);
  }
  bioLength.textContent = lengthOf(bio.value);
  let picture = before.avatarUrl;
  let answered: HandleAnswer = { state: "current", hint: "" };
  let typing: ReturnType<typeof setTimeout> | undefined;

  function say(answer: HandleAnswer): void {
    answered = answer;
    hint.textContent = answer.hint;
    hint.dataset.tone = answer.tone ?? "";
    handle.ariaInvalid = answer.tone === "error" ? "true" : null;
  }

  async function check(): Promise<void> {
    const asked = handle.value;
    const known = judged(asked, before.handle);
    if (known) return say(known);
    say(CHECKING);
    const answer = await askAboutHandle(asked);
    if (handle.value === asked) say(answer);
  }

  function showPicture(address: string | null): void {
    picture = address;
    draw(face, avatar({ ...before, avatarUrl: address }, "xl"));
  }

  /** Whether the handle that stands there may be sent. */
  async function isHandleConfirmed(): Promise<boolean> {
    if (handle.value === before.handle) return true;
    clearTimeout(typing);
    await check();
    if (answered.state === "available") return true;
    handle.focus();
    const isUnknown = answered.state === "unverified";
    toast(
      isUnknown ? "Your handle couldn’t be confirmed. Please try again later." : "Choose an available handle first.",
      "error",
    );
    return false;
  }

  function keepTyped(): void {
    const changed = [...new FormData(form)]
      .filter(([name, text]) => text !== stored(name))
      .map(([name, now]) => [name, { was: stored(name), now }]);
    if (typed.keep(changed.length > 0 ? JSON.stringify(Object.fromEntries(changed)) : "")) nothingUnsaved(form);
  }

  async function save(): Promise<void> {
    if (allFit(form) && (await isHandleConfirmed())) await withWordsHeld(form, send);
  }

  async function send(): Promise<void> {
    const fields = new FormData(form);
    const said = (name: string) => String(fields.get(name) ?? "");
    const patch = patchOf(before, {
      displayName: said("displayName"),
      handle: said("handle"),
      bio: said("bio"),
      website: said("website"),
      avatarUrl: picture,
    });
    let after: PublicUserProfile;
    try {
      after = await socialLayer().updateMyProfile(patch);
    } catch (failure) {
      const { code } = normalizeError(failure);
      if (code !== "HANDLE_TAKEN" && code !== "CONFLICT") throw failure;
      const words = `@${said("handle")} was just taken by someone else. Choose another handle.`;
      say({ state: "taken", hint: words, tone: "error" });
      handle.focus();
      return;
    }
    typed.keep("");
    nothingUnsaved(form);
    toast(savedWords(patch, before, after));
    // It begins the hub anew: whoever has gone on to a conversation would lose it from sight.
    if (!hub.isHere()) return;
    socialLayer().sessionChanged();
    setTimeout(() => hub.nav.go("profile", {}, { replace: true }));
  }

  form.addEventListener("submit", (event) => event.preventDefault());
  form.addEventListener("input", keepTyped);
  handle.addEventListener("input", () => {
    const cleaned = handleAsTyped(handle.value);
    if (cleaned !== handle.value) {
      const caret = handleAsTyped(handle.value.slice(0, handle.selectionStart ?? undefined)).length;
      handle.value = cleaned;
      handle.setSelectionRange(caret, caret);
    }
    clearTimeout(typing);
    say(CHECKING);
    typing = setTimeout(() => void check(), TYPING_PAUSE);
  });
  bio.addEventListener("input", () => {
    bioLength.textContent = lengthOf(bio.value);
  });
  chooser.addEventListener("change", () => {
    const [file] = chooser.files ?? [];
    if (!file) return;
    if (file.size > LARGEST_PICTURE) toast("Choose an image under 5 MB.", "error");
    else showPicture(URL.createObjectURL(file));
    chooser.value = "";
  });
  onPress(form, { save, "change-picture": () => chooser.click(), "default-picture": () => showPicture(null) });
  if (handle.value !== before.handle) void check();
  void privacySettings(partOf(place, ".social-privacy > div"));
  return () => clearTimeout(typing);
};

const lengthOf = (bio: string): string => `${bio.length}/300`;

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
      before.hasOwnWordsOnly
        ? "Others see your name and handle. Your biography and link stay with you for now."
        : "Only these public details appear on your profile."
    } Email, real name, birth date, location and private RPs
    are never shown.
  </p>
  ${button("Save profile", { action: "save", look: "primary", testid: "profile-save" })}
</form>`;
