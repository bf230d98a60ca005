import { askedOnce } from "../kit/asked-once";
import { findPublished } from "../kit/publish";
import type { Fields } from "../kit/read";
import { whenPageRestored } from "../kit/wait";
import type { Connection } from "./connection";
import { appCallback } from "./transport/app-callback";
import { createEdge, type Edge, insideApp } from "./transport/calls";
import { type LiveParts, liveParts } from "./transport/live-parts";
import { mapPersona } from "./transport/persona-row";
import { createReads, type Reads } from "./transport/reads";
import { mapItem, mapRp } from "./transport/records";
import { type ServiceClient, serviceClient } from "./transport/service-client";
import { type Member, MemberSession } from "./transport/session";
import { storedMemberId } from "./transport/session-storage";
import { createSignIn, type SignIn } from "./transport/sign-in";
import { answerSignOutControls } from "./transport/sign-out-controls";
import { createWrites, type Writes } from "./transport/writes";

/**
 * Everything that the app asks of the backend. Look it up when you need it (`findPublished("RerozoraBackend")`), not
 * when your component starts: most pages publish it late.
 */
export interface Backend extends Reads, Writes, SignIn {
  sb: ServiceClient & Partial<LiveParts>;
  /** `sb` with realtime channels and functions. Their code is loaded at the first call. */
  live(): Promise<ServiceClient & LiveParts>;
  config: Connection;
  /** Settles once, with the signed-in member or null. If the server is slow to answer, the stored session counts. */
  ready: Promise<Member | null>;
  user(): Member | null;
  requireUser(): Promise<Member>;
  edge: Edge;
  rpc(name: string, args?: Fields): Promise<unknown>;
  signOut(options?: { scope?: "global" | "local" }): Promise<{ signedOut: true; serverRevoked: boolean }>;
  mapItem: typeof mapItem;
  mapPersona: typeof mapPersona;
  mapRp: typeof mapRp;
}

declare global {
  interface Window {
    RerozoraBackend?: Backend;
    /** The same operations for a host page, under its own names. */
    RerozoraWebHost?: unknown;
  }
}

export function transport(): void {
  if (window.RerozoraBackend) return;
  const connection = findPublished("RerozoraConnection");
  if (!connection) throw new Error("REROZORA connection configuration is missing.");
  const { client, tokens, asMember } = serviceClient(connection);
  const session = new MemberSession(client, tokens, connection);
  const edge = createEdge(session, connection);
  const rpc = async (name: string, args: Fields = {}): Promise<unknown> => {
    const { data, error } = await client.rpc(name, args);
    if (error) throw error;
    return data;
  };
  const live = askedOnce(async () => Object.assign(client, await liveParts(connection, tokens, asMember)));
  const backend: Backend = {
    sb: client,
    live,
    config: connection,
    ready: session.ready,
    user: () => session.member,
    requireUser: () => session.requireMember(),
    edge,
    rpc,
    signOut: (options) => session.signOut(options),
    mapItem,
    mapPersona,
    mapRp,
    ...createReads(session, connection, edge, rpc),
    ...createWrites(session, client, edge),
    ...createSignIn(session, client, connection, rpc),
  };
  // Set directly, since `publish` would freeze them: a host page may add to both.
  window.RerozoraBackend = backend;
  window.RerozoraWebHost = hostView(backend);
  if (insideApp()) window.handleRerozoraOAuthCallback = appCallback(session);
  answerSignOutControls(session);
  // Back can restore a page from the browser's memory after its member has signed out elsewhere.
  whenPageRestored(() => {
    if (storedMemberId() !== (session.member?.id ?? null)) location.reload();
  });
  session.ready.then(() => findPublished("RerozoraCrashReporting")?.flush()).catch(() => {});
}

function hostView(backend: Backend): unknown {
  const { edge } = backend;
  return {
    auth: backend,
    core: { get_rp_bundle: ({ rp_id, id }: Fields) => backend.bundle(String(rp_id || id)) },
    write: {
      update_rp: ({ rp_id, patch, ...others }: Fields) =>
        edge("zeduzururizi-write", "update_rp", { id: rp_id, patch: patch ?? others }),
    },
    generation: { request: backend.generate },
    support: { call: (action: string, data?: Fields) => edge("zeduzururizi-support", action, data) },
    notifications: { call: (action: string, data?: Fields) => edge("zeduzururizi-notifications", action, data) },
    infrastructure: {},
  };
}

/**
 * The signed-in member's id. Code that waits for an answer compares it to see whether the same member is still here.
 */
export const currentMemberId = (): string | null => findPublished("RerozoraBackend")?.user()?.id ?? null;
