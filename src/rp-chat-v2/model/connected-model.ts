import { TYPING_PAUSE } from "../../backend/kept-words";
import { announceNow } from "../../kit/events";
import { newId as randomId } from "../../kit/ids";
import { jsonCopy } from "../../kit/json";
import { lastingDevice } from "../../kit/lasting-store";
import { oneTabAtATime } from "../../kit/one-tab";
import { openPages } from "../../kit/open-pages";
import { recordOf, textOf } from "../../kit/read";
import { tabStore } from "../../kit/storage";
import { oncePerPause, pause } from "../../kit/wait";
import { readRp } from "../../service/playing";
import { autofillOver } from "./autofill";
import { changingOver } from "./changing";
import { Choosing } from "./choosing";
import { controllerOver } from "./controller";
import { copyingOver } from "./copying";
import { draftsIn } from "./drafts";
import { unwatched } from "./health";
import { OpenStory } from "./open-story";
import { playingOver } from "./playing";
import { retryingOver } from "./retrying";
import { rewritingOver } from "./rewriting";
import { presenceIn } from "./rows";
import { savingInTurn } from "./save-in-turn";
import { storyQueue } from "./story-queue";
import { SAVED_STORY } from "./story-words";
import { TurnDesk } from "./turn-desk";
import type { ConnectedRpModel, RpModelPartners } from "./types";
import { unsavedWorksIn } from "./unsaved-work";

/**
 * How many milliseconds after a save the story is read again. By then, a save that another device sent at the same
 * moment has arrived, and may have overwritten this one.
 */
const OTHERS_SAVE = 6_000;

/** The model of the saved RP with this id. `init` reads it. */
export function connectedRpModel({
  backend,
  rpId,
  storage = tabStore,
  device = lastingDevice,
  pages = openPages,
  health = unwatched,
  newId = randomId,
  now = () => new Date(),
  atPause = oncePerPause(TYPING_PAUSE),
  onceSaved = oncePerPause(OTHERS_SAVE),
  sleep = pause,
  oneAtATime = oneTabAtATime,
  onJob = (message) => announceNow("rerozora:rp-job", { message }),
}: RpModelPartners): ConnectedRpModel {
  if (!backend) throw new Error("Your account isn’t connected. Reload the page to try again.");
  if (!rpId || !/^[0-9a-f-]{36}$/i.test(rpId)) throw new Error("Open a saved RP from My RPs.");

  let memberId = "";
  const member = () => memberId;
  const drafts = draftsIn({ storage, device, pages, member, health, atPause });
  const story = new OpenStory(rpId.toLowerCase(), drafts, unsavedWorksIn(device, pages, member));
  const queue = storyQueue();
  const desk = new TurnDesk(story, queue, backend);
  const choosing = new Choosing(desk);
  const rewriting = rewritingOver(desk);
  const { save, lookAfter } = savingInTurn(desk, { oneAtATime, onceSaved });
  const run = playingOver({ desk, choosing, drafts, health, newId });
  const freshReplyKind = () => (story.latest && story.latest.variants.length > 0 ? "regenerate" : "ai");
  const scene = () => recordOf(story.stored.state.scene);

  const model: ConnectedRpModel = {
    words: SAVED_STORY,
    isLocal: false,
    saving: story.saving,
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
      return desk.isReworded;
    },
    controller: controllerOver(desk, {
      selectVariant: (id) => choosing.choose(id),
      editLatestUser: (content) => rewriting.editLatest("user", content),
      editLatestAi: (content) => rewriting.editLatest("ai", content),
    }),

    async init() {
      // The RP is already being read while the service checks who is signed in.
      const coming = readRp(backend, story.id);
      coming.catch(() => {});
      memberId = (await backend.requireUser()).id;
      await desk.open(story.id, coming);
      if (story.mayBeOverwritten) lookAfter();
      return model;
    },
    on: (listener) => story.on(listener),
    emit: () => story.emit(),
    refresh: () => desk.catchUp(),
    reconcile: () => desk.refresh(),
    open: (id) => desk.open(id),
    start: async () => {
      throw new Error("Choose a saved scenario and Persona to start a new RP.");
    },

    set(field, value) {
      story.data[field] = jsonCopy(value);
    },
    save,
    change: changingOver(story, save),
    written: () => queue.written(),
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
    present(character) {
      const presence = presenceIn(scene(), character);
      return presence === "unknown" ? undefined : presence === "present";
    },
    // The service keeps the log of a saved RP.
    log() {},
    putManualFact(key) {
      if (!key.startsWith("presence:")) {
        throw new Error("Edit this in its own section.");
      }
    },

    run,
    retry: retryingOver({ desk, choosing, rewriting, run, freshReplyKind }),
    freshReplyKind,
    selectVariant: (id) => choosing.choose(id),
    editLatest: rewriting.editLatest,
    deleteFrom: rewriting.deleteFrom,
    clone: copyingOver(desk),
    rebuild: autofillOver({ desk, sleep, onJob }),

    exportBackup: () => ({
      format: "rerozora-connected-rp-export-v2",
      exportedAt: now().toISOString(),
      bundle: jsonCopy(story.stored),
    }),
    validateBackup() {
      throw new Error("To restore a backup file, use Import RP.");
    },
    restoreBackup: async () => {
      throw new Error("To restore a backup file, use Import RP.");
    },
  };
  return model;
}
