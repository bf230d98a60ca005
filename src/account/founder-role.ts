import type { Backend } from "../backend/client";
import { memberAccount } from "./member-account";

/** The role that opens the founder tools, on the server's word alone; null for everybody else. */
export async function founderRole(backend: Backend): Promise<"Owner" | "Admin" | null> {
  const { role, isBlocked } = await memberAccount(backend);
  return (role === "Owner" || role === "Admin") && !isBlocked ? role : null;
}
