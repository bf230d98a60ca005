import { TYPING_PAUSE } from "../../backend/kept-words";
import { counted } from "../../kit/counted";
import { announceNow } from "../../kit/events";
import { newId as randomId } from "../../kit/ids";
import { jsonCopy } from "../../kit/json";
import { lastingDevice } from "../../kit/lasting-store";
import { oneTabAtATime } from "../../kit/one-tab";
import { openPages } from "../../kit/open-pages";
import { recordOf, textOf } from "../../kit/read";
import { isLostConnection } from "../../kit/reason";
import { tabStore } from "../../kit/storage";
import { oncePerPause, pause } from "../../kit/wait";
import { readRp } from "../../service/playing";
import { HasGoneOn, seenIn } from "./attempts";
import { autofillOver } from "./autofill";
import { changingOver } from "./changing";
import { Choosing } from "./choosing";
import { controllerOver } from "./controller";
import { copyingOver } from "./copying";
import { draftsIn } from "./drafts";
import { unwatched } from "./health";
import { type LastAction, type StoryChange, standingOf } from "./last-action";
import { OpenStory } from "./open-story";
import { playingOver } from "./playing";
import { TurnDesk } from "./reply-state";
import { rewritingOver } from "./rewriting";
import { presenceIn } from "./rows";
import { savingOver } from "./saving";
import { Spared } from "./spared";
import { storyQueue } from "./story-queue";
import { type ConnectedRpModel, type RpModelPartners, SavedLater, type StoryWords } from "./types";
import { unsavedWorksIn } from "./unsaved-work";

const WORDS: StoryWords = {
  saved: "Saved to your account",
  later: "No connection. Your changes are kept on this device and saved once it is back.",
  entrySaved: "Entry saved to your account",
  deletionQuestion({ visible, candidates }) {
    return [
      visible > 1 ? `Delete this message and all that follows, ${visible} messages in all?` : "Delete this message?",
      candidates > 0 &&
        `Every version of a reply goes with it: ${counted(candidates, "saved reply", "saved replies")}.`,
      "What the story noted from here on goes, too, unless you have protected it.",
      "Memories and facts that you wrote yourself stay.",
    ]
      .filter(Boolean)
      .join(" ");
  },
  deleted: "Deleted, and with it what the story had noted from there on.",
  saveEdit: "Save edit",
  replyEdited: "Reply changed. It is part of the story once you go on.",
  copyQuestion: "Create a separate saved copy of this RP. The original stays unchanged.",
  copied: "Saved copy opened.",
  partlyCopied: "Saved partial copy opened.",
  reloaded: "Saved RP reloaded; no reply generated.",
};

/** In milliseconds. By then a save that had set out before ours has arrived. */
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
  const saveChanges = savingOver(story, backend);
  const run = playingOver({ desk, choosing, drafts, health, newId });
  const scene = () => recordOf(story.stored.state.scene);
  const clone = copyingOver(desk);

  async function edit(messageId: string, content: string): Promise<boolean> {
    try {
      await rewriting.edit(messageId, content);
      return true;
    } catch (failure) {
      desk.fail(failure, { does: "edit", messageId, content });
      story.emit();
      return false;
    }
  }

  /** Reads the story first, since it may have been played on elsewhere. */
  async function isLeftToDo(change: StoryChange): Promise<boolean> {
    await model.refresh();
    const standing = standingOf(change, story.rp.turns);
    if (standing === "past") throw new HasGoneOn();
    if (standing === "open") return true;
    desk.succeed();
    story.emit();
    return false;
  }

  /** Another device may have saved the same document at that moment. The story tells. */
  const saveOverwritten = () =>
    void desk
      .refresh()
      .then(model.save, () => {})
      .catch(() => {});

  const model: ConnectedRpModel = {
    words: WORDS,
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
      editLatestUser: (content) => model.editLatest("user", content),
      editLatestAi: (content) => model.editLatest("ai", content),
    }),

    async init() {
      // It is on its way while the service says who the member is.
      const coming = readRp(backend, story.id);
      coming.catch(() => {});
      memberId = (await backend.requireUser()).id;
      await desk.open(story.id, coming);
      if (story.mayBeOverwritten) onceSaved(saveOverwritten);
      return model;
    },
    on: (listener) => story.on(listener),
    emit: () => story.emit(),
    refresh() {
      // Until it is read, nobody goes on from a turn that may not be the latest.
      desk.behind = true;
      return desk.refresh();
    },
    reconcile: () => desk.refresh(),
    open: (id) => desk.open(id),
    start: async () => {
      throw new Error("Choose a saved scenario and Persona to start a new RP.");
    },

    set(field, value) {
      story.data[field] = jsonCopy(value);
    },
    async save() {
      model.keepUnsaved();
      if (story.isSaved) return true;
      try {
        await queue.write(() => oneAtATime(`rerozora.rp.${story.id}`, saveChanges));
      } catch (failure) {
        const isKept = story.keepUnsaved();
        if (failure instanceof Spared) story.emit();
        throw isKept && isLostConnection(failure) ? new SavedLater(WORDS.later, { cause: failure }) : failure;
      }
      story.keepUnsaved();
      story.emit();
      onceSaved(saveOverwritten);
      return true;
    },
    change: changingOver(story, () => model.save()),
    written: () => queue.written(),
    get isSaved() {
      return story.isSaved;
    },
    get isWaiting() {
      return story.isWaiting;
    },
    keepUnsaved() {
      const isDraftKept = story.keepDraft() && story.settleDraft();
      return story.leave() && isDraftKept;
    },
    persist: () => void story.keepDraft(),
    phase: () => textOf(story.data.date.phase),
    presence: (character, within) => presenceIn(within, character),
    present(character) {
      const presence = presenceIn(scene(), character);
      return presence === "unknown" ? undefined : presence === "present";
    },
    // Continuity keeps its own log, which comes with the RP.
    log() {},
    putManualFact(key) {
      if (!key.startsWith("presence:")) {
        throw new Error("Correct this where the story keeps it.");
      }
    },

    run,
    async retry() {
      const { lastAction } = desk;
      if (!lastAction) return run(model.freshReplyKind());
      if (lastAction.does === "reply") {
        const { kind, content } = lastAction;
        return run(kind === "regenerate" ? model.freshReplyKind() : kind, content);
      }
      try {
        if (lastAction.does === "delete") return await model.deleteFrom(lastAction.messageId, lastAction.counted);
        return await desk.cut(async () => {
          if (!(await isLeftToDo(lastAction))) return true;
          if (lastAction.does === "edit") return edit(lastAction.messageId, lastAction.content);
          await choosing.choose(lastAction.id);
          return !desk.error;
        });
      } catch (failure) {
        const isPast = failure instanceof HasGoneOn;
        if (isPast) desk.succeed();
        else desk.fail(failure, lastAction);
        story.emit();
        if (isPast) throw failure;
        return false;
      }
    },
    freshReplyKind: () => (story.latest && story.latest.variants.length > 0 ? "regenerate" : "ai"),
    selectVariant: (id) => choosing.choose(id),
    async editLatest(actor, content) {
      const turn = story.latest;
      const messageId = actor === "user" ? turn?.prompt?.id : turn?.displayedVariantId;
      if (messageId) return edit(messageId, content);
      desk.error = "The latest message is unavailable.";
      story.emit();
      return false;
    },
    deleteFrom: (messageId, counted = seenIn(story.rp.turns)) =>
      desk.cut(async () => {
        const deletion: LastAction = { does: "delete", messageId, counted };
        const isLeft = await isLeftToDo(deletion);
        try {
          if (isLeft) await rewriting.deleteFrom(messageId);
          return true as const;
        } catch (failure) {
          desk.fail(failure, deletion);
          story.emit();
          throw failure;
        }
      }),
    clone,

    rebuild: autofillOver({ desk, sleep, onJob }),

    exportBackup: () => ({
      format: "rerozora-connected-rp-export-v2",
      exportedAt: now().toISOString(),
      bundle: jsonCopy(story.stored),
    }),
    validateBackup() {
      throw new Error("Import RP takes a backup file.");
    },
    restoreBackup: async () => {
      throw new Error("Import RP takes a backup file.");
    },
  };
  return model;
}
