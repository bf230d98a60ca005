import type { StoryIcon } from "../../chat-ui/ui-components";
import type { Markup } from "../../kit/html";
import type { FormValues, RpChatApp } from "./app-types";

/**
 * A tool of the story: its screen and everything that members can do there, in one file of `tools/`. If two tools in
 * the list define the same route, action or form, the later one counts, so that a build can replace a tool.
 */
export interface Tool extends ToolHandlers {
  /** A route such as `date`, or `bible/` for every route that begins so. The screen receives the rest of the route. */
  readonly route: string;
  readonly title: string | ((rest: string) => string);
  readonly subtitle?: string | ((rest: string) => string);
  /** Where Back leads. A route below another tool's (`bible/3`) doesn't need it: Back leads to that tool. */
  readonly parent?: string;
  readonly icon?: StoryIcon;
  /** A class for the element that holds the screen. */
  readonly className?: string;
  /** A control in the screen's header, where it is always in sight. */
  readonly headControl?: () => Markup;
  readonly screen: Screen;
}

/** What a tool can do. Without a screen it serves other places, for example the chat. */
export interface ToolHandlers {
  readonly actions?: Actions;
  /**
   * By the form's id: writes what was typed into the story. An id with a slash at its end stands for all that begin so.
   */
  readonly forms?: Readonly<Record<string, FormWriter>>;
  readonly files?: FileInputs;
  /** By name: the modules for the places in the markup, such as `moduleSlot("cast")`. */
  readonly modules?: Readonly<Record<string, Mount>>;
}

/** Markup that is drawn again whenever the story changes, or one module. */
export type Screen = ((app: RpChatApp, rest: string) => Markup) | { readonly module: Mount };

/**
 * Puts a module into its place on the page. The module handles everything that happens in there: typing, forms,
 * dialogs, `data-action`. The app only follows controls with `data-route`, unless the module stops their click.
 */
export type Mount = (app: RpChatApp, place: HTMLElement, rest: string) => MountedModule;
export interface MountedModule {
  /** Called when the story has changed, or when the member has turned to another view of the module. */
  update(rest: string): void;
  /** Called when the module's place leaves the page, or has just left it. */
  destroy(): void;
}

/**
 * What a control with `data-action="name:first:rest"` does. `rest` may contain colons. A failure is shown as a toast.
 * For toasts, dialogs and questions use `toast.ts` and `app-dialog.ts`.
 */
export type Action = (app: RpChatApp, args: ActionArguments, control: HTMLElement | null) => void | Promise<void>;
export type Actions = Readonly<Record<string, Action>>;
export type ActionArguments = readonly [first: string, rest: string];

/**
 * Writes a form into the story, which is saved afterwards. `changes` has only the values that the member has changed.
 * `id` is what follows the slash in the form's id; if nothing does, it is a new one.
 */
export type FormWriter = (
  app: RpChatApp,
  values: FormValues,
  changes: FormValues,
  id: string,
) => RoutesAfterSave | undefined;

/**
 * Where the member goes once the form is saved: to `viewRoute`, or to `editRoute` if they have typed more in the
 * meantime.
 */
export interface RoutesAfterSave {
  viewRoute: string;
  editRoute: string;
}

/** Called with the file that a member has chosen. Each tool lists these functions by the id of the input. */
export type FileChosen = (app: RpChatApp, file: File) => void | Promise<void>;
export type FileInputs = Readonly<Record<string, FileChosen>>;
