import { tabStore } from "../kit/storage";
import { joinedDrafts } from "../kit/unsent-words";
import { currentMemberId } from "./client";
import { keepTyped, TYPED_TALK } from "./transport/typed-words";
import { wordsHere } from "./words-here";

/** What the member writes in one field, until it has been sent. */
export interface TypedText {
  read(): string;
  /** Returns whether it was kept. */
  keep(text: string): boolean;
}

/** Words that outlast the tab: nobody has said them yet. */
export async function unsentText(name: string): Promise<TypedText> {
  const member = currentMemberId() ?? "";
  const place = `${member}.${name}`;
  const key = TYPED_TALK + place;
  const words = wordsHere(member, place);
  words.takeUp(await words.leftOver(), (left) => {
    const text = joinedDrafts(left.map((each) => each[key] ?? ""));
    return text ? { [key]: text } : {};
  });
  return { read: () => words.read(key), keep: (text) => words.keep(key, text) };
}

/**
 * Words over something stored. They stay in their tab: days later they would take the place of newer ones. A story's
 * editors show these first, so what is typed there is kept like what is said.
 */
export function typedText(name: string): TypedText {
  const member = currentMemberId() ?? "";
  const key = `${TYPED_TALK}${member}.${name}`;
  return {
    read: () => tabStore.read(key) ?? "",
    keep: (text) => keepTyped(tabStore, member, key, text),
  };
}
