/** Reads the addresses of videos on other platforms, as people copy them, and finds the ids that the platforms' players need. */

const parse = (source: string): URL | undefined => (URL.canParse(source) ? new URL(source) : undefined);

/** "youtu.be/ID", "…/watch?v=ID", "…/embed/ID" and the like. */
export function youtubeId(source: string): string {
  const url = parse(source);
  const last = url?.pathname.split('/').findLast(Boolean) ?? '';
  return url?.searchParams.get('v') ?? last;
}

/** "dai.ly/ID", "…/video/ID", "…/video/ID_the-title". */
export const dailymotionId = (source: string): string =>
  parse(source)?.pathname.split('/').findLast(Boolean)?.split('_')[0] ?? '';

/**
 * The address of the frame for a video, empty without one. Videos that are not public have a second part in their address, without
 * which they don't play.
 */
export function vimeoFrame(source: string, controls = true): string {
  const url = parse(source);
  const [, id, secret] = /\/(\d+)(?:\/(\w+))?/.exec(url?.pathname ?? '') ?? [];
  if (!id) return '';
  const address = new URL(`https://player.vimeo.com/video/${id}`);
  const key = secret ?? url?.searchParams.get('h');
  if (key) address.searchParams.set('h', key);
  if (!controls) address.searchParams.set('controls', '0');
  return address.href;
}
