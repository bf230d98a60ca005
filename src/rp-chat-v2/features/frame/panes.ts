import "./panes.css";
import { html, type Markup } from "../../../kit/html";
import type { ModuleFrame } from "./module-frame";

interface Panes {
  /** Stands over both, and belongs to the list. */
  top?: Markup;
  list: Markup;
  /** Without one, the list has the whole width. */
  detail: Markup | false;
  /** Which of the two a narrow screen shows. */
  showsDetail: boolean;
  className?: string;
}

/** A list, and beside it what was chosen there; one at a time where there is no room for both. */
export const panes = ({ top, list, detail, showsDetail, className }: Panes): Markup =>
  html`<div class="module-panes ${showsDetail && "shows-detail"} ${className}">
    ${top && html`<div class="module-panes-top" data-key="top">${top}</div>`}
    <div class="module-list-pane" data-key="list">${list}</div>
    <div class="module-detail-pane" data-key="detail">${detail}</div>
  </div>`;

/** Whether only one of the two has room, as `panes.css` says. */
export const hasOnePane = (): boolean => matchMedia("(width <= 50rem)").matches;

/** What a module remembers of the two. */
export interface Turned {
  selected: string | null;
  showsDetail: boolean;
}

export interface Turning {
  turnTo(id: string): void;
  backToList(): void;
  /**
   * A host's address has led to one of the two, with Back for example. The way there leads out of an open dialog, too.
   */
  follow(showsDetail: boolean): void;
}

/** Turns from the list to what was chosen there, and back. Where both have an address, `onView` hears of it. */
export function turning(
  element: HTMLElement,
  state: Turned,
  frame: Pick<ModuleFrame, "draw" | "close" | "hasEnded">,
  onView?: (id: string | null) => void,
): Turning {
  /** A late answer leads nobody back who has gone on to another screen. */
  const view = (id: string | null) => {
    if (!frame.hasEnded) onView?.(id);
  };
  return {
    turnTo(selected) {
      Object.assign(state, { selected, showsDetail: true });
      frame.draw();
      // It is read from its top. Where a host leads there, that scrolls the page.
      element.querySelector(".module-detail-pane")?.scrollTo(0, 0);
      if (!onView && hasOnePane()) element.scrollIntoView({ block: "start" });
      view(selected);
    },
    backToList() {
      state.showsDetail = false;
      frame.draw();
      view(null);
    },
    follow(showsDetail) {
      if (showsDetail === state.showsDetail) return;
      state.showsDetail = showsDetail;
      frame.close();
    },
  };
}
