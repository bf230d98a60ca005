import { pageAddress } from "../../kit/address";
import { partner } from "../../kit/publish";
import { signInAddress } from "../open-home";
import { perMember } from "../per-member";

export function safetyPage(): void {
  const root = document.getElementById("safety");
  const rules = pageAddress("legal-center/index", { doc: "safety" });
  perMember(() => void partner("RerozoraSafetyUI")?.mount(root, { signIn: signInAddress(), rules }));
}
