import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord } from "../../kit/read";
import { type Changes, withChanges } from "./changes";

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

/** What every step with data takes. */
export interface StepOptions {
  initialData?: Fields;
  /** Each change by itself: all that a host needs who keeps a draft. */
  changed?: (changes: Changes) => void;
  /** The whole data after each change, as the simple and the advanced steps call it. */
  onDraftChange?: (data: Fields) => void;
  onChange?: (data: Fields, about: Fields) => void;
}

export interface StepController {
  getData(): Fields;
  /** Only what the member has changed. */
  getPatch(): Fields;
  setData(data: Fields): void;
  /** Says what is wrong, and leads to it. */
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
  /** What the data says of the picture, which is no entry of the record. */
  picture?(): Fields;
  /** What `onChange` learns besides the data, instead of the patch. */
  about?(): Fields;
  /** What the component offers besides the common members. */
  more?: More;
}

interface StepParts<Options, More> extends Omit<MountableParts<Options, More>, "draw"> {
  /** The page event that tells of each change, with what it says besides the data. */
  event?: { name: string; detail: Fields };
  /** Whether what the member has typed outlasts newer data from the host. */
  ownWordsWin?: boolean;
  /** The data with every field of the step. Without this, fields that nobody has filled in are absent. */
  whole?(data: Fields): Fields;
  draw(root: HTMLElement, sheet: StepSheet, options: Options, life: AbortSignal): DrawnStep<More>;
}

/** Turns a form that reports changes into a component that can be asked for its data. */
export const step = <Options extends StepOptions, More extends object = object>(
  parts: StepParts<Options, More>,
): Mountable<Options, StepController & More>["mount"] =>
  mountable<Options, StepController & More>({
    ...parts,
    draw(root, options, life) {
      let record = options.initialData ?? {};
      let changes: Changes = new Map();
      let drawn: DrawnStep<More> | null = null;

      const { whole = (data: Fields) => data } = parts;
      const getData = (): Fields => ({
        ...structuredClone(whole(withChanges(record, changes))),
        ...drawn?.picture?.(),
      });
      const getPatch = (): Fields => structuredClone(withChanges({}, changes));

      function tell(): void {
        const about = drawn?.about?.();
        options.onDraftChange?.(getData());
        options.onChange?.(getData(), about ?? getPatch());
        if (!parts.event) return;
        // Put together only for who asks: this runs with every key.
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
        tell();
      }

      drawn = parts.draw(root, { record, change, getData }, options, life);
      const { show, check, more } = drawn;
      // Browsers put into the fields of a page that they return to what stood there when it was left, whoever wrote it.
      window.addEventListener("pageshow", () => show(getData()), { signal: life });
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
          tell();
        },
        ...(more as More),
      };
    },
  });
