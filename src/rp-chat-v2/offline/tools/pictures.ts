import { note, submitButton } from "../../../conversation/ui-components";
import { html } from "../../../kit/html";
import { dialogActions, openAppDialog } from "../../app/app-dialog";
import type { Doings } from "../../app/tool";
import { fields } from "../../tools/form-fields";
import { keepPicture, pickImage } from "../../tools/pictures";

const ILLUSTRATION = "assets/glasshouse.svg";

/** Head and shoulders of nobody in particular. */
const FIGURE = `data:image/svg+xml;base64,${btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="300" viewBox="0 0 300 300"><circle cx="150" cy="150" r="150" fill="#4b2558"/><g fill="#ecdff2"><circle cx="150" cy="118" r="52"/><path d="M52 264a98 84 0 0 1 196 0 150 150 0 0 1-196 0z"/></g></svg>',
)}`;

/** Pictures come from the device or the preview itself, and stay in this browser. */
export const LOCAL_PICTURES: Doings = {
  actions: {
    "pick-image": pickImage(
      "Generate · mock only",
      "Mock Generate creates a local initials illustration, not a real AI image. No external media request is permitted.",
    ),
    "image-existing": (app) => keepPicture(app, ILLUSTRATION),
    "image-generate": (app) => keepPicture(app, FIGURE),
    "image-url": (app) =>
      openAppDialog(
        app,
        "Image URL",
        html`${fields([{ name: "url", label: "Same-origin preview image URL", extra: { required: true } }], {
          url: ILLUSTRATION,
        })}${note(
          "External URLs are blocked in this offline preview. Use assets/glasshouse.svg or upload a local image. Real URL validation/storage needs backend integration.",
        )}${dialogActions(submitButton("Save RP image"))}`,
        async ({ url = "" }) => {
          if (url.trim() !== ILLUSTRATION) {
            throw new Error("Only the bundled local illustration is allowed by this offline preview.");
          }
          await keepPicture(app, ILLUSTRATION);
        },
      ),
  },
};
