import { nothingUnsaved } from "../../infrastructure/typed-work";
import { draw } from "../../kit/html";
import { partner } from "../../kit/publish";
import { deviceStore, type Store } from "../../kit/storage";
import { turnActions } from "../actions/turns";
import { messageMenu } from "../message-menu/message-menu";
import { listenForMenu } from "../message-menu/open-menu";
import { connectedRpModel } from "../model/connected-model";
import type { RpHealth } from "../model/types";
import { typedSince } from "../model/unsent-words";
import { transcriptOf } from "../transcript/transcript";
import type { RpChatApp, RpChatState } from "./app-types";
import { updateComposer } from "./composer";
import { listenForControls } from "./controls";
import { keepFocus } from "./focus";
import { restoreFormDraft } from "./forms";
import { hashOfRoute, keptRoute, routeOfHash } from "./routes";
import { actionRunner } from "./run-action";
import { page } from "./shell";
import { dropToast } from "./toast";
import { listenForTyping } from "./typing";

export interface AppOptions {
  /** Where the composer's text is kept. */
  storage?: Store;
  /** Keeps the route in the page's address. */
  hash?: boolean;
  health?: RpHealth;
}

/** Opens the RP that the page's address names. Fails with the sentence to show when it can't be opened. */
export async function createApp(
  root: HTMLElement,
  { storage = deviceStore, hash = true, health }: AppOptions = {},
): Promise<RpChatApp> {
  const model = await connectedRpModel({
    backend: partner("RerozoraBackend"),
    rpId: new URLSearchParams(location.search).get("rp"),
    storage,
    ...(health && { health }),
  }).init();

  // A tab that closed while a message was on its way kept the words, and by now the story may hold them.
  const told = model.controller.latest()?.prompt?.content;
  if (told && model.data.draft) {
    model.data.draft = typedSince(model.data.draft, told);
    model.persist();
  }

  const addressed = routeOfHash(hash ? location.hash : "");
  const state: RpChatState = {
    route: keptRoute(addressed),
    query: "",
    filter: "All",
    selected: null,
    dialog: null,
    chatScroll: null,
    busy: false,
  };
  if (state.route !== addressed) history.replaceState(history.state, "", hashOfRoute(state.route));

  const ended = new AbortController();
  const { signal } = ended;
  const app: RpChatApp = { model, state, root, navigate, render, destroy };
  const transcript = transcriptOf(app);
  const transcriptElement = () => root.querySelector<HTMLElement>(".transcript");

  function render(): void {
    const restoreFocus = keepFocus(root);
    const scroll = transcriptElement()?.scrollTop ?? state.chatScroll;
    // What was typed is kept with the story's drafts, so nothing is lost with its field.
    nothingUnsaved(root);
    draw(root, page(app));
    document.title = `${model.data.title || "Your story"} · ZeduzuruRizi`;
    if (state.route === "chat") {
      transcript.updateChat(true);
      updateComposer(app);
      transcript.showFrom(scroll);
    } else {
      restoreFormDraft(app);
    }
    if (state.route === "models") {
      const panel = root.querySelector("#founder-model-settings");
      if (panel) partner("RerozoraBetaUI")?.models(panel);
    }
    restoreFocus();
  }

  function navigate(wanted: string): void {
    const route = keptRoute(wanted);
    const left = transcriptElement();
    if (left) state.chatScroll = left.scrollTop;
    Object.assign(state, { route, query: "", filter: "All" });
    if (hash && location.hash !== hashOfRoute(route)) history.pushState(null, "", hashOfRoute(route));
    render();
    root.querySelector<HTMLElement>("h1, h2")?.focus({ preventScroll: true });
  }

  function destroy(): void {
    ended.abort();
    dropToast(app);
  }

  listenForControls(app, actionRunner(app, turnActions(transcript)), signal);
  listenForTyping(app, transcript, signal);
  listenForMenu(root, (id) => messageMenu(app, id), signal);
  signal.addEventListener(
    "abort",
    model.on(() => {
      if (state.route !== "chat") return;
      transcript.updateChat();
      updateComposer(app);
    }),
  );
  if (hash) {
    window.addEventListener(
      "popstate",
      () => {
        const route = keptRoute(routeOfHash(location.hash));
        if (route !== state.route) navigate(route);
      },
      { signal },
    );
  }
  render();
  return app;
}
