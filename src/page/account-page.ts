import { transport } from "../backend/client";
import { progressPanel } from "../backend/progress/panel";
import { takeReturnCode } from "../backend/transport/return-code";
import type { Component } from "../kit/component";
import { CONNECTION } from "./groups/connection";

/** The components of a bare account page, such as sign-in. It appears at once, without the app's header and tabs. */
export const accountPage = (...own: readonly Component[]): Component[] => [
  takeReturnCode,
  ...CONNECTION,
  progressPanel,
  transport,
  ...own,
];
