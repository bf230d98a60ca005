import { normalizeError, SocialError } from "../contracts";
import { socialLayer } from "../data";
import { sheet } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation, ProfileSummary } from "../records";
import { pickPeople } from "./people-picker";

/**
 * Returns whether anybody was invited. People who have declined aren't offered, since a new invitation wouldn't reach
 * them.
 */
export async function addPeople({ id, participants }: Conversation, me: string): Promise<boolean> {
  const chosen = new Map<string, ProfileSummary>();
  const without = new Set(participants.filter(({ state }) => state !== "removed").map(({ userId }) => userId));
  const invited = new Set<string>();
  let refused = "";
  const isSent = await sheet<true>({
    title: "Add people",
    body: pickPeople({ me, without }, chosen),
    actions: [
      { label: "Cancel", cancel: true },
      { label: "Send invitations", look: "primary", run: async () => chosen.size > 0 && invite() },
    ],
  });
  if (isSent) toast(refused ? `Invitations sent, except to ${refused}.` : "Invitations sent.");
  return invited.size > 0;

  /**
   * Invites one by one, so that a person who can't be invited doesn't stop the others. After a lost connection, the
   * next press goes on with those who are left.
   */
  async function invite(): Promise<true> {
    const handles: string[] = [];
    for (const [member, { handle }] of chosen) {
      if (invited.has(member)) continue;
      try {
        await socialLayer().addMembers(id, [member]);
        invited.add(member);
      } catch (failure) {
        if (["OFFLINE", "NETWORK", "RATE_LIMITED"].includes(normalizeError(failure).code)) throw failure;
        handles.push(`@${handle}`);
      }
    }
    refused = handles.join(", ");
    if (handles.length === chosen.size) throw new SocialError("VALIDATION", `${refused} can’t be invited.`);
    return true;
  }
}
