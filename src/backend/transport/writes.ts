/*
 * Turns a chat turn, a picture or a creation from a page into calls to the service, and maps the
 * rows that come back. A turn's reply is checked against the story and the signed-in member before
 * it is handed on. A creation sends its picture through `uploadImage` first, because the row needs
 * the resulting address. The functions share the session but keep no state of their own between
 * calls.
 */
import { isHttps, isPictureData, pictureAddress } from "../../kit/address";
import { type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import type { Edge } from "./calls";
import { mapPersona, type PersonaRecord, personaRow } from "./persona-row";
import { type ContentItem, mapItem, mapMessage, type RpMessage } from "./records";
import type { ServiceClient } from "./service-client";
import { type MemberSession, SIGN_IN_FIRST } from "./session";

/** One turn of the RP chat, as the page asks for it. */
export interface TurnRequest {
  rp_id: string;
  operation: "send" | "continue" | "reroll";
  message?: string;
  /** The caller repeats an attempt with the same id, so that the service never writes its reply twice. */
  request_id: string;
  /**
   * The AI reply to regenerate. A reroll without it is refused; the other operations ignore it.
   */
  anchor_id?: string | null;
  directions?: string;
  generation_settings?: Fields;
}

export interface GenerationResult {
  committed: true;
  message: RpMessage;
  userMessage: RpMessage | null;
  userMessageId?: string;
}

/**
 * What a creator page saves. `name`, `description` and `fields` win over the older `title`, `summary` and `payload`.
 */
export interface CreationSaveRequest extends Fields {
  kind: string;
  id?: string;
  /**
   * Only exactly `true` leads to an update of `id`; otherwise a new creation is made.
   */
  remote?: boolean;
}

export interface Writes {
  generate(turn: TurnRequest): Promise<GenerationResult>;
  uploadImage(image: string, target?: string, contentId?: string): Promise<string>;
  saveCreation(request: CreationSaveRequest): Promise<PersonaRecord | ContentItem>;
}

export function createWrites(session: MemberSession, client: Pick<ServiceClient, "rpc">, edge: Edge): Writes {
  async function generate(turn: TurnRequest): Promise<GenerationResult> {
    const member = await session.requireMember();
    const answer = recordOf(await edge("zeduzururizi-chat", "generate", turnBody(turn)));
    const saved = recordOf(answer.message);
    if (!isSavedReply(saved, turn.rp_id, member.id)) {
      throw new Error("The server did not confirm a saved AI reply. Refresh this story before retrying.");
    }
    // The new reply is already saved here, but a second call has to select it. If that fails, the
    // error carries the reply as `savedResponse`, so a caller can still use it without generating
    // again.
    if (turn.operation === "reroll") {
      const { error } = await client.rpc("zeduzururizi_select_response_v2", {
        p_rp_id: turn.rp_id,
        p_message_id: saved.id,
      });
      if (error) throw Object.assign(error, { savedResponse: mapMessage(saved) });
      saved.is_selected = true;
    }
    const prompt = isRecord(answer.user_message) ? mapMessage(answer.user_message) : null;
    return {
      committed: true,
      message: mapMessage(saved),
      userMessage: prompt,
      ...(prompt ? { userMessageId: prompt.id } : {}),
    };
  }

  // An empty image gives "", and an address that is already usable comes back unchanged, both
  // without a call to the service. Otherwise the image has to be picture data.
  async function uploadImage(image: string, target = "creation", contentId = "draft"): Promise<string> {
    if (!image || isHttps(image) || pictureAddress(image)) return image || "";
    if (!isPictureData(image)) throw new Error("Choose a PNG, JPG or WebP image.");
    // For "data:image/png;base64,AAAA" the semicolon is at 14 and the comma at 21, so the type is
    // "image/png" and the data "AAAA".
    const comma = image.indexOf(",");
    const answer = recordOf(
      await edge("zeduzururizi-images", "upload", {
        content_type: image.slice("data:".length, image.indexOf(";")),
        data_base64: image.slice(comma + 1),
        target,
        content_id: contentId,
      }),
    );
    const address = answer.ok === true ? pictureAddress(answer.url) : "";
    if (!address) throw new Error("The server did not confirm the uploaded image.");
    return address;
  }

  async function saveCreation(request: CreationSaveRequest): Promise<PersonaRecord | ContentItem> {
    const startedBy = session.member?.id;
    const picture = await uploadImage(pictureOf(request), request.kind, request.id || "draft");
    // The upload takes time, and the member may change meanwhile. Stopping here keeps one member's
    // creation from being saved during another's session.
    if (startedBy && startedBy !== session.member?.id) throw new Error(SIGN_IN_FIRST);
    // Spreading null adds nothing, so a create request carries no id.
    const known = request.remote === true ? { id: request.id } : null;
    if (request.kind === "persona") {
      const persona = personaRow({ ...request, fields: fieldsOf(request) }, picture);
      return mapPersona(
        await edge("zeduzururizi-core", known ? "update_persona" : "create_persona", { ...known, persona }),
      );
    }
    const row = contentRow(request, picture);
    // An update sends neither type nor visibility; only a new item is given them, and it starts
    // out private.
    return mapItem(
      known
        ? await edge("zeduzururizi-write", "update_content", { ...known, patch: row })
        : await edge("zeduzururizi-write", "create_content", {
            item: { ...row, item_type: request.kind, visibility: "Private" },
          }),
    );
  }

  return { generate, uploadImage, saveCreation };
}

/**
 * Throws before anything is sent if a reroll has no anchor. Optional parts are left out entirely
 * rather than sent empty.
 */
function turnBody(turn: TurnRequest): Fields {
  if (turn.operation === "reroll" && !turn.anchor_id) throw new Error("Choose an AI response before regenerating.");
  const settings = generationSettings(turn.generation_settings);
  return {
    rp_id: turn.rp_id,
    content: turn.message ?? "",
    client_request_id: turn.request_id,
    ...(turn.operation === "continue" ? { continue_without_user: true } : {}),
    ...(turn.operation === "reroll" ? { reroll_of: turn.anchor_id } : {}),
    ...(turn.directions ? { next_reply_directive: turn.directions } : {}),
    ...(settings ? { generation_settings: settings } : {}),
  };
}

/** Leaves out settings without a value: the server then uses its own. */
function generationSettings(given: Fields = {}): Fields | null {
  // Zero counts as a value: temperature 0 with top_p "" gives { temperature: 0 }. If nothing
  // remains, the result is null and the request has no settings at all.
  const named = {
    temperature: given.temperature,
    top_p: given.top_p ?? given.topP,
    max_response_tokens: given.max_response_tokens,
  };
  const present = Object.entries(named).filter(([, value]) => value !== undefined && value !== null && value !== "");
  return present.length ? Object.fromEntries(present) : null;
}

/**
 * An empty text passes, but a row of another story, member or role does not.
 */
const isSavedReply = (row: Fields, rpId: string, memberId: string): boolean =>
  looseTextOf(row.id) !== "" &&
  row.role === "assistant" &&
  row.rp_id === rpId &&
  row.user_id === memberId &&
  typeof row.content === "string";

/**
 * The two are not merged: even an empty `fields` object hides `payload`.
 */
const fieldsOf = (request: CreationSaveRequest): Fields => recordOf(request.fields ?? request.payload);

const pictureOf = (request: CreationSaveRequest): string =>
  textOf(request.image) || textOf(request.image_url) || textOf(recordOf(request.payload).image_url);

/**
 * The request's own values come before those in `fields`, and empty strings fall through:
 * content_rating "" with rating "NSFW" gives "NSFW". An empty tags list does not fall through, so
 * tags can be cleared. In the payload, `fields` is spread first so that the final description,
 * picture and mode replace its entries.
 */
function contentRow(request: CreationSaveRequest, picture: string): Fields {
  const fields = fieldsOf(request);
  const summary = textOf(request.description) || textOf(request.summary);
  return {
    title: request.name || request.title,
    summary,
    payload: { ...fields, description: summary, image_url: picture, mode: request.mode || "simple" },
    tags: request.tags || fields.tags || [],
    content_rating: request.content_rating || fields.rating || "SFW",
    canon_mode: request.canon_mode || fields.canon || "Full AU",
    source_name: request.source_name || fields["source name"] || fields.source || "Original",
  };
}
