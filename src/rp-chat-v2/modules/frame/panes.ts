import "./panes.css";
import { html, type Markup } from "../../../kit/html";
import type { ModuleFrame } from "./module-frame";

interface Panes {
  /** Above both panes. It belongs to the list. */
  top?: Markup;
  list: Markup;
  /** Without one, the list has the whole width. */
  detail: Markup | false;
  /** Which of the two a narrow screen shows. */
  showsDetail: boolean;
  className?: string;
}

/** A list, with the chosen record beside it. Where there isn't room for both, one of them is shown. */
export const panes = ({ top, list, detail, showsDetail, className }: Panes): Markup =>
  html`<div class="module-panes ${showsDetail && "shows-detail"} ${className}">
    ${top && html`<div class="module-panes-top" data-key="top">${top}</div>`}
    <div class="module-list-pane" data-key="list">${list}</div>
    <div class="module-detail-pane" data-key="detail">${detail}</div>
  </div>`;

/** Whether there is only room for one of the two. `panes.css` uses the same width. */
export const hasOnePane = (): boolean => matchMedia("(width <= 50rem)").matches;

/** What a module remembers about its panes. */
export interface PaneState {
  selected: string | null;
  showsDetail: boolean;
}

export interface PaneControls {
  showDetail(id: string): void;
  backToList(): void;
  /**
   * Call this when the page's address has led to one of the panes, for example by Back. It also closes an open dialog.
   */
  follow(showsDetail: boolean): void;
}

/** Switches between the list and the chosen record. Where each has an address, `onView` is told to change it. */
export function paneControls(
  element: HTMLElement,
  state: PaneState,
  frame: Pick<ModuleFrame, "draw" | "close" | "hasEnded">,
  onView?: (id: string | null) => void,
): PaneControls {
  /** After a late answer, a member who has gone to another screen isn't led back. */
  const view = (id: string | null) => {
    if (!frame.hasEnded) onView?.(id);
  };
  return {
    showDetail(selected) {
      Object.assign(state, { selected, showsDetail: true });
      frame.draw();
      // A record is read from its top. If there is an `onView`, the host scrolls the page.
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
