import { link, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import type { RpChatApp } from "../app/app-types";
import type { FormWriter, Tool } from "../app/tool";
import type { StoryDate } from "../model/story-data";
import { type FormRows, fields, toolForm } from "./form-fields";
import { dateOf, timeCard } from "./time-card";

const DATE: FormRows<keyof StoryDate> = [
  {
    name: "mode",
    label: "When does this story happen?",
    as: ["Unknown", "Before Current Story", "After Current Story", "Exact Story Date / Era"],
  },
  {
    name: "era",
    label: "Date, relative time or fictional era",
    extra: { placeholder: "e.g. Spring 1023, a few weeks later..." },
  },
  { name: "phase", label: "Time or phase · optional" },
];

function storyTimeScreen({ model }: RpChatApp): Markup {
  const { date } = model.data;
  const phase = model.phase();
  return html`${timeCard("moon", "CURRENT STORY TIME", dateOf(date, "Date unknown"), phase || "Time unspecified")}${toolForm(
    "date",
    html`${fields(DATE, { ...date, phase })}${note("Unknown stays unknown. Manual corrections update story state without rewriting old messages. A flashback never silently resets the current story clock.")}`,
  )}${link("timeline", "Timeline History", "clock", "Established transitions, jumps and corrections")}`;
}

const writeStoryTime: FormWriter = ({ model }, values) => {
  const before = model.phase() || "Unspecified";
  const committed = model.rp.turns.filter(({ committedVariantId }) => committedVariantId !== null);
  const phase = values.phase ?? "";
  model.set("date", { ...values, phase, manualPhase: true, manualAfterTurns: committed.length });
  const correction = {
    id: newId(),
    title: "Manual time correction",
    text: `${before} → ${phase || "Unspecified"}`,
    source: "manual" as const,
  };
  model.set("timeline", [correction, ...model.data.timeline]);
};

export const storyTime: Tool = {
  route: "date",
  title: "Date & Timeline",
  subtitle: "Manage your story date, time and calendar.",
  parent: "group/story",
  icon: "clock",
  screen: storyTimeScreen,
  forms: { date: writeStoryTime },
};
