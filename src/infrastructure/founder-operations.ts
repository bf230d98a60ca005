import { isRecord } from "../kit/read";

/** The services behind the founder's operations. Each function is optional, and every answer is checked. */
export interface FounderAdapter {
  authorize?(request: { section: string; action: "read" | Change }): unknown;
  read?(section: string): unknown;
  preview?(request: { section: string; action: Change }): unknown;
  confirm?(request: { section: string; action: Change; preview: Preview }): unknown;
  commit?(request: { section: string; action: Change; revision: string; auditId: string }): unknown;
}

export type Change = "change" | "rollback";

export interface Preview {
  revision: string;
  auditId: string;
  summary: string;
}

const MAX_SUMMARY_LENGTH = 2000;
const shorten = (summary: string): string => summary.slice(0, MAX_SUMMARY_LENGTH);

const has = (adapter: FounderAdapter | null | undefined, ...names: (keyof FounderAdapter)[]): boolean =>
  names.every((name) => typeof adapter?.[name] === "function");

export const canRead = (adapter?: FounderAdapter | null): boolean => has(adapter, "authorize", "read");
export const canChange = (adapter?: FounderAdapter | null): boolean =>
  has(adapter, "authorize", "preview", "confirm", "commit");

/** Returns the section's state in a sentence. */
export async function readSection(adapter: FounderAdapter, section: string): Promise<string> {
  try {
    await authorize(adapter, section, "read");
    const answer = await adapter.read?.(section);
    return isRecord(answer) && typeof answer.summary === "string"
      ? shorten(answer.summary)
      : "Unknown — no verified status";
  } catch {
    return "Unknown — access or service unavailable";
  }
}

/**
 * Shows a preview of the change, asks the founder to confirm it, and then makes exactly that change. Returns false if
 * the founder says no.
 */
export async function changeSection(
  adapter: FounderAdapter,
  section: string,
  action: Change,
  say: (text: string) => void,
): Promise<boolean> {
  await authorize(adapter, section, action);
  const preview = await adapter.preview?.({ section, action });
  if (!isPreview(preview)) throw new Error("No preview.");
  say(shorten(preview.summary));
  if ((await adapter.confirm?.({ section, action, preview })) !== true) return false;
  // The founder may have lost the right to do this while deciding.
  await authorize(adapter, section, action);
  const { revision, auditId } = preview;
  const answer = await adapter.commit?.({ section, action, revision, auditId });
  if (!isRecord(answer) || answer.committed !== true) throw new Error("Not committed.");
  return true;
}

async function authorize(adapter: FounderAdapter, section: string, action: "read" | Change): Promise<void> {
  if ((await adapter.authorize?.({ section, action })) !== true) throw new Error("Not authorized.");
}

const isPreview = (value: unknown): value is Preview =>
  isRecord(value) && [value.revision, value.auditId, value.summary].every((text) => typeof text === "string");
