import { onPageEvent } from "../../kit/events";
import { elementOf, html } from "../../kit/html";
import { publish } from "../../kit/publish";
import { isRecord, recordOf } from "../../kit/read";
import { type ContentReportAdapter, isReportable, type ReportableContent } from "./report";
import { openReport } from "./report-dialog";
import { serviceAdapter } from "./service-adapter";

export interface ContentReporting {
  /**
   * Adds a report button to the element that shows the content, if the content can be reported and there is no button
   * yet.
   */
  attach(root: Element | null | undefined, content: ReportableContent | null | undefined): void;
  open(content: ReportableContent, trigger?: HTMLElement | null): void;
  /** Sets where reports are sent. With null, or an adapter that can't submit, no reports can be sent. */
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
      // Otherwise the card around the button would react to the click as well.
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
  onPageEvent("rerozora:content-view", (detail) => {
    const { root, content } = recordOf(detail);
    if (root instanceof Element && isRecord(content)) attach(root, content);
  });
}
