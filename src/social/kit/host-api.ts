/*
 * Publishes the components as one object on `window`, for views that are built outside the hub's
 * own markup. Most entries call the markup function of the same purpose, turn its result into an
 * element with `elementOf` and, for buttons, attach the given action. Such an action runs through
 * `press` and `runPress`, so it can't overlap itself on one control and its failure becomes a
 * toast. Names that hosts use differently are translated on the way in.
 */
import type { IconKey } from "../../chrome/icons/keys";
import { image } from "../../chrome/icons/registry";
import { appRoot } from "../../kit/address";
import { backArrow } from "../../kit/control-art";
import { elementOf } from "../../kit/html";
import { publish } from "../../kit/publish";
import { avatar, type ButtonLook, button, empty, iconButton, loading, textBlock } from "./controls";
import { clock, count, rel } from "./format";
import { runPress } from "./press";
import { report, reportDialog } from "./report";
import { confirm, type MenuItem, menu, prompt, type Sheet, type SheetAction, sheet } from "./sheet";
import { errorState, load } from "./states";
import { toast } from "./toast";

/* Hosts say `variant` for a button's look and `iconKey` for its icon. */
type HostAction<Answer> = SheetAction<Answer> & { variant?: ButtonLook };
type HostItem = MenuItem & { iconKey?: IconKey };

/**
 * The hub's components for views that a host adds. They are elements with their own listeners. The hub's own views use
 * markup, and import the components from this folder.
 */
const KIT = {
  h,
  icon: iconElement,
  backArt: () => elementOf(backArrow()),
  press,
  // Without a `variant`, `look` is undefined and the default of `button` applies, which is quiet.
  button: (
    label: string,
    action: () => unknown,
    {
      variant,
      iconKey,
      ...options
    }: { variant?: ButtonLook; iconKey?: IconKey; testid?: string; title?: string; disabled?: boolean } = {},
  ) => withPress(elementOf(button(label, { look: variant, icon: iconKey, ...options })), action),
  iconButton: (
    key: IconKey | "back",
    label: string,
    action: () => unknown,
    options: { testid?: string; badge?: number } = {},
  ) => withPress(elementOf(iconButton(key, label, options)), action),
  avatar: (...given: Parameters<typeof avatar>) => elementOf(avatar(...given)),
  rel,
  clock,
  count,
  loading: (text?: string) => elementOf(loading(text)),
  // The host's action is an element, not markup. It is appended after the block is built, so it
  // stays the same node and keeps its listeners.
  empty(title: string, body?: string, action?: Element) {
    const block = elementOf(empty(title, body));
    if (action) block.append(action);
    return block;
  },
  errorState,
  load,
  toast,
  // `variant` is taken out and becomes `look`. An action that brings its own `look` overrides it,
  // because it is spread last.
  sheet: <Answer>({ actions = [], ...given }: Omit<Sheet<Answer>, "actions"> & { actions?: HostAction<Answer>[] }) =>
    sheet({ ...given, actions: actions.map(({ variant, ...action }) => ({ look: variant, ...action })) }),
  confirm,
  // False, null and undefined items pass through unchanged, so hosts can write conditional entries
  // in the list.
  menu: (title: string, items: readonly (HostItem | false | null | undefined)[], testid?: string) =>
    menu(
      title,
      items.map((item) => item && { icon: item.iconKey, ...item }),
      testid,
    ),
  prompt,
  reportDialog,
  report,
  textBlock: (text: string, className?: string) => elementOf(textBlock(text, className)),
  // A relative path is resolved against the app's root, not against the page that is open.
  assetUrl: (path: string) => new URL(path, appRoot()).href,
};

declare global {
  interface Window {
    RerozoraSocialUI?: typeof KIT;
  }
}

/**
 * The kit is handed to `publish` only when this is called, not on import.
 */
export const socialKit = (): void => void publish("RerozoraSocialUI", KIT);

type Child = Node | string | number | false | null | undefined;
type Attribute = string | number | boolean | null | undefined | EventListener;

/** Creates an element. Text in it is never read as markup. */
function h(tag: string, given: Record<string, Attribute> = {}, ...children: (Child | Child[])[]): HTMLElement {
  const element = document.createElement(tag);
  // Null, undefined and false leave the attribute out, and true writes it empty: `{ hidden: true,
  // title: null }` gives only `hidden=""`. A 0 is written as "0".
  for (const [name, value] of Object.entries(given)) {
    if (value === null || value === undefined || value === false) continue;
    if (typeof value === "function") {
      // The event name is what follows "on", in lower case: `onClick` listens for "click".
      if (name.startsWith("on")) element.addEventListener(name.slice(2).toLowerCase(), value);
    } else if (name === "text") element.textContent = String(value);
    else element.setAttribute(name === "testid" ? "data-testid" : name, value === true ? "" : String(value));
  }
  // Arrays are flattened by one level, so a mapped list can be passed next to single children.
  for (const child of children.flat()) {
    // Compared one by one instead of by truthiness, so that the number 0 still appears as text.
    if (child !== null && child !== undefined && child !== false)
      element.append(child instanceof Node ? child : String(child));
  }
  return element;
}

function iconElement(key: string): HTMLImageElement | null {
  const picture = image(key);
  picture?.classList.add("sx-icon");
  return picture;
}

/**
 * Also offered to hosts by itself, as a listener for elements they make with `h`.
 */
function press(action: (event: Event) => unknown): (event: Event) => void {
  return (event) => {
    // `currentTarget` is the element that has the listener, even if the press hit an icon inside
    // it. The browser clears it after dispatch, so it is read here, before any waiting.
    if (event.currentTarget instanceof HTMLElement) void runPress(event.currentTarget, () => action(event));
  };
}

function withPress(control: HTMLElement, action: () => unknown): HTMLElement {
  control.addEventListener("click", press(action));
  return control;
}
