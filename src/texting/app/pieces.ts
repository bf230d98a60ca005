/*
 * Builds small pieces of markup for texting screens and puts times into words. The time labels all
 * go through `format`. Those given a zone are worked out in that zone, as the story's times need,
 * while the others compare a real time with the device's clock. The controls only carry `data-`
 * attributes that say what was pressed, and show the state passed to them.
 */
import { searchBox } from "../../chat-ui/search-box";
import { storyPicture } from "../../chat-ui/story-picture";
import { icon, lineDrawing } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import { timeFormatter } from "../../kit/local-time";
import type { TextingScenario } from "../core/records";

export const PEN = lineDrawing(
  "m4.5 19.5 1-4.5L16 4.5a1.7 1.7 0 0 1 2.4 0l1.1 1.1a1.7 1.7 0 0 1 0 2.4L9 18.5zM14 6.5l3.5 3.5",
);
export const PAPER_PLANE = lineDrawing("M4 11.5 20.5 4l-5 16.5-4-7zM11.5 13.5l9-9.5", { class: "tx-plane" });

/** A round picture of somebody, or the default one. */
export function face(address: string | null | undefined, size = ""): Markup {
  const picture = storyPicture(address);
  return html`<span class="avatar tx-face ${size}" aria-hidden="true">${
    picture
      ? html`<img src="${picture}" alt="" loading="lazy" decoding="async">`
      : icon("default_avatar", size === "large")
  }</span>`;
}

const format = (at: string | number, form: Intl.DateTimeFormatOptions): string => timeFormatter(form)(new Date(at));

const DAY = 86_400_000;
/**
 * With no fields asked for, Intl writes the whole date, year included, so two equal results mean
 * the same calendar day in that zone.
 */
const dayOf = (at: string | number, timeZone?: string): string => format(at, { timeZone });

/**
 * A missing time is caught here because `new Date(null)` would give the start of 1970.
 */
export const clockTime = (at: string | null | undefined, timeZone?: string): string =>
  at ? format(at, { hour: "numeric", minute: "2-digit", timeZone }) : "";

export function shortTime(at: string | null | undefined): string {
  if (!at) return "";
  if (dayOf(at) === dayOf(Date.now())) return clockTime(at);
  // Six days keep the weekday unambiguous. On a Monday at 10:00, a message from last Tuesday at
  // 11:00 shows "Tue", and one from 09:00 that day shows its date. With seven days or more, "Mon"
  // could mean a week ago.
  const isRecent = Date.now() - Date.parse(at) < 6 * DAY;
  return format(at, isRecent ? { weekday: "short" } : { day: "numeric", month: "short" });
}

const LONG_DAY = { weekday: "long", day: "numeric", month: "long" } as const;

/** Days of the story are always written out. "Today" and "Yesterday" are only for real time. */
export function dayLabel(at: string, storyZone?: string): string {
  // An empty zone counts as none, and the day is then treated as real time.
  if (storyZone) return format(at, { ...LONG_DAY, timeZone: storyZone });
  const day = dayOf(at);
  if (day === dayOf(Date.now())) return "Today";
  return day === dayOf(Date.now() - DAY) ? "Yesterday" : format(at, LONG_DAY);
}

/**
 * The zone can change the answer: 14:00 and 16:00 UTC share a day in UTC, but in Asia/Tokyo they
 * are 23:00 and 01:00 of the next day.
 */
export const isSameDay = (one: string, other: string, timeZone?: string): boolean =>
  dayOf(one, timeZone) === dayOf(other, timeZone);

export function storyTime({ story_clock, story_time_zone }: TextingScenario): string {
  if (!story_clock) return "not set";
  // The zone is written after the time, so the fallback to UTC is visible too. A clock at 18:00
  // UTC with the zone Asia/Tokyo reads 03:00 on the following day.
  const zone = story_time_zone || "UTC";
  return `${format(story_clock, { dateStyle: "medium", timeStyle: "short", timeZone: zone })} · ${zone}`;
}

type Choice = readonly [value: string, label: string];

/** A row of choices, one of them active. */
export const tabs = (act: string, marker: string, choices: readonly Choice[], chosen: string): Markup =>
  html`<div class="tx-tabs" role="group">
    ${choices.map(
      ([value, label]) =>
        html`<button type="button" class="btn" data-act="${act}" data-name="${value}" data-key="${value}"
          data-testid="${marker}-${value}" aria-pressed="${String(value === chosen)}">${label}</button>`,
    )}
  </div>`;

export const search = (label: string, placeholder: string, marker: string, value: string): Markup =>
  searchBox({
    value,
    placeholder,
    label,
    control: { name: "query", "data-testid": marker },
    className: "tx-search",
  });

/** A row with a switch. */
export const switchRow = (name: string, label: string, isOn: boolean, marker: string): Markup =>
  html`<button type="button" class="tile tx-row" role="switch" data-act="switch" data-name="${name}" data-key="${name}"
      data-testid="${marker}" aria-checked="${String(isOn)}">
    <span>${label}</span>
    <span class="muted" aria-hidden="true">${isOn ? "On" : "Off"}</span>
    <i class="switch" aria-hidden="true"></i>
  </button>`;

/**
 * An empty query matches every text, so an empty search box hides nothing.
 */
export const includes = (text: string, query: string): boolean => text.toLowerCase().includes(query.toLowerCase());

export const idPath = (...parts: string[]): string => `/${parts.map(encodeURIComponent).join("/")}`;
