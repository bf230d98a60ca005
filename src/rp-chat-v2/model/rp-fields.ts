import { replyLength } from "../../backend/transport/records";
import { persona } from "./persona";
import { at, text } from "./stored-field";

/** The fields of the RP's own row. */
export const RP_ROW = {
  persona,
  title: text("title"),
  settings: {
    length: at("reply_length", replyLength),
  },
};
