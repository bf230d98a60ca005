import { listenForMenu } from "../../chat-ui/open-menu";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { textOf } from "../../kit/read";
import { redraw } from "../../kit/redraw";
import { messageMenu } from "../message-menu/message-menu";
import type { ConnectedRpModel } from "../model/types";
import { transcriptOf } from "../transcript/transcript";
import { turnActions } from "../transcript/turn-actions";
import { closeDialog, dialogOf } from "./app-dialog";
import type { RpChatApp, RpChatState } from "./app-types";
import { updateComposer } from "./composer";
import { listenForControls } from "./controls";
import { keepFocus } from "./focus";
import { focusMessageField } from "./focus-message-field";
import { restoreFormDrafts } from "./forms";
import { keepScroll } from "./kept-scroll";
import { listView, readListViews, saveListViews } from "./list-views";
import { modulesOn } from "./modules";
import { navigationHistory, redirectOldRoute } from "./navigation-history";
import { actionRunner } from "./run-action";
import { scrollBack } from "./scroll-back";
import { page, pageTitle } from "./shell";
import { ACCOUNT_SKIN, type AppSkin } from "./skin";
import { dropToast } from "./toast";
import type { Tool, ToolHandlers } from "./tool";
import { toolboxOf } from "./toolbox";
import { listenForTyping } from "./typing";

export interface AppOptions {
  model: ConnectedRpModel;
  /** The build's tools. If two of them define the same route, action or form, the later one counts. */
  tools: readonly (Tool | ToolHandlers)[];
  /** What is drawn around the story in this build. */
  skin?: AppSkin;
  /** Keeps the route in the page's address. */
  hash?: boolean;
}

/** Opens the model's story in the root. Fails with the sentence to show when it can't be opened. */
export async function createApp(
  root: HTMLElement,
  { model, tools, skin = ACCOUNT_SKIN, hash = true }: AppOptions,
): Promise<RpChatApp> {
  await model.init();

  const toolbox = toolboxOf(tools);
  const navigation = hash ? navigationHistory(toolbox) : null;
  const state: RpChatState = {
    route: navigation?.shown ?? "chat",
    query: "",
    filter: "All",
    selected: null,
    dialog: null,
    chatScroll: null,
    busy: false,
    lists: readListViews(),
  };

  const lifetime = new AbortController();
  const { signal } = lifetime;
  const app: RpChatApp = { model, tools: toolbox, skin, state, root, navigate, render, destroy };
  const transcript = transcriptOf(app);
  const modules = modulesOn(app);
  const screen = () => root.querySelector<HTMLElement>(":scope > [data-key]");
  const scroller = () => root.querySelector<HTMLElement>(".transcript, .tool-shell > .page-content");

  const searchIn = (route: string) => textOf(listView(app, route).read().query);
  state.query = searchIn(state.route);

  let lastTitle = "";
  /** Leaves an unchanged title alone: while the story is hidden from other members, the page has a neutral one. */
  function updateTitle(): void {
    const title = pageTitle(app);
    if (title !== lastTitle) document.title = title;
    lastTitle = title;
  }

  function render(): void {
    const restoreFocus = keepFocus(root);
    const before = screen();
    redraw(root, page(app));
    updateTitle();
    const isNew = screen() !== before;
    // What was typed is kept with the story's drafts, so nothing is lost when the fields leave the page.
    if (isNew && before) markFieldsSaved(before);
    if (state.route === "chat") {
      transcript.updateChat(isNew);
      updateComposer(app);
      if (isNew) transcript.showFrom(state.chatScroll);
    } else {
      restoreFormDrafts(app);
    }
    modules.update();
    restoreFocus();
  }

  function show(route: string, scrolledTo: number): void {
    if (dialogOf(app)?.open) closeDialog(app);
    if (state.route === "chat") state.chatScroll = transcript.scrollPosition();
    Object.assign(state, { route, query: searchIn(route), filter: "All" });
    render();
    const place = scroller();
    if (place && route !== "chat") scrollBack(place, scrolledTo);
    if (!focusMessageField(app)) root.querySelector<HTMLElement>("h1, h2")?.focus({ preventScroll: true });
  }

  function navigate(wanted: string): void {
    const route = redirectOldRoute(wanted);
    show(route, navigation?.go(route, scroller()?.scrollTop ?? 0) ?? 0);
  }

  function destroy(): void {
    lifetime.abort();
    modules.destroy();
    dropToast(app);
  }

  listenForControls(app, actionRunner(app, turnActions(transcript)), signal);
  listenForTyping(app, transcript, signal);
  listenForMenu(root, (id) => messageMenu(app, id), signal);
  // Modules in a closed disclosure are mounted when it opens.
  root.addEventListener("toggle", modules.mount, { signal, capture: true });
  signal.addEventListener("abort", model.on(render));
  if (navigation) {
    window.addEventListener(
      "popstate",
      () => {
        const scrolledTo = navigation.followBrowser(scroller()?.scrollTop ?? 0);
        saveListViews(state.lists);
        if (navigation.shown !== state.route) show(navigation.shown, scrolledTo);
      },
      { signal },
    );
  }
  render();
  if (hash) keepScroll(app, scroller, signal);
  return app;
}
