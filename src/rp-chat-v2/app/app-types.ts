import type { ConnectedRpModel } from "../model/types";
import type { ListViews } from "./list-views";
import type { AppSkin } from "./skin";
import type { Toolbox } from "./toolbox";

/** The open RP chat. Every screen, action and module receives it. */
export interface RpChatApp {
  readonly model: ConnectedRpModel;
  readonly tools: Toolbox;
  readonly skin: AppSkin;
  readonly state: RpChatState;
  readonly root: HTMLElement;
  /** Goes to a route: `chat`, or a tool's. */
  navigate(route: string): void;
  /** Updates the page from the story. Elements that haven't changed are left alone, above all the field in use. */
  render(): void;
  destroy(): void;
}

export interface RpChatState {
  route: string;
  /** The search text and the filter of the current tool screen. */
  query: string;
  filter: string;
  /** The message or the picture target that the open dialog acts on. */
  selected: string | null;
  /** Called with the open dialog's values when it is submitted. */
  dialog: DialogSubmit | null;
  /** How far the transcript was scrolled when the chat was last left. */
  chatScroll: number | null;
  busy: boolean;
  lists: ListViews;
}

export type FormValues = Record<string, string>;
/** A failure keeps the dialog open and is shown as a toast. */
export type DialogSubmit = (values: FormValues) => void | Promise<void>;
