/*
 * Runs a research panel, from finding sources to handing the approved values to the kind. The
 * steps share one state object, and show redraws the whole panel from it. Calls to the service go
 * through ask, which drops answers that come too late, while a sample skips the service and joins
 * at suggest. Before a tick changes or values are applied, the review is compared with what the
 * character says at that moment.
 */
import { currentMemberId } from "../../../backend/client";
import { isolateBidi } from "../../../kit/bidi";
import { onPageEvent } from "../../../kit/events";
import { markFieldsSaved } from "../../../kit/mark-fields-saved";
import { motionIsReduced } from "../../../kit/motion";
import { partOf } from "../../../kit/part-of";
import { findPublished } from "../../../kit/publish";
import { type Fields, textOf } from "../../../kit/read";
import { reasonOf } from "../../../kit/reason";
import { redraw } from "../../../kit/redraw";
import type { StatusState } from "../../../kit/status";
import { tabStore } from "../../../kit/storage";
import { findSources, type Researcher, type Source, type WantedCharacter } from "../../../service/research";
import { onAction } from "../../shared/controls";
import { CHARACTER_SHOWN } from "../step-api";
import type { ResearchKind } from "./kind";
import { panelMarkup } from "./panel-markup";
import {
  beginReview,
  type Review,
  suggestable,
  withLatestValues,
  withPermission,
  withPlainTicked,
  withTick,
} from "./suggestions";

/** All that a panel knows about one character. */
export interface PanelState {
  status: { text: string; state: StatusState };
  isRunning: boolean;
  /** What the member can choose from. */
  sources: readonly Source[] | null;
  /** The page that was chosen last. */
  address: string;
  /**
   * Null when there is nothing to decide on: before an answer, during a call, and after values
   * were applied or discarded.
   */
  review: Review | null;
}

export interface ResearchPanel {
  showSample(): void;
  chosenSource(): string;
}

/**
 * Research of a character: the member chooses a source, the service reads it, and the suggestions that the member ticks
 * go into the character. Nothing changes before that. The member can go on writing, and no suggestion replaces those
 * words unasked.
 */
export function researchPanel(root: HTMLElement, characterNow: () => Fields, kind: ResearchKind): ResearchPanel {
  const { texts } = kind;
  // The id of the character that the state belongs to. It can be empty for a character that is
  // still new.
  let shownFor = characterNow().id;
  let state = initialState();

  function initialState(): PanelState {
    const address = kind.remembered?.(characterNow()) ?? "";
    const text = (address && kind.button?.sourceChosen) || texts.ready;
    return { status: { text, state: "" }, isRunning: false, sources: null, address, review: null };
  }

  function show(changes: Partial<PanelState> = {}): void {
    // Changes the object in place, because ask compares its identity to notice that another
    // character was opened. A new object is put into state for that reason alone.
    Object.assign(state, changes);
    if (!state.review) markFieldsSaved(root);
    redraw(root, panelMarkup(kind, state));
  }
  const say = (text: string, changes: Partial<PanelState> = {}) => show({ status: { text, state: "" }, ...changes });
  const refuse = (text: string, changes: Partial<PanelState> = {}) =>
    show({ status: { text, state: "failed" }, ...changes });

  /** Makes one call at a time. Drops its answer when the member has left or opened another character. */
  async function ask<Answer>(
    text: string,
    renamed: string | undefined,
    call: (researcher: Researcher, wanted: WantedCharacter) => Promise<Answer>,
    answered: (answer: Answer, about: WantedCharacter) => void,
  ): Promise<void> {
    const mine = state;
    const member = currentMemberId();
    // Name and source as they were when the call began. They are compared with the current ones
    // when the answer arrives, and a review keeps them for the same check in apply.
    const about = wantedOf(characterNow());
    show({ status: { text, state: "running" }, isRunning: true, sources: null, review: null });
    // A call that began without a member's id isn't dropped when one appears later.
    const isLate = () => mine !== state || (member !== null && member !== currentMemberId());
    try {
      const researcher = findPublished("RerozoraCharacterAutofillTransport");
      if (!researcher) throw new Error(texts.notConnected);
      const answer = await call(researcher, about);
      if (isLate()) return;
      // Kinds without these messages take the answer even if the name has changed meanwhile.
      if (renamed && !isSame(about, wantedOf(characterNow()))) throw new Error(renamed);
      answered(answer, about);
    } catch (failure) {
      if (!isLate()) refuse(reasonOf(failure, "The research service did not respond. Your character hasn’t changed."));
    } finally {
      // If another character was opened, the state is a new object that this call mustn't touch.
      // If the member has changed, it's still the same object and is emptied. Otherwise just the
      // running flag goes, and what answered or refuse has shown stays.
      if (mine === state) show(isLate() ? initialState() : { isRunning: false });
    }
  }

  async function find(): Promise<void> {
    const { name } = wantedOf(characterNow());
    if (!name) return askForName();
    await ask(texts.finding(isolateBidi(name)), texts.renamed?.finding, findSources, (found) => {
      // Cut before counting, so that the message matches the list: with a limit of 5, 12 found
      // sources are announced as 5.
      const sources = found.slice(0, kind.limits.sources);
      say(texts.found(sources.length), { sources });
      scrollToPart(root, `#${kind.id}-source-panel`);
    });
  }

  async function use(address: string): Promise<void> {
    kind.remember?.(address, sourceNameOf(characterNow()));
    // The address has to be in the state before research starts, because research takes it from
    // there.
    say(kind.button?.sourceChosen ?? "", { address, sources: null });
    if (!kind.button) await research();
  }

  async function research(): Promise<void> {
    const { address } = state;
    const character = characterNow();
    if (!wantedOf(character).name) return askForName();
    if (kind.button && !address) return refuse(kind.button.noSource);
    // Listed once, so that the number in the message and the facts asked for agree. Without a
    // button, an empty list doesn't stop the call.
    const missing = kind.missing(character);
    if (kind.button && missing.length === 0) {
      return refuse(kind.button.nothingMissing, { sources: null, review: null });
    }
    await ask(
      texts.reading(missing.length),
      texts.renamed?.reading,
      (researcher, wanted) => kind.read(researcher, wanted, address, missing),
      ({ facts, references }, about) =>
        suggest({ facts: suggestable(kind.suggested(facts)), references, about, isSample: false }),
    );
  }

  function askForName(): void {
    refuse(texts.noName);
    kind.toName?.();
  }

  function showSample(): void {
    const facts = Object.entries(kind.sample).map(([fact, value]) => ({ fact, value, sources: [] }));
    suggest({ facts, references: [], about: wantedOf(characterNow()), isSample: true });
  }

  function suggest(found: Parameters<typeof beginReview>[0]): void {
    // Without facts there is no review, so the panel shows just this message and the scrolling
    // below finds nothing to scroll to.
    const text = found.facts.length === 0 ? texts.nothingFound : found.isSample ? texts.sample : texts.read;
    say(text, { review: found.facts.length > 0 ? beginReview(found, characterNow()) : null });
    scrollToPart(root, `#${kind.id}-preview-panel`);
  }

  // Applies all ticked values or none. A failure keeps the review open, so the member can correct
  // the ticks and press again.
  function apply(review: Review): void {
    const character = characterNow();
    try {
      if (texts.renamed && !isSame(review.about, wantedOf(character))) throw new Error(texts.renamed.applying);
      const latest = withLatestValues(review, character);
      // Stored before the check below can throw, so that refuse draws the ticks that are left. If
      // 3 were ticked and the member has since written in one of those fields, 2 remain and
      // nothing is applied. Pressing again compares 2 with 2 and goes through.
      state.review = latest;
      if (latest.ticked.size < review.ticked.size)
        throw new Error(review.mayReplace ? WRITTEN_MEANWHILE : texts.locked);
      const approved = latest.facts.filter(({ fact }) => latest.ticked.has(fact));
      if (approved.length === 0) throw new Error(texts.nothingTicked);
      kind.apply(
        approved.map(({ fact, value }) => ({ path: fact, value })),
        {
          source_url: review.isSample ? "" : state.address,
          source_name: sourceNameOf(character),
          references: review.references,
          demo: review.isSample,
        },
      );
      show({ status: { text: texts.applied(approved.length, review.isSample), state: "done" }, review: null });
    } catch (failure) {
      refuse(reasonOf(failure, "These values could not be applied."));
    }
  }

  // Brings the review up to date before the change, so that a tick is set against the words now in
  // the fields. Does nothing when there is no review.
  const onReview = (change: (review: Review) => Review | undefined) => {
    if (state.review) show({ review: change(withLatestValues(state.review, characterNow())) ?? null });
  };
  // The keys are the values of data-research in the markup. A name that isn't here is ignored.
  const actions: Record<string, (control: HTMLElement) => unknown> = {
    find,
    research,
    sample: showSample,
    use: ({ dataset }) => use(dataset.address ?? ""),
    apply: () => state.review && apply(state.review),
    discard: () => say(texts.discarded, { sources: null, review: null }),
    "select-empty": () => onReview(withPlainTicked),
    "select-none": () => onReview((review) => ({ ...review, ticked: new Set() })),
  };

  const signal = new AbortController().signal;
  onAction(root, signal, "data-research", async (name, control) => {
    // Waits for the whole call, because the last redraw enables the buttons again, and a disabled
    // button can't take the focus.
    await actions[name]?.(control);
    // The pressed button may be gone, or has lost the focus while it was disabled. Members at the keyboard need it
    // back.
    if (document.activeElement !== document.body) return;
    // A button that was redrawn away is replaced by the panel's main one, which may be scrolled
    // into view. One that is still there gets the focus without scrolling.
    const next = control.isConnected
      ? control
      : root.querySelector<HTMLElement>(`#${kind.id}-${kind.button ? "research" : "find"}`);
    next?.focus({ preventScroll: control.isConnected });
  });
  root.addEventListener("change", ({ target }) => {
    if (!(target instanceof HTMLInputElement)) return;
    // An input without a fact counts as the checkbox for permission, so a further input in the
    // panel would need its own case here.
    const { fact } = target.dataset;
    onReview((review) => (fact ? withTick(review, fact, target.checked) : withPermission(review, target.checked)));
  });
  onPageEvent(CHARACTER_SHOWN, () => {
    // Going from no id to "a1" keeps the state, while going from "a1" to "b2" replaces it, which
    // also makes running calls late.
    const { id } = characterNow();
    // A new character gets an id with the first word, and is still the same character.
    if (shownFor && shownFor !== id) state = initialState();
    shownFor = id;
    // Shows current values and drops outdated ticks. The plain show after it is for a panel
    // without a review, where onReview does nothing.
    onReview((review) => review);
    show();
  });

  show();
  // Comes after the first show, which draws the card.
  rememberClosed(partOf<HTMLDetailsElement>(root, "details"));
  return { showSample, chosenSource: () => state.address };
}

/** The card starts closed on phones, where the fields need the room, and once the member has closed it on any step. */
function rememberClosed(card: HTMLDetailsElement): void {
  // What counts is whether the key is there, not its value. Opening the card removes it again.
  card.open = matchMedia("(width >= 48rem)").matches && tabStore.read(CLOSED) === null;
  card.addEventListener("toggle", () => (card.open ? tabStore.remove(CLOSED) : tabStore.write(CLOSED, "yes")));
}

const CLOSED = "rerozora.research.closed";

/** Scrolls to a part of the panel, unless the member is typing elsewhere on the page. */
function scrollToPart(root: HTMLElement, part: string): void {
  const { activeElement } = document;
  if (activeElement !== document.body && !root.contains(activeElement)) return;
  root.querySelector(part)?.scrollIntoView({ block: "nearest", behavior: motionIsReduced() ? "auto" : "smooth" });
}

const WRITTEN_MEANWHILE =
  "You’ve edited some of these fields in the meantime. Tick the ones you still want to replace.";

/**
 * A missing or blank source counts as "Original", so filling in that word doesn't look like a
 * change of source.
 */
const sourceNameOf = ({ source_name }: Fields): string => textOf(source_name).trim() || "Original";

/** An original character has no source to search: only the member has written about them. */
function wantedOf(character: Fields): WantedCharacter {
  const source = sourceNameOf(character);
  return { name: textOf(character.title).trim(), source: source === "Original" ? "" : source };
}

/**
 * Both sides are trimmed by wantedOf, so a space typed after the name doesn't make an answer
 * useless.
 */
const isSame = (one: WantedCharacter, other: WantedCharacter): boolean =>
  one.name === other.name && one.source === other.source;
