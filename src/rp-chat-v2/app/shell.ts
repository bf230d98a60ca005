/*
 * Builds the markup of the whole app from its current state: the chat or one tool, with the toast
 * and the dialog beside it. Nothing here listens for clicks. Controls carry `data-route` to open a
 * screen, or an action's name such as `options`, `write` or `back`, which must match a name in the
 * table of `run-action.ts`. The transcript and the error line are left empty for other modules to
 * fill, so their class and id have to stay as they are. The toast is found by its class in
 * `toast.ts`.
 */
import "../../chat-ui/chat-stage.css";
import "./chat-shell.css";
import "./own-pictures.css";
import "./task-progress.css";
import "./tool-screen.css";
import { storyPicture } from "../../chat-ui/story-picture";
import { avatar, btn, icon, rpChatStageAttributes, rpComposerHTML } from "../../chat-ui/ui-components";
import { isolateBidi } from "../../kit/bidi";
import { backArrow, closeMark } from "../../kit/control-art";
import { html, type Markup } from "../../kit/html";
import { pendingCommandsButton } from "../composer-tools/pending-commands";
import type { RpChatApp } from "./app-types";
import { STANDARD_BACKGROUND, storyTitle } from "./skin";
import { toolScreen } from "./tool-screen";

/** Everything in the app's root: the current screen, the toast and the one dialog. */
export const page = (app: RpChatApp): Markup =>
  html`
    ${app.skin.above?.(app)}
    ${app.state.route === "chat" ? chatShell(app) : toolShell(app)}
    <div id="toast" class="toast" role="status" aria-live="polite"></div>
    <dialog aria-label="RP action dialog"></dialog>
    ${app.skin.below}
  `;

/** The page's title, by which the browser's history lists the screens. */
export const pageTitle = (app: RpChatApp): string => {
  const { route } = app.state;
  // The chat contributes no name of its own, so its page title begins with the story's.
  const tool = route === "chat" ? "" : app.tools.title(route);
  // Empty parts are dropped before joining, so that neither the chat nor a group without a title
  // leaves a stray separator. Each part is isolated by itself, which keeps the separators outside
  // a title written from right to left.
  return [tool, storyTitle(app), "ZeduzuruRizi"].filter(Boolean).map(isolateBidi).join(" · ");
};

/** Another story or another screen has another key, and so is drawn with new elements. */
const screenKey = ({ model, state, tools }: RpChatApp): string => `${model.activeId}/${tools.screen(state.route)}`;

/** The transcript and the error line are filled by `transcript.ts`, the text field by `composer.ts`. */
function chatShell(app: RpChatApp): Markup {
  const { model, skin } = app;
  const { data } = model;
  // With `?showcase` in the address, the background is always shown in full, and missing pictures are replaced by samples.
  const isShowcase = new URLSearchParams(location.search).has("showcase");
  // `||` also passes over an empty text, so a story whose background was cleared gets the skin's.
  const background = data.backgroundArt || skin.background;
  // A story's own picture stays in the showcase. Only the skin's background counts as missing and
  // gives way to the standard one. With `ACCOUNT_SKIN` both are the same address, so nothing
  // changes there.
  const sceneArt = isShowcase && background === skin.background ? STANDARD_BACKGROUND : background;
  // The sample replaces only art that equals the skin's background. Empty art stays empty here.
  const art = isShowcase && data.art === skin.background ? "assets/royal-banquet.webp" : data.art;
  // Without an address the banner shows the scene icon in place of an image.
  const artAddress = storyPicture(art);
  // Keeps the order of the cast. If nobody is present, the joined names are an empty text and the
  // line says “No cast present”.
  const present = data.cast.filter((character) => model.present(character)).map((character) => character.name);
  return html`<div class="${isShowcase ? "chat-shell showcase" : "chat-shell"}" data-key="${screenKey(app)}">
    <header class="app-header">
      ${btn("leave-chat", backArrow(), "icon-button", { "aria-label": "Leave RP" })}
      <div class="chat-identity">${skin.identity(app)}</div>
      <button type="button" class="icon-button rp-calendar" data-route="date" aria-label="Story date and time">
        ${icon("date_timeline")}
      </button>
      <button type="button" class="playing-as" data-route="persona">
        ${avatar(data.persona.name, data.portraits[data.persona.id], "small")}
        <span class="playing-words"><small>Playing as</small><b>${data.persona.name}</b></span>
      </button>
      ${btn("options", icon("three_dots_menu"), "icon-button", { "aria-label": "Open RP Control Centre" })}
    </header>
    <main ${rpChatStageAttributes({
      background: isShowcase ? "Full" : data.background,
      sceneArt,
    })}>
      <div class="scene-strip">
        <button type="button" class="scene-banner" data-route="scene">
          ${
            artAddress
              ? html`<img src="${artAddress}" alt="Current scene artwork" decoding="async">`
              : html`<span class="scene-icon">${icon("scene")}</span>`
          }
          <span class="scene-words">
            <strong>${data.sceneTitle}</strong>
            <small>${data.scenario || data.location}</small>
          </span>
          ${icon("arrow")}
        </button>
        <button type="button" class="on-scene-line" data-route="on-scene">
          ${icon("moon")}
          <span>On Scene · ${present.join(", ") || "No cast present"}</span>
        </button>
      </div>
      ${btn("write", "Skip to your message", "skip-story")}
      <div class="transcript" role="log" aria-label="RP messages" tabindex="0"></div>
      <div class="chat-bottom">
        <div id="generation-error"></div>
        ${pendingCommandsButton(app)}
        ${rpComposerHTML({
          placeholder: "Write your character’s action or dialogue...",
        })}
      </div>
    </main>
  </div>`;
}

/**
 * Draws the header and the content of any route but the chat. It also has to work for a route that
 * no tool serves: the header with its two ways out is drawn all the same, and `toolScreen` puts a
 * notice below it.
 */
function toolShell(app: RpChatApp): Markup {
  const { route } = app.state;
  // Undefined for an unknown route, hence the optional chaining below. Without a class name the
  // template leaves `page-content` with a space at its end, which `trim` removes.
  const tool = app.tools.at(route)?.tool;
  // An empty subtitle leaves out the whole paragraph, not just its text.
  const subtitle = app.tools.subtitle(route);
  return html`<div class="tool-shell" data-key="${screenKey(app)}">
    <header class="app-header">
      ${btn("back", icon("back"), "icon-button", { "aria-label": "Back", "data-control": "back" })}
      <div class="title-block">
        <small>${route === "control" ? "RP OPTIONS" : app.skin.toolLine}</small>
        <h1 tabindex="-1">${app.tools.title(route)}</h1>
      </div>
      ${tool?.headControl?.()}
      ${btn("return-chat", closeMark(), "icon-button", { "aria-label": "Return to RP" })}
    </header>
    <main class="${`page-content ${tool?.className ?? ""}`.trim()}">
      ${subtitle && html`<p class="tool-subtitle">${subtitle}</p>`}
      ${toolScreen(app)}
    </main>
  </div>`;
}
