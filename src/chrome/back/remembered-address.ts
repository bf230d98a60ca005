/** What mailed links and sign-in services add to an address. */
const SECRETS = ["auth_callback", "code", "access_token", "refresh_token", "provider_token", "token_hash"];

/** An address as it may be kept or handed on: without anything that could sign somebody in. */
export function rememberedAddress(address: string): string {
  const clean = new URL(address);
  const fields = new URLSearchParams(clean.hash.slice(1));
  if (SECRETS.some((name) => fields.has(name))) clean.hash = "";
  for (const name of SECRETS) if (clean.searchParams.has(name)) clean.searchParams.delete(name);
  return clean.href;
}
