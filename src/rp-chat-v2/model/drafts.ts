import { TYPED_COMMANDS, TYPED_FORMS, TYPED_MESSAGE, TYPED_REQUEST } from "../../backend/transport/typed-texts";
import { type TextsByKey, type UnsentStore, type UnsentStoreParts, unsentStore } from "../../backend/unsent-store";
import { eachOf, parseJson, recordsOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { type ReplyAttempt, readAttempt } from "./attempts";
import type { RpCommand, RpData } from "./story-data";
import type { RpHealth, RpTurn } from "./types";
import { joinUnsent, type Unsent } from "./unsent";

/**
 * Keeps what the member has typed for an RP and not yet sent or submitted, and the last request that got no answer. If
 * the browser's storage refuses to keep it, that is reported, and the story goes on.
 */
export interface Drafts {
  /** Finds the texts that closed pages have left for the RP. Returns their keys on the device. */
  leftOver(rpId: string): Promise<string[]>;
  /** Takes over the texts with these keys, except those that are in the story already. */
  takeOver(rpId: string, keys: readonly string[], turns: readonly RpTurn[]): void;
  read(rpId: string): string;
  /** Returns whether the text was kept. */
  keep(rpId: string, text: string): boolean;
  readForms(rpId: string): FormDrafts;
  keepForms(rpId: string, forms: FormDrafts): boolean;
  readCommands(rpId: string): RpCommand[];
  keepCommands(rpId: string, commands: readonly RpCommand[]): boolean;
  readAttempt(rpId: string): ReplyAttempt | null;
  keepAttempt(rpId: string, attempt: ReplyAttempt | null): void;
  /** Doesn't wait for a pause in typing. Returns whether the device has everything. */
  settle(rpId: string): boolean;
}

type FormDrafts = RpData["formDrafts"];

/** For a story whose texts aren't stored. */
const NOWHERE: Store = { keys: () => [], read: () => null, write: () => true, remove: () => true };

interface DraftsParts extends Omit<UnsentStoreParts, "tab"> {
  storage: Store | null;
  member: () => string;
  health: RpHealth;
}

export function draftsIn({ storage, device, member, health, ...page }: DraftsParts): Drafts {
  const tab = storage ?? NOWHERE;
  const stories = new Map<string, UnsentStore>();

  function storeFor(rpId: string): UnsentStore {
    const store =
      stories.get(rpId) ?? unsentStore({ ...page, tab, device: storage ? device : NOWHERE }, member(), rpId);
    stories.set(rpId, store);
    return store;
  }

  return {
    leftOver: (rpId) => storeFor(rpId).leftOver(),
    takeOver(rpId, keys, turns) {
      storeFor(rpId).takeOver(keys, (left) =>
        textsToStore(
          rpId,
          joinUnsent(
            left.map((texts) => unsentIn(rpId, texts)),
            turns,
          ),
        ),
      );
    },
    read: (rpId) => storeFor(rpId).read(TYPED_MESSAGE + rpId),
    keep: (rpId, text) => health.draft(() => storeFor(rpId).keep(TYPED_MESSAGE + rpId, text)),
    readForms: (rpId) => readFormDrafts(storeFor(rpId).read(TYPED_FORMS + rpId)),
    keepForms: (rpId, forms) => storeFor(rpId).keep(TYPED_FORMS + rpId, formsText(forms)),
    readCommands: (rpId) => readCommands(storeFor(rpId).read(TYPED_COMMANDS + rpId)),
    keepCommands: (rpId, commands) => storeFor(rpId).keep(TYPED_COMMANDS + rpId, commandsText(commands)),
    readAttempt: (rpId) => readAttempt(parseJson(storeFor(rpId).read(TYPED_REQUEST + rpId))),
    keepAttempt(rpId, attempt) {
      const store = storeFor(rpId);
      store.keep(TYPED_REQUEST + rpId, attempt ? JSON.stringify(attempt) : "");
      // If the page ended before the next pause, the next one could send a message again that has arrived.
      store.settle();
    },
    settle: (rpId) => storeFor(rpId).settle(),
  };
}

const commandsText = (commands: readonly RpCommand[]): string => (commands.length > 0 ? JSON.stringify(commands) : "");

const formsText = (forms: FormDrafts): string => {
  const typed = Object.entries(forms).filter(([, values]) => Object.keys(values).length > 0);
  return typed.length > 0 ? JSON.stringify(Object.fromEntries(typed)) : "";
};

const unsentIn = (rpId: string, texts: TextsByKey): Unsent => ({
  draft: texts[TYPED_MESSAGE + rpId] ?? "",
  forms: readFormDrafts(texts[TYPED_FORMS + rpId] ?? ""),
  commands: readCommands(texts[TYPED_COMMANDS + rpId] ?? ""),
  attempt: readAttempt(parseJson(texts[TYPED_REQUEST + rpId] ?? "")),
});

const textsToStore = (rpId: string, { draft, forms, commands, attempt }: Unsent): TextsByKey => ({
  ...(draft && { [TYPED_MESSAGE + rpId]: draft }),
  ...(formsText(forms) && { [TYPED_FORMS + rpId]: formsText(forms) }),
  ...(commands.length > 0 && { [TYPED_COMMANDS + rpId]: commandsText(commands) }),
  ...(attempt && { [TYPED_REQUEST + rpId]: JSON.stringify(attempt) }),
});

const readFormDrafts = (text: string): FormDrafts =>
  eachOf(parseJson(text), (values) => eachOf(values, (each) => textOf(each)));

const readCommands = (text: string): RpCommand[] =>
  recordsOf(parseJson(text)).map(({ id, text, kind }) => ({
    id: textOf(id),
    text: textOf(text),
    kind: kind === "ooc" ? kind : "hidden-command",
  }));
