import type { Backend } from "../backend/client";
import { type ContentItem, mapItem } from "../backend/transport/records";
import { listOf } from "../kit/read";

/** The kinds of creations that are published, in the order in which pages show them together. */
export const PUBLISHED_KINDS: readonly string[] = ["scenario", "character", "world"];

/** The published creations of one kind. Visitors get only the featured scenarios. */
export async function listPublished(backend: Backend, kind: string): Promise<ContentItem[]> {
  if (!backend.user()) return kind === "scenario" ? backend.publicLibrary() : [];
  return listOf(await backend.edge("zeduzururizi-core", "list_public_content", { item_type: kind })).map(mapItem);
}

/** The member's own creations, published or not. */
export const listOwnCreations = async ({ edge }: Pick<Backend, "edge">): Promise<ContentItem[]> =>
  listOf(await edge("zeduzururizi-write", "list_my_content")).map(mapItem);
