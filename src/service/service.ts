import type { Backend } from "../backend/client";

/**
 * The calls to the hosted service, in one file for each subject. They use the server's own names for things. Outside
 * this folder, only `backend/`, the social layer and the founders' tools know those names. The first argument is the
 * connection, so that a test can pass in a stand-in:
 *
 *   const personas = await listPersonas(backend);
 *
 * Each call returns records that need no further checks, or nothing if the service only confirms a change. If a
 * confirmation is missing, the call returns null where the screen has a sentence for that, and throws otherwise. If the
 * service refuses the call, the connection's error is thrown on.
 */
export type Service = Pick<Backend, "edge" | "rpc">;
