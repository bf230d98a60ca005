import { historyOf, madeUpTime, timeField, writtenAt } from "../../backend/cloud-sync/versions";
import type { ContentItem } from "../../backend/transport/records";
import { type Fields, isRecord, looseTextOf, recordOf, textOf, textsOf } from "../../kit/read";
import type { Creation } from "./creation";
import type { CreationKind } from "./methods";

/** A creation from the member's account, in the form that the device's lists have for saved creations. */
export interface AccountCreation extends Creation {
  id: string;
  item_type: CreationKind;
}

/** The characters and scenarios that only the member can see, for My Creations. */
export const privateCreations = (items: readonly ContentItem[]): AccountCreation[] =>
  items.flatMap((item) => {
    const kind = item.kind === "character" || item.kind === "scenario" ? item.kind : null;
    return kind && item.id && !item.public ? [readCreation(kind, item)] : [];
  });

export function readCreation(kind: CreationKind, item: ContentItem): AccountCreation {
  const { id, title, summary, image, tags, visibility, content_rating, canon_mode, source_name } = item;
  // Older versions of the app stored the draft's ancestors beside it.
  const { creatorDraft, mode, over, ...content } = recordOf(item.payload);
  // A scenario's payload also has a copy of its summary. It would be outdated after the next save.
  const { description: _, ...story } = content;
  const payload = kind === "scenario" ? story : content;
  const stored = DRAFT_OF[kind]({ ...item, payload });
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
    ...formerIdOf(kind, recordOf(creatorDraft).id),
    creatorDraft: isRecord(creatorDraft)
      ? withAccountValues({ ...(over !== undefined && { over }), ...creatorDraft }, stored)
      : { ...stored, [kind === "scenario" ? "updatedAt" : "updated"]: madeUpTime(stored) },
    creatorMode: mode === "advanced" ? "advanced" : "simple",
    creatorVersion: "unified-v1",
  };
}

/** Returns the number that a quick character had as its id before it was saved. Scenarios may still refer to it. */
const formerIdOf = (kind: CreationKind, draftId: unknown): Fields =>
  kind === "character" && /^\d+$/.test(looseTextOf(draftId)) ? { formerId: Number(draftId) } : {};

/** Updates a draft with newer values from the account. Another app changes them there, but not in the draft. */
function withAccountValues(draft: Fields, stored: Fields): Fields {
  const changed = Object.entries(stored).filter(([name, value]) => {
    const now = textOf(value).trim();
    return ACCOUNT_FIELDS.includes(name) && !DEFAULT_VALUES.includes(now) && now !== textOf(draft[name]).trim();
  });
  const tags = [...new Set([...textsOf(draft.tags), ...textsOf(stored.tags)])];
  if (changed.length === 0 && tags.length === textsOf(draft.tags).length) return draft;
  const { description, opening, ...others }: Fields = Object.fromEntries(changed);
  return {
    ...draft,
    ...timeField(draft, madeUpTime([changed, tags], writtenAt(draft))),
    over: historyOf(draft),
    ...others,
    tags,
    // A scenario's draft stores each of them under two names.
    ...(description !== undefined && { description, ...("summary" in draft && { summary: description }) }),
    ...(opening !== undefined && { opening, carry: { ...recordOf(draft.carry), opening } }),
  };
}

const ACCOUNT_FIELDS = [
  ...["title", "description", "opening", "premise", "genre"],
  ...["content_rating", "rating", "canon_mode", "canon", "source_name", "source"],
];

/** The account also has these values when nobody has chosen any. */
const DEFAULT_VALUES = ["", "SFW", "Full AU", "Original"];

/** Makes a draft for a creation that another app has saved without one. */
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
    // The summary can be only the start of a longer description.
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
