import type { FunctionsClient } from "@supabase/functions-js";
import type { RealtimeClient } from "@supabase/realtime-js";
import { onPageEvent } from "../../kit/events";
import type { Connection } from "../connection";
import type { Tokens } from "./tokens";

/**
 * The parts of the official client that only the phone and the social layer need: realtime channels, and the client's
 * own way to call functions.
 */
export interface LiveParts extends Pick<RealtimeClient, "channel" | "removeChannel"> {
  functions: Pick<FunctionsClient, "invoke">;
}

/** Loads the code of both parts. They always act as the member who is signed in at that moment. */
export async function liveParts(
  { url, publicKey }: Connection,
  tokens: Tokens,
  asMember: typeof fetch,
): Promise<LiveParts> {
  const [{ RealtimeClient }, { FunctionsClient }] = await Promise.all([
    import("@supabase/realtime-js"),
    import("@supabase/functions-js"),
  ]);
  const realtime = new RealtimeClient(`${url.replace(/^http/, "ws")}/realtime/v1`, {
    params: { apikey: publicKey },
    // `current` is null if another member signed in during the renewal. The channel then goes on as that member's.
    accessToken: async () => ((await tokens.current()) ?? tokens.validSession())?.access_token ?? publicKey,
  });
  // A channel that is joined without the token would receive none of the member's own events.
  await realtime.setAuth().catch(() => {});
  // The client picks up a renewed token with each heartbeat. After a change of member it must have the new one at once.
  onPageEvent("rerozora:session", () => void realtime.setAuth().catch(() => {}));
  return {
    channel: realtime.channel.bind(realtime),
    removeChannel: realtime.removeChannel.bind(realtime),
    functions: new FunctionsClient(`${url}/functions/v1`, { customFetch: asMember }),
  };
}
