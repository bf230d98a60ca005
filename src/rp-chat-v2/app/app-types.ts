import type { ConnectedRpModel } from "../model/types";
import type { AppFace } from "./face";
import type { KeptLists } from "./kept-lists";
import type { Toolbox } from "./toolbox";

/** The open RP chat, as every screen, action and module is handed it. */
export interface RpChatApp {
  readonly model: ConnectedRpModel;
  readonly tools: Toolbox;
  readonly face: AppFace;
  readonly state: RpChatState;
  readonly root: HTMLElement;
  /** Goes to a route: `chat`, or a tool's. */
  navigate(route: string): void;
  /** Brings the page in line with the story. What says the same stays as it is, fields in use above all. */
  render(): void;
  destroy(): void;
}

export interface RpChatState {
  route: string;
  /** What the current tool screen is searched for and narrowed to. */
  query: string;
  filter: string;
  /** The message or the picture target that the open dialog acts on. */
  selected: string | null;
  /** What submitting the open dialog does with its values. */
  dialog: DialogSubmit | null;
  /** How far the transcript was scrolled when the chat was last left. */
  chatScroll: number | null;
  busy: boolean;
  lists: KeptLists;
}

export type FormValues = Record<string, string>;
/** A failure keeps the dialog open and is shown as a toast. */
export type DialogSubmit = (values: FormValues) => void | Promise<void>;
