import { unsentStoreFor } from "../../../backend/page-unsent-store";
import { QUICK_CALL_TIMEOUT } from "../../../backend/transport/fetch-timeout";
import { TYPED_TALK } from "../../../backend/transport/typed-texts";
import { leftOverTexts } from "../../../backend/unsent-store";
import { isUuid } from "../../../kit/ids";
import { pageLocks } from "../../../kit/page-locks";
import { findPublished } from "../../../kit/publish";
import { parseJson } from "../../../kit/read";
import { sendQueue } from "../../../kit/send-queue";
import { deviceStore } from "../../../kit/storage";
import { friendly, normalizeError } from "../../contracts";
import { socialLayer } from "../../data";
import { listeners } from "../../kit/listeners";
import { toast } from "../../kit/toast";
import { createOutbox, type Outbox } from "./outbox";
import { isNothing, joinUnsent, NOTHING, readUnsent, type Unsent } from "./unsent";

/** The outboxes that this tab uses, by member and conversation. */
const open = new Map<string, Outbox>();
const changes = listeners<void>();
let isListening = false;

function endWithConnection(): void {
  if (isListening) return;
  isListening = true;
  socialLayer().onChange((change) => {
    if (change !== "adapter") return;
    for (const { end } of open.values()) end();
    open.clear();
  });
}

const placeOf = (member: string, conversationId: string): string => `${member}.${conversationId}`;

/** Returns the outbox of a conversation, including what closed tabs left unsent there. */
export async function openOutbox(member: string, conversationId: string): Promise<Outbox> {
  endWithConnection();
  const place = placeOf(member, conversationId);
  const outbox = open.get(place) ?? outboxAt(member, conversationId, place);
  open.set(place, outbox);
  await outbox.takeOver();
  return outbox;
}

function outboxAt(member: string, conversationId: string, place: string): Outbox {
  const queue = sendQueue(QUICK_CALL_TIMEOUT);
  const store = unsentStoreFor(member, place);
  const outbox = createOutbox({
    store,
    key: TYPED_TALK + place,
    enqueue(send) {
      const isDone = findPublished("RerozoraInfrastructure")?.work.begin();
      return queue(send).finally(isDone);
    },
    deliver: ({ body, clientId }) => socialLayer().sendMessage(conversationId, body, clientId, member),
    changed: changes.notify,
    showFailure: (failure) => toast(friendly(normalizeError(failure)), "error"),
  });
  return {
    ...outbox,
    end() {
      outbox.end();
      // Leaves the stored text to the member's next tab, since this tab may belong to somebody else now.
      store.leave();
    },
  };
}

/**
 * The member's drafts and undelivered messages, by the conversation's id. Includes conversations that they can no
 * longer open, and leaves out what belongs to other open tabs.
 */
export async function unsentByConversation(member: string): Promise<ReadonlyMap<string, Unsent>> {
  const found = new Map<string, Unsent>();
  const prefix = TYPED_TALK + placeOf(member, "");
  function add(key: string, unsent: Unsent): void {
    const id = key.slice(prefix.length);
    if (!key.startsWith(prefix) || !isUuid(id) || isNothing(unsent)) return;
    found.set(id, joinUnsent([unsent, found.get(id) ?? NOTHING]));
  }
  for (const texts of await leftOverTexts(member, deviceStore, pageLocks)) {
    for (const [key, text] of Object.entries(texts)) add(key, readUnsent(parseJson(text)));
  }
  for (const [place, { now }] of open) add(TYPED_TALK + place, now());
  return found;
}

/** Listens for messages that are sent, arrive, fail or are discarded. */
export const onOutboxChange = changes.subscribe;
