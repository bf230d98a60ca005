/**
 * Links in mails and sign-in providers lead a member back with a code for a session, or with the reason why there is
 * none. Both are removed from the address before another component can store or send it. The transport takes the code
 * from here.
 */
export interface Return {
  code: string | null;
  /** The page's address without what the service added. */
  address: string;
}

const ADDED = ["code", "error", "error_code", "error_description", "state"];

/** Null when nothing was added: the page was opened in an ordinary way. */
export function readReturn(address: string): Return | null {
  const clean = new URL(address);
  // The app's own routes begin with "#/". A reason can also come as fields after a plain "#".
  const fieldsInHash = /^#[^/].*=/.test(clean.hash);
  if (!fieldsInHash && !ADDED.some((name) => clean.searchParams.has(name))) return null;
  const code = clean.searchParams.get("code");
  for (const name of ADDED) clean.searchParams.delete(name);
  if (fieldsInHash) clean.hash = "";
  return { code, address: clean.href };
}

let returned: Return | null = null;

/** Has to be the first component of every page that such links lead to. */
export function takeReturnCode(): void {
  returned = readReturn(location.href);
  if (returned) history.replaceState(history.state, "", returned.address);
}

export const returnedCode = (): string | null => returned?.code ?? null;

/** Whether a mailed link or a sign-in provider has opened this page. */
export const hasReturned = (): boolean => returned !== null;

/** Shown to a member who comes back from a provider without being signed in. */
export const SIGN_IN_UNFINISHED = "Sign-in was cancelled or could not finish. Try again.";
