/*
 * Decides what the member may do with a comment and offers it in a menu. A choice needs both the
 * comment's own permission and the support of the social layer. `hasCommentMenu` and `commentMenu`
 * share `choicesFor`, so the test for a menu button and the menu's entries follow the same rule.
 * Editing and deleting end with `changed`; reporting doesn't, as it leaves the comment alone.
 */
import { socialLayer } from "../data";
import { report } from "../kit/report";
import { confirm, menu, prompt } from "../kit/sheet";
import type { Comment } from "../records";

/**
 * Shared with the field for new comments, so that an edited comment may be as long as a new one.
 */
export const MAX_COMMENT_LENGTH = 2000;

const choicesFor = ({ permissions }: Comment) => {
  const layer = socialLayer();
  return {
    mayEdit: permissions.edit && layer.supports("editComment"),
    mayDelete: permissions.delete && layer.supports("deleteComment"),
    mayReport: permissions.report && layer.supports("report", "comment"),
  };
};

export const hasCommentMenu = (comment: Comment): boolean => Object.values(choicesFor(comment)).some(Boolean);

/** `changed` is called after the comment was edited or deleted. */
export function commentMenu(comment: Comment, changed: () => Promise<void>): void {
  const { id, body } = comment;
  const { mayEdit, mayDelete, mayReport } = choicesFor(comment);

  async function edit(): Promise<void> {
    const text = await prompt({
      title: "Edit comment",
      label: "Comment",
      value: body,
      max: MAX_COMMENT_LENGTH,
      multiline: true,
      save: (text) => socialLayer().editComment(id, text),
    });
    // The prompt itself saves through `save`. If it gives back no text, nothing is loaded again.
    if (text) await changed();
  }

  async function remove(): Promise<void> {
    const question = { title: "Delete comment?", body: "This can’t be undone.", confirmLabel: "Delete", danger: true };
    if (!(await confirm(question))) return;
    await socialLayer().deleteComment(id);
    await changed();
  }

  void menu("Comment", [
    mayEdit && { label: "Edit comment", icon: "edit", run: edit },
    mayDelete && { label: "Delete comment", icon: "delete", danger: true, run: remove },
    mayReport && {
      label: "Report comment",
      icon: "privacy_safety",
      danger: true,
      run: () => report("comment", id, "comment"),
    },
  ]);
}
