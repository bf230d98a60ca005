import { tabStore } from "../kit/storage";
import { currentMemberId } from "./client";
import { keepTyped, TYPED_TALK } from "./transport/typed-words";

/** What the member writes in one field, which stays in the tab until it has been sent. */
export interface TypedText {
  read(): string;
  /** Answers whether the tab took it. */
  keep(text: string): boolean;
}

export function typedText(name: string): TypedText {
  const member = currentMemberId() ?? "";
  const key = `${TYPED_TALK}${member}.${name}`;
  return {
    read: () => tabStore.read(key) ?? "",
    keep: (text) => keepTyped(tabStore, member, key, text),
  };
}
