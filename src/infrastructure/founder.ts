/*
 * Builds the four sections of the founder's operations and publishes them on the window, where a
 * host can mount them too. Each section has a status line and buttons whose clicks go through the
 * functions for reading and changing. Whatever these return or throw ends up as text in that line.
 * Without an adapter the sections still appear, with their buttons disabled.
 */
import "./founder.css";
import { elementOf, html } from "../kit/html";
import { publish } from "../kit/publish";
import { type Change, canChange, canRead, changeSection, type FounderAdapter, readSection } from "./founder-operations";
import { hostAdapters } from "./host-adapters";

export interface FounderSections {
  readonly sections: readonly { readonly id: string; readonly title: string }[];
  /** Returns a function that removes the sections. */
  mount(container: Element, adapter?: FounderAdapter | null): Promise<() => void>;
}

declare global {
  interface Window {
    RerozoraFounderSections?: FounderSections;
  }
}

/**
 * The list is handed to the host as it is, so both the array and its entries are frozen.
 */
const SECTIONS = Object.freeze(
  [
    { id: "health", title: "System Health" },
    { id: "releases", title: "Releases" },
    { id: "configuration", title: "Remote Configuration" },
    { id: "models", title: "AI Model Management" },
  ].map((section) => Object.freeze(section)),
);

/** The founder's system operations, for the founder page and for a host that has a screen of its own. */
export function founderSections(): void {
  const offered: FounderSections = { sections: SECTIONS, mount };
  // If publish returns a falsy value, the host isn't offered the sections either.
  if (!publish("RerozoraFounderSections", offered)) return;
  const { founderHost } = hostAdapters();
  // A failure of the host's own screen must not affect this page.
  void (async () => founderHost?.registerSections?.(offered))().catch(() => {});
}

/**
 * Each call builds its own block, and the returned function removes just that one, leaving the
 * rest of the container alone.
 */
async function mount(container: Element, adapter?: FounderAdapter | null): Promise<() => void> {
  const block = elementOf(html`<div class="founder-operations"></div>`);
  block.append(...SECTIONS.map(({ id, title }) => sectionOf(id, title, adapter ?? null)));
  container.append(block);
  return () => block.remove();
}

function sectionOf(id: string, title: string, adapter: FounderAdapter | null): HTMLElement {
  const section = elementOf(html`
    <section class="founder-section" data-section="${id}">
      <h2>${title}</h2>
      <p role="status">Unknown — service not connected</p>
      <div class="founder-actions">
        <button type="button" class="button quiet" data-read>Refresh</button>
        ${
          id !== "health" &&
          html`<button type="button" class="button quiet" data-change="change">Preview change</button>
          <button type="button" class="button quiet" data-change="rollback">Preview rollback</button>`
        }
      </div>
    </section>`);
  const say = (text: string) => {
    const status = section.querySelector("[role=status]");
    // Set as plain text, so markup in a summary from the service is shown literally and not
    // interpreted.
    if (status) status.textContent = text;
  };
  for (const button of section.querySelectorAll("button")) {
    // Undefined for the Refresh button, which has no data-change. The lines below use this to tell
    // reading from changing.
    const change = button.dataset.change as Change | undefined;
    // Depends on which functions the adapter has, not on the founder's rights: those are asked for
    // on a click.
    button.disabled = !(change ? canChange(adapter) : canRead(adapter));
    if (!adapter) continue;
    button.addEventListener("click", async () => {
      // Keeps a second press from starting the same action while the first is still waiting.
      button.disabled = true;
      try {
        // A refresh counts as done at once and goes on to the read. A confirmed change is followed
        // by a read too, so the line shows the new status. If the founder says no, the summary of
        // the preview stays.
        const isDone = change ? await changeSection(adapter, id, change, say) : true;
        if (isDone) say(await readSection(adapter, id));
      } catch {
        say("Action unavailable or unconfirmed");
      }
      button.disabled = false;
    });
  }
  return section;
}
