import { pageAddress } from "../../kit/address";
import { partner } from "../../kit/publish";
import { perMember } from "../per-member";

export function safetyPage(): void {
  const root = document.getElementById("safety");
  const signIn = pageAddress("account-sign-in", {}, "/auth/login");
  const rules = pageAddress("legal-center/index", { doc: "safety" });
  perMember(() => void partner("RerozoraSafetyUI")?.mount(root, { signIn, rules }));
}
