/*
 * Gathers what the pages read from the service: one RP, the public library and the member's
 * account. Each answer arrives as unknown data and goes through the mappers before a page gets it.
 * The library depends on the session: a member gets the lists of the core function, a visitor only
 * the featured scenarios. The account needs a member, and its first answer decides whether the
 * rest is requested.
 */
import { pictureAddress } from "../../kit/address";
import { type Fields, listOf, looseTextOf, recordOf, textOf } from "../../kit/read";
import type { Connection } from "../connection";
import type { Edge } from "./calls";
import { fetchWithTimeout } from "./fetch-timeout";
import { mapPersona, type PersonaRecord } from "./persona-row";
import { type ContentItem, type LoadedRp, loadedRp, mapItem, mapRp, type RpRecord } from "./records";
import type { MemberSession } from "./session";

export interface AccountSnapshot {
  /**
   * Set only for a blocked account. The lists are then empty, and `userId`, `role`, `betaLab` and
   * `defaultPersona` are absent.
   */
  blocked?: true;
  userId?: string;
  profile: { name: string; handle: string; bio: string; email?: string; image?: string };
  personas: PersonaRecord[];
  rps: RpRecord[];
  creations: ContentItem[];
  favorites: string[];
  role?: string;
  betaLab?: unknown;
  defaultPersona?: string;
}

export interface Reads {
  bundle(id: string): Promise<LoadedRp>;
  publicLibrary(): Promise<ContentItem[]>;
  account(): Promise<AccountSnapshot>;
}

export function createReads(
  session: MemberSession,
  connection: Connection,
  edge: Edge,
  rpc: (name: string, args?: Fields) => Promise<unknown>,
): Reads {
  const core = (action: string, input?: Fields) => edge("zeduzururizi-core", action, input);

  async function publicLibrary(): Promise<ContentItem[]> {
    // `member` decides which library is loaded, so it is read only after the session is ready.
    await session.ready;
    if (!session.member) return featuredScenarios(connection);
    const kinds = ["scenario", "character", "world"];
    // One call for each kind, side by side. The result keeps the order of `kinds`, whichever
    // answer comes first, and one failed call fails the whole library.
    const answers = await Promise.all(kinds.map((kind) => core("list_public_content", { item_type: kind })));
    return answers.flatMap(listOf).map(mapItem);
  }

  async function account(): Promise<AccountSnapshot> {
    const member = await session.requireMember();
    // Has to come before the lists, because a blocked account returns early and never asks for
    // them.
    const bootstrap = recordOf(await core("bootstrap_account"));
    const email = textOf(recordOf(bootstrap.user).email);
    if (bootstrap.blocked === true) {
      const profile = { name: email.split("@")[0] || "Account", handle: "", bio: "" };
      return { blocked: true, profile, personas: [], rps: [], creations: [], favorites: [] };
    }
    const [personas, rps, creations, favorites] = await Promise.all([
      core("list_personas"),
      core("list_rps"),
      edge("zeduzururizi-write", "list_my_content"),
      core("list_favorites"),
    ]);
    const profile = recordOf(bootstrap.profile);
    const role = textOf(bootstrap.role);
    const people = listOf(personas).map(mapPersona);
    // A failed list fails the whole account, but a failed founder call only leaves `betaLab` null.
    // `defaultPersona` can rely on `is_default` because `mapPersona` passes on the row's other
    // fields.
    return {
      userId: member.id,
      profile: {
        name: textOf(profile.display_name) || "Your account",
        handle: textOf(profile.handle),
        bio: textOf(profile.bio),
        email,
        image: pictureAddress(profile.avatar_url),
      },
      personas: people,
      rps: listOf(rps).map(mapRp),
      creations: listOf(creations).map(mapItem),
      favorites: listOf(favorites).map((row) => looseTextOf(recordOf(row).content_id)),
      role,
      betaLab: role === "Owner" ? await rpc("zeduzururizi_founder_beta_state_v2").catch(() => null) : null,
      defaultPersona: people.find((persona) => persona.is_default === true)?.id,
    };
  }

  return {
    bundle: async (id) => loadedRp(await core("get_rp_bundle", { id })),
    publicLibrary,
    account,
  };
}

/** The public library for visitors: only the featured scenarios. */
async function featuredScenarios(connection: Connection): Promise<ContentItem[]> {
  const address = `${connection.url}/functions/v1/zeduzururizi-website-featured-scenarios?limit=20`;
  const answer = await fetchWithTimeout(30_000, address);
  if (!answer.ok) throw new Error("The public Library could not be loaded.");
  const body: unknown = await answer.json();
  // These three fields come after the row's own, so they win: `mapItem` then yields the kind
  // "scenario" and `public: true`.
  return listOf(recordOf(body)).map((row) =>
    mapItem({ ...recordOf(row), item_type: "scenario", visibility: "Public", status: "Published" }),
  );
}
