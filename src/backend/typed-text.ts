import { joinDrafts } from "../kit/composer-draft";
import { tabStore } from "../kit/storage";
import { currentMemberId } from "./client";
import { unsentStoreFor } from "./page-unsent-store";
import { keepTyped, TYPED_TALK } from "./transport/typed-texts";

/** What the member writes in one field, until it has been sent. */
export interface TypedText {
  read(): string;
  /** Returns whether it was kept. */
  keep(text: string): boolean;
}

/** For messages: the text is kept even if the tab is closed, since it hasn't been sent. */
export async function unsentText(name: string): Promise<TypedText> {
  const member = currentMemberId() ?? "";
  const place = `${member}.${name}`;
  const key = TYPED_TALK + place;
  const store = unsentStoreFor(member, place);
  store.takeOver(await store.leftOver(), (left) => {
    const text = joinDrafts(left.map((each) => each[key] ?? ""));
    return text ? { [key]: text } : {};
  });
  return { read: () => store.read(key), keep: (text) => store.keep(key, text) };
}

/**
 * For edits of something that is already stored. The text is kept only in its tab: restored days later, it could
 * replace newer changes. (A story's editors ask before they replace newer changes, so their text is kept like
 * messages.)
 */
export function typedText(name: string): TypedText {
  const member = currentMemberId() ?? "";
  const key = `${TYPED_TALK}${member}.${name}`;
  return {
    read: () => tabStore.read(key) ?? "",
    keep: (text) => keepTyped(tabStore, member, key, text),
  };
}
