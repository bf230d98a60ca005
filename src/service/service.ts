import type { Backend } from "../backend/client";

/**
 * What the hosted service can do, by subject: one function a call, one reader a row, and the server's own names.
 * Besides, only `backend/`, the social layer and what is for founders alone know any of these. Each function is handed
 * the transport first, so that a test can hand it a stand-in:
 *
 *   const personas = await listPersonas(backend);
 *
 * It answers records that nobody has to check again; what the service only confirms, without a record, answers nothing.
 * An answer that has to confirm something and doesn't is null where the screen has words for that, else a failure. A
 * refusal is thrown as the transport throws it.
 */
export type Service = Pick<Backend, "edge" | "rpc">;
