import { avatar } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import { portraitOf } from "../model/portraits";
import type { CastCharacter } from "../model/story-data";
import type { RpChatApp } from "./app-types";

/** The parts around the story that differ between builds. */
export interface AppSkin {
  /** Above and below every screen. */
  above?(app: RpChatApp): Markup;
  below?: Markup;
  /** The name and the portrait in the chat's header. */
  identity(app: RpChatApp): Markup;
  /** The small line above a tool's title. */
  toolLine: string;
  /** The background of a story that has no picture of its own. */
  background: string;
}

export const STANDARD_BACKGROUND = "assets/chat-background.webp";

export const storyTitle = ({ model }: Pick<RpChatApp, "model">): string => model.data.title || "Your story";

export const ACCOUNT_SKIN: AppSkin = {
  identity(app) {
    const { data } = app.model;
    const lead = data.cast.find(isLead);
    const portrait = lead && portraitOf(data, lead.id);
    return html`
      ${avatar(lead?.name || data.title, portrait || data.art, "sor-chat-lead-avatar")}
      <h1 tabindex="-1">${storyTitle(app)}</h1>
    `;
  },
  toolLine: "RP COMMAND CENTER",
  background: STANDARD_BACKGROUND,
};

const isLead = ({ isPrimary, primary, is_main_character }: CastCharacter): boolean =>
  isPrimary === true || primary === true || is_main_character === true;
