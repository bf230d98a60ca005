/*
 * Answers what the installed version may show, for creations, activity and messages. Everything
 * rests on the distribution, which is worked out anew at each question, so a changed preview
 * setting takes effect with the next call. Creations that don't pass are left out of lists, while
 * restricted messages stay in place with a substitute text. Other modules import the functions
 * directly or find the same ones published on the window.
 */
import { findPublished, publish } from "../kit/publish";
import { tabStore } from "../kit/storage";
import type { ActivityEvent, Message, PublicCreation } from "./records";

/**
 * Decides what may be shown in the version that was installed. The server decides first; this only hides what the
 * server has marked.
 */
export interface SocialSafety {
  distribution(): Distribution;
  isPlay(): boolean;
  isCreationVisible(creation: PublicCreation | null | undefined): boolean;
  filterCreations(creations?: readonly PublicCreation[]): PublicCreation[];
  filterActivity(events?: readonly ActivityEvent[]): ActivityEvent[];
  messagePreview(message: Message | null | undefined): string;
  messageBody(message: Message): string;
  allowLinkPreviews(): boolean;
  setPreviewDistribution(value: string): void;
}

type Distribution = "direct" | "play" | "web";
const DISTRIBUTIONS: readonly Distribution[] = ["direct", "play", "web"];
const PREVIEWED = "rerozora.social.previewDistribution";

declare global {
  interface Window {
    RerozoraSocialSafety?: SocialSafety;
    /** An isolated preview with fictional members. */
    RerozoraSocialPreview?: SocialPreview;
  }
}

export interface SocialPreview {
  allowed(): boolean;
  active(): boolean;
  accounts?(): readonly PreviewAccount[];
  currentAccount?(): PreviewAccount | null;
  switchAccount?(id: string): unknown;
}

export interface PreviewAccount {
  id: string;
  handle: string;
}

const isPreviewAllowed = (): boolean => findPublished("RerozoraSocialPreview")?.allowed() === true;

const knownDistribution = (value: unknown): Distribution | undefined => DISTRIBUTIONS.find((each) => each === value);

function distribution(): Distribution {
  // The tab's setting counts only while a preview is allowed; a value left over from one has no
  // effect afterwards. Unknown values are skipped, so the order is the preview, the configuration,
  // then "direct".
  const previewed = isPreviewAllowed() ? knownDistribution(tabStore.read(PREVIEWED)) : undefined;
  return previewed ?? knownDistribution(window.RerozoraFrontendConfig?.distribution) ?? "direct";
}

export const isPlay = (): boolean => distribution() === "play";

export function isCreationVisible(creation: PublicCreation | null | undefined): boolean {
  // Covers a missing creation too: its visibility is undefined, so it is hidden. Unlisted ones are
  // hidden as well.
  if (creation?.visibility !== "public") return false;
  if (!["published", "approved"].includes(creation.status.toLowerCase())) return false;
  // A "mature" creation with `playEligible` set is visible in the direct and web versions but not
  // in Play, where both conditions must hold.
  return !isPlay() || (creation.playEligible === true && creation.rating !== "mature");
}

/**
 * A restricted message is hidden in the Play version only; elsewhere the mark changes nothing.
 */
const isHidden = ({ restricted }: Message): boolean => restricted === true && isPlay();

export const messageBody = (message: Message): string =>
  isHidden(message) ? "This message is hidden in this version of REROZORA." : message.body;

export function messagePreview(message: Message | null | undefined): string {
  if (!message) return "";
  // Comes before the check for restricted messages, so one that is both deleted and restricted is
  // shown as deleted.
  if (message.deletedAt) return "Message deleted";
  return isHidden(message) ? "Message hidden in this version of REROZORA" : message.body;
}

export const filterActivity = (events: readonly ActivityEvent[] = []): ActivityEvent[] =>
  events.filter(({ creation }) => isCreationVisible(creation));

export const socialSafety = (): void =>
  void publish("RerozoraSocialSafety", {
    distribution,
    isPlay,
    isCreationVisible,
    filterCreations: (creations = []) => creations.filter(isCreationVisible),
    filterActivity,
    messagePreview,
    messageBody,
    allowLinkPreviews: () => false,
    setPreviewDistribution(value) {
      // Any text is stored as it is. `distribution` ignores it when reading unless it is one of
      // the known names.
      if (isPreviewAllowed()) tabStore.write(PREVIEWED, value);
    },
  });
