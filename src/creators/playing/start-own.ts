import { accountStore } from "../../backend/account-store";
import type { Backend } from "../../backend/client";
import type { ContentItem } from "../../backend/transport/records";
import type { WantedStory } from "../../device/wanted-story";
import { html, type Markup } from "../../kit/html";
import { isCalendarDate } from "../../kit/local-time";
import { type Fields, recordOf } from "../../kit/read";
import { listOwnCreations } from "../../service/library";
import { openStartDialog } from "../../start-story/start-rp";
import { isChangedSinceSaved } from "../scenario/draft";
import { readTimelineSetup, startOf } from "../scenario/timeline";
import { privateCreations } from "../shared/account-creation";
import { readyBackend } from "../shared/save-button";
import { makePlayable } from "./make-playable";
import { charactersOnDevice } from "./save-cast";
import { planStart } from "./start-plan";

/** A scenario that its author has saved to their account. */
export interface OwnScenario {
  id: string;
  title: string;
  image: string;
  saved: Fields;
}

/** Asks the member whom to play, and starts one of their own scenarios with the cast that they wrote. */
export function startOwn({ saved, ...scenario }: OwnScenario, account: readonly ContentItem[] | null): void {
  const content = recordOf(saved.payload);
  const plan = planStart(content, charactersOnDevice(accountStore), account ?? []);
  const { samples } = plan;
  // Until the account has answered, it isn't known who is missing.
  const onOtherDevices = account ? plan.onOtherDevices : [];
  openStartDialog(scenario, {
    note: html`${isChangedSinceSaved(accountStore, saved) && CHANGED_SINCE}${whoStaysAway(samples, onOtherDevices)}`,
    date: calendarStart(content),
    makeReady: async () => makePlayable({ backend: await readyBackend(), device: accountStore }, scenario.id),
  });
}

/** Offers to start the scenario again, if the account still has it. */
export async function startWanted(backend: Backend, { id, title, image }: WantedStory): Promise<void> {
  const account = await listOwnCreations(backend);
  const saved = privateCreations(account).find((creation) => creation.id === id);
  if (saved && !document.querySelector("dialog[open]")) startOwn({ id, title, image, saved }, account);
}

const CHANGED_SINCE = html`<p>You’ve changed this scenario since you saved it. The story uses the saved version.</p>`;

const whoStaysAway = (samples: readonly string[], onOtherDevices: readonly string[]): Markup => html`
  ${
    samples.length > 0 &&
    html`<p>Sample characters can’t join the story: ${nameList(samples)}. Cast your own instead.</p>`
  }
  ${
    onOtherDevices.length > 0 &&
    html`<p>
      Only saved on another of your devices: ${nameList(onOtherDevices)}. Save the scenario there again to include them.
    </p>`
  }
`;

/** "Ann, Bob and Cy". */
const nameList = (names: readonly string[]): Markup =>
  html`${[...new Set(names)].map((name, at, { length }) => {
    const between = at === 0 ? "" : at === length - 1 ? " and " : ", ";
    return html`${between}<bdi>${name || "someone in the cast"}</bdi>`;
  })}`;

/** A story can only start on a date of the real calendar. Empty when the scenario has a calendar of its own. */
function calendarStart(payload: Fields): string {
  const { date } = startOf(readTimelineSetup(payload.timeline_setup, recordOf(payload.profile)));
  return isCalendarDate(date) ? date : "";
}
