/*
 * Publishes the help texts, which come from a virtual module, for the Help Center to find.
 */
import content from "virtual:help-content";
import { publish } from "../kit/publish";
import type { HelpContent } from "./help-record";

declare global {
  interface Window {
    RerozoraHelpContent?: HelpContent;
  }
}

export const helpContent = (): void => void publish("RerozoraHelpContent", content as HelpContent);
