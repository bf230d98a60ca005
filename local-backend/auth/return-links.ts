/** The address that opens the installed app after signing in with a provider. */
const APP_LINK = "zeduzururizi://auth/callback";

/**
 * Where a link may lead after the service has done its part: to this server, the configured website or the app. Any
 * other site would get the member's sign-in code, so other links lead to the home page.
 */
export function returnLink(asked: string | null, origin: string): URL {
  const home = new URL("/", origin);
  if (!asked || !URL.canParse(asked)) return home;
  const link = new URL(asked);
  const trusted = [origin, process.env.VITE_WEBSITE || origin].map((place) => new URL(place).origin);
  return trusted.includes(link.origin) || asked === APP_LINK ? link : home;
}

/** Adds these fields to a link. Its own query and hash stay. */
export function withQuery(link: URL, fields: Record<string, string>): string {
  const result = new URL(link);
  for (const [name, value] of Object.entries(fields)) result.searchParams.set(name, value);
  return result.href;
}
