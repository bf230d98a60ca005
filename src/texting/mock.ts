/*
 * Answers texting actions inside the page, with sample characters and a store kept in the tab's
 * storage. Each call reads the store, lets textingAnswer change it in place, writes it back and
 * returns a copy.
 */
import { assetAddress } from "../kit/address";
import { newId } from "../kit/ids";
import { type Fields, recordOf } from "../kit/read";
import { readJson, tabStore, writeJson } from "../kit/storage";
import { textingAnswer } from "./core/actions";
import type { TextingSources } from "./core/records";
import { newTextingStore, type TextingStore } from "./core/store";

/**
 * Answers for trying out the texting screens without a service. They follow the same rules, and the data stays in this
 * tab.
 */

const KEY = "rerozora.texting.mockdb";

/**
 * The id comes from the name, so "Mira" is "c-mira" on each call. Stored participants refer to it
 * and would lose their character if it varied.
 */
const character = (name: string, summary: string, ...tags: string[]) => ({
  id: `c-${name.toLowerCase()}`,
  name,
  summary,
  tags: ["sample", ...tags],
  avatar_url: assetAddress("rerozora-icons/batch2/default_avatar.png"),
});

function sources(): TextingSources {
  const characters = [
    character("Mira", "Dry, loyal, early", "friend", "night owl"),
    character("Jonas", "Calm, curious, late", "neighbour", "baker"),
    character("Tess", "Loud, kind, honest", "colleague", "sailor"),
    character("Ravi", "Quick, vain, funny", "rival", "musician"),
  ];
  return {
    characters,
    personas: [{ id: "p-1", name: "Sam", summary: "Your persona.", is_default: true }],
    story_rps: [
      {
        id: "rp-1",
        title: "The Late Train",
        scenario_name: "The Late Train",
        persona_name: "Sam",
        updated_at: new Date().toISOString(),
        archived: false,
        cast: characters.slice(0, 3),
      },
    ],
  };
}

/**
 * The defaults fill in fields that the stored data lacks. The merge is shallow, so a stored policy
 * replaces the default one as a whole.
 */
const storeIn = (stored: unknown): TextingStore => ({ ...newTextingStore(), ...(recordOf(stored) as object) });

export async function mockAnswer(action: string, input: Fields): Promise<unknown> {
  const store = readJson(tabStore, KEY, storeIn);
  const answer = textingAnswer(
    { store, sources: sources(), now: new Date(), newId, role: "founder", ignoresGap: input.ignoreGap === true },
    action,
    input,
  );
  // If textingAnswer throws, this line isn't reached, so a refused action saves nothing.
  writeJson(tabStore, KEY, store);
  // A service would return a copy, too, and not the stored objects.
  return structuredClone(answer);
}
