import type { Backend } from "../backend/client";

/**
 * What the hosted service can do, by subject: one function a call, one reader a row, and the server's own names nowhere
 * else. Each function is handed the transport first, so that a test can hand it a stand-in:
 *
 *   const personas = await listPersonas(backend);
 */
export type Service = Pick<Backend, "edge" | "rpc">;
