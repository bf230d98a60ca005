import "./profile.css";
import { currentMemberId } from "../../backend/client";
import type { Dialog } from "../../kit/dialog";
import { onPageEvent } from "../../kit/events";
import { latest } from "../../kit/latest";
import { say } from "../../kit/status";
import { whenPageIsSetUp } from "../../kit/wait";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { knownMember } from "../known-member";
import { memberAccount } from "../member-account";
import { guestProfile, keepProfile } from "./device-copies";
import { drawLineIcons, drawPicture, drawProfile, openLinksAsText } from "./draw-profile";
import { openEditor } from "./editor";
import { drawOfficialLinks, drawSignInOrOut } from "./official-links";
import { type AccountProfile, NO_PROFILE } from "./profile";
import { loadAccountProfile, saveAccountProfile } from "./stored-profile";

/** A profile that can be edited, with its owner: a member's id, or null if nobody is signed in. */
interface Shown {
  profile: AccountProfile;
  owner: string | null;
  /** False once the profile is being loaded again or another member has signed in. */
  isCurrent(): boolean;
}

/**
 * The member's own profile page. Another member can sign in while an answer is on its way, so each answer is checked:
 * the page never shows one member's profile to another.
 */
export function profilePage(): void {
  const edit = document.querySelector<HTMLButtonElement>("#edit");
  const retry = document.querySelector<HTMLButtonElement>("#profile-retry");
  const status = document.getElementById("profile-status");
  if (!edit || !retry) return;
  const loads = latest();
  let shown: Shown | null = null;
  let editor: Dialog | null = null;
  let opensEditor = new URLSearchParams(location.search).get("edit") === "1";

  const allowEdit = (reason: string | null) => {
    edit.disabled = reason !== null;
    edit.title = reason ?? "Edit";
  };

  async function load(): Promise<void> {
    const isNewest = loads.start();
    shown = null;
    drawProfile(NO_PROFILE);
    drawPicture("");
    drawSignInOrOut();
    allowEdit("Profile is loading. Please wait.");
    say(status, "");
    retry?.setAttribute("hidden", "");
    try {
      const backend = await accountService().catch(() => {
        throw new Error("Account connection unavailable.");
      });
      if (!isNewest()) return;
      drawSignInOrOut();
      const member = backend.user();
      const owner = member?.id ?? null;
      const isCurrent = () => isNewest() && currentMemberId() === owner;
      if (member) drawProfile({ ...NO_PROFILE, ...knownMember(), email: member.email ?? "" });
      if (member) {
        const drawIfCurrent = ({ picture }: { picture: string }) => isCurrent() && drawPicture(picture);
        void memberAccount(backend).then(drawIfCurrent, () => {});
      }
      const profile = member ? await loadAccountProfile(backend, member) : guestProfile();
      if (!isCurrent()) return;
      if (owner) keepProfile(owner, profile);
      shown = { profile, owner, isCurrent };
      drawProfile(profile);
      allowEdit(null);
      if (opensEditor) openProfileEditor();
      opensEditor = false;
    } catch (failure) {
      if (!isNewest()) return;
      const reason = accountProblem(failure);
      allowEdit(reason);
      // Phones don't show the button's tooltip.
      say(status, reason);
      retry?.removeAttribute("hidden");
    }
  }

  function openProfileEditor(): void {
    if (!shown || editor) return;
    const edited = shown;
    editor = openEditor({
      profile: edited.profile,
      isCurrent: edited.isCurrent,
      async save(wanted) {
        const stored = await storeProfile(edited, wanted);
        if (!edited.isCurrent()) return;
        edited.profile = stored;
        drawProfile(stored);
      },
      closed() {
        editor = null;
      },
    });
  }

  drawLineIcons();
  drawOfficialLinks();
  openLinksAsText();
  edit.addEventListener("click", openProfileEditor);
  retry.addEventListener("click", () => void load());
  onPageEvent("rerozora:session", () => {
    // Only the member's email or password has changed: keep what they are typing.
    if (editor && shown?.isCurrent()) return;
    editor?.close();
    void load();
  });
  whenPageIsSetUp(() => void load());
}

async function storeProfile({ profile, owner, isCurrent }: Shown, wanted: AccountProfile): Promise<AccountProfile> {
  if (owner === null) {
    // A visitor's profile is stored only here.
    if (!keepProfile(null, wanted)) throw new Error("Your profile was not saved. Please try again.");
    return wanted;
  }
  const backend = await accountService();
  if (!isCurrent()) throw new Error("Your account changed. Please sign in again.");
  const stored = await saveAccountProfile(backend, profile, wanted);
  if (isCurrent()) keepProfile(owner, stored);
  return stored;
}
