import { accountStore } from "../../backend/account-store";
import { storyPicture } from "../../chat-ui/story-picture";
import { draftOfStored, storedCharacter } from "../../creators/character/stored";
import { openStoryCharacter, withStoryText } from "../../creators/character/studio";
import { pageAddress } from "../../kit/address";
import { type Fields, looseTextOf, recordOf } from "../../kit/read";
import { tabStore } from "../../kit/storage";
import { portraitOf } from "../model/portraits";
import type { CastCharacter } from "../model/story-data";
import type { ConnectedRpModel } from "../model/types";

/** Opens a character of the cast in the character creator, which saves them to this story and then returns here. */
export function openCharacterStudio({ activeId, data }: ConnectedRpModel, member: CastCharacter): void {
  const source = looseTextOf(member.sourceCharacterId) || looseTextOf(member.content_id);
  const isOpen = openStoryCharacter(accountStore, tabStore, {
    // The address can't tell: if the member has copied the RP and gone on in the copy, it still names the original.
    rpId: activeId,
    chatId: new URLSearchParams(location.search).get("savedChat") || "main",
    characterId: member.id,
    draft: storyDraft(member, storedCharacter(accountStore, { id: source, title: member.name })),
    picture: storyPicture(portraitOf(data, member.id)),
  });
  if (!isOpen) throw new Error("This device doesn’t have enough space to open the character. Nothing was changed.");
  location.assign(pageAddress("creators/character/simple", { studio: 1 }));
}

/** The draft from the library, updated with what was last saved for this story. */
function storyDraft(member: CastCharacter, stored: Fields | undefined): Fields {
  const draft = stored ? draftOfStored(stored) : recordOf(member.creatorDraft);
  return { ...withStoryText(member, draft), id: stored?.id ?? member.id };
}
