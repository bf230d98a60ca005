import type { Backend } from "../backend/client";
import { recordOf } from "../kit/read";

/** The role that opens the founder tools, on the server's word alone; null for everybody else. */
export async function founderRole(backend: Backend): Promise<"Owner" | "Admin" | null> {
  const { role, blocked } = recordOf(await backend.edge("zeduzururizi-core", "bootstrap_account"));
  return (role === "Owner" || role === "Admin") && blocked !== true ? role : null;
}
