/*
 * Turns a ProfileStep description into a mountable step: one card per group, one text field per
 * place, and a draft put together from what was given and what was typed. On mount the given draft
 * is cloned and its profile shown as text. An entry then stores its text, marks its path as
 * touched, refreshes the counts and reports data and patch by event and callback. Typed text
 * becomes a value only when getPatch runs, which getData relies on too. The variables given,
 * profile, texts and touched must stay in step, so setData merges, clears the marks and shows the
 * texts again in one go.
 */
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { attributes, draw, html, type Markup } from "../../kit/html";
import { mergeRecords } from "../../kit/merge";
import { partOf } from "../../kit/part-of";
import { type Fields, isRecord, recordOf } from "../../kit/read";
import { cardHead, closingNote, type Field, type Form, type Section, sectionMarkup } from "./fields";
import { type Mountable, mountable, onEntry, type StepOptions } from "./step-kit";
import { asKindOf, asText } from "./value-kinds";

/** One card of a step: a group of the persona's profile with all its fields. */
export interface ProfileGroup {
  key: string;
  label: string;
  lead: string;
  icon: IconKey;
  sections: readonly Section[];
  /** What the member should know before filling it in; the middle part is stressed. */
  note?: readonly [before: string, strong: string, after?: string];
}

/** All that the last three advanced steps differ in. */
export interface ProfileStep {
  prefix: string;
  groups: readonly ProfileGroup[];
  /** Follows a card's number. */
  numbering: string;
  closing: string;
  event: string;
  section: string;
  /** The field that the simple creator knows too, at the top of the draft. */
  mirror?: { path: string; name: string };
  /** Whether newer data from the host replaces what the member has typed meanwhile. */
  incomingWins: boolean;
}

export interface ProfileGroupsStep {
  getData(): Fields;
  /** Only what the member has edited. */
  getPatch(): Fields;
  getFieldPaths(): string[];
  validate(): boolean;
  setData(data: unknown): void;
}

interface ProfileGroupsOptions extends StepOptions {
  onChange?: (data: Fields, patch: Fields) => void;
}

export interface ProfileGroupsComponent extends Mountable<ProfileGroupsOptions, ProfileGroupsStep> {
  FIELD_PATHS: readonly string[];
  GROUPS: readonly { key: string; label: string; fields: string[] }[];
}

/**
 * Used twice, as the limit handed to the form's fields and as the cut for texts shown from the
 * draft.
 */
const LIMIT = 4000;

interface Place {
  group: string;
  key: string;
  path: string;
}

export function profileGroupsStep(step: ProfileStep): ProfileGroupsComponent {
  const fieldsOf = ({ sections }: ProfileGroup): Field[] => sections.flatMap(({ fields }) => fields);
  // A flat list in the order of the cards, shared by the mounted step and FIELD_PATHS. A group
  // "looks" with a field "hair" gives the path "looks.hair". Paths have to be unique, because
  // texts and touched are keyed by them.
  const places = step.groups.flatMap((group) =>
    fieldsOf(group).map(({ key }): Place => ({ group: group.key, key, path: `${group.key}.${key}` })),
  );
  return {
    mount: mountProfileGroups(step, places),
    FIELD_PATHS: Object.freeze(places.map(({ path }) => path)),
    GROUPS: step.groups.map((group) => ({
      key: group.key,
      label: group.label,
      fields: fieldsOf(group).map(({ key }) => key),
    })),
  };
}

const mountProfileGroups = (step: ProfileStep, places: readonly Place[]): ProfileGroupsComponent["mount"] =>
  mountable<ProfileGroupsOptions, ProfileGroupsStep>({
    rootClass: `${step.prefix}-root`,
    refusal: "Expected a mount element",
    emptiesRoot: true,
    draw(root, { initialData = {}, onChange }, life) {
      const { mirror } = step;
      // The clone keeps later changes to the host's own object out of this step.
      let given = structuredClone(initialData);
      let profile = recordOf(given.profile);
      const texts = new Map<string, string>();
      const touched = new Set<string>();

      // An own key in the profile wins even when its value is empty. The mirrored field falls back
      // on the top of the draft only when the profile lacks the key.
      function valueAt({ group, key, path }: Place): unknown {
        const fields = recordOf(profile[group]);
        if (Object.hasOwn(fields, key)) return fields[key];
        return path === mirror?.path ? given[mirror.name] : undefined;
      }

      // Walks through places, so the patch follows the cards and not the order of editing.
      // asKindOf gets the stored value beside the typed text, so the value in the patch can take
      // the kind the draft had before. Merging one entry at a time lets two edits in the same
      // group end up side by side.
      function getPatch(): Fields {
        const edited = places.filter(({ path }) => touched.has(path));
        if (edited.length === 0) return {};
        const groups = edited.reduce<Fields>((all, place) => {
          const value = asKindOf(valueAt(place), texts.get(place.path) ?? "");
          return mergeRecords(all, { [place.group]: { [place.key]: value } });
        }, {});
        return { profile: groups, ...mirrored() };
      }

      const mirrored = (): Fields =>
        mirror && touched.has(mirror.path) ? { [mirror.name]: (texts.get(mirror.path) ?? "").trim() } : {};

      function getData(): Fields {
        const merged = mergeRecords(profile, recordOf(getPatch().profile));
        // Without a mirror the draft's other top-level keys go out as well. With one, the result
        // holds just the profile and the mirrored name.
        if (!mirror) return { ...given, profile: merged };
        const [group = "", key = ""] = mirror.path.split(".");
        const inProfile = recordOf(merged[group]);
        const unedited = Object.hasOwn(given, mirror.name)
          ? { [mirror.name]: given[mirror.name] }
          : Object.hasOwn(inProfile, key)
            ? { [mirror.name]: asText(inProfile[key]).trim() }
            : {};
        // mirrored() is spread last so that a typed value replaces the unedited one.
        return { profile: merged, ...unedited, ...mirrored() };
      }

      function tell(): void {
        const data = getData();
        const patch = getPatch();
        const detail = { section: step.section, data, patch };
        root.dispatchEvent(new CustomEvent(step.event, { bubbles: true, detail }));
        onChange?.(data, patch);
      }

      function showTexts(): void {
        for (const place of places) {
          // The cut touches the shown text alone: a longer stored value stays whole in profile
          // until the member edits that field.
          const text = asText(valueAt(place)).slice(0, LIMIT);
          texts.set(place.path, text);
          partOf<HTMLInputElement>(root, `#${step.prefix}-${place.group}-${place.key}`).value = text;
        }
        showCounts();
      }

      function showCounts(): void {
        for (const { key } of step.groups) {
          // A field with nothing but spaces counts as empty.
          const filled = places.filter(({ group, path }) => group === key && texts.get(path)?.trim());
          partOf(root, `[data-count-for="${key}"]`).textContent = String(filled.length);
        }
      }

      // The fields must be drawn first, as showTexts looks each of them up by id.
      draw(root, screenOf(step));
      showTexts();
      onEntry(root, life, (field) => {
        // Has to equal a path in places, otherwise getPatch would pass over the entry.
        const path = `${field.dataset.group}.${field.dataset.field}`;
        texts.set(path, field.value);
        touched.add(path);
        showCounts();
        tell();
      });

      return {
        getData,
        getPatch,
        getFieldPaths: () => places.map(({ path }) => path),
        validate: () => true,
        setData(data) {
          if (!isRecord(data)) throw new TypeError("Expected a Persona draft object");
          // Taken before given, profile and touched change, since getPatch reads all three.
          const edits = getPatch();
          // The order of merging decides who wins. If the member typed "A" and the host sends "B"
          // for the same field, incomingWins merges "B" last; otherwise the edits are laid over
          // the host's data again and "A" stays.
          given = structuredClone(
            step.incomingWins
              ? mergeRecords(mergeRecords(given, getData()), data)
              : mergeRecords(mergeRecords(given, data), edits),
          );
          profile = mergeRecords(profile, recordOf(given.profile));
          // Edits that were kept are part of profile by now, so the tell below reports an empty
          // patch until the next entry.
          touched.clear();
          showTexts();
          tell();
        },
      };
    },
  });

const screenOf = (step: ProfileStep): Markup =>
  html`${step.groups.map((group, at) => groupCard(step, group, at + 1))}${closingNote(step.prefix, step.closing)}`;

function groupCard({ prefix, numbering }: ProfileStep, group: ProfileGroup, number: number): Markup {
  // The ids must match those showTexts looks up, and data-group is what the entry handler builds
  // its path from.
  const form: Form = {
    prefix,
    limit: LIMIT,
    id: ({ key }) => `${prefix}-${group.key}-${key}`,
    marks: () => ({ "data-group": group.key }),
  };
  // Counts across sections: two sections with 3 and 4 fields show "0 / 7" until showCounts fills
  // in the first number.
  const total = group.sections.reduce((sum, { fields }) => sum + fields.length, 0);
  const titleId = `${prefix}-group-${group.key}`;
  const [before = "", strong = "", after = ""] = group.note ?? [];
  return html`<section class="card step-card ${prefix}-group ${prefix}-card" ${attributes({ id: `${prefix}-${group.key}`, "aria-labelledby": titleId })}>
    ${cardHead({
      prefix,
      head: "group-head",
      symbol: "group-symbol",
      icon: group.icon,
      eyebrow: `0${number}${numbering}`,
      eyebrowClass: `${prefix}-group-number`,
      title: group.label,
      titleId,
      lead: group.lead,
      more: html`<p class="step-filled"><span data-count-for="${group.key}">0</span> / ${total}<span class="visually-hidden"> filled in</span></p>`,
    })}
    ${group.sections.map((each) => sectionMarkup(form, each))}
    ${group.note && html`<p class="step-note ${prefix}-note">${icon("privacy_safety")}<span>${before} <strong>${strong}</strong> ${after}</span></p>`}
  </section>`;
}
