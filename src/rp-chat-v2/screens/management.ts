/*
 * Draws a card headed by the story's title with buttons for cloning, refreshing and resetting.
 * Nothing is changed here: each button only carries an action name that a handler elsewhere must
 * answer.
 */
import { btn } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { tools } from "./pieces";

export const managementScreen = ({ model }: RpChatApp): Markup =>
  html`<section class="card"><h2>${model.data.title}</h2><p>Manage this saved story.</p>${tools(
    btn("clone-full", "Clone entire RP"),
    btn("clone-partial", "Clone partially"),
    btn("refresh-rp", "Refresh RP"),
    btn("reset-rp", "Reset RP settings", "plain"),
  )}</section>`;
