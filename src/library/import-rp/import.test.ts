/*
 * Checks the import from the file to the stored story: which files are refused and with which
 * message, how bytes become text and text becomes messages, what tidying changes, and that a
 * failed import leaves the device as it was. The transcript functions are called directly with
 * small texts, and the storage tests use a store in memory, with limited room where a full device
 * is needed.
 */
import { expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { localRps, savedChatsOf } from "../device-rps/device-rps";
import { importStory } from "./import-story";
import { checkFile, decodeText, readTranscript, tidy, tidySummary } from "./transcript";

/**
 * 5 × 1024 × 1024, the largest size for a text file. Four times this is the limit for a backup.
 */
const MOST = 5_242_880;
const read = (text: string, name: string) => readTranscript(text, { name, size: text.length }).messages;

// An empty third value means that the file is accepted. The pairs lie on both sides of each limit,
// so a size equal to the limit must still pass.
it.each<[string, number, string]>([
  ["a.TXT", MOST, ""],
  ["a.txt", MOST + 1, "Choose a file smaller than 5 MB"],
  ["backup.json", 4 * MOST, ""],
  ["backup.json", 4 * MOST + 1, "an RP backup of up to 20 MB."],
  ["a.md", 10, "Choose a TXT or JSON file."],
])("%s of %i bytes: %s", (name, size, fault) => {
  const check = () => checkFile({ name, size });
  if (fault) expect(check).toThrow(fault);
  else expect(check).not.toThrow();
});

// The second row is a text file by name, but a bracket followed by a brace makes it JSON, so the
// parser's own error is expected. In the last row, 10,001 paragraphs are one more than allowed.
it.each<[string, string, string]>([
  ["one.txt", " \n ", "Choose a file containing your RP."],
  ["one.txt", '[{"role":', "JSON"],
  ["one.json", '{"messages":{}}', "JSON must contain a messages array."],
  ["one.json", '{"messages":[]}', "Import between 1 and 10,000 messages."],
  ["one.json", '[{"role":"narrator","content":" "}]', "Each message needs text content."],
  ["one.json", '[{"role":"system","content":"x"}]', "JSON message roles must be user or assistant."],
  ["one.txt", "x\n\n".repeat(10_001), "Import between 1 and 10,000 messages."],
])("%s with %.30j is refused: %s", (name, text, fault) => expect(() => read(text, name)).toThrow(fault));

it("reads paragraphs with their speakers, and keeps the texts in a JSON file as they are", () => {
  // The blank line holding a space and a tab still separates paragraphs. A speaker needs 1 to 60
  // characters before the colon, so the empty name and the one of 61 letters give none, and their
  // texts keep all 8 and 71 characters.
  const text = `Исольда: Входи.\r\nОна ждёт.\n \t\n\n: nobody\n\n${"x".repeat(61)}: too long`;
  expect(read(text, "a.JSON").map(({ speaker, content }) => [speaker, content.length])).toEqual([
    ["Исольда", 26],
    ["", 8],
    ["", 71],
  ]);
  expect(read('[{"role":"user","content":" Hi ","name":7,"extra":1}]', "a.txt")).toEqual([
    { role: "user", content: " Hi ", speaker: "" },
  ]);
  // A time in brackets doesn't make the text JSON, since neither a brace nor a closing bracket
  // follows the first bracket.
  expect(read("[21:14] Ada: Hi", "a.txt")).toMatchObject([{ role: "assistant", content: "[21:14] Ada: Hi" }]);
  expect(decodeText(new Uint8Array([0xff, 0xfe, 0x18, 0x04]).buffer)).toBe("И");
  expect(decodeText(new TextEncoder().encode("Renée: Déjà vu").buffer)).toBe("Renée: Déjà vu");
  // As UTF-8 this has one broken letter and no good ones, so it is read as Windows-1252, where
  // 0xe9 is é.
  expect(decodeText(new Uint8Array([0x52, 0x65, 0x6e, 0xe9, 0x65]).buffer)).toBe("Renée");
  // One broken letter against two good ones: the text stays UTF-8.
  expect(decodeText(new TextEncoder().encode("Renée: Déjà").slice(0, -1).buffer)).toBe("Renée: Déj\ufffd");
  // The replacement sign was stored in the file itself. Windows-1252 would show it as three signs,
  // by which `decodeText` recognises UTF-8.
  expect(decodeText(new TextEncoder().encode("Ren\ufffde: No.").buffer)).toBe("Ren\ufffde: No.");
});

it("reads an RP's backup without the replies that weren't chosen", () => {
  const row = (content: string, more = {}) => ({ role: "assistant", content, speaker_name: null, ...more });
  const messages = [
    row("One"),
    row("Other", { is_selected: false }),
    row("Two", { role: "user", speaker_name: "Nell" }),
  ];
  const bundle = { conversation: { title: "Nine Seats" }, messages };
  // The size is only stated, so the 20 MB case needs no large text.
  const large = { name: "backup.json", size: 4 * MOST };
  expect(readTranscript(JSON.stringify({ format: "x", bundle }), large)).toEqual({
    backupOf: "Nine Seats",
    messages: [
      { role: "assistant", content: "One", speaker: "" },
      { role: "user", content: "Two", speaker: "Nell" },
    ],
  });
  // The same messages without a bundle aren't a backup, so the limit for ordinary files applies.
  expect(() => readTranscript(JSON.stringify(messages), large)).toThrow("Choose a file smaller than 5 MB");
});

it("tidies spaces and removes repeated messages, but changes nothing else", () => {
  const say = (content: string, speaker = "Ada") => ({ role: "user", content, speaker }) as const;
  // The first message is tidied, and the next two then equal it and are removed. The last one
  // stays because "No" comes between: repeats are compared only with the message kept just before.
  const tidied = tidy([
    say("Hi  \r\nthere", " Ada  "),
    say("Hi\nthere"),
    say("Hi\nthere"),
    say("No"),
    say("Hi\nthere"),
  ]);
  expect(tidied.messages).toEqual([say("Hi\nthere"), say("No"), say("Hi\nthere")]);
  expect(tidySummary({ ...tidied, messages: [say("Hi")] })).toBe(
    "Normal Fix: 1 message tidied, 2 repeated messages removed. 1 message will be imported.",
  );
  // A file can have a million spaces between two words.
  expect(tidy([say(`a${" ".repeat(1_000_000)}b\n\n\n\nc`)]).messages[0]?.content).toHaveLength(1_000_005);
});

const story = { title: " Ferry ", messages: [{ role: "user", content: "x".repeat(300), speaker: "" }] } as const;

it("keeps the story with its conversation", () => {
  const device = memoryStore({ "rerozora-rps": '[{"id":3,"title":"Old"}]' });
  const id = importStory(device, { ...story, importMode: "just", fileName: "Ferry.JSON" });
  expect(localRps(device).map(({ title }) => title)).toEqual(["Old", "Ferry"]);
  expect(savedChatsOf(id, device)[0]?.messages).toEqual(story.messages);
  expect(device.read("rerozora-saved-chats")).toContain('"sourceType":"JSON transcript"');
});

// The first two rows have a list that can't be read, the last two have too little room for the new
// story.
it.each([
  [{ "rerozora-rps": "{}" }, "Saved RP library could not be read.", 9999],
  [{ "rerozora-rps": "[oops", "rerozora-saved-chats": "[1]" }, "JSON", 9999],
  [{ "rerozora-rps": "[]" }, "enough space", 600],
  [{ "rerozora-saved-chats": "[]" }, "enough space", 800],
])("leaves %j as it was: %s", (before, fault, room) => {
  const device = memoryStore(before, room);
  expect(() => importStory(device, { ...story, importMode: "just", fileName: "" })).toThrow(fault);
  // Compares the whole store, so a key that was absent before must be absent again.
  expect(device.all()).toEqual(before);
});
