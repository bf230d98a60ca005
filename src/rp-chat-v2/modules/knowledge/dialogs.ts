/*
 * Describes the knowledge dialogs as data; knowledge.ts opens them and supplies the work behind
 * their buttons. The editor takes its fields from outside and checks the title, while the deletion
 * and autofill dialogs share one helper that gives them no fields and a single confirming button.
 */
import { isolateBidi } from "../../../kit/bidi";
import { html } from "../../../kit/html";
import { editorKey } from "../frame/field-values";
import type { FormDialog } from "../frame/form-dialog";
import { storyOrStandalone } from "../frame/story-or-standalone";
import type { KnowledgeItem } from "./records";

/** The editor for an entry, or for a new one if none is opened. */
export const knowledgeEditor = (opened: KnowledgeItem | null, body: FormDialog["body"]): FormDialog => ({
  key: opened ? editorKey(opened.id, opened.title) : "new",
  eyebrow: "WORLD BIBLE · KNOWLEDGE",
  title: opened ? "Edit knowledge entry" : "Add knowledge entry",
  text: "Record established knowledge without converting a character's beliefs into truth.",
  body,
  // Looks at all values of the form rather than at the changed ones, so an untouched title still
  // counts. A title of nothing but spaces trims to an empty string and gives the message.
  missing: (_typed, { title }) =>
    title?.[0]?.trim() ? null : { message: "Please give this entry a title.", field: "title" },
  actions: () =>
    html`<button type="submit" class="btn primary skt-primary">${opened ? "Save Changes" : "Create Entry"}</button>`,
});

const question = (asked: Pick<FormDialog, "key" | "title" | "text" | "isDestructive">, label: string): FormDialog => ({
  ...asked,
  eyebrow: "WORLD BIBLE",
  body: () => html``,
  actions: () =>
    html`<button type="submit" class="btn ${asked.isDestructive ? "danger" : "primary"}" data-confirm>${label}</button>`,
});

export function removalQuestion({ id, title, restricted }: KnowledgeItem): FormDialog {
  const after = storyOrStandalone(
    "This can’t be undone.",
    "This action is sent to the host and should preserve its audit history.",
  );
  // The title of a restricted entry stays out of the question, which would otherwise give it away.
  // Other titles are isolated so that right-to-left text cannot reorder the words around them.
  const text = `Delete ${restricted ? "this restricted entry" : isolateBidi(title)}? ${after}`;
  return question({ key: `delete:${id}`, title: "Delete entry?", text, isDestructive: true }, "Delete");
}

const FILLS = {
  missing: {
    title: "Autofill Missing Knowledge",
    text: "Fill missing information on this page only. This never launches a global RP autofill.",
  },
  rebuild: {
    title: "Rebuild Knowledge & Theories",
    text: "Reprocess only Knowledge & Theories from accepted canonical RP evidence. Respect locks; do not rewrite other categories.",
  },
};

export const fillQuestion = (mode: keyof typeof FILLS): FormDialog =>
  question({ key: mode, ...FILLS[mode] }, "Run Category Only");
