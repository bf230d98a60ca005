/*
 * Checks the texts that describe a conversation in lists and headers, and the search through them.
 * The samples supply a conversation with Ben, each case overrides what matters to it, and "ana" is
 * the member who is looking.
 */
import { expect, it } from "vitest";
import type { Conversation, Message } from "../records";
import { previewLine, searchConversations, subtitleOf } from "./conversation-text";
import { aConversation, aMessage } from "./sample-conversation";

it.each<[string, Partial<Conversation>, Partial<Message> | null]>([
  ["No messages yet", {}, null],
  ["Request sent", { state: "request_outgoing" }, null],
  ["You: Hello", {}, { senderId: "ana" }],
  ["Hello", {}, { senderId: "ben" }],
  ["Ben: Hello", { kind: "group" }, { senderId: "ben" }],
  ["Member: Hello", { kind: "group" }, { senderId: "gone" }],
  ["You: Message deleted", {}, { senderId: "ana", body: "", deletedAt: "2026-05-01T10:00:00Z" }],
])("a row says %s", (text, conversation, message) => {
  // A null stays null, so the first two cases have no last message at all.
  const lastMessage = message && aMessage(message);
  expect(previewLine(aConversation({ ...conversation, lastMessage }), "ana")).toBe(text);
});

it("the line below the title says who is typing, or else who takes part", () => {
  expect(subtitleOf(aConversation({}), "ana")).toBe("@ben_v");
  expect(subtitleOf(aConversation({ kind: "group", memberCount: 4 }), "ana")).toBe("4 members");
  // Ana's own id is left out, which leaves one name and therefore "is".
  expect(subtitleOf(aConversation({ typingUserIds: ["ana", "ben"] }), "ana")).toBe("Ben is typing…");
});

it.each([
  ["", true],
  ["  BEN ", true],
  ["@", true],
  ["@ben_", true],
  ["carla", false],
])("a search for “%s” finds Ben: %s", (typed, isFound) => {
  expect(searchConversations([aConversation({})], typed)).toHaveLength(isFound ? 1 : 0);
});
