/*
 * Draws the current scene with its edit form, the list of who is on scene, and the earlier scenes.
 * All three read the model afresh on each draw and leave changes to forms, links and action names.
 * Presence comes from model.present, which has three answers: present, away, or not known. The
 * picture card is exported because the start and pictures screens build on it.
 */
import "./scene.css";
import { storyPicture } from "../../conversation/story-picture";
import { avatar, btn, link, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { wordOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import type { PastScene } from "../model/story-data";
import { type FormRows, fields, toolForm } from "./form-fields";
import { tools, withIcon } from "./pieces";

/**
 * The names double as keys into the story data, which sceneScreen passes in whole. Both titles are
 * required; scenario and location may stay empty.
 */
const NAMES: FormRows = [
  [
    { name: "title", label: "RP title", extra: { required: true } },
    { name: "sceneTitle", label: "Scene title", extra: { required: true } },
  ],
  { name: "scenario", label: "Scenario & setup", as: "area" },
  { name: "location", label: "Current location" },
];
/**
 * Kept apart from the other rows so that the link to the present cast can stand between the two
 * groups inside one form.
 */
const THREADS: FormRows = [{ name: "threads", label: "Open scene threads · one per line", as: "area" }];

export function sceneScreen({ model }: RpChatApp): Markup {
  const { data } = model;
  // Only a true answer passes the filter, so members whose whereabouts are unknown are left out
  // along with those who are away. With answers true, false and undefined, one name is listed.
  const present = data.cast.filter((member) => model.present(member)).map(({ name }) => name);
  // An empty location drops the heading altogether, while an empty phase is replaced by words. The
  // names of those present become the text of the link, joined by dots.
  return html`${artCard(data.art, "Current scene", html`<span class="eyebrow">CURRENT SCENE</span>${data.location && html`<h2>${data.location}</h2>`}<p>${model.phase() || "Time unspecified"}</p>`)}${toolForm(
    "scene",
    html`${fields(NAMES, { ...data })}<div class="field"><span>Present cast</span>${link("on-scene", "Manage On Scene", "people", present.join(" · "))}</div>${fields(THREADS, { ...data })}`,
  )}${tools(
    btn("rebuild:scene", withIcon("refresh", "Autofill from canonical RP")),
    btn("web-research", withIcon("globe", "Fill empty static world canon")),
  )}`;
}

/** A picture of the story with words on it. Without the picture the words stand alone. */
export function artCard(art: string, alternative: string, words: Markup): Markup {
  // The address decides two things below: whether an image is drawn, and whether the words get the
  // "on-picture" class. Both must follow the same test, or words would be styled for a picture
  // that is not there.
  const address = storyPicture(art);
  return html`<section class="art-card">${address && html`<img src="${address}" alt="${alternative}" decoding="async">`}<div class="${address ? "art-words on-picture" : "art-words"}">${words}</div></section>`;
}

export function onSceneScreen({ model }: RpChatApp): Markup {
  // Everyone in the cast gets a row here, unlike the scene form, which names only those present.
  const { cast, portraits } = model.data;
  return html`${note("Presence follows accepted story evidence. Unknown whereabouts remain unknown.")}<ul class="people-list">${cast.map(
    (member) =>
      html`<li class="tile person-row">${avatar(member.name, portraits[member.id])}<span class="person-words"><strong>${member.name}</strong><small>${member.role}</small></span><span class="presence">${PRESENCE.get(model.present(member)) ?? "Unknown"}</span></li>`,
  )}</ul>${link("cast", "Manage the full cast", "people")}`;
}

/**
 * Takes the answer of model.present directly as its key. Undefined has no entry on purpose: the
 * lookup then gives nothing and the row falls back to "Unknown" instead of claiming the member is
 * away.
 */
const PRESENCE = new Map<boolean | undefined, string>([
  [true, "Present"],
  [false, "Off-screen"],
]);

/** Earlier scenes are kept in their order, not always with an id. */
export const pastSceneId = ({ id }: PastScene, place: number): string => wordOf(id) || String(place);

export function pastScenesScreen({ model }: RpChatApp): Markup {
  const { scenes } = model.data;
  // The place passed to pastSceneId is the position in the unfiltered list, so a third scene
  // without an id sends "set-scene:2". Sorting or filtering before this step would make that
  // number point at another scene.
  return html`${scenes.map(
    (scene, place) =>
      html`<article class="tile record-card"><span class="eyebrow">ESTABLISHED LOCATION</span><h3>${scene.name}</h3><p>${scene.summary}</p>${btn(`set-scene:${pastSceneId(scene, place)}`, "Set current scene")}</article>`,
  )}${note("Changing location here is an explicit manual correction, not a generated story event.")}${link("scene", "Edit current scene details", "scene")}`;
}
