import type { Backend } from "../backend/client";
import { memberAccount } from "./member-account";

/** The member's role if it gives access to the founder tools, otherwise null. Only the server's answer counts. */
export async function founderRole(backend: Backend): Promise<"Owner" | "Admin" | null> {
  const { role, isBlocked } = await memberAccount(backend);
  return (role === "Owner" || role === "Admin") && !isBlocked ? role : null;
}
