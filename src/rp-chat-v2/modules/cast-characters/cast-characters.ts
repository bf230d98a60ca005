/*
 * Mounts the cast screen into an element and connects it to a host through optional callbacks. One
 * state object holds the merged cast, the selection and the filters; presses and field changes
 * alter it, and the frame draws it again. Edits, pictures and removals go to the host first and
 * enter the cast after its answer. Because the host may replace the cast at any moment, work that
 * waits remembers an identity and looks the member up again. Without callbacks, the screen runs on
 * its own with sample people and explanatory notices.
 */
import "./cast-characters.css";
import { assetAddress } from "../../../kit/address";
import { publish } from "../../../kit/publish";
import { isRecord, looseTextOf, oneOf, recordOf } from "../../../kit/read";
import { reasonOf } from "../../../kit/reason";
import { openAutofillDialog } from "../frame/autofill-dialog";
import { portraitAddress } from "../frame/avatar";
import { hostCaller } from "../frame/call-host";
import type { FieldValues } from "../frame/field-values";
import { openFormDialog } from "../frame/form-dialog";
import { messageOr, requireAccepted } from "../frame/host-answer";
import { lastKnown } from "../frame/last-known";
import { restoreListView } from "../frame/list-view";
import { moduleFrame } from "../frame/module-frame";
import { paneControls } from "../frame/panes";
import { causeOr, reasonOr } from "../frame/reasons";
import {
  buildChooseCharactersRequest,
  CAST_CATEGORY,
  type CastMember,
  canonicalizeCast,
  castCounts,
  identityKey,
} from "./cast";
import { fillQuestion, removalQuestion } from "./dialogs";
import { castEditor, editedMember } from "./editor";
import type { CastHandle, CastOptions, CastRequest } from "./options";
import { pictureOnDevice } from "./picture-file";
import { PROFILE_TABS } from "./profile";
import { type CastState, castScreen, NO_FILTERS, selectedIn } from "./screen";
import { SAMPLE_CAST, STANDALONE_TEXTS, standalonePage } from "./standalone";

declare global {
  interface Window {
    RerozoraCast?: { mountCastCharacters: typeof mountCastCharacters };
  }
}

const FAILED = "Unable to complete this action.";

/**
 * Sample people appear only if `characters` is left out or null. An empty array is a real, empty
 * cast.
 */
export function mountCastCharacters(element: HTMLElement, options: CastOptions = {}): CastHandle {
  if (!(element instanceof HTMLElement)) throw new TypeError("Mount element required");
  const folder = options.assetBaseUrl ?? assetAddress("features/cast-characters/");
  const pictureOf = (member: CastMember) => portraitAddress(member.portrait, folder);
  // `updateData` can change the story, so callbacks read this variable when they run instead of
  // `options.rpId`.
  let rpId = options.rpId ?? "demo-rp";
  const cast = canonicalizeCast(options.characters || SAMPLE_CAST);
  // The list view, the pane controls and the drawing all hold this same object. Change its fields,
  // and never replace the object itself.
  const state: CastState = {
    cast,
    selected: cast[0] ? identityKey(cast[0]) : null,
    tab: "Overview",
    criteria: NO_FILTERS,
    showsFilters: false,
    showsDetail: false,
  };

  // This has to come before the first draw, since it is given the state to restore and returns the
  // function that the frame takes as `drawn`.
  const storeListView = restoreListView(state, ["criteria"], options.list);
  const frame = moduleFrame(element, {
    prefix: "scc",
    drawn: storeListView,
    drafts: options.drafts,
    closesOnOutsideClick: true,
    screen() {
      const screen = castScreen(state, pictureOf);
      return options.showShell === false ? screen : standalonePage(screen);
    },
    // An element is read as a pick, a tab, a presence or an action, in that order, and only the
    // first match counts. The checks are against `undefined`, so an empty attribute still counts
    // as present.
    pressed({ dataset }) {
      const { pick, tab, presence, action = "", title = "" } = dataset;
      if (pick !== undefined) show(pick);
      else if (tab !== undefined) setState({ tab: oneOf(PROFILE_TABS, tab, "Overview") });
      else if (presence !== undefined) {
        // A second press on the active presence clears it: "offscreen" becomes "all".
        filterBy({ presence: state.criteria.presence === presence ? "all" : presence });
      } else ACTIONS.get(action)?.(title);
    },
    changed({ dataset, value }) {
      // The attribute names the criterion: `data-change="sort"` with the value "recent" sets
      // `sort` to "recent" and keeps the others.
      if (dataset.change) filterBy({ [dataset.change]: value });
    },
  });

  const { showDetail, backToList, follow } = paneControls(element, state, frame, options.onView);
  const callHost = hostCaller(frame, FAILED);

  function setState(next: Partial<CastState>): void {
    Object.assign(state, next);
    frame.draw();
  }
  // `setState` replaces whole fields, so the other criteria have to be copied along.
  const filterBy = (criteria: Partial<CastState["criteria"]>) =>
    setState({ criteria: { ...state.criteria, ...criteria } });

  function show(identity: string): void {
    state.tab = "Overview";
    showDetail(identity);
  }

  // `setCast` builds new member objects, so a member kept from earlier may be outdated. Its
  // identity still finds the current one.
  const memberOf = (identity: string) => state.cast.find((member) => identityKey(member) === identity);
  const first = () => (state.cast[0] ? identityKey(state.cast[0]) : null);

  // Keeps the selection while that identity is in the new cast, and otherwise moves to the first
  // member, or to null if there is none. Anything but an array gives an empty cast. It doesn't
  // draw by itself.
  function setCast(characters: unknown): void {
    state.cast = canonicalizeCast(characters);
    if (!memberOf(state.selected ?? "")) state.selected = first();
  }

  // Applies a change to the member as it is now, not as it was when the work began, so that
  // updates in between survive. `opened` is the state the change was based on and goes to the host
  // as `previous`; if it is left out, the current member is used. Throws if the character has
  // gone. Resolves to the text for the notice.
  async function save(
    identity: string,
    applyChange: (now: CastMember) => CastMember,
    opened = memberOf(identity),
  ): Promise<string> {
    const now = memberOf(identity);
    if (!now || !opened) throw new Error("Character is no longer in this RP.");
    const changed = applyChange(now);
    const context = { mode: "update", scope: "rp", rpId, previous: structuredClone(opened) } as const;
    // The host gets copies, so nothing it does to them reaches the state. Without a callback there
    // is no answer, and the change simply stays on this page.
    const answer = requireAccepted(await options.onSaveCharacter?.(structuredClone(changed), context), "Save rejected");
    // The host's fields win: an answer with its own `portrait` address replaces the picture that
    // was sent.
    const saved = { ...changed, ...recordOf(answer.character) };
    // Reads `state.cast` after the wait, so members that were added or removed meanwhile stay that
    // way.
    setCast(state.cast.map((member) => (identityKey(member) === identity ? saved : member)));
    // Someone else may be selected by now, and their tab shouldn't jump.
    if (state.selected === identity) state.tab = "Overview";
    return options.onSaveCharacter ? messageOr(answer, STANDALONE_TEXTS.handedOn) : STANDALONE_TEXTS.saved;
  }

  function edit(member: CastMember): void {
    const identity = identityKey(member);
    const current = lastKnown(member, () => memberOf(identity));
    const withChanges = (now: CastMember, typed: FieldValues) =>
      editedMember(now, typed, (address) => portraitAddress(address, folder) !== "");
    // The typed values are applied twice: to the member at the time of saving, and, if `seen` is
    // given, to the last known member for `previous`. Passing `undefined` makes `save` fall back
    // to its default.
    openFormDialog(
      frame,
      castEditor(member, current),
      (typed, _values, seen) =>
        save(identity, (now) => withChanges(now, typed), seen ? withChanges(current(), seen.typed) : undefined),
      causeOr("Unable to save character."),
    );
  }

  async function choosePicture(member: CastMember): Promise<void> {
    // Must be taken before the first wait, because another character can be selected while the
    // file is being chosen.
    const identity = identityKey(member);
    try {
      const portrait = await pictureOnDevice();
      // No picture was chosen, so nothing is saved and no notice appears.
      if (!portrait) return;
      const saving = () => {
        frame.showNotice("Saving the picture…");
        return save(identity, (now) => ({ ...now, portrait }));
      };
      await frame.runFromDialog(null, saving, causeOr(FAILED));
    } catch (failure) {
      frame.showNotice(reasonOf(failure, FAILED));
    }
  }

  function confirmRemoval(member: CastMember): void {
    const identity = identityKey(member);
    const remove = async () => {
      // Looked up on confirmation. If the character has gone meanwhile, the host isn't asked, and
      // the rest still leads back to the list.
      const now = memberOf(identity);
      const removing = now && options.onRemoveCharacter?.(structuredClone(now), { rpId, scope: "rp" });
      const answer = requireAccepted(await removing, "Remove rejected");
      // Comes after the host's answer, so a rejected removal leaves the cast as it was.
      setCast(state.cast.filter((each) => identityKey(each) !== identity));
      state.selected = first();
      backToList();
      return messageOr(answer, STANDALONE_TEXTS.removed);
    };
    openFormDialog(frame, removalQuestion(member), remove, causeOr(FAILED));
  }

  async function add(): Promise<void> {
    if (!options.onOpenChooseCharacters) return frame.showNotice(STANDALONE_TEXTS.add);
    try {
      const answer = await options.onOpenChooseCharacters(buildChooseCharactersRequest(rpId, state.cast));
      // An answer without a list of characters changes nothing and shows no notice.
      if (!isRecord(answer) || !Array.isArray(answer.characters)) return;
      // The answer is the whole new cast, not just the additions: whoever is missing from it
      // leaves the screen.
      setCast(answer.characters);
      const chosen = looseTextOf(answer.selectedIdentityId);
      // Checked against the new cast, so an unknown identity leaves the current view alone.
      if (memberOf(chosen)) show(chosen);
      frame.showNotice(messageOr(answer, STANDALONE_TEXTS.chosen));
    } catch (failure) {
      frame.showNotice(reasonOf(failure, FAILED));
    }
  }

  // Only sends a request; the cast itself changes when the host calls `updateData`. The mode also
  // picks the wording: "update_missing" reports an autofill, "rebuild_category" a rebuild.
  function confirmAutofill(mode: CastRequest["mode"]): void {
    const { onAutofill } = options;
    openAutofillDialog(frame, fillQuestion(mode), {
      send: onAutofill && (() => onAutofill({ rpId, category: CAST_CATEGORY, mode })),
      sent: `Targeted ${mode === "update_missing" ? "autofill" : "rebuild"} requested for Cast & Characters only.`,
      notSent: STANDALONE_TEXTS.notSent,
      reason: reasonOr(FAILED),
    });
  }

  // Finds the member at the time of the press, not at mounting, and does nothing if none is
  // selected.
  const withSelected = (act: (member: CastMember) => unknown) => () => {
    const member = selectedIn(state);
    if (member) void act(member);
  };

  // Maps `data-action` names to their work; `pressed` ignores names that aren't here.
  // `HOST_ACTIONS` stands further down in the module, which works because mounting happens after
  // the module has loaded.
  const ACTIONS = new Map<string, (title: string) => void>([
    ["back-roster", backToList],
    ["filters", () => setState({ showsFilters: !state.showsFilters })],
    ["clear-filters", () => setState({ criteria: NO_FILTERS })],
    ["add", () => void add()],
    ["edit", withSelected(edit)],
    ["remove", withSelected(confirmRemoval)],
    ["autofill", () => confirmAutofill("update_missing")],
    ["rebuild", () => confirmAutofill("rebuild_category")],
    ["portrait", withSelected(choosePicture)],
    ...HOST_ACTIONS.map(([action, callback, otherwise]): [string, () => void] => [
      action,
      withSelected((member) => callHost(options[callback], [member], otherwise)),
    ]),
    [
      "open-world-bible",
      withSelected((character) =>
        callHost(
          options.onOpenWorldBible,
          [{ character, identityId: character.identityId }],
          STANDALONE_TEXTS.worldBible,
        ),
      ),
    ],
    ["module-nav", (title) => void callHost(options.onNavigateSection, [title], STANDALONE_TEXTS.section(title))],
    ["shell-nav", (title) => void callHost(options.onNavigateApp, [title], STANDALONE_TEXTS.app(title))],
  ]);

  // The first draw comes last, when everything that a press can call has been defined.
  frame.draw();
  return {
    updateData({ characters, rpId: nextId, shown }) {
      // Comes before `shown` is handled, so a character that arrives in the same update can be
      // shown at once.
      if (characters) setCast(characters);
      if (nextId) rpId = nextId;
      // Left out, the view stays as it is; null asks for the list; an identity asks for that
      // character. An unknown identity keeps the old selection.
      if (shown !== undefined) {
        if (shown !== null && memberOf(shown)) state.selected = shown;
        follow(shown !== null);
      }
      frame.draw();
    },
    // The counts cover the whole cast, whatever the filters hide. Each member is a shallow copy,
    // so setting a field on it doesn't change the screen.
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
 * Each entry holds the action, the option with its callback, and the words for when there is none.
 * `as const` keeps the option names literal, so `options[callback]` stays typed.
 */
const HOST_ACTIONS = [
  ["generate-portrait", "onGeneratePortrait", STANDALONE_TEXTS.picture],
  ["studio", "onOpenCharacterStudio", STANDALONE_TEXTS.studio],
  ["open-relationships", "onOpenRelationships", STANDALONE_TEXTS.relationships],
  ["open-memories", "onOpenMemories", STANDALONE_TEXTS.memories],
  ["open-timeline", "onOpenTimeline", STANDALONE_TEXTS.timeline],
] as const;

export const castModule = (): void => void publish("RerozoraCast", { mountCastCharacters });
