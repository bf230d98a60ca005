/*
 * Turns a chosen file into a preview and, when the form is submitted, into a story stored on the
 * device. `showPreview` checks, decodes and reads the file and keeps its messages in `preview`;
 * `submit` works from those messages, so without a preview it does nothing. Choosing another file
 * or starting a new preview discards the old one, including a read that is still running. The list
 * of imported stories is drawn at the start and again when the stored stories change.
 */
import { accountStore } from "../../backend/account-store";
import { reloadAfterSignOut, whenDeviceChanges } from "../../device/device-changes";
import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { latest } from "../../kit/latest";
import { localDay } from "../../kit/local-time";
import { partOf } from "../../kit/part-of";
import { pluralize } from "../../kit/pluralize";
import { messageOf } from "../../kit/read";
import { say } from "../../kit/status";
import { limitText } from "../../kit/text-limits";
import { leaveFor } from "../../start-story/open-chat";
import { LOCAL_RPS_KEY, localRps, type TranscriptMessage } from "../device-rps/device-rps";
import { importStory } from "./import-story";
import { checkFile, decodeText, readTranscript, tidy, tidySummary } from "./transcript";
import "../library-page.css";
import "./import-page.css";

/** Import RP: makes a story on this device from a transcript or a backup. Nothing of it is sent to the service. */
export function importPage(): void {
  const form = document.querySelector<HTMLFormElement>("#import-form");
  if (!form) return;
  const title = partOf<HTMLInputElement>(form, "#import-title");
  const file = partOf<HTMLInputElement>(form, "#import-file");
  const fileName = partOf(form, "#import-filename");
  const status = partOf(form, "#import-status");
  const result = partOf(form, "#import-result");
  const summary = partOf(form, "#import-fix-summary");

  // Read once, before `limitText` is first called, so that a long suggested title doesn't become
  // the normal limit for later files.
  const longest = title.maxLength;
  let preview: readonly TranscriptMessage[] | null = null;
  let suggested = "";
  const previews = latest();
  const modeNow = () => String(new FormData(form).get("import-mode") ?? "just");

  // Dropping the running preview matters as much as hiding the result: otherwise a slow read of
  // the previous file could still fill in the page.
  const discard = () => {
    previews.drop();
    preview = null;
    result.hidden = true;
  };
  const showSummary = () => {
    summary.hidden = !preview || modeNow() !== "normal";
    // This tidies the messages just to count the changes. `preview` keeps the texts as they were
    // read, so the member can still switch modes.
    summary.textContent = preview && !summary.hidden ? tidySummary(tidy(preview)) : "";
  };

  const showPreview = async () => {
    discard();
    // Must come after `discard`, which would drop this preview as well.
    const current = previews.start();
    const chosen = file.files?.[0];
    let newTitle: string;
    try {
      checkFile(chosen);
      // `checkFile` has already thrown if there is no file, so this only tells the type checker
      // that `chosen` exists.
      if (!chosen) return;
      say(status, "Reading your file…", "running");
      const text = decodeText(await chosen.arrayBuffer());
      // Another file may have been chosen during the wait. Nothing below waits again, so one check
      // is enough.
      if (!current()) return;
      const { messages, backupOf } = readTranscript(text, chosen);
      preview = messages;
      // A backup with an empty title falls back to the file's name: "Ferry.json" suggests "Ferry".
      // The note about backups still appears, because it depends on null and not on the title.
      newTitle = backupOf || chosen.name.replace(/\.(txt|json)$/i, "");
      partOf(form, "#import-of-backup").hidden = backupOf === null;
    } catch (failure) {
      if (current()) say(status, messageOf(failure, "This file could not be read."), "failed");
      return;
    }
    partOf(form, "#import-count").textContent = `${pluralize(preview.length, "message")} · stored on this device`;
    partOf(form, "#import-sample").textContent = sampleOf(preview);
    result.hidden = false;
    // The title follows the name of the chosen file, unless the member has typed one.
    if (!title.value || title.value === suggested) {
      // Remembering the suggestion is how a later preview tells it from a typed title. If "Ferry"
      // was suggested and is still in the field, the next file may replace it; "My Ferry" stays.
      suggested = newTitle;
      title.value = suggested;
      // A suggestion may be longer than the field allows. With a limit of 100, a title of 130
      // characters raises it to 130, and a later one of 20 brings it back to 100.
      limitText(title, Math.max(longest, suggested.length));
    }
    showSummary();
    say(status, "Preview ready.", "done");
  };

  const submit = () => {
    if (!preview) return;
    const importMode = modeNow();
    // Any other mode in the form is refused here, which also narrows the type to what
    // `importStory` accepts.
    if (importMode !== "just" && importMode !== "normal") {
      say(status, "This import mode is not available yet.", "failed");
      return;
    }
    const messages = importMode === "normal" ? tidy(preview).messages : preview;
    try {
      const story = { title: title.value, messages, importMode, fileName: file.files?.[0]?.name ?? "" } as const;
      const id = importStory(accountStore, story);
      // With the preview gone, submitting again before the page has changed can't store the story
      // twice. After a failure it is kept, so the member can retry.
      discard();
      say(status, "");
      void leaveFor(pageAddress("rp-detail", { id }));
    } catch (failure) {
      const reason = messageOf(failure, "This device could not save it.");
      say(
        status,
        `Import was not completed: ${reason} Your file and preview are kept, so you can try again.`,
        "failed",
      );
      // The message is above the preview, so it can be out of view.
      status.scrollIntoView({ block: "center" });
    }
  };

  partOf(form, "#import-choose").addEventListener("click", () => file.click());
  file.addEventListener("change", () => {
    discard();
    say(status, "");
    fileName.textContent = file.files?.[0]?.name ?? "No file chosen";
  });
  partOf(form, "#import-preview").addEventListener("click", () => void showPreview());
  partOf(form, "#import-modes").addEventListener("change", showSummary);
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    submit();
  });

  whenDeviceChanges([LOCAL_RPS_KEY], showImported);
  reloadAfterSignOut();
  showImported();
}

/** A file without blank lines is a single message, which can be very long. */
const MAX_SHOWN_LENGTH = 20_000;

/**
 * Joins the first five messages and cuts the result after 20,000 UTF-16 units, so 20,001 units
 * become 20,000 and an ellipsis.
 */
function sampleOf(messages: readonly TranscriptMessage[]): string {
  const text = messages
    .slice(0, 5)
    .map(({ content }) => content)
    .join("\n\n");
  return text.length > MAX_SHOWN_LENGTH ? `${text.slice(0, MAX_SHOWN_LENGTH)}…` : text;
}

/** Lists the imported stories, newest first. No other page lists them. */
function showImported(): void {
  const place = partOf(document, "#imported-stories");
  // `importStory` adds new stories at the end, so reversing puts the newest first. `filter`
  // returns a new array, so the one from `localRps` isn't reordered.
  const stories = localRps()
    .filter(({ imported }) => imported)
    .reverse();
  place.hidden = stories.length === 0;
  draw(
    partOf(place, "ul"),
    html`${stories.map(
      ({ id, title, updated }) => html`<li><a href="${pageAddress("rp-detail", { id })}">
        <bdi>${title}</bdi><time datetime="${updated}">${localDay(updated)}</time></a></li>`,
    )}`,
  );
}
