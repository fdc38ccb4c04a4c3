/** Loads the files of the client's own map, and keeps them for times without a network. */
import { assetUrl } from '@design-system/foundation/asset-url';

export const readMapFile = async <Content>(name: string): Promise<Content> => (await (await fetchFile(name)).json()) as Content;

async function fetchFile(name: string): Promise<Response> {
  const address = assetUrl(`./assets/map/${name}.json`);
  // Browsers offer this cache only to pages with HTTPS.
  const kept = await globalThis.caches?.open('map').catch(() => undefined);
  try {
    const answer = await fetch(address);
    if (!answer.ok) throw new Error(`The map's ${name} cannot be read: ${answer.status}`);
    void kept?.put(address, answer.clone()).catch(() => undefined);
    return answer;
  } catch (error) {
    const former = await kept?.match(address);
    if (former) return former;
    throw error;
  }
}
