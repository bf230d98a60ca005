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
  /** The creation's id in the account, even if the answer to its first save was lost. Null for a new creation. */
  known(): Promise<string | null>;
  /** Notes that a new creation is being sent (true), or that the service has refused it (false). */
  noteSent(isSent: boolean): void;
  send(id: string | null): Promise<Answer>;
  messages: { unconfirmed: string; elsewhere: string };
}

/**
 * Saves a creation to the account: first the picture, then the rest with the picture's address. Throws an error when
 * another member has signed in here in the meantime, so that nothing gets into the wrong account or device.
 */
export async function confirmedSave<Answer extends { id: string }>(saving: Saving<Answer>): Promise<Answer> {
  const { backend, kind, picture, messages } = saving;
  const member = memberOf(saving);
  const data = picture.now();
  if (isPictureData(data)) {
    const address = await explainLostAnswer(backend.uploadImage(data, kind, picture.owner), messages.unconfirmed);
    if (member.hasDevice() && picture.now() === data) picture.change(address);
  }
  const known = await saving.known();
  if (!member.isHere()) throw new Error("Your account changed. Please sign in again.");
  if (known === null) saving.noteSent(true);
  const answer = await explainLostAnswer(saving.send(known), messages.unconfirmed).catch((failure: unknown) => {
    if (wasRefused(failure) && member.hasDevice()) saving.noteSent(false);
    throw failure;
  });
  if (!answer.id) throw new Error(messages.unconfirmed);
  if (!member.hasDevice()) throw new Error(messages.elsewhere);
  return answer;
}

/** For use after a wait: whether the same member is still signed in, and whether the device still has their data. */
export function memberOf({ backend, device }: Pick<Saving<never>, "device"> & { backend: Pick<Backend, "user"> }) {
  const member = backend.user()?.id ?? "";
  const isHere = () => (backend.user()?.id ?? "") === member;
  /** Another tab may have signed in somebody else, whose data is now on the device. */
  const hasDevice = () => isHere() && (device.read(OWNER_KEY) ?? "") === member;
  return { isHere, hasDevice };
}

/**
 * If the connection is lost, the service may or may not have done what was asked. The error then has the message
 * `unconfirmed`, since the browser's own words don't help.
 */
export const explainLostAnswer = <Answer>(answer: Promise<Answer>, unconfirmed: string): Promise<Answer> =>
  answer.catch((failure: unknown) => {
    const isUnconfirmed = isLostConnection(failure) || failure instanceof Unconfirmed;
    throw isUnconfirmed ? new Error(unconfirmed, { cause: failure }) : failure;
  });
