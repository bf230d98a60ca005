import { partner } from "../../kit/publish";
import type { RpChatApp } from "../app/app-types";
import { startedHere } from "../app/started-here";
import type { ConnectedRpModel } from "../model/types";

/**
 * Keeps a picture for this RP alone: as the scene's artwork (`scene`), or as the portrait of the person with this id.
 * One chosen on the device is uploaded first. When it can't be kept, the RP shows what it showed before.
 */
export async function saveImage(app: RpChatApp, target: string, chosen: string | Promise<string>): Promise<void> {
  const { model } = app;
  const rpId = model.activeId;
  const started = startedHere(app);
  const picture = await chosen;
  const address = picture.startsWith("data:") ? await uploaded(rpId, target, picture) : picture;
  if (model.activeId !== rpId) throw new Error("Another RP was opened meanwhile. Choose the picture again there.");
  const before = pictureOf(model, target);
  putPicture(model, target, address);
  try {
    await model.save();
  } catch (failure) {
    if (model.activeId === rpId && pictureOf(model, target) === address) putPicture(model, target, before);
    throw failure;
  }
  started.finish("RP image saved; master portraits unchanged.");
}

async function uploaded(rpId: string, target: string, picture: string): Promise<string> {
  const backend = partner("RerozoraBackend");
  if (!backend) throw new Error("The authenticated story service is missing.");
  return backend.uploadImage(picture, serviceTarget(target), rpId);
}

/** What the picture service calls it. */
export const serviceTarget = (target: string): "scene" | "character" => (target === "scene" ? "scene" : "character");

const pictureOf = ({ data }: ConnectedRpModel, target: string): string | undefined =>
  target === "scene" ? data.art : data.portraits[target];

function putPicture(model: ConnectedRpModel, target: string, address: string | undefined): void {
  const { [target]: _replaced, ...others } = model.data.portraits;
  if (target === "scene") model.set("art", address ?? "");
  else model.set("portraits", address === undefined ? others : { ...others, [target]: address });
}
