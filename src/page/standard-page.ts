import { progressPanel } from "../backend/progress/panel";
import type { Component } from "../kit/component";
import { CONNECTION } from "./groups/connection";
import { ENHANCEMENTS } from "./groups/enhancements";
import { FOUNDATION } from "./groups/foundation";
import { FRAME } from "./groups/frame";
import { TRANSPORT } from "./groups/transport";

/** A page's own components, by when they run among the shared ones. */
export interface OwnComponents {
  /** Needed by the page's own components and the chrome, for example a model that both read. */
  early?: readonly Component[];
  /** The page itself. It runs before the chrome, which adds icons and menus to it. */
  page?: readonly Component[];
  /** Needs the finished chrome. */
  afterChrome?: readonly Component[];
  /** Needs the transport. */
  afterTransport?: readonly Component[];
}

/**
 * The components of a standard page. Their order matters: configuration comes before the code that reads it, the page's
 * own screens before the chrome that adjusts them, and the transport late. A page that needs another order builds its
 * own list from the same groups.
 */
export const standardPage = ({
  early = [],
  page = [],
  afterChrome = [],
  afterTransport = [],
}: OwnComponents = {}): Component[] => [
  ...FOUNDATION,
  ...CONNECTION,
  progressPanel,
  ...early,
  ...page,
  ...FRAME,
  ...ENHANCEMENTS,
  ...afterChrome,
  ...TRANSPORT,
  ...afterTransport,
];
