import { BIBLE_KEYS } from "../../service/world-bible";

/** What autofill requests from the service: a `scope` is filled at once, a `category` by a job that takes a while. */
export type AutofillRequest = { scope: "scene" | "knowledge" | "physical" } | { category: string };

const RENAMED = new Map([
  ["cast", "characters"],
  ["relationships", "relationship_history"],
  ["secrets_knowledge", "secrets"],
]);
const CATEGORIES = new Set<string>([...BIBLE_KEYS, "all", "secrets", "memories"]);

export function autofillRequest(target: string, category?: string | null): AutofillRequest {
  if (target === "scene" || target === "knowledge" || target === "physical") return { scope: target };
  const named = target === "bible" ? bibleCategory(category) : target;
  const asked = RENAMED.get(named) ?? named;
  if (!CATEGORIES.has(asked)) {
    throw new Error("This autofill scope is not supported. No wider processing was requested.");
  }
  return { category: asked };
}

const bibleCategory = (category: string | null | undefined): string => {
  if (!category) return "all";
  return /^\d+$/.test(category) ? (BIBLE_KEYS[Number(category)] ?? "") : category;
};
