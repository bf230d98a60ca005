import type { ServiceClient } from "../../backend/transport/service-client";
import type { Member, MemberSession } from "../../backend/transport/session";
import { createWrites } from "../../backend/transport/writes";
import { noOtherPages } from "../../kit/fake-page-locks";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { connectedRpModel } from "./connected-model";
import { dropMine, putMine, type Question } from "./text-conflicts";
import type { RpBackend, RpModelParts } from "./types";

/** The calls to the service. A test answers them itself, or passes them on to a running local backend. */
export interface Calls {
  edge(name: string, action: string | null, input?: Fields): Promise<unknown>;
  rpc(name: string, input?: Fields): Promise<unknown>;
}

/** A backend that makes the given calls. Replies go through the app's real transport. */
export function testBackend(memberId: string, { edge, rpc }: Calls): RpBackend {
  const member = { id: memberId } as Member;
  const session = { requireMember: async () => member } as MemberSession;
  const client = {
    rpc: (name: string, input: Fields) =>
      rpc(name, input).then(
        (data) => ({ data, error: null }),
        (error: unknown) => ({ data: null, error }),
      ),
  } as unknown as ServiceClient;
  return {
    requireUser: async () => member,
    edge,
    rpc,
    generate: createWrites(session, client, edge).generate,
  };
}

/** A model without a page. */
export const testModel = (backend: RpBackend, rpId: string, parts: Partial<RpModelParts> = {}) =>
  connectedRpModel({
    backend,
    rpId,
    storage: memoryStore(),
    device: memoryStore(),
    pages: noOtherPages,
    newId: () => crypto.randomUUID(),
    sleep: async () => {},
    atPause: (work) => work(),
    onceSaved: () => {},
    onJob: () => {},
    ...parts,
  });

/**
 * Chooses between two texts for the member (see text-conflicts.ts). `onChosen` is called with the chosen one and the
 * other.
 */
export function choose(
  model: Parameters<typeof putMine>[0],
  { mine, now, places }: Question,
  isMine: boolean,
  onChosen: (chosen: string, other: string) => void,
): unknown {
  if (!isMine) {
    onChosen(now, mine);
    return dropMine(model, places);
  }
  onChosen(mine, now);
  return putMine(model, places, mine);
}
