import { policyNotice } from "../../account/policy-notice";
import { bell } from "../../chrome/header/bell";
import { brandHeader } from "../../chrome/header/brand-header";
import { skipLinks } from "../../chrome/header/skip-links";
import { optionsDropdown } from "../../chrome/menus/options-dropdown";
import { bottomNavigation } from "../../chrome/navigation/bottom-navigation";
import { scrollToFocused } from "../../chrome/navigation/scroll-to-focused";
import { appPreferences } from "../../chrome/preferences/apply";
import { webShell } from "../../web/shell";

/** What surrounds every page: the header with its menu, the tabs, and the theme that the member has chosen. */
export const FRAME = [
  appPreferences,
  brandHeader,
  bell,
  skipLinks,
  bottomNavigation,
  scrollToFocused,
  webShell,
  optionsDropdown,
  policyNotice,
];
