import { transport } from "../backend/client";
import { progressPanel } from "../backend/progress/panel";
import { takeReturnCode } from "../backend/transport/return-code";
import type { Component } from "../kit/component";
import { CONNECTION } from "./groups/connection";

/** The bare account pages, which show at once and without the app's chrome. */
export const accountPage = (...own: readonly Component[]): Component[] => [
  takeReturnCode,
  ...CONNECTION,
  progressPanel,
  transport,
  ...own,
];
