import { hear } from "../../kit/events";
import { elementOf, html } from "../../kit/html";
import { publish } from "../../kit/publish";
import { isRecord, recordOf } from "../../kit/read";
import { type ContentReportAdapter, isReportable, type ReportableContent } from "./report";
import { openReport } from "./report-dialog";
import { serviceAdapter } from "./service-adapter";

export interface ContentReporting {
  /** Adds a report control to the element that shows the content, once, where it may be reported. */
  attach(root: Element | null | undefined, content: ReportableContent | null | undefined): void;
  open(content: ReportableContent, trigger?: HTMLElement | null): void;
  /** Replaces the way reports take; anything that can't submit takes it away. */
  configure(adapter: ContentReportAdapter | null): void;
}

declare global {
  interface Window {
    RerozoraContentReporting?: ContentReporting;
  }
}

export function contentReporting(): void {
  let adapter: ContentReportAdapter | null = serviceAdapter;
  const open: ContentReporting["open"] = (content, trigger) => openReport(content, adapter, trigger);
  const attach: ContentReporting["attach"] = (root, content) => {
    if (!root || !content || !isReportable(content) || root.querySelector(":scope > .content-report-button")) return;
    const control = elementOf(html`
      <button type="button" class="content-report-button">Report ${String(content.kind)}</button>`);
    control.addEventListener("click", (event) => {
      // The card around it has an action of its own.
      event.stopPropagation();
      event.preventDefault();
      open(content, control);
    });
    root.append(control);
  };
  const configure: ContentReporting["configure"] = (given) => {
    adapter = typeof given?.submit === "function" ? given : null;
  };
  if (!publish("RerozoraContentReporting", { attach, open, configure })) return;
  hear("rerozora:content-view", (detail) => {
    const { root, content } = recordOf(detail);
    if (root instanceof Element && isRecord(content)) attach(root, content);
  });
}
