/*
 * Answers requests for files from three sources: rows in the database, pictures on disk and
 * generated text. The first part of the path chooses the source, and each source ends either in
 * fileAnswer or in a notFound error.
 */
import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import type { Answer, Area, Call } from "../call";
import { uuid } from "../input";
import { notesPage } from "../library/research";
import { projectFile } from "../project";
import { notFound } from "../refusal";

const TYPES: Record<string, string> = {
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".webp": "image/webp",
};

/**
 * Files for everyone who has the address: `pictures/` has uploads, `library/` the library's own pictures, `research/`
 * the sample notes.
 */
export const storageArea: Area = {
  prefix: "/storage/v1/",
  name: ({ path }) => `storage/${path}`,
  work: ({ path, sql }) => {
    // "library/wren.png" gives the folder "library" and the file "wren.png". Further parts are
    // ignored, and an unknown folder is treated like uploads.
    const [folder, file = ""] = path.split("/");
    if (folder === "research") return sampleNotes(file);
    return folder === "library" ? libraryPicture(file) : uploadedPicture(sql, file);
  },
  failure: ({ message }) => ({ message }),
};

async function uploadedPicture(sql: Call["sql"], id: string): Promise<Answer> {
  const picture = await sql.row<{ content_type: string; bytes: Uint8Array }>(
    "select content_type, bytes from images where id = $1",
    [uuid(id)],
  );
  if (!picture) throw notFound();
  return fileAnswer(picture.content_type, picture.bytes);
}

async function libraryPicture(file: string): Promise<Answer> {
  const type = TYPES[extname(file)];
  // Allows one dot and no slash, so the path stays inside the pictures folder: "wren.png" passes,
  // "../wren.png" doesn't.
  if (!type || !/^[\w-]+\.\w+$/.test(file)) throw notFound();
  // A file that can't be read counts as missing.
  const bytes = await readFile(projectFile(`seeds/library/pictures/${file}`)).catch(() => null);
  if (!bytes) throw notFound();
  return fileAnswer(type, bytes);
}

async function sampleNotes(name: string): Promise<Answer> {
  const page = notesPage(name);
  if (!page) throw notFound();
  // The text has to become bytes, because send would write a string as JSON and replace the
  // content type.
  return fileAnswer("text/plain; charset=utf-8", Buffer.from(page));
}

/** With `nosniff`, the browser never runs an upload as a page, whatever the upload really contains. */
function fileAnswer(type: string, body: Uint8Array): Answer {
  const headers = { "Content-Type": type, "X-Content-Type-Options": "nosniff", "Cache-Control": "max-age=86400" };
  return { status: 200, headers, body };
}
