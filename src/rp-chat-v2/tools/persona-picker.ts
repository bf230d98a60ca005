/*
 * Lets the member choose which saved persona to play in this story. Saved personas come from the
 * account's store and carry ids of their own; storyPersonaId maps these to the ids used in the
 * story, in the list as well as in playAs. Choosing one starts the save, opens the editor and then
 * sees to the picture. Choosing the persona already in play just opens the editor.
 */
import { accountStore } from "../../backend/account-store";
import { avatar, icon } from "../../chat-ui/ui-components";
import { type LocalPersona, PERSONAS_KEY, readPersonaStore } from "../../device/personas";
import { pageAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { textOf } from "../../kit/read";
import { readJson } from "../../kit/storage";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import type { Action, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { keepNameOf, playPersona } from "../model/names";
import { currentPersona } from "../model/persona";
import { othersToPlay, storyPersona, storyPersonaId } from "./personas-to-play";
import { saveImage } from "./save-image";
import { isSearchedFor, toolSearch } from "./screen-parts";

/**
 * Gives an empty list when nothing is stored. It reads the store at every call, so a drawn list
 * can be older than what playAs finds.
 */
const savedPersonas = (): LocalPersona[] => readJson(accountStore, PERSONAS_KEY, readPersonaStore)?.personas ?? [];

/** The persona that the member plays, and those that they could play instead. */
function pickerScreen(app: RpChatApp): Markup {
  const persona = currentPersona(app.model.data);
  const others = othersToPlay(persona, savedPersonas()).map(({ id, name, role, description, image }) => ({
    id: storyPersonaId(id),
    name,
    text: textOf(role) || description,
    image,
  }));
  // The current persona comes first and is searched like the others, by name and text together, so
  // it can drop out of the results. The entry for a new persona stays whatever the search.
  const shown = [
    { ...persona, text: persona.role || persona.shortDescription || "", image: app.model.data.portraits[persona.id] },
    ...others,
  ].filter(({ name, text }) => isSearchedFor(app, [`${name} ${text}`]));
  return html`
    ${toolSearch(app, "Search Personas...")}
    <ul class="people-list">
      ${shown.map(
        ({ id, name, text, image }) =>
          html`<li data-key="${id}">
            <button type="button" class="tile person-row" data-action="play-as:${id}"
                aria-pressed="${String(id === persona.id)}">
              ${avatar(name, image)}
              <span class="person-words"><strong>${name}</strong><small>${text}</small></span>
              ${icon(id === persona.id ? "check" : "arrow")}
            </button>
          </li>`,
      )}
      <li data-key="new persona">
        <a class="tile person-row" href="${pageAddress("persona-create")}">
          <span class="avatar">${icon("plus")}</span>
          <span class="person-words"><strong>Create new Persona</strong><small>Start from scratch</small></span>
          ${icon("arrow")}
        </a>
      </li>
    </ul>
  `;
}

/** The choice of a persona is saved at once. Its picture follows on its own: if that fails, the choice stays. */
const playAs: Action = async (app, args) => {
  const { model } = app;
  const id = wholeId(args);
  const before = model.data.persona.id;
  if (id === before) return app.navigate("persona/edit");
  const chosen = savedPersonas().find((each) => storyPersonaId(each.id) === id);
  // Reached when the persona was removed from the store after the list was drawn.
  if (!chosen) throw new Error("Choose a saved Persona.");
  // The name of the persona being left is dealt with first, by the id taken before the change, and
  // only then does the new one take its place. Details that this story already holds for the new
  // id go into it. The promise is not awaited yet, so the editor opens without waiting for the
  // save.
  const saving = model.change((data) => {
    keepNameOf(data, before);
    playPersona(data, storyPersona(chosen, data.personaDetails[id]));
  });
  app.navigate("persona/edit");
  const outcome = await saving;
  // An empty text means that the member has removed the picture in this RP. It stays so.
  const hasNone = () => model.data.portraits[id] === undefined;
  // When the save is put off, the member is told so and no picture is saved. Otherwise the saved
  // image is used only if the story has no entry at all for this id. hasNone is passed on as a
  // function, so that it can be asked again later, when a portrait may have been set.
  if (outcome === "later") toast(app, model.texts.later);
  else if (chosen.image && hasNone()) await saveImage(app, id, chosen.image, hasNone);
};

export const persona: Tool = {
  route: "persona",
  title: "Playing As",
  subtitle: "Choose the Persona you are playing as in this RP. You can edit existing Personas or create a new one.",
  parent: "group/characters",
  icon: "my_persona_playing_as",
  screen: pickerScreen,
  actions: {
    "play-as": playAs,
    "change-persona": ({ navigate }) => navigate("persona"),
  },
};
