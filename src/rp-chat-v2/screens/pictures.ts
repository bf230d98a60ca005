/*
 * Gathers every picture setting of a story on one screen: scene artwork, the persona's portrait,
 * the cast's portraits and the chat background. It borrows artCard and personaCard for the first
 * two, so changes to either show here as well. All picture buttons share the "pick-image:" action
 * and differ only in what follows the colon.
 */
import { avatar, btn, note, pill } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { personaCard } from "./persona";
import { choice, withIcon } from "./pieces";
import { artCard } from "./scene";

export function picturesScreen(app: RpChatApp): Markup {
  // The persona and the cast read their portraits from the same record, keyed by id. For a cast
  // member with the id "mira", the button sends "pick-image:mira" and the avatar shows
  // portraits["mira"], so both must use the same id.
  const { art, persona, cast, portraits, background } = app.model.data;
  return html`${artCard(
    art,
    "Scene artwork",
    html`<span class="eyebrow">Scene artwork</span><h2>Your world, at a glance</h2>${btn("pick-image:scene", withIcon("image", "Change artwork"))}`,
  )}<section class="tool-section"><div class="section-heading"><h2>Playing As</h2>${pill("RP override only")}</div>${personaCard(
    app,
    html`<strong>${persona.name}</strong><p>Master persona stays unchanged</p>`,
    btn(`pick-image:${persona.id}`, "Change", "secondary", { "aria-label": `Change the portrait of ${persona.name}` }),
  )}</section><section class="tool-section"><div class="section-heading"><h2>Character portraits</h2><span class="muted">Optional · initials fallback</span></div><div class="portrait-grid">${cast.map(
    ({ id, name }) =>
      html`<button type="button" class="tile portrait-card" data-action="pick-image:${id}">${avatar(name, portraits[id])}<strong>${name}</strong><small>Change portrait</small></button>`,
  )}</div></section><section class="tool-section"><div class="section-heading"><h2>Chat background</h2></div>${note(
    "Background, scene cover and character portraits are independent. Off is the default.",
  )}${choice("Chat background", "background", ["Off", "Subtle", "Full"], background)}</section>`;
}
