import { closestTo } from "../../kit/closest-to";
import type { Fields } from "../../kit/read";

/**
 * The contract of everything that the persona creator mounts. A component draws itself into the element it is given,
 * reports through callbacks, and stores, routes and sends nothing: that is its host's work.
 */
export interface Mountable<Options, Controller> {
  /** Mounting again on the same element ends the earlier life of the component there. */
  mount(root: unknown, options?: Options): Controller & Mounted;
}

export interface Mounted {
  destroy(): void;
}

export interface StepOptions {
  initialData?: Fields;
}

export interface MountableParts<Options, Controller> {
  rootClass: string;
  /** What `mount` says of a root that is no element. */
  refusal: string;
  /** Whether the element is empty again afterwards, or keeps its markup until the host replaces it. */
  emptiesRoot: boolean;
  /** `life` ends with the component; listeners and preview addresses end with it. */
  draw(root: HTMLElement, options: Options, life: AbortSignal): Controller;
}

const mounted = new WeakMap<Element, Map<string, () => void>>();

export function mountable<Options extends object, Controller extends object>(
  parts: MountableParts<Options, Controller>,
): Mountable<Options, Controller>["mount"] {
  const { rootClass, refusal, emptiesRoot, draw } = parts;
  return (root, options) => {
    if (!(root instanceof HTMLElement)) throw new TypeError(refusal);
    const here = mounted.get(root) ?? new Map<string, () => void>();
    mounted.set(root, here);
    here.get(rootClass)?.();

    const life = new AbortController();
    const destroy = () => {
      if (life.signal.aborted) return;
      life.abort();
      here.delete(rootClass);
      if (!emptiesRoot) return;
      root.replaceChildren();
      root.classList.remove(rootClass);
    };
    here.set(rootClass, destroy);
    root.classList.add(rootClass);
    return Object.assign(draw(root, options ?? ({} as Options), life.signal), { destroy });
  };
}

/** Hears presses on the controls that carry their action in `attribute`, wherever inside them the press landed. */
export function onAction(
  root: HTMLElement,
  life: AbortSignal,
  attribute: string,
  act: (action: string, control: HTMLElement) => void,
): void {
  root.addEventListener(
    "click",
    (event) => {
      const control = closestTo(event, `[${attribute}]`);
      if (control && root.contains(control)) act(control.getAttribute(attribute) ?? "", control);
    },
    { signal: life },
  );
}

/** Hears every keystroke and choice in the step's fields. */
export function onEntry(
  root: HTMLElement,
  life: AbortSignal,
  entered: (field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement) => void,
): void {
  const typed = ({ target }: Event) => {
    const isText =
      target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.type !== "file");
    if (isText) entered(target);
  };
  const chosen = ({ target }: Event) => {
    if (target instanceof HTMLSelectElement) entered(target);
  };
  root.addEventListener("input", typed, { signal: life });
  root.addEventListener("change", chosen, { signal: life });
}

/** Shows or clears the sentence below a field, and tells assistive technology whether the field is at fault. */
export function showFault(field: HTMLElement, line: HTMLElement, text: string): void {
  line.textContent = text;
  line.hidden = text === "";
  field.setAttribute("aria-invalid", String(text !== ""));
}
