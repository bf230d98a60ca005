import "./account.css";
import { logoAddress } from "../../backend/frontend-config";
import { assetAddress } from "../../kit/address";
import { elementOf, html, type Markup } from "../../kit/html";

/** Draws the castle behind the sign-in screens. It stays when the screen in front of it changes. */
export function drawScene(): void {
  document.body.prepend(
    elementOf(html`<div class="auth-scene"><img src="${assetAddress("moonlit-castle.webp")}" alt=""></div>`),
  );
}

export const brand = (): Markup => html`
  <div class="auth-brand">
    <img class="auth-logo" src="${logoAddress()}" alt="ZeduzuruRizi official logo">
    <h1><img class="auth-wordmark" src="${assetAddress("rerozora-wordmark-supplied.svg")}" alt="ZeduzuruRizi"></h1>
  </div>`;
