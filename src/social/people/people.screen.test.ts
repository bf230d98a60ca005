/*
 * Runs the screens for profiles, feeds, comments, search and settings in a real document against
 * small fake services, and checks what a member sees and what the service receives. Each screen
 * test hands `show` the operations its view needs; `show` installs them in the social layer,
 * mounts the view in a new element and returns that element. Tests then press buttons by their
 * text, type into fields and poll until the expected toast, call or content appears, since views
 * finish their work asynchronously. `hubState` stands for the hub around a view and is reset after
 * each test together with the document. Two tests need no view, because they call `patchOf` and
 * `safePreview` directly, and the push test drives its object through a fake Android bridge.
 */
import { afterEach, beforeAll, expect, type Mock, test, vi } from "vitest";
import { SocialError } from "../contracts";
import { type SocialOperations, socialData, socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import type { ViewName } from "../hub/sections";
import type { HubContext, SocialView } from "../hub/view";
import { safePreview } from "../profile-share";
import { createSocialPush } from "../push";
import type { ActivityEvent, Comment, Page, ProfileSummary, PublicUserProfile } from "../records";
import { blocked } from "./blocked";
import { discover } from "./discover";
import { editProfile } from "./edit-profile";
import { feed } from "./feed";
import { followRequests } from "./follow-requests";
import { likesAndComments } from "./likes-and-comments";
import { notificationPreferences } from "./notification-preferences";
import { notifications } from "./notifications";
import { privacy } from "./privacy";
import { profile } from "./profile";
import { type EditedProfile, patchOf } from "./profile-patch";

const ana: ProfileSummary = { id: "a", handle: "ana", displayName: "Ana", avatarUrl: null, isCreator: false };
const singlePage = <Item>(items: Item[]): Page<Item> => ({ items, nextCursor: null });
/**
 * `more` is spread last, so a test can replace any field, but it replaces `counts` or
 * `relationship` as a whole. `isSelf` follows from the id: a person with id "a" is the signed-in
 * member, and one with id "b" is somebody else.
 */
const profileOf = (person: ProfileSummary, more: Partial<PublicUserProfile> = {}): PublicUserProfile => ({
  ...person,
  bio: null,
  website: null,
  visibility: "public",
  counts: { followers: 0, following: 0, characters: null, scenarios: null },
  relationship: {
    isSelf: person.id === "a",
    following: "none",
    followsYou: false,
    blockedByMe: false,
    blockedMe: false,
    canMessage: "request",
    canViewContent: true,
  },
  ...more,
});

/**
 * `went` collects the address of each navigation in order, and `isHere` tells a view whether the
 * member is still on it. Both are read when they are needed, so a test can change `isHere` while a
 * view is waiting for an answer.
 */
const hubState = { went: [] as string[], isHere: true };

/**
 * Calling this twice in a test leaves the earlier element in the document beside the new one. That
 * imitates opening a screen again, so anything that reappears in the second element was kept
 * outside the first.
 */
async function show(
  view: SocialView,
  impl: Partial<SocialOperations>,
  params: Record<string, string> = {},
): Promise<HTMLElement> {
  // The operations must be in place before the view runs, because views ask the social layer for
  // data while they are being mounted.
  socialLayer().use({ name: "preview", label: "", impl });
  const place = document.createElement("div");
  document.body.append(place);
  const hub: HubContext = {
    session: { userId: "a", profile: ana },
    isHere: () => hubState.isHere,
    nav: { go: (name: ViewName, given) => void hubState.went.push(hubQuery(name, given)), back() {} },
    // The other hub functions do nothing. In particular, `refresh` doesn't draw the view again, so
    // a test sees just what the view did by itself.
    setTitle() {},
    setChrome() {},
    setParam() {},
    refresh: async () => {},
    updateBadges() {},
  };
  await view(place, params, hub);
  return place;
}

/**
 * Gives undefined while no toast is shown. It looks in the whole document, because toasts aren't
 * necessarily inside the view's element.
 */
const toast = () => document.querySelector(".toast-line")?.textContent;
/**
 * The text must match exactly once trimmed, so "Post" doesn't find "Posted". If no button matches,
 * nothing is pressed and no error is thrown; a misspelt name shows up only when a later
 * expectation fails.
 */
const press = (place: HTMLElement, name: string) =>
  [...place.querySelectorAll("button")].find(({ textContent }) => textContent?.trim() === name)?.click();
/**
 * Presses until `call` is made. Presses are ignored for a moment after a row was removed, even if that happened in
 * another test.
 */
const pressUntilCalled = (call: Mock, pressRow: () => void) => () => {
  // Polling runs this function again and again. Once the call is recorded, no further press is
  // made, so the list that is compared keeps its single entry.
  if (call.mock.calls.length === 0) pressRow();
  return call.mock.calls;
};
/**
 * Accepts null and undefined so that the result of `querySelector` can be passed directly, and
 * throws for them instead of letting the test continue without its input.
 */
const type = (field: HTMLInputElement | HTMLTextAreaElement | null | undefined, text: string) => {
  if (!field) throw new Error("There is no such field.");
  field.value = text;
  // Assigning `value` from a script fires no event, so the view wouldn't notice the text. The
  // event bubbles in order to reach listeners on an ancestor of the field too.
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
};

beforeAll(socialData);
afterEach(() => {
  document.body.replaceChildren();
  // The object is changed in place because it is a constant that the hubs made by `show` refer to.
  // `went` gets a new array, so addresses from one test can't be counted in the next.
  Object.assign(hubState, { went: [], isHere: true });
});

test("a half-written comment comes back, unless it was posted after all", async () => {
  // The fake service returns this same array each time, so a comment pushed later is part of the
  // answer when the view is next opened.
  const comments: Comment[] = [];
  const open = () =>
    show((place) => likesAndComments(place, { contentId: "c" }).then(() => undefined), {
      session: async () => ({ userId: "a", profile: ana }),
      getLikes: async (contentId) => ({ contentId, count: 0, likedByMe: false }),
      listComments: async () => singlePage(comments),
    });
  type((await open()).querySelector("textarea"), "I love ");
  const again = (await open()).querySelector("textarea");
  expect(again?.value).toBe("I love ");
  type(again, "I love it.");
  const permissions = { edit: false, delete: false, report: false };
  const mine = { author: ana, body: "I love it.", createdAt: "2026-05-01T12:00:00Z", editedAt: null, permissions };
  // The list now holds a comment by Ana with the same text as the draft, as if the post had
  // arrived without its answer coming back. The next field must therefore start empty, or she
  // might post it twice.
  comments.push({ ...mine, id: "1", contentId: "c" });
  expect((await open()).querySelector("textarea")?.value).toBe("");
});

test("a profile that is saved late doesn't restart the hub if the member has already left the editor", async () => {
  // Replaced by the function that completes the save as soon as the editor calls
  // `updateMyProfile`. Until then the save can't finish, which gives the test time to leave the
  // editor.
  let answer = () => {};
  const place = await show(editProfile, {
    getProfile: async () => profileOf(ana),
    updateMyProfile: () =>
      new Promise((done) => {
        answer = () => done(profileOf(ana));
      }),
  });
  press(place, "Save profile");
  // Leaving must happen while the save is running, so the test waits for the busy mark before it
  // changes `isHere`.
  await expect.poll(() => place.querySelector("[data-busy]")).not.toBeNull();
  hubState.isHere = false;
  const received = vi.fn();
  // Registered after `show`, so that installing the fake service there can't be counted as a
  // change caused by the save.
  socialLayer().onChange(received);
  answer();
  // The busy mark disappears once the editor has dealt with the answer. Checking `received`
  // earlier would prove nothing, as the call might still have been on its way.
  await expect.poll(() => place.querySelector("[data-busy]")).toBeNull();
  expect(toast()).toBe("Profile saved.");
  expect(received).not.toHaveBeenCalled();
});

test("a comment that the service refuses stays in the field", async () => {
  const place = await show((area) => likesAndComments(area, { contentId: "refused" }).then(() => undefined), {
    session: async () => ({ userId: "a", profile: ana }),
    getLikes: async (contentId) => ({ contentId, count: 0, likedByMe: false }),
    listComments: async () => singlePage([]),
    // An async method that throws returns a rejected promise, just as a refused request does.
    async addComment() {
      throw new SocialError("RATE_LIMITED");
    },
  });
  // The same element is read again at the end, so the last expectation covers the field the member
  // typed into and not a redrawn one.
  const field = place.querySelector("textarea");
  type(field, "I love it.");
  press(place, "Post");
  await expect.poll(toast).toBe("You’re doing that too quickly. Please wait a moment.");
  expect(field?.value).toBe("I love it.");
});

test("a lost comment stays in the field, even if an older one says the same and none were loaded", async () => {
  const permissions = { edit: false, delete: false, report: false };
  const mine = { author: ana, body: "❤️", createdAt: "2026-05-01T12:00:00Z", editedAt: null, permissions };
  const lost = new SocialError("NETWORK");
  // Its usual answer is one older comment that has the same author and text as the one about to be
  // posted.
  const listComments = vi.fn(async () => singlePage([{ ...mine, id: "1", contentId: "lost" }]));
  const addComment = vi.fn(() => Promise.reject(lost));
  // Only the first call fails, so the view opens without having seen the older comment. If it
  // lists the comments again after the failed post, it finds "❤️" there and must not take that for
  // the lost one.
  listComments.mockRejectedValueOnce(lost);
  const place = await show((area) => likesAndComments(area, { contentId: "lost" }).then(() => undefined), {
    session: async () => ({ userId: "a", profile: ana }),
    getLikes: async (contentId) => ({ contentId, count: 0, likedByMe: false }),
    listComments,
    addComment,
  });
  const field = place.querySelector("textarea");
  type(field, "❤️");
  press(place, "Post");
  await expect.poll(toast).toBe("REROZORA couldn’t reach the server. Please try again.");
  // The view must not send the comment a second time by itself, because the member still has the
  // text and can decide to try again.
  expect(addComment).toHaveBeenCalledOnce();
  expect(field?.value).toBe("❤️");
});

test("the results of the latest search are shown, however late an earlier one answers", async () => {
  // Holds the function that answers each search, by its text, so the test decides in which order
  // the answers arrive.
  const answers = new Map<string, (page: Page<ProfileSummary>) => void>();
  const place = await show(
    discover,
    { searchPeople: (text) => new Promise((done) => answers.set(text, done)) },
    { q: "an", cat: "people" },
  );
  type(place.querySelector("input"), "ana");
  // The map keeps the order of insertion, so this also proves that "an" from the address was
  // searched before the typed "ana". Both searches are now open.
  await expect.poll(() => [...answers.keys()]).toEqual(["an", "ana"]);
  answers.get("ana")?.(singlePage([ana]));
  // The older search answers last. Its person is called "Anselm", which doesn't contain "Ana", so
  // the two results can't be confused in the expectations below.
  answers.get("an")?.(singlePage([{ ...ana, id: "x", displayName: "Anselm" }]));
  await expect.poll(() => place.querySelector(".social-results")?.textContent).toContain("Ana");
  expect(place.textContent).not.toContain("Anselm");
});

test("a feed stays if its next page fails, and the focus moves to the first new item when the page loads", async () => {
  let isBroken = true;
  // The id decides the visibility: "hidden" makes a private creation and other ids make public
  // ones.
  const event = (id: string): ActivityEvent => ({
    id,
    type: "published_character",
    actor: { ...ana, displayName: `Author ${id}` },
    creation: {
      id,
      type: "character",
      title: id,
      artworkUrl: null,
      summary: null,
      creatorId: "b",
      visibility: id === "hidden" ? "private" : "public",
      status: "published",
      playEligible: true,
      rating: "general",
      detailUrl: null,
    },
    createdAt: "2026-05-01T12:00:00Z",
    likes: null,
    commentCount: null,
  });
  const place = await show(feed, {
    async listActivity(_of, cursor) {
      // The first page has two events but only one that may be shown, so the expected authors are
      // just "Author 1". The cursor makes the view offer a next page.
      if (!cursor) return { items: [event("1"), event("hidden")], nextCursor: "next" };
      if (isBroken) throw new SocialError("NETWORK");
      return singlePage([event("2")]);
    },
  });
  const authors = () => [...place.querySelectorAll(".social-event-actor strong")].map(({ textContent }) => textContent);
  // Looks the button up each time, since the view may have replaced or removed it after a page was
  // loaded.
  const more = () => place.querySelector<HTMLElement>(".social-more button");
  // `click()` doesn't move the focus as a real press can, so the button is focused first. The test
  // can then follow where the focus goes when the new items arrive.
  more()?.focus();
  more()?.click();
  await expect.poll(() => toast()).toBe("REROZORA couldn’t reach the server. Please try again.");
  expect(authors()).toEqual(["Author 1"]);
  isBroken = false;
  more()?.click();
  await expect.poll(() => authors()).toEqual(["Author 1", "Author 2"]);
  expect(document.activeElement?.ariaLabel).toBe("Open profile of Author 2");
  // The second page has no next cursor, so there is nothing more to load and the button must be
  // gone.
  expect(more()).toBeNull();
});

/** Presses each setting that is off. Returns what each one sent, by its label. */
async function sentBy(place: HTMLElement, update: ReturnType<typeof vi.fn>): Promise<Record<string, unknown>> {
  const sent: Record<string, unknown> = {};
  // `querySelectorAll` returns a fixed list, so the settings are chosen before the first click.
  // Pressing "Followers only" unchecks "Public", but "Public" isn't added to the list and pressed
  // as well.
  for (const setting of place.querySelectorAll<HTMLInputElement>(".social-setting input:not(:checked)")) {
    setting.click();
    // Waits for this setting's own call before the next one is pressed. Together with `mockClear`
    // below, this ties each call to one label.
    await expect.poll(() => update).toHaveBeenCalledOnce();
    // The first child of the span is the label's text. A note follows it in a `small` element and
    // is left out, so the key is "Private" without "Only your handle and picture are visible".
    sent[setting.labels?.[0]?.querySelector("span")?.firstChild?.textContent ?? ""] = update.mock.lastCall?.[0];
    update.mockClear();
  }
  return sent;
}

test("each privacy and notification setting saves what its label says", async () => {
  const updatePrivacy = vi.fn(async () => ({}));
  // The switches all start off, so `sentBy` presses each of them. Of the radio buttons, "Public"
  // and "Everyone" are already checked and therefore don't appear in the expected result.
  const choices = await show(privacy, {
    getPrivacy: async () => ({
      profileVisibility: "public",
      whoCanMessage: "everyone",
      allowMessageRequests: false,
      requireFollowApproval: false,
      showFollowLists: false,
      showActivity: false,
    }),
    updatePrivacy,
  });
  // Each patch holds one key. "Followers only" and "People you follow back" both send "followers",
  // so the key is what tells these two settings apart.
  expect(await sentBy(choices, updatePrivacy)).toEqual({
    "Followers only": { profileVisibility: "followers" },
    Private: { profileVisibility: "private" },
    "People you follow back": { whoCanMessage: "followers" },
    Nobody: { whoCanMessage: "nobody" },
    "Allow message requests": { allowMessageRequests: true },
    "Approve new followers": { requireFollowApproval: true },
    "Show followers & following lists": { showFollowLists: true },
    "Show creator activity on your profile": { showActivity: true },
  });

  const updateNotificationPrefs = vi.fn(async () => {});
  const kinds = await show(notificationPreferences, {
    getNotificationPrefs: async () => ({
      messages: false,
      groupMessages: false,
      messageRequests: false,
      followers: false,
      comments: false,
      likes: false,
      followedCreations: false,
    }),
    updateNotificationPrefs,
  });
  expect(await sentBy(kinds, updateNotificationPrefs)).toEqual({
    "New private messages": { messages: true },
    "New group messages": { groupMessages: true },
    "Message requests & group invitations": { messageRequests: true },
    "New followers & follow requests": { followers: true },
    "Comments on your creations": { comments: true },
    "Likes on your creations": { likes: true },
    "New creations from people you follow": { followedCreations: true },
  });
});

test("a setting that can't be saved goes back to its old value", async () => {
  // `as const` keeps the literal types. Without it the two choices would widen to `string` and no
  // longer fit the preferences.
  const stored = { profileVisibility: "public", whoCanMessage: "everyone", showActivity: true } as const;
  const place = await show(privacy, {
    getPrivacy: async () => ({
      ...stored,
      allowMessageRequests: true,
      requireFollowApproval: false,
      showFollowLists: true,
    }),
    updatePrivacy: async () => {
      throw new SocialError("RATE_LIMITED");
    },
  });
  place.querySelector<HTMLInputElement>("[value=nobody]")?.click();
  // This switch starts on, so the click turns it off. Both changes are refused, which covers the
  // separate ways in which radio buttons and switches are put back.
  place.querySelector<HTMLInputElement>("[name=showActivity]")?.click();
  await expect.poll(toast).toBe("You’re doing that too quickly. Please wait a moment.");
  await expect
    .poll(() => place.querySelector<HTMLInputElement>("[name=whoCanMessage]:checked")?.value)
    .toBe("everyone");
  await expect.poll(() => place.querySelector<HTMLInputElement>("[name=showActivity]")?.checked).toBe(true);
});

test("only the changed fields of a profile are sent", () => {
  const before: EditedProfile = { displayName: "Ana", handle: "ana", bio: "Wells.", website: null, avatarUrl: null };
  // A text field can't hold null, so a missing website is shown as "". The first expectation makes
  // sure that this difference alone isn't sent as a change.
  const shown = { displayName: "Ana", handle: "ana", bio: "Wells.", website: "", avatarUrl: null };
  expect(patchOf(before, shown)).toEqual({});
  for (const field of Object.keys(shown)) {
    expect(patchOf(before, { ...shown, [field]: "new" })).toEqual({ [field]: "new" });
  }
});

test("Unblock ends the block", async () => {
  const unblock = vi.fn(async () => true as const);
  // The two rows differ only in their id. Pressing the last button must send "b", which proves
  // that a row acts on its own person and not on the first one.
  const place = await show(blocked, { listBlocked: async () => singlePage([ana, { ...ana, id: "b" }]), unblock });
  const pressLast = () => [...place.querySelectorAll("button")].at(-1)?.click();
  await expect.poll(pressUntilCalled(unblock, pressLast)).toEqual([["b"]]);
});

test.each([
  ["Accept", true],
  ["Decline", false],
])("%s answers the follow request in its row", async (name, isAccepted) => {
  const from = { ...ana, id: "b", handle: "ben" };
  const respondFollowRequest = vi.fn(async () => true as const);
  // The request's id "r1" differs from the person's id "b", so the expected call shows that the
  // answer names the request.
  const listFollowRequests = async () => singlePage([{ id: "r1", from, createdAt: "2026-05-01T12:00:00Z" }]);
  const place = await show(followRequests, { listFollowRequests, respondFollowRequest });
  await expect.poll(pressUntilCalled(respondFollowRequest, () => press(place, name))).toEqual([["r1", isAccepted]]);
});

// The five alerts have the same type, actor and target id, so the kind of target alone decides the
// address. For a profile the address names the actor "a" and not the target's "1", and the two
// request lists need no id.
test("each alert opens what it is about", async () => {
  const targets = ["conversation", "profile", "creation", "requests", "follow_requests"] as const;
  const place = await show(notifications, {
    listNotifications: async () =>
      singlePage(
        targets.map((kind) => ({
          id: kind,
          type: "new_message",
          actor: ana,
          text: "did something",
          target: { kind, id: "1" },
          createdAt: "2026-05-01T12:00:00Z",
          readAt: "2026-05-01T12:00:00Z",
        })),
      ),
  });
  for (const row of place.querySelectorAll<HTMLElement>("li button")) row.click();
  await expect
    .poll(() => hubState.went)
    .toEqual([
      "?view=thread&id=1",
      "?view=profile&user=a",
      "?view=creation&id=1",
      "?view=requests",
      "?view=follow-requests",
    ]);
});

test("an unsaved change comes back, unless the saved profile has changed since", async () => {
  let bio = "Wells.";
  // `bio` is read at the time of each call, so assigning it later acts like a change made to the
  // saved profile elsewhere.
  const impl = { getProfile: async () => profileOf(ana, { bio }) };
  const field = async () => (await show(editProfile, impl)).querySelector<HTMLTextAreaElement>("[name=bio]");
  type(await field(), "Wells, and lamps.");
  expect((await field())?.value).toBe("Wells, and lamps.");
  // The draft was begun when the bio was "Wells.". Now that the saved text differs, bringing the
  // draft back would hide the newer text and could overwrite it on saving.
  bio = "Rivers.";
  expect((await field())?.value).toBe("Rivers.");
});

test("the editor sends only changes and free handles, and says when the picture wasn't changed", async () => {
  const avatarUrl = "https://pictures.example/ana.webp";
  // Answers with the old picture whatever is sent, like a service that saves the texts but ignores
  // the picture.
  const updateMyProfile = vi.fn(async () => profileOf(ana, { avatarUrl }));
  const impl: Partial<SocialOperations> = {
    getProfile: async () => profileOf(ana, { avatarUrl }),
    checkHandle: async (handle) => ({ available: handle === "ana_b" }),
    updateMyProfile,
  };
  const place = await show(editProfile, impl);
  const handleIn = (editor: HTMLElement) => editor.querySelector<HTMLInputElement>("[name=handle]");
  const handle = handleIn(place);
  // The field corrects the text while it is typed: "A.n" loses its dot and its capital and becomes
  // "an". That handle isn't free here, so saving must stop before the service is called.
  type(handle, "A.n");
  expect(handle?.value).toBe("an");
  press(place, "Save profile");
  await expect.poll(() => toast()).toBe("Choose an available handle first.");
  expect(updateMyProfile).not.toHaveBeenCalled();

  type(handle, "ana_b");
  // Opens the editor a second time without saving the first, so the handle has to come from the
  // draft.
  const again = await show(editProfile, impl);
  expect(handleIn(again)?.value).toBe("ana_b");
  press(again, "Use default avatar");
  press(again, "Save profile");
  await expect.poll(() => toast()).toBe("Profile saved. You can’t change your picture yet.");
  // The name, bio and website were left alone and must be missing from the patch. Null for the
  // picture is a real change, because the profile had one.
  expect(updateMyProfile).toHaveBeenCalledExactlyOnceWith({ handle: "ana_b", avatarUrl: null });
  await expect.poll(() => hubState.went).toEqual(["?view=profile"]);
  // The fake profile still has the handle "ana". Seeing it here means that the draft with "ana_b"
  // was dropped after the save.
  expect(handleIn(await show(editProfile, impl))?.value).toBe("ana");
});

test("late content for one tab of a profile never appears in another", async () => {
  let answer: (creations: []) => void = () => {};
  const place = await show(
    profile,
    {
      getProfile: async () => profileOf({ ...ana, id: "b" }, { bio: "Writes about wells." }),
      listCreations: () =>
        new Promise((done) => {
          answer = done;
        }),
    },
    { tab: "characters" },
  );
  press(place, "About");
  // The characters arrive when "About" is already open. An empty list would draw "No public
  // characters yet", the text checked for below.
  answer([]);
  // Something that must not appear can't be polled for, so the test gives the late answer a moment
  // to do its harm first.
  await new Promise((done) => setTimeout(done, 20));
  expect(place.querySelector(".social-tab-body")?.textContent).toContain("Writes about wells.");
  expect(place.textContent).not.toContain("No public characters yet");
});

test.each([
  ["an invalid handle", { handle: "ab" }, null],
  ["a profile for followers", { visibility: "followers" as const }, { avatar: null, bio: null }],
  [
    "addresses and line breaks",
    { bio: "Wells.\n See https://wells.example/1 or  www.x.example" },
    { bio: "Wells. See or" },
  ],
  ["only an address", { bio: "https://wells.example" }, { bio: null }],
])("what others see of a shared profile: %s", (_case, given, seen) => {
  // Each case starts from a profile with a picture and a bio, so a null in the result shows that
  // the value was removed and wasn't just missing. A case that expects null gets no preview at
  // all.
  const shared = safePreview({ ...ana, avatarUrl: "https://pictures.example/ana.webp", bio: "Wells.", ...given });
  if (seen) expect(shared).toMatchObject(seen);
  else expect(shared).toBeNull();
});

test("a device is registered once Android allows it, and says so only when the service has it", async () => {
  const push = createSocialPush();
  // At this point the window has no native bridge, so push can't be used and `enable` must reject.
  expect(push.status().permission).toBe("unsupported");
  await expect(push.enable()).rejects.toMatchObject({ code: "AWAITING_INTEGRATION" });

  let permission = "default";
  window.RerozoraNativePush = {
    isAvailable: () => true,
    getPermissionState: () => permission,
    requestPermission() {
      permission = "granted";
      // This message is JSON text while the token below is sent as an object, so the test covers
      // both forms. The permission is changed first, so it is already "granted" for whoever asks
      // on receiving the message.
      push._native('{"type":"permission","state":"granted"}');
    },
    requestToken: () => push._native({ type: "token", token: "t1" }),
  };
  const registerPushDevice = vi.fn(async () => {});
  // This service can't register devices. The member's wish is kept and no error is reported, but
  // the state must say that the registration is still waiting.
  socialLayer().use({ name: "preview", label: "", impl: {} });
  expect(await push.enable()).toMatchObject({ registration: "awaiting_backend", error: null, enabledByUser: true });
  socialLayer().use({ name: "preview", label: "", impl: { registerPushDevice } });
  expect(await push.enable()).toMatchObject({ permission: "granted", registration: "registered" });
  expect(registerPushDevice).toHaveBeenCalledWith(expect.objectContaining({ token: "t1", platform: "android" }));
  expect(await push.disable()).toMatchObject({ registration: "none", enabledByUser: false });
  // A new token after `disable` must not register the device again, so the count stays at the one
  // call made for "t1".
  push._native({ type: "token_refresh", token: "t2" });
  expect(registerPushDevice).toHaveBeenCalledTimes(1);
});
