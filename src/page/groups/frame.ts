import { policyNotice } from "../../account/policy-notice";
import { brandHeader } from "../../chrome/header/brand-header";
import { headerActions } from "../../chrome/header/header-actions";
import { headerSearch } from "../../chrome/header/header-search";
import { skipLinks } from "../../chrome/header/skip-links";
import { optionsDropdown } from "../../chrome/menus/options-dropdown";
import { bottomNavigation } from "../../chrome/navigation/bottom-navigation";
import { notificationLinks } from "../../chrome/notifications/notification-links";
import { appPreferences } from "../../chrome/preferences/apply";

/** What stands around every page: the header with its menu, the tabs, and the look that the member has chosen. */
export const FRAME = [
  bottomNavigation,
  appPreferences,
  notificationLinks,
  brandHeader,
  headerActions,
  headerSearch,
  skipLinks,
  optionsDropdown,
  policyNotice,
];
