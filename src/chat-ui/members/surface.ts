import "../chat-stage.css";
import "./surface.css";
import { elementOf, html } from "../../kit/html";
import { rpChatStageAttributes } from "../ui-components";

export interface SurfaceOptions {
  root: Element;
  /** Has to be `real-user-messages`, since only conversations between members are drawn here. */
  mode: string;
  conversation?: unknown;
}

export interface Surface {
  messagesHost: HTMLElement;
  composerHost: HTMLElement;
  dispose(): void;
}

/** Draws an empty conversation between members, with the look of the RP chat: places for messages and a composer. */
export function mountRpChatSurface({ root, mode }: SurfaceOptions): Surface {
  if (mode !== "real-user-messages") throw new Error("Invalid messaging presentation mode");
  const messagesHost = elementOf(
    html`<div class="talk-log" role="log" aria-label="Messages" aria-live="polite" aria-relevant="additions"
      tabindex="0"></div>`,
  );
  const composerHost = elementOf(html`<div class="talk-foot"></div>`);
  const scene = { background: "Subtle", sceneArt: "assets/moonlit-hall-background.png" };
  const shell = elementOf(html`<div class="talk-shell"><div ${rpChatStageAttributes(scene)}></div></div>`);
  shell.firstElementChild?.append(messagesHost, composerHost);
  root.append(shell);
  return { messagesHost, composerHost, dispose: () => shell.remove() };
}
