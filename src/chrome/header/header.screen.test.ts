/*
 * Checks that a configured logo replaces the one written into the header's markup.
 */
import { afterEach, expect, test } from "vitest";
import { frontendConfig } from "../../backend/frontend-config";
import { draw } from "../../kit/html";
import { brandHeader } from "./brand-header";
import { headerMarkup } from "./markup";

afterEach(() => {
  window.RerozoraFrontendConfig = undefined;
});

test("the header shows the logo of the installation it runs in", () => {
  draw(document.body, headerMarkup("./", "assets/rerozora-logo-gateway.png"));
  // The configuration has to be in place before `frontendConfig` runs, and that before
  // `brandHeader`. `distribution` picks the entry of `logoVariants`, here `play`.
  Object.assign(window, { RerozoraFrontendConfig: { distribution: "play", logoVariants: { play: "assets/own.png" } } });
  frontendConfig();
  brandHeader();
  expect(document.querySelector<HTMLImageElement>(".official-brand-image")?.src).toMatch(/assets\/own\.png$/);
});
