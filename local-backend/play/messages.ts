/*
 * Reads and appends the messages of a story and groups them into turns. The rows form a flat list
 * in the order of position; turnsOf rebuilds the exchanges from parent ids and turn groups, and
 * from the order where these are missing. Turns aren't stored, so callers compute them from a list
 * they have just read.
 */
import type { Sql } from "../database/database";

export interface Message {
  id: string;
  rp_id: string;
  user_id: string;
  role: "user" | "assistant";
  speaker_name: string | null;
  content: string;
  parent_message_id: string | null;
  turn_group: string | null;
  is_selected: boolean;
  client_request_id: string | null;
  position: number;
  created_at: Date;
}

/**
 * Shared by the select and the returning clause, so a message just stored has the same shape as a
 * listed one.
 */
const FIELDS = `id, rp_id, user_id, role, speaker_name, content, parent_message_id, turn_group, is_selected,
  client_request_id, position, created_at`;

export function listMessages(sql: Sql, rpId: string): Promise<Message[]> {
  return sql.rows(`select ${FIELDS} from rp_messages where rp_id = $1 order by position`, [rpId]);
}

export type NewMessage = Pick<Message, "rp_id" | "user_id" | "role" | "content"> &
  Partial<Message> & { request?: unknown };

/** Puts a message at the end of its story. */
export async function appendMessage(sql: Sql, message: NewMessage): Promise<Message> {
  // Positions count from 1 within each story. Optional fields become null, except is_selected,
  // which becomes true.
  const stored = await sql.row<Message>(
    `insert into rp_messages (rp_id, user_id, role, content, speaker_name, parent_message_id, turn_group, is_selected,
       client_request_id, request, position)
     values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10,
       (select coalesce(max(position), 0) + 1 from rp_messages where rp_id = $1))
     returning ${FIELDS}`,
    [
      message.rp_id,
      message.user_id,
      message.role,
      message.content,
      message.speaker_name ?? null,
      message.parent_message_id ?? null,
      message.turn_group ?? null,
      message.is_selected ?? true,
      message.client_request_id ?? null,
      message.request ?? null,
    ],
  );
  if (!stored) throw new Error("The message was not stored.");
  return stored;
}

/** One exchange: the member's message, unless the story went on by itself, and the replies saved for it. */
export interface Turn {
  prompt: Message | null;
  replies: Message[];
}

/**
 * Expects the messages in the order of position, because a link is only found if its target came
 * earlier.
 */
export function turnsOf(messages: Message[]): Turn[] {
  const turns: Turn[] = [];
  const byLink = new Map<string, Turn>();
  const parents = new Set(messages.map(({ parent_message_id }) => parent_message_id));

  for (const message of messages) {
    const { id, role, parent_message_id, turn_group, is_selected } = message;
    // The parent decides before the turn group.
    const linked = byLink.get(parent_message_id ?? "") ?? byLink.get(turn_group ?? "");
    // A reply without links began a turn of its own, even if another reply of that turn is now the chosen one.
    const beganTurn = !parent_message_id && !turn_group && (is_selected || parents.has(id));
    // A user's message opens a new turn. A reply without links that is neither selected nor a
    // parent joins the latest turn as another version. After a prompt and its reply A, an
    // unlinked, unselected reply B joins A, while a selected one begins a turn.
    let turn = role === "user" ? undefined : (linked ?? (beganTurn ? undefined : turns.at(-1)));
    if (!turn) {
      turn = { prompt: role === "user" ? message : null, replies: [] };
      turns.push(turn);
    }
    if (role === "assistant") turn.replies.push(message);
    // Registers the message under its id and its group, so a later reply can name the prompt, an
    // earlier reply or the group and still land in this turn.
    byLink.set(id, turn);
    if (turn_group) byLink.set(turn_group, turn);
  }
  return turns;
}

/**
 * Accepts undefined, so callers can pass the result of a search or of an empty list directly.
 */
export function containsMessage(turn: Turn | undefined, messageId: string): boolean {
  return turn !== undefined && (turn.prompt?.id === messageId || turn.replies.some(({ id }) => id === messageId));
}
