/** Fields that links in emails and sign-in services add to an address. */
const SECRETS = ["auth_callback", "code", "access_token", "refresh_token", "provider_token", "token_hash"];

/** Removes everything from an address that could sign someone in, so that it may be stored or passed on. */
export function withoutSecrets(address: string): string {
  const clean = new URL(address);
  const fields = new URLSearchParams(clean.hash.slice(1));
  if (SECRETS.some((name) => fields.has(name))) clean.hash = "";
  for (const name of SECRETS) if (clean.searchParams.has(name)) clean.searchParams.delete(name);
  return clean.href;
}
