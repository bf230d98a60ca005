import { pageAddress } from "../kit/address";
import { draw, html } from "../kit/html";

/** The line below Home's greeting: a visitor has to come in before a story can be played. */
export function offerWayIn(isVisitor: boolean): void {
  const line = document.querySelector(".home-greeting .lead");
  const way = html`<a href="${pageAddress("auth")}">Sign in</a> and jump straight in.`;
  if (line) draw(line, isVisitor ? way : html`Pick a story and jump straight in.`);
}
