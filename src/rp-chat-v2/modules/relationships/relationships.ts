/*
 * Runs the relationships screen inside a host element: it holds the state, draws it through a
 * frame, and sends the member's changes to the host's callbacks. Presses and inputs arrive as
 * `data-` attributes and end in a state change, a dialog or a host call. Saving and removing wait
 * for the host's answer before the local list changes. The host can replace the data at any time
 * through `updateData`, so work that starts later looks pairs up by id again instead of relying on
 * the object it was opened with.
 */
import "./relationships.css";
import { html } from "../../../kit/html";
import { publish } from "../../../kit/publish";
import { oneOf, recordOf } from "../../../kit/read";
import { openAutofillDialog } from "../frame/autofill-dialog";
import { hostCaller } from "../frame/call-host";
import type { FieldValues, SeenValues } from "../frame/field-values";
import { openFormDialog } from "../frame/form-dialog";
import { messageOr, requireAccepted } from "../frame/host-answer";
import { lastKnown } from "../frame/last-known";
import { restoreListView } from "../frame/list-view";
import type { ModuleDialog } from "../frame/module-dialog";
import { moduleFrame } from "../frame/module-frame";
import { paneControls } from "../frame/panes";
import { reasonOr } from "../frame/reasons";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { fillQuestion, removalQuestion } from "./dialogs";
import { pairEditor, pairFields, patchIn, peopleFields } from "./editor";
import type { PairContext, RelationshipsHandle, RelationshipsOptions } from "./options";
import { DETAIL_TABS } from "./pair-detail";
import { pairPortraits } from "./pair-portraits";
import {
  applyManualPatch,
  normalizeCharacters,
  normalizeRelationships,
  pairId,
  RELATIONSHIP_FIELDS,
  type RelationshipPair,
  type RelationshipRequest,
  relationshipRequest,
} from "./pairs";
import { type PairsState, pairsScreen, selectedIn } from "./screen";
import { SAMPLE_CHARACTERS, SAMPLE_RELATIONSHIPS, STANDALONE_TEXTS, standalonePage } from "./standalone";

declare global {
  interface Window {
    RerozoraRelationships?: typeof PUBLISHED;
  }
}

const FAILED = "Action failed. No data was changed.";
/**
 * Also thrown when the edited pair has left the list before the save starts.
 */
const UNSAVED = "Could not save relationship.";

export function mountRelationships(element: HTMLElement, options: RelationshipsOptions = {}): RelationshipsHandle {
  if (!(element instanceof HTMLElement)) throw new Error("Provide a host HTMLElement");
  const rpId = options.rpId ?? "offline-demo";
  const context: PairContext = { rpId, scope: "current_rp" };
  const people = normalizeCharacters(options.characters ?? SAMPLE_CHARACTERS);
  // Needs the normalized people, because a row that names an unknown person is dropped.
  const pairs = normalizeRelationships(options.relationships ?? SAMPLE_RELATIONSHIPS, people);
  // The frame, the pane controls and the handlers below all share this one object, so it is
  // changed in place and never replaced.
  const state: PairsState = {
    people,
    pairs,
    selected: options.selectedPairId?.trim() || (pairs[0]?.id ?? null),
    criteria: { search: "", character: "all", tag: "all", sort: "name" },
    showsFilters: false,
    tab: "Overview",
    showsDetail: false,
  };

  const storeListView = restoreListView(state, ["criteria"], options.list);
  const frame = moduleFrame(element, {
    prefix: "srl",
    drawn: storeListView,
    drafts: options.drafts,
    screen() {
      const screen = pairsScreen(state);
      return options.showShell === false ? screen : standalonePage(screen);
    },
    // Only one of these applies to a press: a pair goes before a tab, and a tab before an action.
    // An action that `ACTIONS` doesn't have does nothing.
    pressed({ dataset }) {
      const { pair, tab, action = "", title = "" } = dataset;
      if (pair !== undefined) {
        state.tab = "Overview";
        showDetail(pair);
      } else if (tab !== undefined) setState({ tab: oneOf(DETAIL_TABS, tab, "Overview") });
      else ACTIONS.get(action)?.(title);
    },
    // `data-change` names the criterion. With "tag" there and the value "tension", only
    // `criteria.tag` changes, and the search and the sorting stay.
    changed({ dataset, value }) {
      if (dataset.change) setState({ criteria: { ...state.criteria, [dataset.change]: value } });
    },
  });

  const { showDetail, backToList, follow } = paneControls(element, state, frame, options.onView);
  const callHost = hostCaller(frame, FAILED);

  function setState(next: Partial<PairsState>): void {
    Object.assign(state, next);
    frame.draw();
  }

  const pairOf = (id: string) => state.pairs.find((pair) => pair.id === id);
  const namesOf = (pair: RelationshipPair) => pairPortraits(state.people).namesOf(pair);

  // Sends the pair to the host and then puts it into the list. Without `opened` it counts as new.
  // If the call fails or the answer isn't accepted, the error leaves this function before
  // `state.pairs` is touched.
  async function save(pair: RelationshipPair, opened?: RelationshipPair): Promise<string> {
    const { id, revision } = pair;
    // Kept from before the wait, to tell afterwards whether the same dialog is still open.
    const editor = frame.dialog;
    const mode = opened ? "update" : "create";
    // The host gets copies, so nothing it does to them reaches the state. Without a callback this
    // is undefined, and the save stays local.
    const saving = options.onSaveRelationship?.(structuredClone(pair), {
      ...context,
      pairId: id,
      mode,
      expectedRevision: revision,
      opened: structuredClone(opened),
      source: "manual",
      syncWorldBible: true,
    });
    const answer = requireAccepted(await saving, "Save rejected by host; no local change made.");
    // What the host has stored wins over what was sent. If it answers with `{ revision: 4 }`, the
    // next save of this pair expects revision 4.
    const saved = { ...pair, ...recordOf(answer.relationship) };
    // The list is read after the wait, so changes that `updateData` made in the meantime are kept.
    // A new pair goes to the front, while an updated one keeps its place.
    const others = state.pairs.filter((each) => each.id !== id);
    state.pairs = mode === "create" ? [saved, ...others] : state.pairs.map((each) => (each.id === id ? saved : each));
    // A member who has closed the editor in the meantime isn't led to the pair.
    if (frame.dialog === editor) showDetail(id);
    return options.onSaveRelationship ? messageOr(answer, "Relationship saved for this RP.") : STANDALONE_TEXTS.saved;
  }

  function add(): void {
    const dialog: ModuleDialog = {
      ...pairEditor({
        key: "add",
        title: "Add relationship",
        body: () => html`${peopleFields(state.people)}${pairFields()}`,
      }),
      submit(typed, values) {
        const chosen = [values.a?.[0] ?? "", values.b?.[0] ?? ""];
        // The normalizer does the checking: it returns no pair if a person is missing or unknown,
        // or if both are the same. Otherwise it gives a record with empty texts, no locks and the
        // revision null.
        const [blank] = normalizeRelationships([{ participants: chosen, source: "manual" }], state.people);
        const refuse = (why: string) => frame.fault(dialog, why, "b");
        // Comes before the check of `blank`, which is also missing for two equal ids and would
        // give the less exact message.
        if (chosen[0] && chosen[0] === chosen[1]) return refuse("Select two different existing identities.");
        if (!blank) return refuse(storyOrStandalone("Choose two people first.", "Choose two existing RP identities."));
        // The id is the same in both orders, so Robin and Ines are refused if Ines and Robin are
        // already there.
        if (pairOf(blank.id)) return refuse("This character pair already has a relationship record.");
        const { texts, locks } = patchIn(typed);
        return frame.runFromDialog(dialog, () => save(applyManualPatch(blank, texts, locks)), reasonOr(UNSAVED));
      },
    };
    frame.open(dialog);
  }

  function edit(pair: RelationshipPair): void {
    const { id } = pair;
    const current = lastKnown(pair, () => pairOf(id));
    const body = () => html`<p><strong>${namesOf(pair)}</strong></p>${pairFields(current())}`;
    const work = async (typed: FieldValues, _values: FieldValues, seen: SeenValues | null) => {
      // The changes go onto the pair as it is now, not as it was when the editor opened. If only
      // `trust` was typed and the host has changed `phase` since, the new `phase` is saved along
      // with the typed `trust`.
      const now = pairOf(id);
      if (!now) throw new Error(UNSAVED);
      const withChanges = (changes: FieldValues) => {
        const { texts, locks } = patchIn(changes);
        return applyManualPatch(now, texts, locks);
      };
      // The second argument is the pair as the member saw it, rebuilt from `seen` where there is
      // one. It is set in both cases, which makes `save` choose "update".
      return save(withChanges(typed), seen ? withChanges(seen.typed) : now);
    };
    openFormDialog(frame, pairEditor({ key: `edit:${id}`, title: "Edit relationship", body }), work, reasonOr(UNSAVED));
  }

  function confirmRemoval(pair: RelationshipPair): void {
    const { id } = pair;
    const remove = async () => {
      // Prefers the current record, so the host gets the latest revision. If the pair has already
      // left the list, the one from the opening of the dialog is used.
      const { participants, revision } = pairOf(id) ?? pair;
      const removing = options.onRemoveRelationship?.({ pairId: id, participants, revision }, { rpId });
      const answer = requireAccepted(await removing, "Removal rejected by the host.");
      state.pairs = state.pairs.filter((each) => each.id !== id);
      // Has to follow the filtering, or the removed pair could be selected again. An empty list
      // leaves null.
      state.selected = state.pairs[0]?.id ?? null;
      backToList();
      return messageOr(
        answer,
        "Relationship removed from this RP. Character identities and original story history were preserved.",
      );
    };
    openFormDialog(frame, removalQuestion(id, namesOf(pair)), remove, reasonOr(FAILED));
  }

  function confirmAutofill(mode: RelationshipRequest["mode"]): void {
    const { onAutofill } = options;
    // Without `onAutofill`, `send` is undefined. Otherwise the request is built only when `send`
    // is called.
    openAutofillDialog(frame, fillQuestion(mode), {
      send: onAutofill && (() => onAutofill(relationshipRequest(rpId, mode))),
      sent: "Category-specific request sent to the integration adapter.",
      notSent: STANDALONE_TEXTS.notSent,
      reason: reasonOr(FAILED),
    });
  }

  // Looks for the selected pair at the moment of the press, not when `ACTIONS` is built. Without a
  // selection the press does nothing.
  const withSelected = (act: (pair: RelationshipPair) => unknown) => () => {
    const pair = selectedIn(state);
    if (pair) void act(pair);
  };

  // The keys are the values of `data-action`. Only the two navigation entries use the title, and
  // each host call gets its own copy of `context`.
  const ACTIONS = new Map<string, (title: string) => void>([
    ["mobile-back", backToList],
    ["filters", () => setState({ showsFilters: !state.showsFilters })],
    ["add", add],
    ["edit", withSelected(edit)],
    ["remove", withSelected(confirmRemoval)],
    ["autofill", () => confirmAutofill("update_missing")],
    ["rebuild", () => confirmAutofill("rebuild_category")],
    [
      "world-bible",
      withSelected(({ id, participants }) =>
        callHost(options.onOpenWorldBible, [{ pairId: id, participants }, { ...context }], STANDALONE_TEXTS.worldBible),
      ),
    ],
    [
      "open-timeline",
      withSelected(({ id }) =>
        callHost(options.onOpenTimeline, [{ pairId: id }, { ...context }], STANDALONE_TEXTS.timeline),
      ),
    ],
    [
      "host-nav",
      (title) => void callHost(options.onNavigateSection, [title, { ...context }], STANDALONE_TEXTS.elsewhere(title)),
    ],
    [
      "app-nav",
      (title) => void callHost(options.onNavigateApp, [title, { ...context }], STANDALONE_TEXTS.elsewhere(title)),
    ],
  ]);

  frame.draw();
  return {
    // People come first, because new pairs are checked against them. If only characters are given,
    // the existing pairs aren't checked again.
    updateData({ characters, relationships, shown }) {
      if (characters) state.people = normalizeCharacters(characters);
      if (relationships) state.pairs = normalizeRelationships(relationships, state.people);
      if (shown) state.selected = shown;
      // Runs after the data and `shown` are in place, so a selection that no longer finds a pair
      // moves to the first one.
      if (!selectedIn(state)) state.selected = state.pairs[0]?.id ?? null;
      // Without `shown` the pane stays as it is. Null asks for the list but leaves the selection
      // alone.
      if (shown !== undefined) follow(shown !== null);
      frame.draw();
    },
    // A deep copy, so a caller can change it without changing the state.
    getSnapshot: () =>
      structuredClone({
        characters: [...state.people],
        relationships: [...state.pairs],
        selectedPairId: state.selected,
      }),
    destroy: frame.destroy,
  };
}

const PUBLISHED = { mountRelationships, pairId, RELATIONSHIP_FIELDS };

/**
 * Importing the module doesn't publish anything; that waits for this call.
 */
export const relationshipsModule = (): void => void publish("RerozoraRelationships", PUBLISHED);
