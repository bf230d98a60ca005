import { oneTabAtATime } from "../../kit/one-tab";
import { pause } from "../../kit/wait";
import { accountData, isOwnData } from "../account-store";
import { storedMemberId } from "./session-storage";

/** Makes this tab's member the owner of the device's data, even if it is another member's now. */
export const updateOwner = (): Promise<void> => move(() => true);

/** The same after a sign-in or sign-out, unless another tab's member has taken over the data in the meantime. */
export const updateOwnerAfter = (before: string | undefined): Promise<void> =>
  move((owner) => owner === "" || owner === before);

/**
 * Sends this page the event that browsers send when the whole storage has changed: the data is now another member's.
 */
export const announceOwnerChange = (): boolean => window.dispatchEvent(new StorageEvent("storage"));

async function move(mayTake: (owner: string) => boolean): Promise<void> {
  // Read only now: other tabs may have changed who is signed in while this one waited for its turn.
  const work = () => {
    const owner = accountData.owner();
    const member = storedMemberId();
    if (owner === (member ?? "") || mayTake(owner)) accountData.changeOwner(member);
    else accountData.clearTab(member);
    if (accountData.owner() === owner) return;
    lastMove = Date.now();
    announceOwnerChange();
  };
  if (isOwnData()) work();
  else await inTurn(work);
}

const TURN = "rerozora.account-data";
/** Other tabs see a change only a moment later. Until then none of them may begin, or it would work on the old data. */
const PROPAGATION_TIME = 200;

const waiting: (() => void)[] = [];
let lastMove = 0;
let isOurTurn = false;

function inTurn(work: () => void): Promise<void> {
  return new Promise((done) => {
    waiting.push(() => {
      work();
      done();
    });
    if (isOurTurn) runWaiting();
    else if (waiting.length === 1) void oneTabAtATime(TURN, takeTurn);
  });
}

async function takeTurn(): Promise<void> {
  isOurTurn = true;
  runWaiting();
  const left = () => lastMove + PROPAGATION_TIME - Date.now();
  while (left() > 0) await pause(left());
  isOurTurn = false;
}

function runWaiting(): void {
  for (const work of waiting.splice(0)) work();
}
