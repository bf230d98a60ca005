import { replyLength } from "../../backend/transport/records";
import { at, text } from "./stored-field";

/** What the RP's own row keeps. Who the member plays stands there too, and in the scene: see `persona.ts`. */
export const RP_ROW = {
  title: text("title"),
  settings: {
    length: at("reply_length", replyLength),
  },
};
