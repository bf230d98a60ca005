/*
 * Assembles the model of an RP that is saved in the member's account. One `OpenStory`, one queue
 * and one `RequestTracker` are created per model and handed to the parts that save, request
 * replies, edit, copy and autofill, so these all see the same story and the same running request.
 * The model itself holds little more than the member's id and passes calls on. Creating it
 * requests nothing: `init` has to run first, as it finds out who is signed in and then opens the
 * story.
 */
import { TYPING_PAUSE } from "../../backend/unsent-store";
import { durableDeviceStore } from "../../kit/durable-store";
import { announceNow } from "../../kit/events";
import { newId as randomId } from "../../kit/ids";
import { jsonCopy } from "../../kit/json";
import { oneTabAtATime } from "../../kit/one-tab";
import { pageLocks } from "../../kit/page-locks";
import { recordOf, textOf } from "../../kit/read";
import { tabStore } from "../../kit/storage";
import { oncePerPause, pause } from "../../kit/wait";
import { readRp } from "../../service/playing";
import { createAutofill } from "./autofill";
import { createStoryChanger } from "./changing";
import { Choosing } from "./choosing";
import { createController } from "./controller";
import { createStoryCopier } from "./copying";
import { draftsIn } from "./drafts";
import { withoutReports } from "./health";
import { createMessageEditor } from "./message-editor";
import { OpenStory } from "./open-story";
import { createReplyRequester } from "./request-reply";
import { RequestTracker } from "./request-tracker";
import { createRetry } from "./retrying";
import { presenceIn } from "./rows";
import { createSaveQueue } from "./save-queue";
import { storyQueue } from "./story-queue";
import { ACCOUNT_TEXTS } from "./story-texts";
import type { ConnectedRpModel, RpModelParts } from "./types";
import { unsavedWorkStore } from "./unsaved-work";

/**
 * How many milliseconds after a save the story is read again. A save that another device sent at the same moment has
 * arrived by that time, and may have overwritten this one.
 */
const RECHECK_DELAY = 6_000;

/** The model of the saved RP with this id. `init` reads it. */
export function connectedRpModel({
  backend,
  rpId,
  storage = tabStore,
  device = durableDeviceStore,
  pages = pageLocks,
  health = withoutReports,
  newId = randomId,
  now = () => new Date(),
  atPause = oncePerPause(TYPING_PAUSE),
  onceSaved = oncePerPause(RECHECK_DELAY),
  sleep = pause,
  oneAtATime = oneTabAtATime,
  onJob = (message) => announceNow("rerozora:rp-job", { message }),
}: RpModelParts): ConnectedRpModel {
  if (!backend) throw new Error("Your account isn’t connected. Reload the page to try again.");
  // Accepts 36 hexadecimal digits or hyphens in either case. The id is put in lower case below, so
  // that both spellings of an RP lead to the same stored drafts.
  if (!rpId || !/^[0-9a-f-]{36}$/i.test(rpId)) throw new Error("Open a saved RP from My RPs.");

  // Empty until `init` has asked the service. The stores get the function `member` instead of the
  // value, so they read the id when they need it. `draftsIn` keeps the store it first creates for
  // an RP, so no draft may be read before the id is known.
  let memberId = "";
  const member = () => memberId;
  const drafts = draftsIn({ storage, device, pages, member, health, atPause });
  const story = new OpenStory(rpId.toLowerCase(), drafts, unsavedWorkStore(device, pages, member));
  const queue = storyQueue();
  const tracker = new RequestTracker(story, queue, backend);
  const choosing = new Choosing(tracker);
  const messageEditor = createMessageEditor(tracker);
  const { save, recheckLater } = createSaveQueue(tracker, { oneAtATime, onceSaved });
  const run = createReplyRequester({ tracker, choosing, drafts, health, newId });
  // A latest turn that already has a reply gets another one with `regenerate`. Without a reply, or
  // without any turn, the kind is `ai`.
  const freshReplyKind = () => (story.latest && story.latest.variants.length > 0 ? "regenerate" : "ai");
  const scene = () => recordOf(story.stored.state.scene);

  const model: ConnectedRpModel = {
    texts: ACCOUNT_TEXTS,
    isLocal: false,
    saving: story.saving,
    draftName: (name) => story.draftName(name),
    // A getter, like those below, because the value changes after the model is built. A plain
    // property would stay at the empty string.
    get memberId() {
      return memberId;
    },
    get activeId() {
      return story.id;
    },
    get bundle() {
      return story.loaded;
    },
    get rp() {
      return story.rp;
    },
    get data() {
      return story.data;
    },
    get isReworded() {
      return tracker.isReworded;
    },
    controller: createController(tracker, {
      selectVariant: (id) => choosing.choose(id),
      editLatestUser: (content) => messageEditor.editLatest("user", content),
      editLatestAi: (content) => messageEditor.editLatest("ai", content),
    }),

    async init() {
      // The RP is already being read while the service checks who is signed in.
      const reading = readRp(backend, story.id);
      // Keeps a failed read from being reported as unhandled while `requireUser` is still pending.
      // The failure isn't lost, since `tracker.open` gets the original promise.
      reading.catch(() => {});
      memberId = (await backend.requireUser()).id;
      await tracker.open(story.id, reading);
      if (story.mayBeOverwritten) recheckLater();
      return model;
    },
    on: (listener) => story.on(listener),
    emit: () => story.emit(),
    // The names don't match the tracker's: the model's `refresh` is the forced one, and
    // `reconcile` is the tracker's ordinary `refresh`.
    refresh: () => tracker.forceRefresh(),
    reconcile: () => tracker.refresh(),
    open: (id) => tracker.open(id),
    // Being async, this rejects rather than throws, so callers that handle the promise get the
    // message.
    start: async () => {
      throw new Error("Choose a saved scenario and Persona to start a new RP.");
    },

    set(field, value) {
      // Stores a copy, so that later changes to the caller's object don't reach the story. This
      // neither saves nor emits; `change` makes an edit and saves it.
      story.data[field] = jsonCopy(value);
    },
    save,
    change: createStoryChanger(story, save),
    waitForWrites: () => queue.waitForWrites(),
    get isSaved() {
      return story.isSaved;
    },
    get isWaiting() {
      return story.isWaiting;
    },
    keepUnsaved: () => story.keepAll(),
    persist: () => void story.keepDraft(),
    phase: () => textOf(story.data.date.phase),
    presence: (character, within) => presenceIn(within, character),
    // Has three answers, read from the stored scene and not from unsaved edits: undefined if the
    // presence is unknown, true if present, and false for anything else.
    present(character) {
      const presence = presenceIn(scene(), character);
      return presence === "unknown" ? undefined : presence === "present";
    },
    // The service keeps the log of a saved RP.
    log() {},
    // Writes nothing: a key such as `presence:c1` is let through without effect, and other keys
    // are refused.
    putManualFact(key) {
      if (!key.startsWith("presence:")) {
        throw new Error("Edit this in its own section.");
      }
    },

    run,
    retry: createRetry({ tracker, choosing, messageEditor, run, freshReplyKind }),
    freshReplyKind,
    selectVariant: (id) => choosing.choose(id),
    editLatest: messageEditor.editLatest,
    deleteFrom: messageEditor.deleteFrom,
    clone: createStoryCopier(tracker),
    rebuild: createAutofill({ tracker, sleep, onJob }),

    // Takes `story.stored` and not `story.data`, where edits are made. The copy keeps the export
    // unchanged when the story goes on.
    exportBackup: () => ({
      format: "rerozora-connected-rp-export-v2",
      exportedAt: now().toISOString(),
      bundle: jsonCopy(story.stored),
    }),
    // Throws at once, whereas `restoreBackup` returns a promise that rejects.
    validateBackup() {
      throw new Error("To restore a backup file, use Import RP.");
    },
    restoreBackup: async () => {
      throw new Error("To restore a backup file, use Import RP.");
    },
  };
  return model;
}
