import type { Markup } from "../../kit/html";
import type { ConnectedRpModel } from "../model/types";

/** The open RP chat, as every screen, action, add-on and host is handed it. */
export interface RpChatApp {
  readonly model: ConnectedRpModel;
  readonly state: RpChatState;
  readonly root: HTMLElement;
  /** Goes to a route: `chat`, or a screen's. */
  navigate(route: string): void;
  /** Draws the current route anew. Every element below the root is replaced, so look elements up after a wait. */
  render(): void;
  destroy(): void;
}

export interface RpChatState {
  route: string;
  /** What the current tool screen is searched for and narrowed to; a new route begins afresh. */
  query: string;
  filter: string;
  /** The message or the picture target that the open dialog acts on. */
  selected: string | null;
  /** What submitting the open dialog does with its values. */
  dialog: DialogSubmit | null;
  /** How far the transcript was scrolled when the chat was last left. */
  chatScroll: number | null;
  busy: boolean;
}

export type FormValues = Record<string, string>;
/** A failure keeps the dialog open and is shown as a toast. */
export type DialogSubmit = (values: FormValues) => void | Promise<void>;

/**
 * What a tool route shows below its header. Kept in the table of `screens/routes.ts` under its route; a key that ends
 * with a slash (`bible/`) stands for all routes that begin so, and its screen is handed the rest.
 */
export type Screen = (app: RpChatApp, rest: string) => Markup;
export type Screens = Readonly<Record<string, Screen>>;

/**
 * What a control with `data-action="name:first:rest"` does. Kept in the table of `actions/actions.ts` under its name.
 * The last argument may hold colons itself. A failure is shown as a toast. Toast, dialog and question are those of
 * `app-dialog.ts` and `toast.ts`.
 */
export type Action = (app: RpChatApp, args: ActionArguments, control: HTMLElement | null) => void | Promise<void>;
export type Actions = Readonly<Record<string, Action>>;
export type ActionArguments = readonly [first: string, rest: string];

/** What a chosen file does. Kept in the table of `actions/files.ts` under the id of its input. */
export type FileChosen = (app: RpChatApp, file: File) => void | Promise<void>;
export type FileInputs = Readonly<Record<string, FileChosen>>;

declare global {
  interface Window {
    /** The founders' choice of models, drawn into the place that the route `models` has for it. */
    RerozoraBetaUI?: { models(place: Element): unknown };
  }
}
