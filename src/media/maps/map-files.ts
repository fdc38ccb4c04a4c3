/** The files of the map. Those that were fetched once are there without a network, too. */
import { assetUrl } from '@design-system/foundation/asset-url';

export const readMapFile = async <Content>(name: string): Promise<Content> => (await (await fetchFile(name)).json()) as Content;

async function fetchFile(name: string): Promise<Response> {
  const address = assetUrl(`./assets/map/${name}.json`);
  // Pages without a safe connection have no such store.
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
