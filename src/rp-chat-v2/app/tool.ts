import type { StoryIcon } from "../../conversation/ui-components";
import type { Markup } from "../../kit/html";
import type { FormValues, RpChatApp } from "./app-types";

/**
 * A tool of the story: its screen and all that members can do there, in one file of `tools/`. Where two stand in the
 * list for the same thing (a route, an action, a form), the later one counts, so that a build brings its own.
 */
export interface Tool extends Doings {
  /** `date`; or with a slash at its end, `bible/`, every route that begins so. Its screen is handed the rest. */
  readonly route: string;
  readonly title: string | ((rest: string) => string);
  readonly subtitle?: string | ((rest: string) => string);
  /** Where Back leads. What lies below another tool's address (`bible/3`) leads to that one. */
  readonly parent?: string;
  readonly icon?: StoryIcon;
  /** For the element that holds the screen. */
  readonly className?: string;
  /** Stands in the screen's header, always in sight. */
  readonly headControl?: () => Markup;
  readonly screen: Screen;
}

/** What can be done without a screen of one's own, for example from the chat. */
export interface Doings {
  readonly actions?: Actions;
  /**
   * What each form writes into the story, under the form's id; or with a slash at its end, for every id that begins so.
   */
  readonly forms?: Readonly<Record<string, FormWriter>>;
  readonly files?: FileInputs;
  /** What stands in the places that markup holds for modules: `place("cast")`. */
  readonly modules?: Readonly<Record<string, Mount>>;
}

/** Markup, drawn again whenever the story changes; or one module. */
export type Screen = ((app: RpChatApp, rest: string) => Markup) | { readonly module: Mount };

/**
 * Puts a module into its place on the page. What happens in there is its own: typing, forms, dialogs, `data-action`.
 * Only a control with `data-route` leads through the app, unless the module stops its click.
 */
export type Mount = (app: RpChatApp, place: HTMLElement, rest: string) => MountedModule;
export interface MountedModule {
  /** The story has changed, or the member has turned to another view of a module that has several. */
  update(rest: string): void;
  /** Its place is about to leave the page. */
  destroy(): void;
}

/**
 * What a control with `data-action="name:first:rest"` does. The last argument may hold colons itself. A failure is
 * shown as a toast. Toast, dialog and question are those of `app-dialog.ts` and `toast.ts`.
 */
export type Action = (app: RpChatApp, args: ActionArguments, control: HTMLElement | null) => void | Promise<void>;
export type Actions = Readonly<Record<string, Action>>;
export type ActionArguments = readonly [first: string, rest: string];

/**
 * `changes` are the values that the member has changed; `id` is what follows the slash in the form's own, or a new one
 * where nothing does. The story is saved afterwards.
 */
export type FormWriter = (app: RpChatApp, values: FormValues, changes: FormValues, id: string) => Written | undefined;

/**
 * The routes of what was written: the member goes to the first once it is saved, or to the second if they
 * have typed on.
 */
export interface Written {
  readAt: string;
  editedAt: string;
}

/** What a chosen file does, under the id of its input. */
export type FileChosen = (app: RpChatApp, file: File) => void | Promise<void>;
export type FileInputs = Readonly<Record<string, FileChosen>>;
