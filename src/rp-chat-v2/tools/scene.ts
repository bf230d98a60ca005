/*
 * Shows the story's scenario, location and open threads in one form, together with links to the
 * cast screens and buttons for autofill and web research. The row lists `NAMES` and `THREADS`
 * serve twice: the screen draws its fields from them, and `writeScene` goes through the same rows
 * to save them. A row added to either list is therefore both shown and stored. Threads and
 * location also have data derived from them, which is updated before the plain texts are written.
 */
import { btn, link } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { type FormRows, fields, toolForm } from "../app/form-fields";
import type { FormWriter, Tool } from "../app/tool";
import type { StoryText } from "../model/story-data";
import { refuseRepeated, threadsOf } from "../model/threads";
import { withIcon } from "./screen-parts";

const NAMES: FormRows<StoryText> = [
  [
    { name: "title", label: "RP title", extra: { required: true, pattern: ".*\\S.*", title: "Give the RP a title." } },
    // Not required: a new story has no scenario yet, and its location must be editable all the same.
    { name: "sceneTitle", label: "Scenario" },
  ],
  { name: "scenario", label: "Scenario & setup", as: "area" },
  { name: "location", label: "Location" },
];
const THREADS: FormRows<StoryText> = [
  {
    name: "threads",
    label: "Open scene threads",
    as: "area",
    extra: { placeholder: "One thread per line", "data-lines": true },
  },
];

function sceneScreen({ model }: RpChatApp): Markup {
  const { data } = model;
  // The names are joined with a dot for the link below. If nobody is present, the joined text is
  // empty and the link says "No characters established" instead.
  const present = data.cast.filter((member) => model.present(member)).map(({ name }) => name);
  return html`
    ${btn("rebuild:scene", withIcon("spark", "Autofill Scenario & Current Scene"))}
    ${toolForm(
      "scene",
      html`
        ${fields(NAMES, { ...data })}
        <div class="field">
          <span>Present cast</span>
          ${link("on-scene", "Manage On Scene", "on_scene", present.join(" · ") || "No characters established")}
        </div>
        ${fields(THREADS, { ...data })}
      `,
    )}
    <section class="card">
      <h2>Fill empty world canon from the web</h2>
      <p class="muted">
        Optional research for setting, history, locations, factions and world rules. Review source information before
        adding it; research does not automatically change the live scene or RP date.
      </p>
      ${btn("web-research", withIcon("globe", "Search web for empty world fields"))}
    </section>
    ${link(
      "cast",
      "Cast & Characters",
      "cast_characters",
      "Edit the live cast. Saved character details update this RP’s World Bible.",
    )}
  `;
}

/**
 * Works from `changes`, in which a field that wasn't changed is undefined, so that untouched
 * fields and the data derived from them stay as they are.
 */
const writeScene: FormWriter = ({ model }, _values, changes) => {
  // The former threads are read before anything is set, because `threadsOf` needs the old text
  // next to the new one to match them.
  const { threads, sceneThreads } = model.data;
  if (changes.threads !== undefined) {
    // The check for repeated threads comes ahead of the first `model.set`, so an error from it
    // leaves the story as it was.
    refuseRepeated(threads, changes.threads);
    // A thread that was only reworded is still the same thread.
    model.set("sceneThreads", threadsOf(changes.threads, sceneThreads, threads));
  }
  // A typed location isn't one of the story's known places.
  if (changes.location !== undefined) model.set("locationId", "");
  // `NAMES` holds a nested pair, title and scenario, which `flat` brings to the same level as the
  // other rows. The test is for undefined and not for an empty text, so clearing a field is saved
  // too.
  for (const { name } of [...NAMES, ...THREADS].flat()) {
    const text = changes[name];
    if (text !== undefined) model.set(name, text);
  }
};

export const scene: Tool = {
  route: "scene",
  title: "Scenario & Current Scene",
  subtitle: "View and manage your scenario and current scene.",
  parent: "group/story",
  icon: "opening_message",
  screen: sceneScreen,
  forms: { scene: writeScene },
};
