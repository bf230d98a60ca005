/*
 * Builds the screens that explain perspective and autofill. They change nothing themselves: their
 * content is notes and links to the tools where things can be changed. `explanation` turns a
 * route, its words and a content function into a tool, and EXPLANATIONS lists the results. The
 * content is made when the screen is drawn, so it can depend on the app that is open.
 */
import { link, note } from "../../chat-ui/ui-components";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import { closingWords } from "./screen-parts";

/** A screen that explains how the story works, and leads to where it can be changed. */
const explanation = (
  route: string,
  title: string,
  subtitle: string,
  content: (app: RpChatApp) => Markup,
  parent = "group/pov",
): Tool => ({
  route,
  title,
  subtitle,
  parent,
  icon: "privacy_safety",
  screen: (app) => html`${content(app)}${closingWords("Your story. Your way.")}`,
});

/**
 * Shared by the perspective rules and the scene focus, so a change here shows on both screens.
 */
const rules = () => html`
  ${note("Your persona’s actions, words, thoughts and choices stay under your control.")}
  ${note("Private thoughts do not become shared character knowledge.")}
  ${note("Physical presence and established entrances or exits determine who is on scene.")}
  <div class="nav-list">
    ${link("on-scene", "On Scene", "on_scene", "View established physical presence.")}
    ${link("ref/perspective", "Story Perspective", "preview_eye", "Choose the narration’s focus.")}
  </div>
`;

/**
 * Several labels may lead to the same route: three of these rows open the World Bible, each under
 * the name of what a member may be looking for there.
 */
const RECORDS: readonly (readonly [route: string, label: string, icon: string])[] = [
  ["bible", "World Bible", "world_bible"],
  ["memories", "Memories", "memories"],
  ["timeline", "Timeline & Events", "timeline_events"],
  ["relationships", "Relationships", "relationships"],
  ["bible", "Physical Continuity", "physical_continuity"],
  ["bible", "Location & Objects", "locations"],
];

/**
 * The same list of records serves three screens. Only “Autofill Settings” passes links to put
 * before and after it, which lead to the other two. The note depends on whether the story is local
 * or belongs to an account.
 */
const autofill = ({ model }: RpChatApp, before: MarkupValue = "", after: MarkupValue = ""): Markup =>
  html`
    <div class="nav-list">
      ${before}
      ${RECORDS.map(([route, label, icon]) => link(route, label, icon, "View the existing continuity records."))}
      ${after}
    </div>
    ${note(
      model.isLocal
        ? "Per-source enable switches and suggestion frequency are not connected to the current controller. Established continuity updates do not require visiting a suggestions approval page."
        : "Your story remembers automatically, so there’s nothing to turn on. You can correct or protect anything it has noted wherever you find it.",
    )}
  `;

const EVIDENCE = "Continuity follows established story evidence.";

/**
 * The parent is “group/pov” unless another is given. The autofill settings belong to “group/vesk”,
 * and the sources and behaviour screens lie one level below the settings, which link to them.
 */
export const EXPLANATIONS: readonly Tool[] = [
  explanation("ref/rules", "Perspective Rules", "Your agency and established story state.", rules),
  explanation("ref/focus", "Scene Focus", "Your agency and established story state.", rules),
  explanation("ref/style", "Narration Style", "Shape response length and writing variety.", () =>
    link("group/ai", "Writing Controls", "ai_generation", "Response length, creativity and writing variety."),
  ),
  explanation(
    "ref/autofill",
    "Autofill Settings",
    EVIDENCE,
    (app) =>
      autofill(
        app,
        link("ref/sources", "Autofill Sources", "memory_engine", "World Bible, memories, timeline and relationships."),
        link("ref/behaviour", "Autofill Behaviour", "ai_autofill", "Evidence and continuity policy."),
      ),
    "group/vesk",
  ),
  explanation("ref/sources", "Autofill Sources", EVIDENCE, (app) => autofill(app), "ref/autofill"),
  explanation("ref/behaviour", "Autofill Behaviour", EVIDENCE, (app) => autofill(app), "ref/autofill"),
];
