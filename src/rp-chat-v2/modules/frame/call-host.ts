import { reasonOf } from "../../../kit/reason";
import type { ModuleFrame } from "./module-frame";

/** Calls the host's function that leads to another screen. If there is none, or if it fails, the module says so. */
export const hostCaller =
  (frame: ModuleFrame, failed: string) =>
  async <Given extends unknown[]>(
    way: ((...given: Given) => unknown) | undefined,
    given: Given,
    missing: string,
  ): Promise<void> => {
    try {
      if (way) await way(...given);
      else frame.showNotice(missing);
    } catch (failure) {
      frame.showNotice(reasonOf(failure, failed));
    }
  };
