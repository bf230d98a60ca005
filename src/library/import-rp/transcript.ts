import { pluralize } from "../../kit/pluralize";
import { isRecord, recordOf, recordsOf, textOf } from "../../kit/read";
import type { TranscriptMessage } from "../device-rps/device-rps";

/* Reads a role-play from a text or JSON file. The errors that are thrown here are written for the member. */

const MB = 1024 * 1024;
const MAX_SIZE = 5 * MB;
/** A backup is larger, since it contains everything that is stored for the story, not only the messages. */
const MAX_BACKUP_SIZE = 20 * MB;
const MAX_MESSAGES = 10_000;

const tooLarge = () => new Error("Choose a file smaller than 5 MB, or an RP backup of up to 20 MB.");

export function checkFile(file: Pick<File, "name" | "size"> | undefined): void {
  if (file && file.size > (/\.json$/i.test(file.name) ? MAX_BACKUP_SIZE : MAX_SIZE)) throw tooLarge();
  if (!file || !/\.(txt|json)$/i.test(file.name)) throw new Error("Choose a TXT or JSON file.");
}

/**
 * Reads a file as UTF-8, unless it begins with the mark of UTF-16. If most of its non-ASCII letters are broken, the
 * file is from an older editor and is read as Windows-1252. One broken letter among good ones doesn't count: the file
 * may have been cut off in the middle of it.
 */
export function decodeText(bytes: ArrayBuffer): string {
  const [first, second] = new Uint8Array(bytes.slice(0, 2));
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  const text = new TextDecoder().decode(bytes);
  const count = (letters: RegExp) => text.length - text.replace(letters, "").length;
  if (count(/\ufffd+/g) <= count(/[\u0080-\ufffc]+/g)) return text;
  const older = new TextDecoder("windows-1252").decode(bytes);
  // These signs are a broken letter that another program has stored as UTF-8, so the file is UTF-8 after all.
  return older.includes("ï¿½") ? text : older;
}

/** One bracket isn't enough to recognise JSON: chats often begin with a time or a scene in brackets. */
const JSON_BEGINS = /^(\{\s*["}]|\[\s*[{\]])/;

export interface Transcript {
  messages: TranscriptMessage[];
  /** The title of the story if the file is an RP backup, otherwise null. */
  backupOf: string | null;
}

export function readTranscript(text: string, { name, size }: Pick<File, "name" | "size">): Transcript {
  const trimmed = text.trim();
  if (!trimmed) throw new Error("Choose a file containing your RP.");
  const isJson = name.endsWith(".json") || JSON_BEGINS.test(trimmed);
  const value: unknown = isJson ? JSON.parse(trimmed) : null;
  const bundle = isRecord(value) && !value.messages && isRecord(value.bundle) ? value.bundle : null;
  if (size > MAX_SIZE && !bundle) throw tooLarge();
  const messages = isJson ? messagesOf(value) : trimmed.split(/\n\s*\n/).map(readParagraph);
  if (messages.length < 1 || messages.length > MAX_MESSAGES) throw new Error("Import between 1 and 10,000 messages.");
  return { messages, backupOf: bundle && textOf(recordOf(bundle.conversation).title) };
}

function messagesOf(value: unknown): TranscriptMessage[] {
  const list = isRecord(value) ? (value.messages ?? chosenMessagesIn(value.bundle)) : value;
  if (!Array.isArray(list)) throw new Error("JSON must contain a messages array.");
  return list.map((entry: unknown) => {
    if (!isRecord(entry) || typeof entry.content !== "string" || !entry.content.trim()) {
      throw new Error("Each message needs text content.");
    }
    const { role, content, name, speaker_name } = entry;
    if (role !== "user" && role !== "assistant") throw new Error("JSON message roles must be user or assistant.");
    return { role, content, speaker: textOf(name, textOf(speaker_name)) };
  });
}

/** The messages in an RP's backup, without the replies that weren't chosen. */
const chosenMessagesIn = (bundle: unknown): unknown =>
  isRecord(bundle)
    ? recordsOf(bundle.messages).filter(({ content, is_selected }) => is_selected !== false && textOf(content).trim())
    : undefined;

/** Takes the speaker from the beginning of the text ("Isolde: Come in."), which itself isn't changed. */
const readParagraph = (content: string): TranscriptMessage => ({
  role: "assistant",
  content,
  speaker: /^([^:\r\n]{1,60}):/.exec(content)?.[1] ?? "",
});

export interface Tidied {
  messages: TranscriptMessage[];
  /** How many messages had extra spaces or blank lines. */
  tidied: number;
  /** How many messages repeated the one before. */
  removed: number;
}

export function tidy(messages: readonly TranscriptMessage[]): Tidied {
  const kept: TranscriptMessage[] = [];
  let tidied = 0;
  for (const message of messages) {
    const content = cleanText(message.content);
    const speaker = message.speaker.replace(/\s+/g, " ").trim();
    if (content !== message.content) tidied += 1;
    const last = kept.at(-1);
    const isRepeat = last?.role === message.role && last.content === content && last.speaker === speaker;
    if (!isRepeat) kept.push({ role: message.role, content, speaker });
  }
  return { messages: kept, tidied, removed: messages.length - kept.length };
}

/**
 * The lookbehind makes the search check each run of spaces only once. Files can have runs of a million spaces, which
 * would take very long otherwise.
 */
const cleanText = (text: string): string =>
  text
    .replace(/\r\n?/g, "\n")
    .replace(/(?<![ \t])[ \t]+(?=\n)/g, "")
    .replace(/\n{3,}/g, "\n\n")
    .trim();

export function tidySummary({ messages, tidied, removed }: Tidied): string {
  return `Normal Fix: ${pluralize(tidied, "message")} tidied, ${pluralize(removed, "repeated message")} removed. ${pluralize(messages.length, "message")} will be imported.`;
}
