/*
 * Lets a member change the pictures of one story: its scene artwork, the portraits of the persona
 * and the cast, and the chat background. A `pick-image` button stores its target in
 * `state.selected` and opens a dialog with the possible sources. Each source ends in `saveImage`,
 * either at once through `saveFromDialog` or after a second dialog that asks for a description or
 * an address. The target therefore has to be set before any of these actions runs.
 */
import { avatar, btn, note, pill, submitButton } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import { dataAddressOf, isFitPicture, isReadablePicture } from "../../kit/picture-file";
import { findPublished } from "../../kit/publish";
import { generateArtwork } from "../../service/pictures";
import { dialogActions, dialogOf, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import { fields } from "../app/form-fields";
import type { Action, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { keepDraft } from "../editors/keep-draft";
import { portraitOf } from "../model/portraits";
import { artCard } from "./art-card";
import { personaCard } from "./persona-card";
import { saveImage, serviceTarget } from "./save-image";
import { segments, withIcon } from "./screen-parts";

function picturesScreen(app: RpChatApp): Markup {
  const { art, persona, cast, background } = app.model.data;
  return html`
    ${artCard(
      art,
      "Scene artwork",
      html`
        <span class="eyebrow">Scene artwork</span>
        <h2>Your world, at a glance</h2>
        ${btn("pick-image:scene", withIcon("image", "Change artwork"))}
      `,
    )}
    <section class="tool-section">
      <div class="section-heading"><h2>Playing As</h2>${pill("RP override only")}</div>
      ${personaCard(
        app,
        html`<strong>${persona.name}</strong><p>Master persona stays unchanged</p>`,
        btn(`pick-image:${persona.id}`, "Change", "secondary", {
          "aria-label": `Change the portrait of ${persona.name}`,
        }),
      )}
    </section>
    <section class="tool-section">
      <div class="section-heading">
        <h2>Character portraits</h2>
        <span class="muted">Optional · initials fallback</span>
      </div>
      <div class="portrait-grid">
        ${cast.map(
          ({ id, name }) =>
            html`<button type="button" class="tile portrait-card" data-action="pick-image:${id}">
              ${avatar(name, portraitOf(app.model.data, id))}
              <strong>${name}</strong>
              <small>Change portrait</small>
            </button>`,
        )}
      </div>
    </section>
    <section class="tool-section">
      <div class="section-heading"><h2>Chat background</h2></div>
      ${note("Background, scene cover and character portraits are independent.")}
      ${segments("Chat background", "background", ["Off", "Subtle", "Full"], background)}
    </section>
  `;
}

/**
 * 2 × 1024 × 1024 is 2,097,152 bytes. The message in `chosenPicture` names this limit in words, so
 * the two have to change together.
 */
const MAX_SIZE = 2 * 1024 * 1024;

/** `generateLabel` is for the button that makes a picture, and `storageNote` says where pictures are stored. */
export const pickImage =
  (generateLabel: string, storageNote: string): Action =>
  (app, args) => {
    // Must be set before a source is chosen, since the dialog's buttons carry no target of their
    // own. `pick-image:scene` stores "scene", the same word that `targetOf` falls back to when
    // nothing is selected.
    app.state.selected = wholeId(args);
    openAppDialog(
      app,
      "Choose an RP picture",
      html`
        <p class="muted">RP-specific override · original records stay protected</p>
        <fieldset class="action-list">
          ${btn("image-upload", withIcon("image", "Upload local image"))}
          ${btn("image-existing", withIcon("scene", "Choose scene illustration"))}
          ${btn("image-generate", withIcon("spark", generateLabel))}
          ${btn("image-url", withIcon("globe", "Image URL"))}
          ${btn("image-remove", withIcon("trash", "Remove"), "danger")}
        </fieldset>
        <input type="file" id="picture-upload" accept="image/png,image/jpeg,image/webp" hidden>
        ${note(storageNote)}
      `,
    );
  };

/** What the picture in the open dialog is for: the scene, or the person with this id. */
const targetOf = ({ state }: RpChatApp): string => state.selected ?? "scene";

/** Saves a picture that was chosen in the open dialog. Until it is saved, the dialog's choices are disabled. */
export async function saveFromDialog(app: RpChatApp, picture: string | Promise<string>): Promise<void> {
  const choices = dialogOf(app)?.querySelector<HTMLFieldSetElement>("fieldset.action-list");
  // Remembered before the fieldset is disabled, because a disabled button can't keep the focus.
  const focused = document.activeElement;
  if (choices) choices.disabled = true;
  choices?.setAttribute("aria-busy", "true");
  try {
    // The target is read when saving starts, so a later selection doesn't redirect this picture. A
    // promise is passed on unawaited, so reading a file also happens while the choices are
    // disabled, and its failure goes through the same `finally`.
    await saveImage(app, targetOf(app), picture);
  } finally {
    if (choices) choices.disabled = false;
    choices?.removeAttribute("aria-busy");
    // After a failure the dialog may still be open, and keyboard users continue where they were.
    // If it has left the page, there is nothing to return to and the focus is left alone.
    if (choices?.isConnected && focused instanceof HTMLElement) focused.focus();
  }
}

function generateImage(app: RpChatApp): void {
  // Target and RP are fixed when the dialog opens, so generating uses them even if the selection
  // changes in the meantime.
  const target = targetOf(app);
  const rpId = app.model.activeId;
  const service = findPublished("RerozoraBackend");
  // The last picture made in this dialog, with its description. The field is required, so the
  // empty prompt here doesn't match a first submission, and a picture is generated.
  let made = { prompt: "", address: "" };
  openAppDialog(
    app,
    "Generate RP artwork",
    html`${fields([
      { name: "prompt", label: "Describe the artwork", as: "area", extra: { required: true, maxlength: 1800 } },
    ])}${dialogActions(submitButton("Generate and save"))}`,
    async ({ prompt = "" }) => {
      // If saving has failed, the picture that was made is saved now, instead of making another one.
      if (made.prompt !== prompt) {
        // Checked only when a picture has to be made. One that already exists goes straight on to
        // `saveImage`.
        if (!service) throw new Error("Your account isn’t connected. Reload the page to try again.");
        // Assigned only after generating has succeeded. If "A castle" was made but not saved,
        // submitting "A castle" again reuses its address, while "A ruined castle" generates anew.
        made = { prompt, address: await generateArtwork(service, { prompt, target: serviceTarget(target), rpId }) };
      }
      await saveImage(app, target, made.address);
      // Runs only after saving has succeeded, so a failure keeps the draft of the description.
      discardDraft({ prompt });
    },
  );
  // The callback above uses this constant, which is possible because it runs on submission, after
  // `openAppDialog` has returned. Each target has a draft of its own.
  const discardDraft = keepDraft(app, `artwork ${target}`);
}

/** Asks for a description, and generates a portrait of the person with this id. */
export function generatePortrait(app: RpChatApp, id: string): void {
  // Has to come first, since `generateImage` reads the target as soon as it is called.
  app.state.selected = id;
  generateImage(app);
}

const enterImageAddress: Action = (app) => {
  const target = targetOf(app);
  openAppDialog(
    app,
    "Image URL",
    html`${fields([
      { name: "url", label: "HTTPS image URL", as: "url", extra: { required: true, placeholder: "https://" } },
    ])}${dialogActions(submitButton("Save RP image"))}`,
    async ({ url = "" }) => {
      // Text that can't be parsed as an address throws here, before anything is saved. Parsing
      // also puts the scheme in lower case, so the comparison below accepts it however it was
      // typed.
      const address = new URL(url.trim());
      if (address.protocol !== "https:" || address.username || address.password) {
        throw new Error("Use an HTTPS image URL without account credentials.");
      }
      await saveImage(app, target, address.href);
    },
  );
};

/** Reads a picture file as a data address. Fails if it can't be used as a portrait. */
export async function chosenPicture(file: File): Promise<string> {
  // Type and size are checked before the file is read, so an unfit file is never turned into a
  // long data address.
  if (!isFitPicture(file, MAX_SIZE)) throw new Error("Choose a PNG, JPEG or WebP under 2 MB.");
  const address = await dataAddressOf(file);
  // A file can have a fitting type and size and still not be a picture, so its content is tried as
  // well.
  if (!(await isReadablePicture(address))) throw new Error("This file could not be decoded as an image.");
  return address;
}

export const pictures: Tool = {
  route: "pictures",
  title: "Pictures & Avatars",
  subtitle: "Manage portraits and images for this story.",
  parent: "group/characters",
  icon: "pictures_avatars",
  screen: picturesScreen,
  actions: {
    "pick-image": pickImage(
      "Generate artwork",
      "Images are saved as overrides for this RP. Your Library originals stay unchanged.",
    ),
    "image-upload": ({ root }) => root.querySelector<HTMLInputElement>("#picture-upload")?.click(),
    "image-existing": (app) => saveFromDialog(app, "assets/chat-background.webp"),
    "image-generate": generateImage,
    "image-url": enterImageAddress,
    "image-remove": (app) => saveFromDialog(app, ""),
    // The mode is the first argument, one of the three values that the screen offers.
    background: (app, [mode]) => changeAndSave(app, () => app.model.set("background", mode)),
  },
  files: { "picture-upload": (app, file) => saveFromDialog(app, chosenPicture(file)) },
};
