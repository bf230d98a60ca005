import { progressPanel } from "../backend/progress/panel";
import type { Component } from "../kit/component";
import { CONNECTION } from "./groups/connection";
import { DRESSING } from "./groups/dressing";
import { FOUNDATION } from "./groups/foundation";
import { FRAME } from "./groups/frame";
import { TRANSPORT } from "./groups/transport";

/** Where a page's own components stand among the shared ones. */
export interface OwnComponents {
  /** Needed by the page's own components and the chrome, for example a model that both read. */
  early?: readonly Component[];
  /** The page itself, before the chrome dresses it. */
  page?: readonly Component[];
  /** Needs the finished chrome. */
  afterChrome?: readonly Component[];
  /** Needs the transport. */
  afterTransport?: readonly Component[];
}

/**
 * The list of a standard page. Order matters: configuration before whoever reads it, the page's own screens before
 * the chrome that dresses them, the transport late. Components look one another up when they need them. A page with a
 * list of its own spreads the groups that it shares.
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
  ...DRESSING,
  ...afterChrome,
  ...TRANSPORT,
  ...afterTransport,
];
