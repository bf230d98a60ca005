import "./cast-characters.css";
import { assetAddress } from "../../../kit/address";
import { html } from "../../../kit/html";
import { publish } from "../../../kit/publish";
import { isRecord, oneOf, recordOf, textOf, wordOf } from "../../../kit/read";
import { causeOf, reasonOf } from "../../../kit/reason";
import { asLeft } from "../frame/as-left";
import { faceAddress } from "../frame/face";
import { requestFill } from "../frame/fill-request";
import { lastKnown } from "../frame/last-known";
import type { ModuleDialog } from "../frame/module-dialog";
import { moduleFrame } from "../frame/module-frame";
import { showDetailFromItsTop } from "../frame/panes";
import { saidHere } from "../frame/said-here";
import type { Typed } from "../frame/typed";
import { ALONE, SAMPLE_CAST, standingAlone } from "./alone";
import {
  buildChooseCharactersRequest,
  CAST_CATEGORY,
  type CastMember,
  canonicalizeCast,
  castCounts,
  identityKey,
} from "./cast";
import { editorFields, writtenMember } from "./editor";
import type { CastHandle, CastOptions, CastRequest } from "./options";
import { pictureOnDevice } from "./picture-file";
import { PROFILE_TABS } from "./profile";
import { type CastState, castScreen, EVERYBODY, selectedIn } from "./screen";

declare global {
  interface Window {
    RerozoraCast?: { mountCastCharacters: typeof mountCastCharacters };
  }
}

const FAILED = "Unable to complete this action.";

export function mountCastCharacters(element: HTMLElement, options: CastOptions = {}): CastHandle {
  if (!(element instanceof HTMLElement)) throw new TypeError("Mount element required");
  const folder = options.assetBaseUrl ?? assetAddress("features/cast-characters/");
  const pictureOf = (member: CastMember) => faceAddress(member.portrait, folder);
  let rpId = options.rpId ?? "demo-rp";
  const cast = canonicalizeCast(options.characters || SAMPLE_CAST);
  const state: CastState = {
    cast,
    selected: cast[0] ? identityKey(cast[0]) : null,
    tab: "Overview",
    criteria: EVERYBODY,
    showsFilters: false,
    view: "list",
  };

  const noteList = asLeft(state, ["criteria"], options.list);
  const frame = moduleFrame(element, {
    prefix: "scc",
    drawn: noteList,
    words: options.words,
    closesBeside: true,
    screen() {
      const screen = castScreen(state, pictureOf);
      return options.showShell === false ? screen : standingAlone(screen);
    },
    pressed({ dataset }) {
      const { pick, tab, presence, action = "", title = "" } = dataset;
      if (pick !== undefined) turnTo(pick);
      else if (tab !== undefined) change({ tab: oneOf(PROFILE_TABS, tab, "Overview") });
      else if (presence !== undefined) {
        narrow({ presence: state.criteria.presence === presence ? "all" : presence });
      } else ACTIONS.get(action)?.(title);
    },
    changed({ dataset, value }) {
      if (dataset.change) narrow({ [dataset.change]: value });
    },
  });

  function change(next: Partial<CastState>): void {
    Object.assign(state, next);
    frame.draw();
  }
  const narrow = (criteria: Partial<CastState["criteria"]>) => change({ criteria: { ...state.criteria, ...criteria } });

  function turnTo(identity: string): void {
    change({ selected: identity, tab: "Overview", view: "profile" });
    showDetailFromItsTop(element, !options.onView);
    options.onView?.(identity);
  }

  /** The way to the other view, Back for example, leads out of an open dialog too. */
  function lookAt(view: CastState["view"]): void {
    if (view === state.view) return;
    state.view = view;
    frame.close();
  }

  function backToList(): void {
    change({ view: "list" });
    options.onView?.(null);
  }

  const memberOf = (identity: string) => state.cast.find((member) => identityKey(member) === identity);
  const first = () => (state.cast[0] ? identityKey(state.cast[0]) : null);

  function take(characters: unknown): void {
    state.cast = canonicalizeCast(characters);
    if (!memberOf(state.selected ?? "")) state.selected = first();
  }

  const answerTo = (dialog: ModuleDialog | null, otherwise: string, work: () => Promise<string>): Promise<void> =>
    frame.settle(dialog, work, (failure) => causeOf(failure, otherwise));

  async function save(
    identity: string,
    written: (now: CastMember) => CastMember,
    opened = memberOf(identity),
  ): Promise<string> {
    const now = memberOf(identity);
    if (!now || !opened) throw new Error("Character is no longer in this RP.");
    const changed = written(now);
    const context = { mode: "update", scope: "rp", rpId, previous: structuredClone(opened) } as const;
    const answer = await options.onSaveCharacter?.(structuredClone(changed), context);
    if (answer === false) throw new Error("Save rejected");
    const saved = { ...changed, ...recordOf(recordOf(answer).character) };
    take(state.cast.map((member) => (identityKey(member) === identity ? saved : member)));
    if (state.selected === identity) state.tab = "Overview";
    if (!options.onSaveCharacter) return ALONE.saved;
    return textOf(recordOf(answer).message) || ALONE.handedOn;
  }

  function edit(member: CastMember): void {
    const identity = identityKey(member);
    const current = lastKnown(member, () => memberOf(identity));
    const dialog: ModuleDialog = {
      key: `edit:${identity}`,
      formId: "scc-edit-form",
      title: `Edit ${member.name}`,
      body: () => editorFields(current()),
      actions: () => html`<button type="submit" class="btn primary scc-primary">Save Character Details</button>`,
      submit: (typed, _values, seen) =>
        answerTo(dialog, "Unable to save character.", () => {
          const written = (now: CastMember, words: Typed) =>
            writtenMember(now, words, (address) => faceAddress(address, folder) !== "");
          return save(identity, (now) => written(now, typed), seen ? written(current(), seen.typed) : undefined);
        }),
    };
    frame.open(dialog);
  }

  async function choosePicture(member: CastMember): Promise<void> {
    const identity = identityKey(member);
    try {
      const portrait = await pictureOnDevice();
      if (!portrait) return;
      await answerTo(null, FAILED, () => {
        frame.tell("Saving the picture…");
        return save(identity, (now) => ({ ...now, portrait }));
      });
    } catch (failure) {
      frame.tell(reasonOf(failure, FAILED));
    }
  }

  function confirmRemoval(member: CastMember): void {
    const identity = identityKey(member);
    const isInLibrary = member.sourceType === "library";
    const dialog: ModuleDialog = {
      key: `remove:${identity}`,
      title: "Remove from this RP?",
      isQuestion: true,
      body: () =>
        saidHere(
          html`<p><strong>${member.name || "Character"}</strong> leaves this RP, and with them goes what is written about them here: notes, details, background and their entry in the World Bible. Messages, memories and relationships stay.</p>
            <p>${isInLibrary ? "Their character in the library stays as it is." : "They were made for this RP alone, and can’t be brought back."}</p>`,
          html`<p><strong>${member.name || "Character"}</strong> will be removed from this RP's cast only. This does not delete their saved library character or canonical history.</p>`,
        ),
      actions: () =>
        html`<button type="submit" class="btn danger" data-action="confirm-remove">Remove from RP</button>`,
      submit: () =>
        answerTo(dialog, FAILED, async () => {
          const now = memberOf(identity);
          const answer = now && (await options.onRemoveCharacter?.(structuredClone(now), { rpId, scope: "rp" }));
          if (answer === false) throw new Error("Remove rejected");
          take(state.cast.filter((each) => identityKey(each) !== identity));
          state.selected = first();
          backToList();
          return textOf(recordOf(answer).message) || ALONE.removed;
        }),
    };
    frame.open(dialog);
  }

  async function add(): Promise<void> {
    if (!options.onOpenChooseCharacters) return frame.tell(ALONE.add);
    try {
      const answer = await options.onOpenChooseCharacters(buildChooseCharactersRequest(rpId, state.cast));
      if (!isRecord(answer) || !Array.isArray(answer.characters)) return;
      take(answer.characters);
      const chosen = wordOf(answer.selectedIdentityId);
      if (memberOf(chosen)) turnTo(chosen);
      frame.tell(textOf(answer.message) || ALONE.chosen);
    } catch (failure) {
      frame.tell(reasonOf(failure, FAILED));
    }
  }

  function confirmRequest(mode: CastRequest["mode"]): void {
    const { onAutofill } = options;
    const isFill = mode === "update_missing";
    const dialog: ModuleDialog = {
      key: mode,
      title: isFill ? "Cast-only Autofill" : "Rebuild Cast Only",
      body: () =>
        isFill
          ? html`<p>${saidHere("VESK looks through your story for what is missing about its characters, while you go on.", "Request a targeted background update for Cast & Characters only. It must not scan or rebuild other World Bible categories.")}</p>
              <p>${saidHere("What you have written yourself stays as it is.", "Already accepted canonical messages only. Texting/VIP variants use stable identities. Manual character edits stay protected. Scene presence updates automatically.")}</p>`
          : html`<p>${saidHere("VESK reads your story again and renews what it noted of its characters. What you have written yourself stays as it is.", "Recovery request limited to the Cast & Characters category. It must not delete manual corrections or apply unrelated category changes.")}</p>`,
      actions: () =>
        html`<button type="submit" class="btn primary scc-primary" data-action="${isFill ? "request-autofill" : "request-rebuild"}">${isFill ? "Request Cast Autofill" : "Request Targeted Rebuild"}</button>`,
      submit: () =>
        requestFill(frame, dialog, {
          send: onAutofill && (() => onAutofill({ rpId, category: CAST_CATEGORY, mode })),
          sent: `Targeted ${isFill ? "autofill" : "rebuild"} requested for Cast & Characters only.`,
          notSent: ALONE.notSent,
          failed: FAILED,
        }),
    };
    frame.open(dialog);
  }

  /** Leads elsewhere, or says that nothing is there. */
  function lead<Target>(way: ((target: Target) => unknown) | undefined, target: Target, otherwise: string): void {
    try {
      if (way) way(target);
      else frame.tell(otherwise);
    } catch (failure) {
      frame.tell(reasonOf(failure, FAILED));
    }
  }

  const withSelected = (act: (member: CastMember) => unknown) => () => {
    const member = selectedIn(state);
    if (member) void act(member);
  };

  const ACTIONS = new Map<string, (title: string) => void>([
    ["back-roster", backToList],
    ["filters", () => change({ showsFilters: !state.showsFilters })],
    ["clear-filters", () => change({ criteria: EVERYBODY })],
    ["add", () => void add()],
    ["edit", withSelected(edit)],
    ["remove", withSelected(confirmRemoval)],
    ["autofill", () => confirmRequest("update_missing")],
    ["rebuild", () => confirmRequest("rebuild_category")],
    ["portrait", withSelected(choosePicture)],
    ...LEADS.map(([action, callback, otherwise]): [string, () => void] => [
      action,
      withSelected((member) => lead(options[callback], member, otherwise)),
    ]),
    [
      "open-world-bible",
      withSelected((character) =>
        lead(options.onOpenWorldBible, { character, identityId: character.identityId }, ALONE.worldBible),
      ),
    ],
    ["module-nav", (title) => lead(options.onNavigateSection, title, ALONE.section(title))],
    ["shell-nav", (title) => lead(options.onNavigateApp, title, ALONE.app(title))],
  ]);

  frame.draw();
  return {
    updateData({ characters, rpId: nextId, shown }) {
      if (characters) take(characters);
      if (nextId) rpId = nextId;
      if (shown !== undefined) {
        if (shown !== null && memberOf(shown)) state.selected = shown;
        lookAt(shown === null ? "list" : "profile");
      }
      frame.draw();
    },
    getState: () => ({
      characters: state.cast.map((member) => ({ ...member })),
      selected: state.selected,
      presence: state.criteria.presence,
      query: state.criteria.query,
      counts: castCounts(state.cast),
    }),
    destroy: frame.destroy,
  };
}

const LEADS = [
  ["generate-portrait", "onGeneratePortrait", ALONE.picture],
  ["studio", "onOpenCharacterStudio", ALONE.studio],
  ["open-relationships", "onOpenRelationships", ALONE.relationships],
  ["open-memories", "onOpenMemories", ALONE.memories],
  ["open-timeline", "onOpenTimeline", ALONE.timeline],
] as const;

export const castModule = (): void => void publish("RerozoraCast", { mountCastCharacters });
