/*
 * Keeps the founder page's panel hidden until the server confirms a role, and writes the outcome
 * into the status line. Each session event starts the check over, which hides the panel first.
 * Whatever goes wrong is thrown to one catch, which turns it into the status text.
 */
import "./admin-tools.css";
import { founderRole } from "../account/founder-role";
import { currentMemberId } from "../backend/client";
import { onPageEvent } from "../kit/events";
import { latest } from "../kit/latest";
import { findPublished } from "../kit/publish";
import { messageOf } from "../kit/read";

/** The founder page. Its panel is shown only if the server confirms that this member is a founder. */
export function founderAdminTools(): void {
  const status = document.getElementById("founder-auth-status");
  const panel = document.getElementById("founder-panel");
  // A page without both elements gets no check and no listener.
  if (!status || !panel) return;
  const checks = latest(currentMemberId);

  async function check(): Promise<void> {
    checks.drop();
    show(false, "Verifying your account…");
    // Set before the try, so that the catch can tell whether its message is still wanted even when
    // the failure comes before the backend is ready.
    let current = checks.start();
    try {
      const backend = findPublished("RerozoraBackend");
      if (!backend) throw new Error("Account connection is unavailable.");
      await backend.ready;
      current = checks.start();
      if (!backend.user()) throw new Error("Sign in to continue.");
      const role = await founderRole(backend);
      // An outdated check ends silently, so that it can't overwrite the status of a newer one.
      if (!current()) return;
      if (!role) throw new Error("Founder/Admin access is not enabled for this account.");
      show(true, `Verified ${role} account. Tools without connected backend services remain unavailable.`);
      mountSections();
    } catch (failure) {
      if (current()) show(false, messageOf(failure, "Unable to verify access."));
    }
  }

  function show(isVerified: boolean, text: string): void {
    // TypeScript doesn't carry the outer test into a function declaration, so it is repeated here.
    if (!status || !panel) return;
    panel.hidden = !isVerified;
    status.textContent = text;
  }

  onPageEvent("rerozora:session", () => void check());
  void check();
}

function mountSections(): void {
  const container = document.getElementById("founder-sections");
  // The mark sits on the element itself, so later successful checks don't mount the sections a
  // second time.
  if (!container || container.dataset.mounted === "true") return;
  container.dataset.mounted = "true";
  void findPublished("RerozoraFounderSections")?.mount(container);
}
