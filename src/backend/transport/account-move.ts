import { oneTabAtATime } from "../../kit/one-tab";
import { pause } from "../../kit/wait";
import { accountData, isOwnData } from "../account-store";
import { storedMemberId } from "./session-storage";

/** The device's data becomes that of this tab's member, whoever has it now. Settles when it has. */
export const scopeAccount = (): Promise<void> => move(() => true);

/** The same after somebody has come or gone, unless another tab's member has taken the data meanwhile. */
export const scopeAccountAfter = (before: string | undefined): Promise<void> =>
  move((owner) => owner === "" || owner === before);

/** All of the device's data has become somebody else's: as if everything stored had changed. */
export const tellPages = (): boolean => window.dispatchEvent(new StorageEvent("storage"));

async function move(mayTake: (owner: string) => boolean): Promise<void> {
  // Who is signed in is read when the turn comes: much can have happened in other tabs by then.
  const work = () => {
    const owner = accountData.owner();
    const member = storedMemberId();
    if (owner === (member ?? "") || mayTake(owner)) accountData.scope(member);
    else accountData.clearTab(member);
    if (accountData.owner() === owner) return;
    lastMove = Date.now();
    tellPages();
  };
  if (isOwnData()) work();
  else await inTurn(work);
}

const TURN = "rerozora.account-data";
/**
 * What one tab has written is seen by the others a moment later; until then none of them may start from the old state.
 */
const UNTIL_SEEN = 200;

const waiting: (() => void)[] = [];
let lastMove = 0;
let isOurTurn = false;

function inTurn(work: () => void): Promise<void> {
  return new Promise((done) => {
    waiting.push(() => {
      work();
      done();
    });
    if (isOurTurn) workOff();
    else if (waiting.length === 1) void oneTabAtATime(TURN, ourTurn);
  });
}

async function ourTurn(): Promise<void> {
  isOurTurn = true;
  workOff();
  const left = () => lastMove + UNTIL_SEEN - Date.now();
  while (left() > 0) await pause(left());
  isOurTurn = false;
}

function workOff(): void {
  for (const work of waiting.splice(0)) work();
}
