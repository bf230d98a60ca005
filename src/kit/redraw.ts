import { chooseOption } from "./choose-option";
import { contentOf, type Markup } from "./html";

/**
 * Draws a place again, and changes only the elements whose markup has changed. All others stay, with their scroll
 * position, focus, undo history and unfinished input, and with whatever other code or a pass (`passes.ts`) has added to
 * them.
 *
 * Elements are matched by their tag and their `id`, `data-key`, `name`, `data-action` or `data-route`, so give the rows
 * of a list one of these. Options are matched by value, so the chosen one stays chosen when others come and go.
 */
export function redraw(place: Element, markup: Markup): void {
  const wanted = contentOf(markup);
  const before = lastMarkup.get(place);
  if (before) {
    changeChildren(place, before, wanted);
    return;
  }
  lastMarkup.set(place, wanted);
  place.replaceChildren(copyToPage(wanted));
}

/** Makes an element that `redrawElement` can draw again. */
export function drawElement(markup: Markup): Element {
  const source = contentOf(markup).firstElementChild;
  if (!source) throw new TypeError("The markup holds no element.");
  const element = copyToPage(source) as Element;
  lastMarkup.set(element, source);
  return element;
}

/** The same as `redraw` for an element from `drawElement`. Returns false for any other, and leaves it as it is. */
export function redrawElement(element: Element, markup: Markup): boolean {
  const before = lastMarkup.get(element);
  const wanted = contentOf(markup).firstElementChild;
  if (!before || !wanted || before.nodeName !== wanted.nodeName || onPage.get(before) !== element) return false;
  change(before, wanted);
  return true;
}

/** For an element that won't be drawn again: its markup needn't be remembered. */
export const forgetMarkup = (element: Element): void => void lastMarkup.delete(element);

/** The markup with which each place was last drawn, without the changes that passes have made on the page. */
const lastMarkup = new WeakMap<Element, ParentNode & Node>();
/** For each node of that markup, the node on the page that was made from it. */
const onPage = new WeakMap<Node, Node>();

/** Copies markup for the page, and notes in `onPage` which node was made from which. */
function copyToPage(source: Node): Node {
  const copy = document.importNode(source, true);
  const [sources, copies] = [document.createTreeWalker(source), document.createTreeWalker(copy)];
  do onPage.set(sources.currentNode, copies.currentNode);
  while (sources.nextNode() && copies.nextNode());
  return copy;
}

function changeChildren(place: ParentNode & Node, before: ParentNode & Node, wanted: Node): void {
  const next = [...wanted.childNodes];
  if (changeOneByOne(place, before, next)) return;
  before.replaceChildren(...next);
  place.replaceChildren(...next.map(copyToPage));
}

/**
 * Returns false if a pass has replaced a node that has to change. The caller then draws all children again, and the
 * pass changes the new ones, too.
 */
function changeOneByOne(place: Node, before: Node, next: readonly ChildNode[]): boolean {
  const old = [...before.childNodes];
  const names = old.map(nameOf);
  const drop = (nodes: readonly ChildNode[]) => {
    for (const node of nodes) {
      childContaining(place, node)?.remove();
      node.remove();
    }
  };
  let at = 0;
  let last: Node | null = null;
  for (const node of next) {
    const found = names.indexOf(nameOf(node), at);
    const kept = old[found];
    if (kept) {
      const passed = old.slice(at, found);
      const touched = kept.isEqualNode(node) ? passed : [...passed, kept];
      if (!touched.every((each) => childContaining(place, each))) return false;
      drop(passed);
      change(kept, node);
      last = childContaining(place, kept) ?? last;
      at = found + 1;
    } else {
      before.insertBefore(node, old[at] ?? null);
      last = place.insertBefore(copyToPage(node), last ? last.nextSibling : place.firstChild);
    }
  }
  const rest = old.slice(at);
  if (!rest.every((each) => childContaining(place, each))) return false;
  drop(rest);
  return true;
}

/** The child of `place` that holds the node: the node itself, or whatever a pass has put around it. */
function childContaining(place: Node, node: Node): ChildNode | null {
  let child = onPage.get(node) as ChildNode | null | undefined;
  while (child && child.parentNode !== place) child = child.parentNode as ChildNode | null;
  return child ?? null;
}

function nameOf(node: Node): string {
  if (!(node instanceof Element)) return node.nodeName;
  if (node instanceof HTMLOptionElement) return `OPTION ${node.value}`;
  const name = NAMES.map((each) => node.getAttribute(each)).find(Boolean);
  return `${node.nodeName} ${name ?? ""}`;
}
const NAMES = ["id", "data-key", "name", "data-action", "data-route"];

function change(before: Node, wanted: Node): void {
  const place = onPage.get(before);
  if (!place || before.isEqualNode(wanted)) return;
  if (!(before instanceof Element) || !(wanted instanceof Element) || !(place instanceof Element)) {
    before.nodeValue = wanted.nodeValue;
    place.nodeValue = wanted.nodeValue;
    return;
  }
  const follow = followStored(place);
  changeAttributes(place, before, wanted);
  if (place instanceof HTMLTextAreaElement) {
    before.textContent = wanted.textContent;
    place.defaultValue = wanted.textContent ?? "";
  } else changeChildren(place, before, wanted);
  follow?.();
}

function changeAttributes(place: Element, before: Element, wanted: Element): void {
  const names = new Set([...before.getAttributeNames(), ...wanted.getAttributeNames()]);
  for (const name of names) {
    const [old, value] = [before.getAttribute(name), wanted.getAttribute(name)];
    if (old === value) continue;
    if (name === "class") {
      // Passes add classes of their own, which stay.
      place.classList.remove(...before.classList);
      place.classList.add(...wanted.classList);
    } else setAttribute(place, name, value);
    setAttribute(before, name, value);
  }
}

function setAttribute(element: Element, name: string, value: string | null): void {
  if (value === null) element.removeAttribute(name);
  else element.setAttribute(name, value);
}

/**
 * Call this before the markup's values change. If the member hasn't touched the field, it returns a function that gives
 * the field its new value. What the member has typed or chosen stays.
 */
function followStored(field: Element): (() => void) | null {
  if (field instanceof HTMLInputElement && (field.type === "radio" || field.type === "checkbox")) {
    if (field.checked !== field.defaultChecked) return null;
    return () => {
      field.checked = field.defaultChecked;
    };
  }
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) {
    if (field.type === "file" || field.value !== field.defaultValue) return null;
    return () => {
      if (field.value !== field.defaultValue) field.value = field.defaultValue;
    };
  }
  if (!(field instanceof HTMLSelectElement) || field.value !== defaultOf(field)) return null;
  return () => chooseOption(field, defaultOf(field));
}

/** The value that a select has until the member chooses another. */
const defaultOf = (select: HTMLSelectElement): string =>
  ([...select.options].find(({ defaultSelected }) => defaultSelected) ?? select.options[0])?.value ?? "";
