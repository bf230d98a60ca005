/*
 * Mounts an interactive screen for the relationship pairs of one RP into an element of the host.
 * One mutable state holds the people, pairs, selection, filters and view; presses and field
 * changes come in through the frame, alter that state and have it drawn again. Saving and removing
 * first await the host's callback and only then touch the pairs, so a refusal leaves the list as
 * it was. Without such a callback the change is made here alone. The host can push new data in
 * through the returned handle and is told which pair is on view.
 */
import "./relationships.css";
import { html } from "../../../kit/html";
import { publish } from "../../../kit/publish";
import { oneOf, recordOf, textOf } from "../../../kit/read";
import { reasonOf } from "../../../kit/reason";
import { asLeft } from "../frame/as-left";
import { requestFill } from "../frame/fill-request";
import { lastKnown } from "../frame/last-known";
import type { ModuleDialog } from "../frame/module-dialog";
import { moduleFrame } from "../frame/module-frame";
import { showDetailFromItsTop } from "../frame/panes";
import { saidHere } from "../frame/said-here";
import type { Typed } from "../frame/typed";
import { ALONE, SAMPLE_CHARACTERS, SAMPLE_RELATIONSHIPS, standingAlone } from "./alone";
import { pairFields, patchIn, peopleFields } from "./editor";
import { facesOf } from "./faces";
import type { PairContext, RelationshipsHandle, RelationshipsOptions } from "./options";
import { DETAIL_TABS } from "./pair-detail";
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

declare global {
  interface Window {
    RerozoraRelationships?: typeof PUBLISHED;
  }
}

const FAILED = "Action failed. No data was changed.";

export function mountRelationships(element: HTMLElement, options: RelationshipsOptions = {}): RelationshipsHandle {
  // A null from a failed lookup ends here too, and so does an element of another window, whose
  // HTMLElement is a different class.
  if (!(element instanceof HTMLElement)) throw new Error("Provide a host HTMLElement");
  const rpId = options.rpId ?? "offline-demo";
  const context: PairContext = { rpId, scope: "current_rp" };
  // People come before pairs, because the pairs are read against them. The samples stand in only
  // for null or undefined: an empty array from the host stays an empty list.
  const people = normalizeCharacters(options.characters ?? SAMPLE_CHARACTERS);
  const pairs = normalizeRelationships(options.relationships ?? SAMPLE_RELATIONSHIPS, people);
  // The frame's callbacks and the functions below close over this one object, so it is altered in
  // place and not replaced. A blank selectedPairId counts as none given and leads to the first
  // pair, or to null when there are no pairs.
  const state: PairsState = {
    people,
    pairs,
    selected: options.selectedPairId?.trim() || (pairs[0]?.id ?? null),
    criteria: { search: "", character: "all", tag: "all", sort: "name" },
    showsFilters: false,
    tab: "Overview",
    view: "list",
  };

  const noteList = asLeft(state, ["criteria"], options.list);
  const frame = moduleFrame(element, {
    prefix: "srl",
    drawn: noteList,
    words: options.words,
    // Only an explicit false leaves out the surrounding shell; an option not given keeps it.
    screen() {
      const screen = pairsScreen(state);
      return options.showShell === false ? screen : standingAlone(screen);
    },
    // A pair goes before a tab, and a tab before an action. Choosing a pair starts at Overview,
    // whatever tab the last one was left on. An action without an entry in ACTIONS, such as
    // confirm-remove, does nothing here: that button works as the submit of its dialog.
    pressed({ dataset }) {
      const { pair, tab, action = "", title = "" } = dataset;
      if (pair !== undefined) turnTo(pair, "Overview");
      else if (tab !== undefined) change({ tab: oneOf(DETAIL_TABS, tab, "Overview") });
      else ACTIONS.get(action)?.(title);
    },
    // data-change names the criterion: "search" with the value "ana" gives { search: "ana",
    // character: "all", tag: "all", sort: "name" } from the starting criteria. An input without it
    // leaves the state alone.
    changed({ dataset, value }) {
      if (dataset.change) change({ criteria: { ...state.criteria, [dataset.change]: value } });
    },
  });

  // Merges into the shared state and draws at once. A key given as undefined would overwrite as
  // well, so callers leave out whatever should stay.
  function change(next: Partial<PairsState>): void {
    Object.assign(state, next);
    frame.draw();
  }

  // Without a tab the current one stays, which keeps a member in place after saving. The host
  // hears of the pair last, when state and screen already show it.
  function turnTo(id: string, tab = state.tab): void {
    change({ selected: id, tab, view: "detail" });
    showDetailFromItsTop(element, !options.onView);
    options.onView?.(id);
  }

  /** The way to the other view, Back for example, leads out of an open dialog too. */
  function lookAt(view: PairsState["view"]): void {
    // Asked for the view that is already there, it leaves an open dialog alone.
    if (view === state.view) return;
    // Set directly, since turnTo and backToList would report to the host a move that the host
    // itself asked for. The drawing is left to updateData.
    state.view = view;
    frame.close();
  }

  // The selection stays as it is; only the view changes, and null tells the host that no pair is
  // open.
  function backToList(): void {
    change({ view: "list" });
    options.onView?.(null);
  }

  // Searches the state at the time of the call, so a dialog that was opened earlier finds the pair
  // as it is now, or undefined once it is gone.
  const pairOf = (id: string) => state.pairs.find((pair) => pair.id === id);
  const nameOf = (pair: RelationshipPair) => facesOf(state.people).namesOf(pair);

  // The work resolves to the sentence for the member and refuses by throwing; a thrown failure is
  // put into words here, with `otherwise` for want of a better reason.
  const answerTo = (dialog: ModuleDialog, otherwise: string, work: () => Promise<string>): Promise<void> =>
    frame.settle(dialog, work, (failure) => reasonOf(failure, otherwise));

  // Whether `opened` is given decides between update and create. The host gets clones, so nothing
  // it does to them reaches the state.
  async function save(dialog: ModuleDialog, pair: RelationshipPair, opened?: RelationshipPair): Promise<string> {
    const { id, revision } = pair;
    const mode = opened ? "update" : "create";
    const answer = await options.onSaveRelationship?.(structuredClone(pair), {
      ...context,
      pairId: id,
      mode,
      expectedRevision: revision,
      opened: structuredClone(opened),
      source: "manual",
      syncWorldBible: true,
    });
    // Only an exact false is a refusal. A callback that returns nothing, or no callback at all,
    // counts as success.
    if (answer === false) throw new Error("Save rejected by host; no local change made.");
    // Fields in the host's answer win over the typed ones: with revision 3 here and {
    // relationship: { revision: 4 } } in the answer, the saved pair carries 4, which the next save
    // then sends as expectedRevision.
    const saved = { ...pair, ...recordOf(recordOf(answer).relationship) };
    // Read after the await, so pairs that arrived during the save are kept. A new pair goes to the
    // front, and one of the same id gives way to it; an updated pair keeps its place.
    const others = state.pairs.filter((each) => each.id !== id);
    state.pairs = mode === "create" ? [saved, ...others] : state.pairs.map((each) => (each.id === id ? saved : each));
    // Who has closed the dialog meanwhile reads something else by now.
    if (frame.dialog === dialog) turnTo(id);
    if (!options.onSaveRelationship) return ALONE.saved;
    return textOf(recordOf(answer).message) || "Relationship saved for this RP.";
  }

  const editorDialog = (dialog: Pick<ModuleDialog, "key" | "title" | "body" | "submit">): ModuleDialog => ({
    ...dialog,
    text: saidHere(
      "Choose two people of this story. What you write here counts, and what you lock stays as it is.",
      "Choose existing character identities, not typed names. Manual corrections and field locks are saved for this RP and shared with World Bible.",
    ),
    actions: () => html`<button type="submit" class="btn primary">Save relationship</button>`,
  });

  function add(): void {
    const dialog = editorDialog({
      key: "add",
      title: "Add relationship",
      body: () => html`${peopleFields(state.people)}${pairFields()}`,
      submit(typed, values) {
        const chosen = [values.a?.[0] ?? "", values.b?.[0] ?? ""];
        // The normalizer doubles as the check of the choice: if it returns no pair for these two,
        // `blank` is undefined and the choice is refused below.
        const [blank] = normalizeRelationships([{ participants: chosen, source: "manual" }], state.people);
        const refused = (why: string) => frame.fault(dialog, why, "b");
        // Two empty choices are equal too, so the first must be filled before they count as the
        // same person. "" and "" go on to the next check.
        if (chosen[0] && chosen[0] === chosen[1]) return refused("Select two different existing identities.");
        if (!blank) return refused(saidHere("Choose two people first.", "Choose two existing RP identities."));
        // Needed because save() in create mode drops the entry with the same id: without this
        // check, adding would replace the existing record.
        if (pairOf(blank.id)) return refused("This character pair already has a relationship record.");
        const { texts, locks } = patchIn(typed);
        return answerTo(dialog, "Could not save relationship.", () =>
          save(dialog, applyManualPatch(blank, texts, locks)),
        );
      },
    });
    frame.open(dialog);
  }

  function edit(pair: RelationshipPair): void {
    const { id } = pair;
    const opened = pairOf(id) ?? pair;
    // The lookup can come back empty while the dialog is open, when new data no longer has the
    // pair; `opened` is handed along for that case.
    const current = lastKnown(opened, () => pairOf(id));
    const dialog = editorDialog({
      key: `edit:${id}`,
      title: "Edit relationship",
      body: () => html`<p><strong>${nameOf(pair)}</strong></p>${pairFields(current())}`,
      submit: (typed, _values, seen) =>
        answerTo(dialog, "Could not save relationship.", async () => {
          // Looked up again on submit, so the typed words go over the pair as it is now and its
          // current revision is sent. A pair that has gone meanwhile is not created anew; the save
          // fails.
          const now = pairOf(id);
          if (!now) throw new Error("Could not save relationship.");
          // Used for what was typed and for what the fields held when seen. Both are laid over the
          // same `now`, so the two results handed to save() differ through the words alone.
          const written = (words: Typed) => {
            const { texts, locks } = patchIn(words);
            return applyManualPatch(now, texts, locks);
          };
          return save(dialog, written(typed), seen ? written(seen.typed) : now);
        }),
    });
    frame.open(dialog);
  }

  // The id is split off and kept by itself, since it identifies the pair even after new data has
  // replaced the object.
  function confirmRemoval({ id, ...pair }: RelationshipPair): void {
    const dialog: ModuleDialog = {
      key: `remove:${id}`,
      title: "Remove relationship?",
      isQuestion: true,
      body: () =>
        html`<p>Remove <strong>${nameOf({ ...pair, id })}</strong> from this RP's relationship list? This does not delete either character, their library profiles, or historical RP messages.</p>`,
      actions: () =>
        html`<button type="submit" class="btn danger" data-action="confirm-remove">Remove from RP</button>`,
      submit: () =>
        answerTo(dialog, FAILED, async () => {
          // Participants and revision come from the present state; the pair as it was when pressed
          // serves only if it is no longer listed.
          const { participants, revision } = pairOf(id) ?? pair;
          const answer = await options.onRemoveRelationship?.({ pairId: id, participants, revision }, { rpId });
          if (answer === false) throw new Error("Removal rejected by the host.");
          state.pairs = state.pairs.filter((each) => each.id !== id);
          // The first remaining pair takes over, or null after the last one. Pairs and selection
          // must be set before backToList, which draws them.
          state.selected = state.pairs[0]?.id ?? null;
          backToList();
          return (
            textOf(recordOf(answer).message) ||
            "Relationship removed from this RP. Character identities and original story history were preserved."
          );
        }),
    };
    frame.open(dialog);
  }

  function confirmRequest(mode: RelationshipRequest["mode"]): void {
    // As a local constant it stays known to be defined inside the arrow below, which a property of
    // options would not.
    const { onAutofill } = options;
    const isFill = mode === "update_missing";
    const dialog: ModuleDialog = {
      key: mode,
      title: isFill ? "Autofill relationships" : "Rebuild relationships only",
      body: () =>
        html`<p>${saidHere("VESK looks through your story for", "This request affects the")} <strong>${saidHere("how its people stand to each other", "Relationships category of the current RP only")}</strong>. ${saidHere("What you have written or protected stays as it is.", "It must use accepted canonical evidence, preserve manual corrections and locks, and never interrupt roleplay.")}</p>`,
      actions: () =>
        html`<button type="submit" class="btn primary" data-action="confirm-process">Request ${isFill ? "autofill" : "rebuild"}</button>`,
      // Without the host's callback `send` is undefined. The dialog itself changes no pairs; what
      // a fill finds can reach the screen through updateData.
      submit: () =>
        requestFill(frame, dialog, {
          send: onAutofill && (() => onAutofill(relationshipRequest(rpId, mode))),
          sent: "Category-specific request sent to the integration adapter.",
          notSent: ALONE.notSent,
          failed: FAILED,
        }),
    };
    frame.open(dialog);
  }

  /** Leads elsewhere, or says that nothing is there. */
  async function lead<Target>(
    way: ((target: Target, context: PairContext) => unknown) | undefined,
    target: Target,
    otherwise: string,
  ): Promise<void> {
    // Because the call is awaited, a rejected promise is caught like a direct throw. The callers
    // drop the returned promise, so a failure has to be told here.
    try {
      if (way) await way(target, { ...context });
      else frame.tell(otherwise);
    } catch (failure) {
      frame.tell(reasonOf(failure, FAILED));
    }
  }

  // The selection is read when the button is pressed, not when the table is built. With no pair
  // selected the press does nothing.
  const withSelected = (act: (pair: RelationshipPair) => unknown) => () => {
    const pair = selectedIn(state);
    if (pair) void act(pair);
  };

  // Keyed by data-action. Only the two navigation entries use the title. A Map finds nothing for
  // names like "constructor", which a plain object would inherit.
  const ACTIONS = new Map<string, (title: string) => void>([
    ["mobile-back", backToList],
    ["filters", () => change({ showsFilters: !state.showsFilters })],
    ["add", add],
    ["edit", withSelected(edit)],
    ["remove", withSelected(confirmRemoval)],
    ["autofill", () => confirmRequest("update_missing")],
    ["rebuild", () => confirmRequest("rebuild_category")],
    [
      "world-bible",
      withSelected(({ id, participants }) =>
        lead(options.onOpenWorldBible, { pairId: id, participants }, ALONE.worldBible),
      ),
    ],
    ["open-timeline", withSelected(({ id }) => lead(options.onOpenTimeline, { pairId: id }, ALONE.timeline))],
    ["host-nav", (title) => void lead(options.onNavigateSection, title, ALONE.elsewhere(title))],
    ["app-nav", (title) => void lead(options.onNavigateApp, title, ALONE.elsewhere(title))],
  ]);

  // The first drawing waits until ACTIONS is set, because presses are looked up there and a
  // constant cannot be read before its line has run.
  frame.draw();
  return {
    // What is left out stays as it is. For `shown`, undefined keeps the view, null leads to the
    // list and an id to its detail.
    updateData({ characters, relationships, shown }) {
      if (characters) state.people = normalizeCharacters(characters);
      if (relationships) state.pairs = normalizeRelationships(relationships, state.people);
      if (shown) state.selected = shown;
      // Runs after the new pairs and the wanted id are in, so that a selection which leads to no
      // pair falls back to the first one.
      if (!selectedIn(state)) state.selected = state.pairs[0]?.id ?? null;
      if (shown !== undefined) lookAt(shown === null ? "list" : "detail");
      frame.draw();
    },
    // A deep copy: the host can alter the snapshot without changing the state.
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

export const relationshipsModule = (): void => void publish("RerozoraRelationships", PUBLISHED);
