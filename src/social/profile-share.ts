/*
 * Turns a profile into a preview that is fit for sharing, and offers it in a sheet with a link to
 * copy or to pass on. Opening the sheet first reduces the profile to its preview, and everything
 * after that, including the link and the text for the system's share dialog, is made from the
 * preview alone. The link depends on the installation's landing page and on whether the code runs
 * inside the app. The same functions are published on the window for other code.
 */
import "./profile-share.css";
import { installation } from "../backend/frontend-config";
import { insideApp } from "../backend/transport/calls";
import { pageAddress } from "../kit/address";
import { copyText } from "../kit/copy-text";
import { elementOf, html } from "../kit/html";
import { publish } from "../kit/publish";
import { avatar } from "./kit/controls";
import { type SheetAction, sheet } from "./kit/sheet";
import { toast } from "./kit/toast";
import type { PublicUserProfile } from "./records";
import { isPlay } from "./safety";

/** What others see of a shared profile: nothing that isn't public. */
export interface ProfileSharePreview {
  handle: string;
  name: string;
  avatar: string | null;
  bio: string | null;
}

type SharedProfile = Pick<PublicUserProfile, "handle" | "displayName" | "avatarUrl"> &
  Partial<Pick<PublicUserProfile, "bio" | "visibility" | "bioPlayEligible" | "isBioPrivate">>;

const SHARING = { safePreview, link, open };

declare global {
  interface Window {
    RerozoraProfileShare?: typeof SHARING;
  }
}

export const profileSharing = (): void => void publish("RerozoraProfileShare", SHARING);

export function safePreview(profile: SharedProfile): ProfileSharePreview | null {
  const handle = profile.handle.replace(/^@/, "");
  if (!/^[a-z0-9_]{3,24}$/i.test(handle)) return null;
  // A profile that comes without a visibility counts as public.
  const isPublic = (profile.visibility ?? "public") === "public";
  const { avatarUrl, bio } = profile;
  // In the Play version the biography needs an explicit `true`, so a missing `bioPlayEligible`
  // hides it there and has no effect elsewhere.
  const showsBio = isPublic && !profile.isBioPrivate && (!isPlay() || profile.bioPlayEligible === true);
  // A name that is empty after tidying is replaced by the handle. Web links are cut out of the
  // biography before it is shortened, so they don't use up its 140 characters, and a biography of
  // nothing but links ends as null.
  return {
    handle,
    name: singleLine(profile.displayName, 60) || `@${handle}`,
    avatar: isPublic && /^https:\/\//i.test(avatarUrl ?? "") ? avatarUrl : null,
    bio: (showsBio && singleLine((bio ?? "").replace(/(https?:\/\/|www\.)\S*/gi, ""), 140)) || null,
  };
}

/**
 * Control characters turn into spaces first, so that the next step can merge them with their
 * neighbours: "Ann", a line break, a tab and "Lee" give "Ann Lee". Trimming comes before the cut,
 * so outer spaces don't count towards the length. The result may be empty.
 */
const singleLine = (text: string, maxLength: number): string =>
  text
    .replace(/\p{Cc}/gu, " ")
    .replace(/\s+/g, " ")
    .trim()
    .slice(0, maxLength);

/** The page that tells about the app, where the installation has one. */
function landingPage(): string | null {
  const base = installation().share?.profileLinkBase;
  return base && /^https:\/\//i.test(base) ? base : null;
}

/**
 * A link to the landing page. Without one, the link opens the profile where it was shared: in the Android app or on
 * this website.
 */
export function link(handle: string): string {
  const base = landingPage();
  if (!base && !insideApp()) return pageAddress("social", { view: "profile", user: handle });
  if (!base) return `zeduzururizi://profile/${encodeURIComponent(handle)}`;
  // The base may have a query of its own, which is kept. For the handle "ann_1" the Play version
  // adds `u=ann_1` and `d=play`.
  const address = new URL(base);
  address.searchParams.set("u", handle);
  if (isPlay()) address.searchParams.set("d", "play");
  return address.href;
}

function open(profile: SharedProfile): Promise<unknown> | null {
  const preview = safePreview(profile);
  // Nothing is opened without a valid handle; the caller gets null instead of a promise.
  if (!preview) {
    toast("This profile can’t be shared yet. Choose a handle first.", "error");
    return null;
  }
  const { handle, name, avatar: avatarUrl, bio } = preview;
  const address = link(handle);
  const body = elementOf(html`<div class="social-share">
    ${avatar({ displayName: name, avatarUrl }, "lg")}
    <strong>${name}</strong>
    <span>@${handle}</span>
    ${bio && html`<p>${bio}</p>`}
    <code>${address}</code>
    <p class="social-note">
      ${
        landingPage() || insideApp()
          ? "Opens ZeduzuruRizi, or Google Play if the app isn’t installed."
          : "Opens this profile for anyone signed in to ZeduzuruRizi."
      } Only your public name,
      handle${bio && ", bio"} and picture are shown.
    </p>
  </div>`);
  const actions: SheetAction<never>[] = [
    {
      label: "Copy link",
      async run(): Promise<false> {
        const isCopied = await copyText(address, body);
        toast(isCopied ? "Profile link copied." : "Couldn’t copy the link.", isCopied ? "info" : "error");
        return false;
      },
    },
  ];
  // Not every browser has the Web Share API. Without it, copying is the only action.
  if (typeof navigator.share === "function") {
    actions.push({ label: "Share…", look: "primary", run: () => shareProfile(preview, address) });
  }
  return sheet({ title: "Share profile", body, actions, testid: "profile-share" });
}

async function shareProfile({ name, handle }: ProfileSharePreview, url: string): Promise<false> {
  try {
    await navigator.share({ title: "ZeduzuruRizi", text: `${name} (@${handle}) on ZeduzuruRizi`, url });
  } catch (failure) {
    // The browser reports a share dialog that the member closed as an `AbortError`. That is a
    // choice and not a failure, so it gets no message.
    const isCancelled = failure instanceof DOMException && failure.name === "AbortError";
    if (!isCancelled) toast("Sharing isn’t available here. Use Copy link.", "error");
  }
  return false;
}
