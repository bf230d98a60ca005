import { newId } from "../kit/ids";
import { findPublished } from "../kit/publish";
import type { Fields } from "../kit/read";
import { TextingRefusal } from "./core/records";

/** All calls from the texting screens to their service go through here. */
export async function callTexting<Answer = Fields>(action: string, input: Fields = {}): Promise<Answer> {
  if (isMock()) return (await import("./mock")).mockAnswer(action, input) as Promise<Answer>;
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new TextingRefusal("FORBIDDEN", "Not available.");
  await backend.ready;
  return (await backend.edge("zeduzururizi-texting", action, input)) as Answer;
}

/** Makes a key for each message, so that sending it again stores nothing twice. */
export const newMessageKey = newId;

export const isMock = (): boolean => findPublished("RerozoraTextingGate")?.mock === true;
