import type { FunctionsClient } from "@supabase/functions-js";
import type { RealtimeClient } from "@supabase/realtime-js";
import { hear } from "../../kit/events";
import type { Connection } from "../connection";
import type { Tokens } from "./tokens";

/** What only the phone and the social layer need of the official client: channels, and functions in its own manner. */
export interface LiveParts extends Pick<RealtimeClient, "channel" | "removeChannel"> {
  functions: Pick<FunctionsClient, "invoke">;
}

/** Their code comes when a page first asks for it. Both act as whoever is signed in at the moment. */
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
    // Unlike a question, a channel is that of whoever has signed in meanwhile.
    accessToken: async () => ((await tokens.current()) ?? tokens.good())?.access_token ?? publicKey,
  });
  // A channel that is joined before the token is there would hear nothing of its member's.
  await realtime.setAuth().catch(() => {});
  // A renewed token is asked for with every heartbeat; another member's at once.
  hear("rerozora:session", () => void realtime.setAuth().catch(() => {}));
  return {
    channel: realtime.channel.bind(realtime),
    removeChannel: realtime.removeChannel.bind(realtime),
    functions: new FunctionsClient(`${url}/functions/v1`, { customFetch: asMember }),
  };
}
