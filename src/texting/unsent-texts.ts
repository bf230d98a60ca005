import { currentMemberId } from "../backend/client";
import { unsentStoreFor } from "../backend/page-unsent-store";
import { TYPED_REQUEST, TYPED_TALK } from "../backend/transport/typed-texts";
import { joinDrafts } from "../kit/composer-draft";
import { parseJson, recordsOf } from "../kit/read";
import { isTemp, type ShownMessage } from "./message-state";

/** A member's draft and unsent messages in one conversation. They are stored on the device. */
export interface UnsentTexts<Shown extends ShownMessage> {
  /**
   * Returns the unsent messages, also those that closed tabs have left. They count as not delivered, because nothing is
   * sent again automatically.
   */
  takeOver(): Promise<Shown[]>;
  /** The draft. */
  text(): string;
  write(text: string): void;
  /** Stores those of the given messages that the service hasn't confirmed. */
  keep(messages: readonly Shown[]): void;
}

export function unsentTexts<Shown extends ShownMessage>(conversation: string): UnsentTexts<Shown> {
  const member = currentMemberId() ?? "";
  const place = `${member}.${conversation}`;
  const [draftKey, messagesKey] = [TYPED_TALK + place, TYPED_REQUEST + place];
  const store = unsentStoreFor(member, place);
  const messagesIn = (text = "") =>
    recordsOf(parseJson(text)).map((message) => ({
      ...(message as unknown as Shown),
      local_status: "failed" as const,
    }));

  return {
    async takeOver() {
      const places = await store.leftOver();
      const taken = store.takeOver(places, (left) => {
        const draft = joinDrafts(left.map((each) => each[draftKey] ?? ""));
        const messages = new Map(
          left.flatMap((each) => messagesIn(each[messagesKey]).map((message) => [message.id, message])),
        );
        return {
          ...(draft && { [draftKey]: draft }),
          ...(messages.size > 0 && { [messagesKey]: JSON.stringify([...messages.values()]) }),
        };
      });
      return messagesIn(taken[messagesKey]);
    },
    text: () => store.read(draftKey),
    write: (text) => void store.keep(draftKey, text),
    keep(messages) {
      const waiting = messages.filter(isTemp);
      store.keep(messagesKey, waiting.length > 0 ? JSON.stringify(waiting) : "");
      store.settle();
    },
  };
}
