import type { Fields } from "../../kit/read";
import type { Method } from "./methods";

/** A character or scenario that its creator wants to save. */
export interface Creation extends Fields {
  title: string;
  summary: string;
  payload: Fields;
  /** The draft it was made of, so that it can be opened in the creator again. */
  creatorDraft: Fields;
  creatorMode: Method;
}
