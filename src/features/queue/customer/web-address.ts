/** Turns a link from a record into an address that is safe to open: only web addresses are accepted. */
export function webAddress(link?: string | null): string | undefined {
  if (!link) return undefined;
  const address = /^https?:\/\//i.test(link) ? link : `https://${link}`;
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol) ? address : undefined;
}
