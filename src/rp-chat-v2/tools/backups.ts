/*
 * Shows the backup screen and runs its three steps: download, choose a file, restore. Stories of
 * an account only get the download and a link to the import page, while local stories can also
 * check and restore a file here. A chosen file is validated into `candidate`, which the screen,
 * the restore button and the confirmation all read. Downloads and file checks go through
 * runAndReport, which turns their result or failure into the frame's notice.
 */
import "./backups.css";
import { icon } from "../../chat-ui/ui-components";
import { pageAddress } from "../../kit/address";
import { downloadFile } from "../../kit/download";
import { attributes, html, type Markup } from "../../kit/html";
import { pluralize } from "../../kit/pluralize";
import { recordOf, recordsOf, textOf } from "../../kit/read";
import { causeOf } from "../../kit/reason";
import type { Mount } from "../app/tool";
import { moduleFrame } from "../modules/frame/module-frame";

/**
 * In bytes, 20,971,520. A file of exactly this size is still accepted, since only larger ones are
 * refused.
 */
const MAX_SIZE = 20 * 1024 * 1024;

/**
 * A backup that has passed validation, with the words that describe it before it is restored.
 */
interface Candidate {
  backup: unknown;
  title: string;
  counts: string;
}

/**
 * Reads the backup through recordOf, recordsOf and textOf because its type is unknown here.
 * Replies are summed over all turns: two turns with one and three variants count as two turns and
 * four saved replies.
 */
function candidateOf(backup: unknown): Candidate {
  const { rp, metadata } = recordOf(backup);
  const turns = recordsOf(recordOf(rp).turns);
  const replies = turns.reduce((sum, { variants }) => sum + recordsOf(variants).length, 0);
  const checkpoints = recordsOf(recordOf(metadata).checkpoints);
  return {
    backup,
    title: textOf(recordOf(metadata).title),
    counts: [
      pluralize(turns.length, "turn"),
      pluralize(replies, "saved reply", "saved replies"),
      pluralize(checkpoints.length, "checkpoint"),
    ].join(" · "),
  };
}

/**
 * The action doubles as data-key, so each act may be used for only one button on the screen.
 */
const button = (act: string, drawing: string, label: string, disabled = false): Markup =>
  html`<button type="button" class="btn action-row" data-act="${act}" data-key="${act}" ${attributes({ disabled })}>
    ${icon(drawing)}
    ${label}
  </button>`;

const DOWNLOAD = button("download", "folder", "Download RP backup");

/** A story of the account is restored on the page that also imports stories from elsewhere. */
const ACCOUNT_BACKUPS = html`
  <div class="action-list">
    ${DOWNLOAD}
    <a class="btn action-row" href="${pageAddress("import-rp")}">${icon("copy")}Restore as a separate RP</a>
  </div>
  <p class="note">
    ${icon("info")}
    <span>
      To restore a backup file, use Import RP. The conversation comes back as a separate RP that you can read on this
      device. The World Bible, memories and settings stay in the file.
    </span>
  </p>
`;

const PREPARED = "Backup download prepared. Keep it private: it contains this RP’s messages and saved records.";
const OLDER = "It contains the story as it was last loaded here, so your latest changes may be missing.";

/** Downloads the story as a file, and restores such a file as a separate story. */
export const storyBackups: Mount = (app, place) => {
  const { model } = app;
  // Null until a file has passed the check. While it is null, the summary is left out and the
  // restore button is disabled.
  let candidate: Candidate | null = null;

  const frame = moduleFrame(place, {
    prefix: "backup",
    screen: () => (model.isLocal ? ownBackups() : ACCOUNT_BACKUPS),
    // The downloads and checks aren't awaited, which is fine because runAndReport catches their
    // failures itself. Choosing a file only clicks the hidden input; the work goes on in
    // `changed`.
    pressed({ dataset: { act } }) {
      if (act === "download") void runAndReport(download);
      else if (act === "choose") place.querySelector<HTMLInputElement>("input[type=file]")?.click();
      else if (act === "restore" && candidate) askToRestore(candidate);
    },
    changed(field, isDone) {
      if (!isDone || !(field instanceof HTMLInputElement)) return;
      const file = field.files?.[0];
      // Without this, choosing the same file again after a failure would do nothing.
      field.value = "";
      // The earlier candidate goes before the new file is checked. If the new file is rejected,
      // nothing is left to restore, instead of a backup that the member no longer has in mind.
      candidate = null;
      frame.showNotice("");
      if (file) void runAndReport(() => checkBackup(file), "Backup rejected: ");
    },
  });

  const ownBackups = (): Markup => html`
    <div class="action-list">
      ${DOWNLOAD}
      ${button("choose", "image", "Choose backup file")}
      <input type="file" accept=".json,application/json" hidden>
    </div>
    ${
      candidate &&
      html`<section class="tile backup-summary">
        <h2>${candidate.title}</h2>
        <p>${candidate.counts}</p>
        <p class="muted">Includes private messages, manual corrections, locks and saved branch references.</p>
      </section>`
    }
    ${button("restore", "copy", "Restore as a separate RP", candidate === null)}
  `;

  // `failed` goes in front of the cause, so a rejected file reads “Backup rejected: ” and then the
  // reason. An empty result shows no notice.
  async function runAndReport(work: () => Promise<string>, failed = ""): Promise<void> {
    try {
      const result = await frame.runRequest(work);
      if (result) frame.showNotice(result);
    } catch (failure) {
      frame.showNotice(`${failed}${causeOf(failure, "Something went wrong. Please try again.")}`);
    }
  }

  async function download(): Promise<string> {
    frame.showNotice("Preparing your backup…");
    // The backup should also hold what was saved since the story was last read, here or on another device. If the
    // service can't be reached, the backup is made without that.
    await model.waitForWrites();
    // Both outcomes become a value, so a failed refresh doesn't end the download. It only adds the
    // sentence that recent changes may not be included.
    const isNewest = await model.refresh().then(
      () => true,
      () => false,
    );
    downloadFile("rerozora-rp-backup.json", JSON.stringify(model.exportBackup(), null, 2));
    return isNewest ? PREPARED : `${PREPARED} ${OLDER}`;
  }

  async function checkBackup(file: File): Promise<string> {
    // The size is checked before the text is read, so a huge file is never loaded or parsed.
    if (file.size > MAX_SIZE) throw new Error("Choose a backup under 20 MB.");
    // Text that isn't JSON or a backup that is refused throws here, before the assignment, and so
    // `candidate` stays null.
    candidate = candidateOf(model.validateBackup(JSON.parse(await file.text())));
    return "Backup validated. Review it before restoring.";
  }

  // Takes the backup out of the candidate at once, so what gets restored is what the question was
  // about, even if `candidate` changes later. The chat opens only after restoreBackup has
  // succeeded.
  function askToRestore({ backup }: Candidate): void {
    const dialog = {
      key: "restore",
      title: "Restore this backup?",
      text: "This creates a separate local RP and opens it. It will not replace or delete your current story.",
      body: () => html``,
      actions: () => html`<button type="submit" class="btn primary">Confirm</button>`,
      submit: () =>
        frame.runRequest(async () => {
          await model.restoreBackup(backup);
          app.navigate("chat");
        }),
    };
    frame.open(dialog);
  }

  // The first draw has to come last: for a local story, the screen calls ownBackups, a constant
  // that can't be used before its own line has run.
  frame.draw();
  return { update: frame.draw, destroy: frame.destroy };
};
