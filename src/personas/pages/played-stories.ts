import { currentMemberId } from "../../backend/client";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { type LocalPersona, recentRpsOf } from "../../device/personas";
import { knownPictures, loadMissingPictures } from "../../device/scenario-pictures";
import { cssPicture } from "../../kit/address";
import { openDialog } from "../../kit/dialog";
import { html, type Markup } from "../../kit/html";
import { latest } from "../../kit/latest";
import { localDay } from "../../kit/local-time";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import { looseTextOf } from "../../kit/read";
import { redraw } from "../../kit/redraw";
import { whenPageIsSetUp, whenPageRestored } from "../../kit/wait";
import { listRps, type SavedRp } from "../../service/stories";
import { chatAddress } from "../../start-story/open-chat";

/**
 * A story that was played with a persona. Stories that the persona itself has noted have no `id`, so they have no link.
 */
interface PlayedStory {
  title: string;
  updated: string;
  id?: string;
  scenarioId?: string;
}

/**
 * The stories played with a persona, latest first: those that the persona has noted, or else those in the account that
 * name the persona. Null until the account has answered.
 */
export function storiesOf(persona: LocalPersona, rps: readonly SavedRp[] | null): readonly PlayedStory[] | null {
  const noted = recentRpsOf(persona);
  if (noted.length > 0) return noted;
  // A persona with a number isn't in the account, so no story can have been played with them.
  if (typeof persona.id === "number") return [];
  const played = rps?.filter(({ personaId }) => personaId === persona.id);
  played?.sort((one, other) => other.updatedAt.localeCompare(one.updatedAt));
  return played?.map(({ id, title, scenarioId, updatedAt }) => ({ id, title, scenarioId, updated: updatedAt })) ?? null;
}

/** The page shows this many. A button shows the rest. */
const MAX_SHOWN = 8;

/** The page's lists and figures about the persona's stories. Returns a function that shows them again. */
export function playedStories(body: HTMLElement, persona: () => LocalPersona | undefined): () => void {
  let rps: readonly SavedRp[] | null = null;
  const loads = latest(currentMemberId);
  const [info, list] = [partOf(body, "#quick-info"), partOf(body, "#recent-rps")];

  async function load(): Promise<void> {
    const backend = findPublished("RerozoraBackend");
    await backend?.ready;
    const current = loads.start();
    const answer = backend && (await listRps(backend).catch(() => null));
    if (!answer || !current()) return;
    rps = answer;
    show();
    const played = answer.filter(({ personaId }) => personaId === persona()?.id);
    await loadMissingPictures(backend, played).catch(() => null);
    if (current()) show();
  }

  function show(): void {
    const shown = persona();
    if (!shown) return;
    const stories = storiesOf(shown, rps);
    redraw(info, quickInfo(shown, stories));
    redraw(list, html`${stories && rows(stories.slice(0, MAX_SHOWN))}`);
    // Until the stories are known, their whole section is hidden.
    list.parentElement?.toggleAttribute("hidden", !stories);
  }

  partOf(body, "#recent-all").addEventListener("click", () => {
    const shown = persona();
    const stories = (shown && storiesOf(shown, rps)) ?? [];
    const message = stories.length
      ? "Recorded roleplays are listed in the Overview."
      : "No roleplays have been recorded for this persona.";
    openDialog({
      label: "Recent roleplays",
      body: html`<h2>Recent roleplays</h2>${stories.length > MAX_SHOWN ? rows(stories) : html`<p>${message}</p>`}
        <div class="app-dialog-actions"><button type="button" class="button" data-close>Done</button></div>`,
    });
  });
  whenPageIsSetUp(() => void load());
  whenPageRestored(() => void load());
  return show;
}

function quickInfo(persona: LocalPersona, stories: readonly PlayedStory[] | null): Markup {
  const lastUsed = looseTextOf(persona.lastUsed) || (stories?.[0]?.updated ?? "");
  return html`${quickItem("created_status", "Created", localDay(looseTextOf(persona.created)) || "Not recorded")}
    ${(stories || lastUsed) && quickItem("last_used", "Last Used", localDay(lastUsed) || "Not recorded")}
    ${stories && quickItem("total_roleplays", "Total RPs", String(stories.length))}`;
}

const quickItem = (key: IconKey, label: string, value: string): Markup =>
  html`<div class="quick-item">
    <span aria-hidden="true">${icon(key)}</span>
    <div><p>${label}</p><strong>${value}</strong></div>
  </div>`;

function rows(stories: readonly PlayedStory[]): Markup {
  if (stories.length === 0) return html`<p class="step-hint">No roleplays recorded for this persona yet.</p>`;
  const pictures = knownPictures();
  return html`${stories.map(({ id, title, updated, scenarioId = "" }) => {
    const name = title || "Untitled roleplay";
    return html`<div class="recent-rp">
      <span class="recent-rp-picture" aria-hidden="true"
        style="--story-picture: ${cssPicture(pictures.get(scenarioId))}"></span>
      <strong>${id ? html`<a href="${chatAddress(id)}">${name}</a>` : name}</strong>
      <span>${localDay(updated)}</span>
    </div>`;
  })}`;
}
