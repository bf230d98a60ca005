import { pageAddress } from "../kit/address";
import { draw, html } from "../kit/html";

/** Writes the line below Home's greeting. Visitors have to sign in before they can play. */
export function showGreetingLine(isVisitor: boolean): void {
  const line = document.querySelector(".home-greeting .lead");
  const signInLink = html`<a href="${pageAddress("auth")}">Sign in</a> and jump straight in.`;
  if (line) draw(line, isVisitor ? signInLink : html`Pick a story and jump straight in.`);
}
