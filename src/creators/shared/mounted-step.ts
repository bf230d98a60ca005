import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord } from "../../kit/read";
import { type Changes, withChanges } from "./changes";

/**
 * What all parts of the persona creator have in common. A component draws itself into the element that it is given and
 * reports through callbacks. Storing, routing and sending are up to its host.
 */
export interface Mountable<Options, Controller> {
  /** Mounting again on the same element removes the component that was there. */
  mount(root: unknown, options?: Options): Controller & Mounted;
}

export interface Mounted {
  destroy(): void;
}

export interface MountableParts<Options, Controller> {
  rootClass: string;
  /** The error when `root` isn't an element. */
  refusal: string;
  /** Whether `destroy` empties the element. Otherwise its markup stays until the host replaces it. */
  emptiesRoot: boolean;
  /** `signal` ends with the component; listeners and preview addresses end with it. */
  draw(root: HTMLElement, options: Options, signal: AbortSignal): Controller;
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

    const lifetime = new AbortController();
    const destroy = () => {
      if (lifetime.signal.aborted) return;
      lifetime.abort();
      here.delete(rootClass);
      if (!emptiesRoot) return;
      root.replaceChildren();
      root.classList.remove(rootClass);
    };
    here.set(rootClass, destroy);
    root.classList.add(rootClass);
    return Object.assign(draw(root, options ?? ({} as Options), lifetime.signal), { destroy });
  };
}

/** What every step with data takes. */
export interface StepOptions {
  initialData?: Fields;
  /** Called with each single change, which is enough for a host that keeps a draft. */
  changed?: (changes: Changes) => void;
  /**
   * Called with the whole data after each change. Simple steps call it by the first name, advanced ones by the second.
   */
  onDraftChange?: (data: Fields) => void;
  onChange?: (data: Fields, about: Fields) => void;
}

export interface StepController {
  getData(): Fields;
  /** Only what the member has changed. */
  getPatch(): Fields;
  setData(data: Fields): void;
  /** Shows what is wrong and goes to that field. */
  validate(): boolean;
}

/** What a step is drawn with. */
export interface StepSheet {
  record: Fields;
  change(changes: Changes): void;
  getData(): Fields;
}

export interface DrawnStep<More> {
  show(record: Fields): void;
  check?(): boolean;
  /** The data about the picture, which isn't part of the record. */
  picture?(): Fields;
  /** The second argument of `onChange`, instead of the patch. */
  about?(): Fields;
  /** Members that only this component has. */
  more?: More;
}

interface StepParts<Options, More> extends Omit<MountableParts<Options, More>, "draw"> {
  /** The page event sent for each change, with its details besides the data. */
  event?: { name: string; detail: Fields };
  /** Whether the member's own text stays when the host sets newer data. */
  ownWordsWin?: boolean;
  /** The data with every field of the step. Without this, fields that nobody has filled in are absent. */
  whole?(data: Fields): Fields;
  draw(root: HTMLElement, sheet: StepSheet, options: Options, signal: AbortSignal): DrawnStep<More>;
}

/** Turns a form that reports changes into a component that can be asked for its data. */
export const step = <Options extends StepOptions, More extends object = object>(
  parts: StepParts<Options, More>,
): Mountable<Options, StepController & More>["mount"] =>
  mountable<Options, StepController & More>({
    ...parts,
    draw(root, options, signal) {
      let record = options.initialData ?? {};
      let changes: Changes = new Map();
      let drawn: DrawnStep<More> | null = null;

      const { whole = (data: Fields) => data } = parts;
      const getData = (): Fields => ({
        ...structuredClone(whole(withChanges(record, changes))),
        ...drawn?.picture?.(),
      });
      const getPatch = (): Fields => structuredClone(withChanges({}, changes));

      function reportChange(): void {
        const about = drawn?.about?.();
        options.onDraftChange?.(getData());
        options.onChange?.(getData(), about ?? getPatch());
        if (!parts.event) return;
        // Computed only when a listener reads it, since this runs at every key press.
        const data = { get: getData, enumerable: true };
        const detail = Object.defineProperties(
          { ...parts.event.detail, ...about },
          { data, patch: { ...data, get: getPatch } },
        );
        root.dispatchEvent(new CustomEvent(parts.event.name, { bubbles: true, detail }));
      }

      function change(more: Changes): void {
        changes = new Map([...changes, ...more]);
        if (more.size > 0) options.changed?.(more);
        reportChange();
      }

      drawn = parts.draw(root, { record, change, getData }, options, signal);
      const { show, check, more } = drawn;
      // After a Back, browsers fill the fields with what they held when the page was left, even if another member wrote it.
      window.addEventListener("pageshow", () => show(getData()), { signal });
      return {
        getData,
        getPatch,
        validate: check ?? (() => true),
        setData(data: Fields) {
          if (!isRecord(data)) throw new TypeError("Expected a Persona draft object");
          const own = withChanges(record, changes);
          record = mergeRecords(own, data);
          if (parts.ownWordsWin) record = withChanges(record, changes);
          changes = new Map();
          show(record);
          reportChange();
        },
        ...(more as More),
      };
    },
  });
