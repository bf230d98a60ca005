/*
 * Turns a table of groups into a mountable step with one numbered card per group. The rows of the
 * table are used twice: as markup for the screen and as entries for the record form, which ties
 * the drawn fields to the record. The list of paths and the group summary are worked out once per
 * table, while the screen and its form are made anew for each mount.
 */
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { type Mountable, type StepController, type StepOptions, step } from "../../creators/shared/mounted-step";
import { recordForm } from "../../creators/shared/record-form";
import {
  cardHead,
  closingNote,
  type Form,
  filledCount,
  type Section,
  sectionMarkup,
  withPlace,
} from "../../creators/shared/step-cards";
import { attributes, draw, html, type Markup } from "../../kit/html";

/** A card of a step, with all fields of one group of the persona's profile. */
export interface ProfileGroup {
  /**
   * Has to be the group that the rows belong to. It goes into element ids, the data-group mark and
   * the count, whereas paths take the group from the rows.
   */
  key: string;
  label: string;
  lead: string;
  icon: IconKey;
  sections: readonly Section[];
  /** What the member should know before filling it in. The middle part is bold. */
  note?: readonly [before: string, strong: string, after?: string];
}

/** What differs between the last three advanced steps. */
export interface ProfileStep {
  prefix: string;
  groups: readonly ProfileGroup[];
  /** The words above each card's title, after its place among the cards. */
  eyebrow: string;
  closing: string;
  event: string;
  section: string;
  /** Whether the member's own text stays when the host sets newer data. */
  ownWordsWin?: true;
}

export interface ProfileGroupsStep extends StepController {
  getFieldPaths(): string[];
}

export interface ProfileGroupsComponent extends Mountable<StepOptions, ProfileGroupsStep> {
  FIELD_PATHS: readonly string[];
  /**
   * Field names stand here without their group, such as "accent", while FIELD_PATHS has
   * "rp_behavior.accent".
   */
  GROUPS: readonly { key: string; label: string; fields: string[] }[];
}

export function profileGroupsStep(table: ProfileStep): ProfileGroupsComponent {
  const rowsOf = ({ sections }: ProfileGroup) => sections.flatMap(({ rows }) => rows);
  const entries = table.groups.flatMap(rowsOf);
  const paths = Object.freeze(entries.map(({ group, key }) => `${group}.${key}`));
  return {
    FIELD_PATHS: paths,
    GROUPS: table.groups.map((group) => ({
      key: group.key,
      label: group.label,
      fields: rowsOf(group).map(({ key }) => key),
    })),
    mount: step<StepOptions, Pick<ProfileGroupsStep, "getFieldPaths">>({
      rootClass: `${table.prefix}-root`,
      refusal: "Expected a mount element",
      emptiesRoot: true,
      event: { name: table.event, detail: { section: table.section } },
      ownWordsWin: table.ownWordsWin,
      // The screen comes first, because the record form needs its fields to be in the root.
      draw(root, { record, change }, _, signal) {
        draw(root, screenOf(table));
        const { show } = recordForm(root, signal, { entries, record, changed: change });
        // A copy, since the frozen list is shared by all mounts of this component.
        return { show, more: { getFieldPaths: () => [...paths] } };
      },
    }),
  };
}

const screenOf = (step: ProfileStep): Markup =>
  html`${step.groups.map((group, at) => groupCard(step, group, at + 1))}${closingNote(step.prefix, step.closing)}`;

/**
 * `number` counts from 1. The zeros in the eyebrow are fixed text, so the first of two cards reads
 * "01 / 02", which suits up to nine groups.
 */
function groupCard({ prefix, groups, eyebrow }: ProfileStep, group: ProfileGroup, number: number): Markup {
  const form: Form = {
    prefix,
    id: ({ key }) => `${prefix}-${group.key}-${key}`,
    marks: () => ({ "data-group": group.key }),
  };
  // Adds up the rows of the sections, so two sections with 5 and 3 fields give a total of 8.
  const total = group.sections.reduce((sum, { rows }) => sum + rows.length, 0);
  const titleId = `${prefix}-group-${group.key}`;
  // The empty defaults only let a group without a note be taken apart here. Whether the paragraph
  // is drawn depends on `group.note` below.
  const [before = "", strong = "", after = ""] = group.note ?? [];
  return html`<section class="card step-card ${prefix}-group ${prefix}-card"
      ${attributes({ id: `${prefix}-${group.key}`, "aria-labelledby": titleId })}>
    ${cardHead({
      prefix,
      head: "group-head",
      symbol: "group-symbol",
      icon: group.icon,
      eyebrow: withPlace(`0${number} / 0${groups.length} · `, eyebrow),
      eyebrowClass: `${prefix}-group-number`,
      title: group.label,
      titleId,
      lead: group.lead,
      more: filledCount(group.key, total),
    })}
    ${group.sections.map((each) => sectionMarkup(form, each))}
    ${
      group.note &&
      html`<p class="step-note ${prefix}-note">
        ${icon("privacy_safety")}
        <span>${before} <strong>${strong}</strong> ${after}</span>
      </p>`
    }
  </section>`;
}
