/** What a record calls a link, as the browser may open it: nothing but the web. */
export function webAddress(link?: string | null): string | undefined {
  if (!link) return undefined;
  const address = /^https?:\/\//i.test(link) ? link : `https://${link}`;
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol) ? address : undefined;
}
