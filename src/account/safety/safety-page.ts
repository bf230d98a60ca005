/*
 * Mounts the published safety screen in the page's #safety element through perMember, giving it
 * the addresses for signing in and the policy.
 */
import { pageAddress } from "../../kit/address";
import { findPublished } from "../../kit/publish";
import { perMember } from "../per-member";
import { signInAddress } from "../sign-in-addresses";

export function safetyPage(): void {
  const root = document.getElementById("safety");
  const rules = pageAddress("legal-center/index", { doc: "safety" });
  perMember(() => void findPublished("RerozoraSafetyUI")?.mount(root, { signIn: signInAddress(), rules }));
}
