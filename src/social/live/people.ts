/*
 * Looks up, changes and relates member profiles, combining three sources: the social transport for
 * profiles and follows, the messaging transport for blocks and direct conversations, and the
 * published account backend for private texts and edits. `getProfile` is the central reader, and
 * `updateMyProfile` ends with it to return the saved state. Backend access depends on the
 * signed-in user matching the member's id wherever profile texts are read or written.
 */
import { isUuid } from "../../kit/ids";
import { findPublished } from "../../kit/publish";
import { checkHandle, loadProfile, type PublicProfile, saveProfile } from "../../service/account";
import { SocialError } from "../contracts";
import type { SocialOperations } from "../data";
import type { FollowRelationship, PublicUserProfile } from "../records";
import type { RerozoraSocialApi } from "../transport/social-api";
import { done, singlePage } from "./answers";
import type { Messaging } from "./conversations";
import { personOf, summaryOf } from "./records";

/** Profiles, follows and blocks. */
export function livePeople(social: RerozoraSocialApi, messaging: Messaging) {
  // A valid UUID is returned without asking the service. Text of 36 hex digits and hyphens that
  // `isUuid` rejects counts as not found without a lookup, and everything else is looked up as a
  // handle.
  async function memberId(idOrHandle: string): Promise<string> {
    if (isUuid(idOrHandle)) return idOrHandle;
    const found = /^[\da-f-]{36}$/i.test(idOrHandle) ? null : await social.lookupHandle(idOrHandle);
    if (!found) throw new SocialError("NOT_FOUND");
    return found.user_id;
  }

  async function getProfile(idOrHandle: string): Promise<PublicUserProfile> {
    const id = await memberId(idOrHandle);
    const me = await social.me();
    // The last two entries exclude each other: private texts are loaded only for the member's own
    // profile, and a direct conversation is sought only with someone else. Without `directWith`,
    // `canMessage` falls back to "request".
    const [people, follows, blocks, own, conversation] = await Promise.all([
      social.profiles([id]),
      social.followState(id),
      messaging.blocks?.(),
      id === me ? ownTexts(me) : null,
      id === me ? null : messaging.directWith?.(id),
    ]);
    const row = people.get(id);
    // A UUID passes `memberId` unchecked, so this is where an id without a visible profile is
    // caught.
    if (!row) throw new SocialError("NOT_FOUND");
    return {
      ...summaryOf(row),
      bio: own?.bio || null,
      website: own?.site || null,
      isBioPrivate: true,
      visibility: "public",
      counts: { followers: follows.followers, following: follows.following, characters: null, scenarios: null },
      relationship: {
        isSelf: id === me,
        following: follows.isFollowing ? "following" : "none",
        followsYou: false,
        blockedByMe: blocks?.has(id) ?? false,
        blockedMe: false,
        canMessage: conversation ? "direct" : "request",
        canViewContent: true,
      },
    };
  }

  // Handles both directions. The status comes from reading the follow state after the change, so
  // it shows what the service holds and not merely what was asked for.
  async function follow(id: string, isWanted: boolean): Promise<FollowRelationship> {
    await social.setFollow(id, isWanted);
    const { isFollowing } = await social.followState(id);
    const status = isFollowing ? "following" : "none";
    return { followerId: await social.me(), followedId: id, status, createdAt: null };
  }

  // Goes through the ids rather than the profiles, so a blocked person whose profile is missing is
  // still listed, as "Member", and can be unblocked.
  async function listBlocked() {
    const ids = [...((await messaging.blocks?.()) ?? [])];
    const people = await messaging.profiles(ids);
    return singlePage(ids.map((id) => personOf(people.get(id), id, "Member")));
  }

  return {
    async session() {
      const userId = await messaging.me();
      const profiles = await messaging.profiles([userId]);
      return { userId, profile: personOf(profiles.get(userId), userId, "You") };
    },
    getProfile,
    async updateMyProfile({ displayName, handle, bio, website }) {
      const backend = findPublished("RerozoraBackend");
      const me = await social.me();
      // The profile is saved through the account's own connection, which may belong to another member by now.
      if (!backend || backend.user()?.id !== me) throw new SocialError("NOT_CONNECTED");
      // The account layer uses other field names: `displayName` is saved as `name` and `website`
      // as `site`.
      await saveProfile(backend, { name: displayName, handle, bio, site: website });
      return getProfile(me);
    },
    // Needs a connected backend but, unlike saving, no match between its user and the member.
    async checkHandle(handle) {
      const backend = findPublished("RerozoraBackend");
      if (!backend) throw new SocialError("NOT_CONNECTED");
      return checkHandle(backend, handle);
    },
    follow: (id) => follow(id, true),
    unfollow: (id) => follow(id, false),
    searchPeople: async (query) => singlePage((await messaging.searchProfiles(query)).map(summaryOf)),
    block: (id) => done(messaging.block(id)),
    unblock: (id) => done(messaging.unblock(id)),
    ...(messaging.blocks && { listBlocked }),
  } satisfies Partial<SocialOperations>;
}

/** The service stores biographies and links only in the members' own accounts, where others can't read them. */
async function ownTexts(me: string): Promise<PublicProfile | null> {
  // A missing backend or a different signed-in user gives null, so the profile still loads, with
  // an empty biography and website. A failure inside `loadProfile` makes `getProfile` fail.
  const backend = findPublished("RerozoraBackend");
  return backend?.user()?.id === me ? loadProfile(backend) : null;
}
