/*
 * Shows the form for reply length, creativity and variety, with links to the models, the active
 * context and the advanced settings. The form is filled from the model's settings, and
 * `writeSettings` takes what is submitted.
 */
import { btn, link, note } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { fields, toolForm } from "../app/form-fields";
import type { Tool } from "../app/tool";
import { type SettingRows, writeSettings } from "./settings";

/**
 * Each `name` is a key in the settings, and `as` lists its choices. Renaming either would part the
 * form from values that are already saved.
 */
const WRITING: SettingRows = [
  [
    { name: "length", label: "Response length", as: ["Dynamic", "Short", "Medium", "Long", "Very Long"] },
    { name: "creativity", label: "Creativity", as: ["Grounded", "Balanced", "Expressive", "Wild"] },
  ],
  { name: "variety", label: "Writing Variety", as: ["Focused", "Balanced", "Varied"] },
];

/**
 * The reset button stands outside the form, so pressing it doesn't submit the choices. Its action,
 * `reset-generation`, is defined with the management tools.
 */
const generationScreen = ({ model }: RpChatApp): Markup =>
  html`
    ${toolForm(
      "ai",
      html`
        <div class="nav-list">${link("models", "Available Models", "spark", "Account-controlled model routing")}</div>
        ${fields(WRITING, model.data.settings)}
        ${note(
          "Dynamic adapts the reply length to the moment. Your saved response length and generation settings are sent with future replies.",
        )}
      `,
    )}
    <div class="nav-list">
      ${link("context", "Active Context", "book")}
      ${link("advanced", "Advanced Generation Settings", "sliders")}
    </div>
    ${btn("reset-generation", "Reset generation settings", "plain")}
  `;

/**
 * The key in `forms` has to match the name given to `toolForm`, which ties the form to its writer.
 */
export const generation: Tool = {
  route: "ai",
  title: "AI & Generation",
  subtitle: "Adjust how replies are generated.",
  parent: "group/ai",
  icon: "ai_generation",
  screen: generationScreen,
  forms: { ai: writeSettings },
};
