import { pictureAddress } from "../kit/address";
import { recordOf, textOf } from "../kit/read";
import type { Service } from "./service";

export interface ArtworkRequest {
  prompt: string;
  target: "scene" | "character";
  rpId: string;
}

/** Generates a picture from a description. Returns the address under which the service has stored it. */
export async function generateArtwork({ edge }: Service, { prompt, target, rpId }: ArtworkRequest): Promise<string> {
  const request = { prompt, target, content_id: rpId, style: "Cinematic" };
  const answer = recordOf(await edge("zeduzururizi-images", "generate", request));
  const address = answer.ok === true ? pictureAddress(answer.url) : "";
  if (!address) throw new Error(textOf(answer.error) || "The image service did not confirm saved artwork.");
  return address;
}
