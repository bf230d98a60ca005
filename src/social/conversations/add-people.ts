import { normalizeError } from "../contracts";
import { socialLayer } from "../data";
import { sheet } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation, ProfileSummary } from "../records";
import { pickPeople } from "./people-picker";

/** Answers whether anybody was invited. Who has declined can't be: no invitation would reach them. */
export async function addPeople({ id, participants }: Conversation, me: string): Promise<boolean> {
  const chosen = new Map<string, ProfileSummary>();
  const without = new Set(participants.filter(({ state }) => state !== "removed").map(({ userId }) => userId));
  let refused: string[] = [];
  let isAnybodyInvited = false;
  const isInvited = await sheet<true>({
    title: "Add people",
    body: pickPeople({ me, without }, chosen),
    actions: [
      { label: "Cancel", cancel: true },
      {
        label: "Send invitations",
        look: "primary",
        run: async () => chosen.size > 0 && invite(),
      },
    ],
  });
  if (isInvited)
    toast(refused.length > 0 ? `Invitations sent, but not to ${refused.join(", ")}.` : "Invitations sent.");
  return isAnybodyInvited;

  /** One who can't be invited keeps nobody else out. Without a connection nobody knows, and all are asked again. */
  async function invite(): Promise<true> {
    let failure: unknown;
    refused = [];
    for (const [member, { handle }] of chosen) {
      try {
        await socialLayer().addMembers(id, [member]);
        isAnybodyInvited = true;
      } catch (why) {
        if (["OFFLINE", "NETWORK"].includes(normalizeError(why).code)) throw why;
        failure = why;
        refused.push(`@${handle}`);
      }
    }
    if (refused.length === chosen.size) throw failure;
    return true;
  }
}
