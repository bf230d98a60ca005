import { currentMemberId } from "../backend/client";
import { TYPED_REQUEST, TYPED_TALK } from "../backend/transport/typed-words";
import { wordsHere } from "../backend/words-here";
import { parseJson, recordsOf } from "../kit/read";
import { joinedDrafts } from "../kit/unsent-words";
import { isTemp, type ShownMessage } from "./message-state";

/** What the member has written in one conversation and the service doesn't have. It outlasts page and tab. */
export interface UnsentTexts<Shown extends ShownMessage> {
  /** With what closed pages have left: their messages were not delivered, and nothing is sent by itself. */
  takeUp(): Promise<Shown[]>;
  /** Half-written. */
  text(): string;
  write(text: string): void;
  /** Of all the messages, those that the service hasn't confirmed. */
  keep(messages: readonly Shown[]): void;
}

export function unsentTexts<Shown extends ShownMessage>(conversation: string): UnsentTexts<Shown> {
  const member = currentMemberId() ?? "";
  const place = `${member}.${conversation}`;
  const [typed, sent] = [TYPED_TALK + place, TYPED_REQUEST + place];
  const words = wordsHere(member, place);
  const messagesIn = (text = "") =>
    recordsOf(parseJson(text)).map((message) => ({
      ...(message as unknown as Shown),
      local_status: "failed" as const,
    }));

  return {
    async takeUp() {
      const places = await words.leftOver();
      const taken = words.takeUp(places, (left) => {
        const draft = joinedDrafts(left.map((each) => each[typed] ?? ""));
        const messages = new Map(
          left.flatMap((each) => messagesIn(each[sent]).map((message) => [message.id, message])),
        );
        return {
          ...(draft && { [typed]: draft }),
          ...(messages.size > 0 && { [sent]: JSON.stringify([...messages.values()]) }),
        };
      });
      return messagesIn(taken[sent]);
    },
    text: () => words.read(typed),
    write: (text) => void words.keep(typed, text),
    keep(messages) {
      const waiting = messages.filter(isTemp);
      words.keep(sent, waiting.length > 0 ? JSON.stringify(waiting) : "");
      words.settle();
    },
  };
}
