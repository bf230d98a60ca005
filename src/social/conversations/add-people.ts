import { socialLayer } from "../data";
import { sheet } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation, ProfileSummary } from "../records";
import { pickPeople } from "./people-picker";

/** Answers whether anybody was invited. Who has declined can't be: no invitation would reach them. */
export async function addPeople({ id, participants }: Conversation, me: string): Promise<boolean> {
  const chosen = new Map<string, ProfileSummary>();
  const without = new Set(participants.filter(({ state }) => state !== "removed").map(({ userId }) => userId));
  const isInvited = await sheet<true>({
    title: "Add people",
    body: pickPeople({ me, without }, chosen),
    actions: [
      { label: "Cancel", cancel: true },
      {
        label: "Send invitations",
        look: "primary",
        run: async () => chosen.size > 0 && socialLayer().addMembers(id, [...chosen.keys()]),
      },
    ],
  });
  if (isInvited) toast("Invitations sent.");
  return isInvited === true;
}
