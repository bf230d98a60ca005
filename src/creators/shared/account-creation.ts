import type { ContentItem } from "../../backend/transport/records";
import { type Fields, isRecord, recordOf, textOf, textsOf, wordOf } from "../../kit/read";
import type { Creation } from "./creation";
import type { CreationKind } from "./methods";

/**
 * A creation as the member's account has it, in the shape in which the device's lists keep one that was saved there.
 */
export interface AccountCreation extends Creation {
  id: string;
  item_type: CreationKind;
}

/** What My Creations is about: neither worlds, nor what others can see already. */
export const privateCreations = (items: readonly ContentItem[]): AccountCreation[] =>
  items.flatMap((item) => {
    const kind = item.kind === "character" || item.kind === "scenario" ? item.kind : null;
    return kind && item.id && !item.public ? [readCreation(kind, item)] : [];
  });

export function readCreation(kind: CreationKind, item: ContentItem): AccountCreation {
  const { id, title, summary, image, tags, visibility, content_rating, canon_mode, source_name } = item;
  const { creatorDraft, mode, over, ...content } = recordOf(item.payload);
  // The account notes the summary there too. A scenario that is saved again would bring its older one along.
  const { description: _, ...story } = content;
  const payload = kind === "scenario" ? story : content;
  const told = DRAFT_OF[kind]({ ...item, payload });
  return {
    id,
    item_type: kind,
    title,
    summary,
    image,
    tags,
    visibility,
    content_rating,
    canon_mode,
    source_name,
    payload,
    ...madeInPassing(kind, recordOf(creatorDraft).id),
    creatorDraft: isRecord(creatorDraft) ? withChosen(creatorDraft, told) : told,
    creatorMode: mode === "advanced" ? "advanced" : "simple",
    creatorVersion: "unified-v1",
    ...(over !== undefined && { over }),
  };
}

/** Scenarios may still name somebody by the number that they had before they were saved. */
const madeInPassing = (kind: CreationKind, draftId: unknown): Fields =>
  kind === "character" && /^\d+$/.test(wordOf(draftId)) ? { formerId: Number(draftId) } : {};

/** What lists show. Another app changes it there, and doesn't know the draft. */
function withChosen(draft: Fields, told: Fields): Fields {
  const chosen = Object.entries(told).filter(([name, value]) => {
    const now = textOf(value).trim();
    return CHOSEN.includes(name) && !UNCHOSEN.includes(now) && now !== textOf(draft[name]).trim();
  });
  const tags = [...new Set([...textsOf(draft.tags), ...textsOf(told.tags)])];
  const { description, opening, ...others }: Fields = Object.fromEntries(chosen);
  return {
    ...draft,
    ...others,
    tags,
    // The draft of a scenario has two names for each.
    ...(description !== undefined && { description, ...("summary" in draft && { summary: description }) }),
    ...(opening !== undefined && { opening, carry: { ...recordOf(draft.carry), opening } }),
  };
}

const CHOSEN = [
  ...["title", "description", "opening", "premise", "genre"],
  ...["content_rating", "rating", "canon_mode", "canon", "source_name", "source"],
];

/** The account says this, too, where nobody has chosen. */
const UNCHOSEN = ["", "SFW", "Full AU", "Original"];

/** Whoever made it elsewhere sent no draft along. */
const DRAFT_OF: Record<CreationKind, (item: Fields & { payload: Fields }) => Fields> = {
  character: ({ payload, title, tags, content_rating, canon_mode, source_name }) => ({
    title,
    description: payload.description,
    tags,
    content_rating,
    canon_mode,
    source_name,
    ...(isRecord(payload.fields) && { fields: payload.fields, appearance_overview: payload.appearance }),
  }),
  scenario: ({ payload, title, summary, tags, content_rating, canon_mode, source_name }) => ({
    title,
    summary,
    tags,
    rating: content_rating,
    canon: canon_mode,
    source: source_name,
    // A list may have no more than its beginning.
    ...(payload.scenario_description === summary && { description: summary }),
    opening: payload.opening_message,
    carry: { cast: payload.cast_character_ids ?? [], opening: textOf(payload.opening_message) },
    ...recordOf(payload.tone_genre),
    ...(isRecord(payload.cast_setup) && {
      premise: textOf(payload.premise),
      castSetup: payload.cast_setup,
      worldSetup: payload.world_setup,
      timelineSetup: payload.timeline_setup,
      sceneSetup: payload.scene_setup,
      profile: payload.profile,
      reviewSetup: payload.review_setup,
    }),
  }),
};
