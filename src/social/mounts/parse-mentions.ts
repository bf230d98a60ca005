/** The handles of older accounts may be this long. */
const MAX_LENGTH = 30;
const MENTION = new RegExp(`(?<![a-z0-9_])@([a-z0-9_]{3,${MAX_LENGTH}})(?![a-z0-9_])`, "gi");

export type CommentPart = { text: string; handle?: string };

/** Splits a comment into plain text and the members that it mentions. */
export function commentParts(body: string): CommentPart[] {
  const parts: CommentPart[] = [];
  let at = 0;
  for (const { index, 0: text, 1: handle } of body.matchAll(MENTION)) {
    if (index > at) parts.push({ text: body.slice(at, index) });
    parts.push({ text, ...(handle && { handle }) });
    at = index + text.length;
  }
  if (at < body.length) parts.push({ text: body.slice(at) });
  return parts;
}

/** The part of a handle that was typed right before the caret, once it is long enough to search for. */
export const typedMention = (beforeCaret: string): string | null =>
  /(?:^|\s)@([a-z0-9_]{2,24})$/i.exec(beforeCaret)?.[1] ?? null;
