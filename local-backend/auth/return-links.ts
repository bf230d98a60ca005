/** The address by which the installed app takes a provider sign-in back. */
const APP_LINK = "zeduzururizi://auth/callback";

/**
 * Where a link may lead once the service has done its part: this server, the configured website, or the app.
 * Anything else would send members, with their sign-in code, to a stranger; they come home instead.
 */
export function returnLink(asked: string | null, origin: string): URL {
  const home = new URL("/", origin);
  if (!asked || !URL.canParse(asked)) return home;
  const link = new URL(asked);
  const trusted = [origin, process.env.VITE_WEBSITE || origin].map((place) => new URL(place).origin);
  return trusted.includes(link.origin) || asked === APP_LINK ? link : home;
}

/** The link with these fields added; what its own query and hash say stays. */
export function withQuery(link: URL, fields: Record<string, string>): string {
  const result = new URL(link);
  for (const [name, value] of Object.entries(fields)) result.searchParams.set(name, value);
  return result.href;
}
