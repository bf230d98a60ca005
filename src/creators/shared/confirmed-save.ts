import { wasRefused } from "../../account/refused";
import type { Backend } from "../../backend/client";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { isPictureData } from "../../kit/address";
import { isLostConnection } from "../../kit/reason";
import type { Store } from "../../kit/storage";
import { Unconfirmed } from "../../service/playing";

export interface Saving<Answer> {
  backend: Pick<Backend, "uploadImage" | "user">;
  device: Store;
  kind: "persona" | "character" | "scenario";
  /** The draft's picture, which holds its data until it has an address. */
  picture: { now(): string; change(address: string): void; owner: string };
  /** The id that the account has for the creation, also when its answer was lost; null for something new. */
  known(): Promise<string | null>;
  /** Something new is on its way (true), or has certainly not been taken (false). */
  noteSent(isSent: boolean): void;
  send(id: string | null): Promise<Answer>;
  words: { unconfirmed: string; elsewhere: string };
}

/**
 * Sends a creation to the account: the picture first, then the rest with its address. Settles once the account has
 * confirmed it and the device is still the same member's, so that the answer may be kept there. What one member wrote
 * never gets into the account of the next.
 */
export async function confirmedSave<Answer extends { id: string }>(saving: Saving<Answer>): Promise<Answer> {
  const { backend, kind, picture, words } = saving;
  const member = memberOf(saving);
  const data = picture.now();
  if (isPictureData(data)) {
    const address = await answered(backend.uploadImage(data, kind, picture.owner), words.unconfirmed);
    if (member.hasDevice() && picture.now() === data) picture.change(address);
  }
  const known = await saving.known();
  if (!member.isHere()) throw new Error("Your account changed. Please sign in again.");
  if (known === null) saving.noteSent(true);
  const answer = await answered(saving.send(known), words.unconfirmed).catch((failure: unknown) => {
    if (wasRefused(failure) && member.hasDevice()) saving.noteSent(false);
    throw failure;
  });
  if (!answer.id) throw new Error(words.unconfirmed);
  if (!member.hasDevice()) throw new Error(words.elsewhere);
  return answer;
}

/** Tells after a wait whether the same member is still signed in here, and has the device's data. */
export function memberOf({ backend, device }: Pick<Saving<never>, "device"> & { backend: Pick<Backend, "user"> }) {
  const member = backend.user()?.id ?? "";
  const isHere = () => (backend.user()?.id ?? "") === member;
  /** Another tab may have signed somebody else in, and what lies on the device is theirs. */
  const hasDevice = () => isHere() && (device.read(OWNER_KEY) ?? "") === member;
  return { isHere, hasDevice };
}

/** What leaves open whether a call was done has one sentence: the browser's own for a lost connection say nothing. */
export const answered = <Answer>(answer: Promise<Answer>, unconfirmed: string): Promise<Answer> =>
  answer.catch((failure: unknown) => {
    const isOpen = isLostConnection(failure) || failure instanceof Unconfirmed;
    throw isOpen ? new Error(unconfirmed, { cause: failure }) : failure;
  });
