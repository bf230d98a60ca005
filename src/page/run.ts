import "./theme.css";
import "./controls.css";
import "./surfaces.css";
import "./frame.css";
import { policyNotice } from "../account/policy-notice";
import { contentReporting } from "../account/reporting/content-reporting";
import { transport } from "../backend/client";
import { cloudSync } from "../backend/cloud-sync/cloud-sync";
import { connection } from "../backend/connection";
import { consent } from "../backend/consent";
import { crashReporting } from "../backend/error-reports";
import { frontendConfig } from "../backend/frontend-config";
import { progressPanel } from "../backend/progress/panel";
import { takeReturnCode } from "../backend/transport/return-code";
import { backPass } from "../chrome/back/back-pass";
import { controlPlaces } from "../chrome/back/control-places";
import { edgeSwipe } from "../chrome/back/edge-swipe";
import { historyTrail } from "../chrome/back/history-trail";
import { rpEntryAndExit } from "../chrome/back/rp-entry";
import { brandHeader } from "../chrome/header/brand-header";
import { headerActions } from "../chrome/header/header-actions";
import { headerSearch } from "../chrome/header/header-search";
import { skipLinks } from "../chrome/header/skip-links";
import { decorate } from "../chrome/icons/decorate";
import { iconRegistry } from "../chrome/icons/registry";
import { editingMode } from "../chrome/menus/editing-mode";
import { optionsDropdown } from "../chrome/menus/options-dropdown";
import { themedSelects } from "../chrome/menus/themed-selects";
import { bottomNavigation } from "../chrome/navigation/bottom-navigation";
import { notificationLinks } from "../chrome/notifications/notification-links";
import { appPreferences } from "../chrome/preferences/apply";
import { founderAccess } from "../founder/access";
import { infrastructureLayer } from "../infrastructure/browser";
import { infrastructureCore } from "../infrastructure/core";
import { founderSections } from "../infrastructure/founder";
import { startupReady } from "./startup-ready";

/** A component is a function; importing its file does nothing. */
export type Component = () => void;

/** Runs the page's components in their order. One that fails is reported and doesn't stop the next. */
export function runPage(components: readonly Component[]): void {
  for (const component of components) {
    try {
      component();
    } catch (failure) {
      reportError(failure);
    }
  }
}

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
 * the chrome that dresses them, the transport late. Components look one another up when they need them.
 */
export function standardPage({
  early = [],
  page = [],
  afterChrome = [],
  afterTransport = [],
}: OwnComponents = {}): Component[] {
  return [
    frontendConfig,
    editingMode,
    contentReporting,
    infrastructureCore,
    infrastructureLayer,
    founderSections,
    consent,
    connection,
    crashReporting,
    progressPanel,
    policyNotice,
    ...early,
    ...page,
    bottomNavigation,
    appPreferences,
    backPass,
    historyTrail,
    edgeSwipe,
    notificationLinks,
    brandHeader,
    headerActions,
    headerSearch,
    skipLinks,
    optionsDropdown,
    themedSelects,
    iconRegistry,
    decorate,
    controlPlaces,
    rpEntryAndExit,
    ...afterChrome,
    startupReady,
    transport,
    cloudSync,
    ...afterTransport,
    founderAccess,
  ];
}

/** Where visitors sign in, and where providers bring them back: nothing here needs a member yet. */
export function entrancePage({ page = [] }: Pick<OwnComponents, "page">): Component[] {
  return [
    takeReturnCode,
    frontendConfig,
    infrastructureCore,
    infrastructureLayer,
    founderSections,
    consent,
    connection,
    crashReporting,
    progressPanel,
    ...page,
    edgeSwipe,
    themedSelects,
    iconRegistry,
    startupReady,
    transport,
    cloudSync,
  ];
}

/** The bare account pages, which show at once and without the app's chrome. */
export function accountPage({ afterTransport = [] }: Pick<OwnComponents, "afterTransport">): Component[] {
  return [takeReturnCode, consent, crashReporting, progressPanel, connection, transport, ...afterTransport];
}
