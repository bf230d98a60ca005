import { reasonOf } from "../../../kit/reason";
import type { ModuleFrame } from "./module-frame";

/** Leads elsewhere with what is given there, or says that nothing is there. */
export const leadFrom =
  (frame: ModuleFrame, failed: string) =>
  async <Given extends unknown[]>(
    way: ((...given: Given) => unknown) | undefined,
    given: Given,
    missing: string,
  ): Promise<void> => {
    try {
      if (way) await way(...given);
      else frame.tell(missing);
    } catch (failure) {
      frame.tell(reasonOf(failure, failed));
    }
  };
