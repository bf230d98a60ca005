/*
 * Merges three groups of operations into one adapter object. The people group gets both
 * transports, creations only the social one and conversations only the messaging one. A name
 * defined in two groups would take the later spread.
 */
import type { HostsOperations, SocialAdapter, SocialOperations } from "../data";
import type { RerozoraSocialApi } from "../transport/social-api";
import { liveConversations, type Messaging } from "./conversations";
import { liveCreations } from "./creations";
import { livePeople } from "./people";

export interface Transports {
  social: RerozoraSocialApi;
  messaging: Messaging;
}

/**
 * `listBlocked` and `unreadCounts` are optional here because the groups add them only when the
 * messaging transport has the methods behind them.
 */
type OfferedOperations = Omit<SocialOperations, keyof HostsOperations | "listBlocked" | "unreadCounts"> &
  Partial<SocialOperations>;

/** Connects the social layer to the service. */
export function createLiveAdapter({ social, messaging }: Transports): SocialAdapter {
  const impl: OfferedOperations = {
    ...livePeople(social, messaging),
    ...liveCreations(social),
    ...liveConversations(messaging),
  };
  const only = {
    report: ["conversation", "group"],
    setMemberRole: ["owner"],
    updateMyProfile: ["displayName", "handle", "bio", "website"],
  };
  return { name: "live", label: "Connected account", impl, only };
}
