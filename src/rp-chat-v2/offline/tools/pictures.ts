/*
 * Handles the picture actions of an offline chat. Whether a picture is the bundled illustration or
 * a freshly drawn figure, it ends in saveFromDialog, as a path or a data address. The dialog for
 * an address accepts just the bundled path.
 */
import { note, submitButton } from "../../../chat-ui/ui-components";
import { html } from "../../../kit/html";
import { dialogActions, openAppDialog } from "../../app/app-dialog";
import { fields } from "../../app/form-fields";
import type { ToolHandlers } from "../../app/tool";
import { pickImage, saveFromDialog } from "../../tools/pictures";

/**
 * The note in the address dialog spells out this path too, so both have to change together.
 */
const ILLUSTRATION = "assets/glasshouse.svg";

/**
 * In pixels. The head and shoulders below use fixed numbers that fit a square of 300, so they
 * don't scale with this.
 */
const SIZE = 300;

/** Draws a simple figure, as a stand-in for a generated portrait. */
function drawFigure(): string {
  const canvas = Object.assign(document.createElement("canvas"), { width: SIZE, height: SIZE });
  const picture = canvas.getContext("2d");
  if (!picture) throw new Error("This browser can’t process pictures.");
  const circle = (colour: string, y: number, radius: number) => {
    picture.fillStyle = colour;
    picture.beginPath();
    picture.arc(SIZE / 2, y, radius, 0, 2 * Math.PI);
    picture.fill();
  };
  circle("#4b2558", SIZE / 2, SIZE / 2);
  // Clipping uses the current path, which is still the background circle. It has to come before
  // the next circle, which starts a new path.
  picture.clip();
  circle("#ecdff2", 118, 52);
  // The shoulders: they start at height 185, just below the head, which ends at 170. The circle
  // would reach down to 395, so the clip cuts it off along the round edge.
  circle("#ecdff2", 290, 105);
  // PNG keeps the corners outside the circle transparent.
  return canvas.toDataURL("image/png");
}

/** Pictures come from the device or the preview itself, and stay in this browser. */
export const LOCAL_PICTURES: ToolHandlers = {
  actions: {
    "pick-image": pickImage(
      "Generate · mock only",
      "Mock Generate creates a local initials illustration, not a real AI image. No external media request is permitted.",
    ),
    "image-existing": (app) => saveFromDialog(app, ILLUSTRATION),
    "image-generate": (app) => saveFromDialog(app, drawFigure()),
    "image-url": (app) =>
      openAppDialog(
        app,
        "Image URL",
        html`
          ${fields([{ name: "url", label: "Same-origin preview image URL", extra: { required: true } }], {
            url: ILLUSTRATION,
          })}
          ${note(
            "External URLs are blocked in this offline preview. Use assets/glasshouse.svg or upload a local image. Real URL validation/storage needs backend integration.",
          )}
          ${dialogActions(submitButton("Save RP image"))}
        `,
        async ({ url = "" }) => {
          if (url.trim() !== ILLUSTRATION) {
            throw new Error("Only the bundled local illustration is allowed by this offline preview.");
          }
          await saveFromDialog(app, ILLUSTRATION);
        },
      ),
  },
};
