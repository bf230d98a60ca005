import { Refusal } from "./refusal";

/** Readers for what callers send. They turn unknown values into known types. */

export type Fields = Record<string, unknown>;

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

export function isRecord(value: unknown): value is Fields {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

export function record(value: unknown): Fields {
  return isRecord(value) ? value : {};
}

export function list(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export function text(value: unknown): string {
  return typeof value === "string" ? value : "";
}

export function textList(value: unknown): string[] {
  return list(value).filter((entry) => typeof entry === "string");
}

export function requiredText(value: unknown, complaint: string): string {
  const given = text(value).trim();
  if (!given) throw new Refusal(400, complaint);
  return given;
}

/** Returns the id, or null if it isn't a UUID: all rows have UUIDs. */
export function uuid(value: unknown): string | null {
  return typeof value === "string" && UUID.test(value) ? value : null;
}
