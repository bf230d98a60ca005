import { edgeSwipe } from "../../chrome/back/edge-swipe";
import { historyTrail } from "../../chrome/back/history-trail";
import { rpEntryAndExit } from "../../chrome/back/rp-entry";
import { backPass } from "../../chrome/controls/back-pass";
import { editPass } from "../../chrome/controls/edit-pass";
import { decorate } from "../../chrome/icons/decorate";
import { iconRegistry } from "../../chrome/icons/registry";
import { cardMenus } from "../../chrome/menus/card-menus";
import { themedSelects } from "../../chrome/menus/themed-selects";

/** Adds icons, menus and the like to what the page's own components have drawn, and leads Back to the right page. */
export const ENHANCEMENTS = [
  historyTrail,
  edgeSwipe,
  backPass,
  themedSelects,
  iconRegistry,
  decorate,
  editPass,
  cardMenus,
  rpEntryAndExit,
];
