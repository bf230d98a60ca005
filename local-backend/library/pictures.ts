/*
 * Stores uploaded pictures in `images` and answers with an address made from the new row's id.
 * Requests to generate a picture get the address of a library picture instead.
 */
import type { Call } from "../call";
import { requiredText, text } from "../input";
import { memberOf } from "../member";
import { Refusal } from "../refusal";

const TYPES = ["image/png", "image/jpeg", "image/webp"];
const PEOPLE = ["character", "persona"];

export async function uploadPicture(call: Call) {
  const { content_type, data_base64, target, content_id } = call.body;
  // Decoding doesn't throw on malformed base64 but skips what it can't read, so missing or
  // unusable data shows up as zero bytes below.
  const bytes = Buffer.from(text(data_base64), "base64");
  if (!TYPES.includes(text(content_type)) || bytes.length === 0) {
    throw new Refusal(400, "Choose a PNG, JPG or WebP image.");
  }
  const picture = await call.sql.row<{ id: string }>(
    "insert into images (user_id, target, content_id, content_type, bytes) values ($1, $2, $3, $4, $5) returning id",
    [memberOf(call).id, text(target) || "creation", text(content_id) || "draft", content_type, bytes],
  );
  return { ok: true, url: `/storage/v1/pictures/${picture?.id}` };
}

/** Generates nothing: every request gets a picture from the library. */
export async function generatePicture({ body }: Call) {
  requiredText(body.prompt, "Describe the picture first.");
  // Characters and personas get a portrait; other targets, or none, get the second picture.
  const picture = PEOPLE.includes(text(body.target)) ? "ines.webp" : "skerry-light.webp";
  return { ok: true, url: `/storage/v1/library/${picture}` };
}
