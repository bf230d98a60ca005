/*
 * Mounts an interactive cast list into an element and returns a handle for updating, reading and
 * destroying it. One state object holds the cast, the selection, the tab and the filters, and the
 * frame redraws the screen from it. Presses arrive as data attributes and either change that state
 * or run an entry of ACTIONS. Saves, removals and new casts go through the host's callbacks first,
 * and their results enter the state through take. Members are found again by identity key after
 * each wait, because the cast array may have been replaced meanwhile.
 */
import "./cast-characters.css";
import { assetAddress } from "../../../kit/address";
import { publish } from "../../../kit/publish";
import { isRecord, oneOf, recordOf, wordOf } from "../../../kit/read";
import { reasonOf } from "../../../kit/reason";
import { asLeft } from "../frame/as-left";
import { faceAddress } from "../frame/face";
import { askToFill } from "../frame/fill-request";
import { accepted, saidOf } from "../frame/host-answer";
import { lastKnown } from "../frame/last-known";
import { leadFrom } from "../frame/lead";
import { moduleFrame } from "../frame/module-frame";
import { turning } from "../frame/panes";
import { askFor } from "../frame/question";
import { causeOr, reasonOr } from "../frame/reasons";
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
import { castEditor, writtenMember } from "./editor";
import type { CastHandle, CastOptions, CastRequest } from "./options";
import { pictureOnDevice } from "./picture-file";
import { PROFILE_TABS } from "./profile";
import { fillQuestion, removalQuestion } from "./questions";
import { type CastState, castScreen, EVERYBODY, selectedIn } from "./screen";

declare global {
  interface Window {
    /**
     * Optional, because importing the module publishes nothing; castModule has to run first.
     */
    RerozoraCast?: { mountCastCharacters: typeof mountCastCharacters };
  }
}

const FAILED = "Unable to complete this action.";

export function mountCastCharacters(element: HTMLElement, options: CastOptions = {}): CastHandle {
  if (!(element instanceof HTMLElement)) throw new TypeError("Mount element required");
  const folder = options.assetBaseUrl ?? assetAddress("features/cast-characters/");
  const pictureOf = (member: CastMember) => faceAddress(member.portrait, folder);
  let rpId = options.rpId ?? "demo-rp";
  // Null, false or no list shows the sample cast. An empty array is truthy, so it stays an empty
  // cast with nobody selected.
  const cast = canonicalizeCast(options.characters || SAMPLE_CAST);
  const state: CastState = {
    cast,
    selected: cast[0] ? identityKey(cast[0]) : null,
    tab: "Overview",
    criteria: EVERYBODY,
    showsFilters: false,
    showsDetail: false,
  };

  // Has to run before the first drawing, which then already uses the filters as they were left.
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
    // The first attribute present decides. Comparing with undefined lets an empty value count as
    // present; a control with none of them looks up "" in ACTIONS and does nothing.
    pressed({ dataset }) {
      const { pick, tab, presence, action = "", title = "" } = dataset;
      if (pick !== undefined) show(pick);
      else if (tab !== undefined) change({ tab: oneOf(PROFILE_TABS, tab, "Overview") });
      else if (presence !== undefined) {
        // Pressing the presence that is already chosen lifts that filter again.
        narrow({ presence: state.criteria.presence === presence ? "all" : presence });
      } else ACTIONS.get(action)?.(title);
    },
    changed({ dataset, value }) {
      if (dataset.change) narrow({ [dataset.change]: value });
    },
  });

  const { turnTo, backToList, follow } = turning(element, state, frame, options.onView);
  const lead = leadFrom(frame, FAILED);

  function change(next: Partial<CastState>): void {
    Object.assign(state, next);
    frame.draw();
  }
  // Builds a new object, since criteria may be the shared EVERYBODY, which must not be altered.
  const narrow = (criteria: Partial<CastState["criteria"]>) => change({ criteria: { ...state.criteria, ...criteria } });

  function show(identity: string): void {
    state.tab = "Overview";
    turnTo(identity);
  }

  const memberOf = (identity: string) => state.cast.find((member) => identityKey(member) === identity);
  const first = () => (state.cast[0] ? identityKey(state.cast[0]) : null);

  // Doesn't draw; that is left to the caller. A selection that the new cast lacks moves to the
  // first member, or to null if the cast is empty.
  function take(characters: unknown): void {
    state.cast = canonicalizeCast(characters);
    if (!memberOf(state.selected ?? "")) state.selected = first();
  }

  // Applies written to the member as it is now, so changes that arrived since the editor opened
  // aren't lost. Leaving out opened, or passing undefined, makes the current member the previous
  // one that the host is told of.
  async function save(
    identity: string,
    written: (now: CastMember) => CastMember,
    opened = memberOf(identity),
  ): Promise<string> {
    const now = memberOf(identity);
    if (!now || !opened) throw new Error("Character is no longer in this RP.");
    const changed = written(now);
    const context = { mode: "update", scope: "rp", rpId, previous: structuredClone(opened) } as const;
    // The host gets copies, so it can't alter the state through them. An answer of false throws
    // here, before the cast is touched; without a callback the change is simply kept locally.
    const answer = accepted(await options.onSaveCharacter?.(structuredClone(changed), context), "Save rejected");
    // What the host stored wins: { name: "Ann", portrait: "a" } answered with { portrait: "b" }
    // becomes Ann with portrait "b".
    const saved = { ...changed, ...recordOf(answer.character) };
    // Reads the cast after the wait, so other members keep updates that came in meanwhile, and a
    // member removed by then isn't added back.
    take(state.cast.map((member) => (identityKey(member) === identity ? saved : member)));
    if (state.selected === identity) state.tab = "Overview";
    return options.onSaveCharacter ? saidOf(answer, ALONE.handedOn) : ALONE.saved;
  }

  function edit(member: CastMember): void {
    const identity = identityKey(member);
    // Falls back to the last known member, so an open editor outlives a removal. Saving then still
    // fails, because save looks in the cast itself.
    const current = lastKnown(member, () => memberOf(identity));
    const written = (now: CastMember, words: Typed) =>
      writtenMember(now, words, (address) => faceAddress(address, folder) !== "");
    askFor(
      frame,
      castEditor(member, current),
      (typed, _values, seen) =>
        save(identity, (now) => written(now, typed), seen ? written(current(), seen.typed) : undefined),
      causeOr("Unable to save character."),
    );
  }

  // The picture is chosen before settle begins, so the frame isn't busy during the choice. The
  // catch is for failures of choosing; settle reports those of saving.
  async function choosePicture(member: CastMember): Promise<void> {
    const identity = identityKey(member);
    try {
      const portrait = await pictureOnDevice();
      if (!portrait) return;
      const saving = () => {
        // Told inside the work, so it doesn't appear if another request is running and this one is
        // turned away.
        frame.tell("Saving the picture…");
        return save(identity, (now) => ({ ...now, portrait }));
      };
      await frame.settle(null, saving, causeOr(FAILED));
    } catch (failure) {
      frame.tell(reasonOf(failure, FAILED));
    }
  }

  function confirmRemoval(member: CastMember): void {
    const identity = identityKey(member);
    const remove = async () => {
      const now = memberOf(identity);
      // If the member has already gone, the host isn't asked and the removal counts as done.
      const removing = now && options.onRemoveCharacter?.(structuredClone(now), { rpId, scope: "rp" });
      const answer = accepted(await removing, "Remove rejected");
      take(state.cast.filter((each) => identityKey(each) !== identity));
      state.selected = first();
      backToList();
      return saidOf(answer, ALONE.removed);
    };
    askFor(frame, removalQuestion(member), remove, causeOr(FAILED));
  }

  async function add(): Promise<void> {
    if (!options.onOpenChooseCharacters) return frame.tell(ALONE.add);
    try {
      const answer = await options.onOpenChooseCharacters(buildChooseCharactersRequest(rpId, state.cast));
      if (!isRecord(answer) || !Array.isArray(answer.characters)) return;
      // The answer is the whole new cast, not an addition. It is taken first, so that the chosen
      // identity can be one that has just joined.
      take(answer.characters);
      const chosen = wordOf(answer.selectedIdentityId);
      if (memberOf(chosen)) show(chosen);
      frame.tell(saidOf(answer, ALONE.chosen));
    } catch (failure) {
      frame.tell(reasonOf(failure, FAILED));
    }
  }

  function confirmRequest(mode: CastRequest["mode"]): void {
    const { onAutofill } = options;
    // send stays undefined without a host callback, which makes askToFill show notSent. rpId is
    // read when the request is sent, not when the question opens.
    askToFill(frame, fillQuestion(mode), {
      send: onAutofill && (() => onAutofill({ rpId, category: CAST_CATEGORY, mode })),
      sent: `Targeted ${mode === "update_missing" ? "autofill" : "rebuild"} requested for Cast & Characters only.`,
      notSent: ALONE.notSent,
      reason: reasonOr(FAILED),
    });
  }

  // Looks up the selection at the moment of the press; with nobody selected, nothing happens.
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
      withSelected((member) => lead(options[callback], [member], otherwise)),
    ]),
    [
      "open-world-bible",
      withSelected((character) =>
        lead(options.onOpenWorldBible, [{ character, identityId: character.identityId }], ALONE.worldBible),
      ),
    ],
    ["module-nav", (title) => void lead(options.onNavigateSection, [title], ALONE.section(title))],
    ["shell-nav", (title) => void lead(options.onNavigateApp, [title], ALONE.app(title))],
  ]);

  frame.draw();
  return {
    // Characters are taken first, so shown may name somebody who comes with them. Undefined leaves
    // the view alone, null means the list, and an unknown identity keeps the selection.
    updateData({ characters, rpId: nextId, shown }) {
      if (characters) take(characters);
      if (nextId) rpId = nextId;
      if (shown !== undefined) {
        if (shown !== null && memberOf(shown)) state.selected = shown;
        follow(shown !== null);
      }
      frame.draw();
    },
    // The members are shallow copies, so nested values are still shared with the state. The counts
    // cover the whole cast, whatever the filters hide.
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

/**
 * Action, callback and the sentence told without that callback. These callbacks take just the
 * member; open-world-bible passes an object and so has its own entry.
 */
const LEADS = [
  ["generate-portrait", "onGeneratePortrait", ALONE.picture],
  ["studio", "onOpenCharacterStudio", ALONE.studio],
  ["open-relationships", "onOpenRelationships", ALONE.relationships],
  ["open-memories", "onOpenMemories", ALONE.memories],
  ["open-timeline", "onOpenTimeline", ALONE.timeline],
] as const;

export const castModule = (): void => void publish("RerozoraCast", { mountCastCharacters });
