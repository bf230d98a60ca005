import {
  keepTyped,
  TYPED_COMMANDS,
  TYPED_FORMS,
  TYPED_MESSAGE,
  TYPED_REQUEST,
} from "../../backend/transport/typed-words";
import { eachOf, recordsOf, textOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { type ReplyAttempt, readAttempt } from "./attempts";
import type { RpCommand, RpData } from "./story-data";
import type { RpHealth } from "./types";

/**
 * What is typed and not yet sent or submitted, kept for each RP in this tab, and beside it the request that was sent
 * without an answer. A store that refuses is reported and holds nothing up.
 */
export interface Drafts {
  read(rpId: string): string;
  /** Answers whether the text was kept. */
  keep(rpId: string, text: string): boolean;
  readForms(rpId: string): FormDrafts;
  keepForms(rpId: string, forms: FormDrafts): boolean;
  readCommands(rpId: string): RpCommand[];
  keepCommands(rpId: string, commands: readonly RpCommand[]): boolean;
  readAttempt(rpId: string): ReplyAttempt | null;
  keepAttempt(rpId: string, attempt: ReplyAttempt | null): void;
}

type FormDrafts = RpData["formDrafts"];

export const draftsIn = (storage: Store | null, member: () => string, health: RpHealth): Drafts => ({
  read: (rpId) => storage?.read(TYPED_MESSAGE + rpId) ?? "",
  keep: (rpId, text) => !storage || health.draft(() => keepTyped(storage, member(), TYPED_MESSAGE + rpId, text)),
  readForms: (rpId) => (storage ? readJson(storage, TYPED_FORMS + rpId, readFormDrafts) : {}),
  keepForms(rpId, forms) {
    const isEmpty = Object.values(forms).every((values) => Object.keys(values).length === 0);
    return !storage || keepTyped(storage, member(), TYPED_FORMS + rpId, isEmpty ? "" : JSON.stringify(forms));
  },
  readCommands: (rpId) => (storage ? readJson(storage, TYPED_COMMANDS + rpId, readKeptCommands) : []),
  keepCommands: (rpId, commands) =>
    !storage ||
    keepTyped(storage, member(), TYPED_COMMANDS + rpId, commands.length > 0 ? JSON.stringify(commands) : ""),
  readAttempt: (rpId) => storage && readJson(storage, TYPED_REQUEST + rpId, readAttempt),
  keepAttempt(rpId, attempt) {
    if (storage) keepTyped(storage, member(), TYPED_REQUEST + rpId, attempt ? JSON.stringify(attempt) : "");
  },
});

const readFormDrafts = (kept: unknown): FormDrafts => eachOf(kept, (values) => eachOf(values, (text) => textOf(text)));

const readKeptCommands = (kept: unknown): RpCommand[] =>
  recordsOf(kept).map(({ id, text, kind }) => ({
    id: textOf(id),
    text: textOf(text),
    kind: kind === "ooc" ? kind : "hidden-command",
  }));
