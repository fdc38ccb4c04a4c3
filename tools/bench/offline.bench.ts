/** Work without a network: reading lists from the local copy, writing into it, bringing it up to date, and uploading files. */
import { chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { startServices } from '../../e2e/services';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { openPage } from './page';

/**
 * The description alone has 850 characters, which brings a record to about 1 KB.
 */
const filling = { title: 'Shop', city: 'Lyon', tags: ['north', 'large'], description: 'Check the shelf. '.repeat(50) };

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('offline');
  // The collections must be filled before the queries and the write below, one after the other.
  // The times of filling are not used.
  for (const work of ['fillThousand', 'fillTenThousand', 'fillFiveMegabytes']) await timed(work)();
  await compare('A page of 1,000 local records, of 30 ms', timed('query', 1000), () => 30, { atMost: 1 });
  await compare('A page of 10,000 local records, of 150 ms', timed('query', 10_000), () => 150, { atMost: 1 });
  await compare('A write into 5 MB, of 150 ms', timed('write'), () => 150, { atMost: 1 });

  const data = Array.from({ length: 1000 }, (_, index) => ({ _id: `record ${index}`, ...filling }));
  // Every such request gets the same 1,000 records directly from here, so the time of the sync
  // depends on the client and not on a backend.
  await tab.route('**/aggregate', (route) => route.fulfill({ json: { data } }));
  const rounds = { atMost: 1, rounds: 3 };
  await compare('20 collections of 1,000 records, of 15 s', timed('sync'), () => 15_000, rounds);
  await compare('The longest pause meanwhile, of 100 ms', timed('pauseOfSync'), () => 100, rounds);
  await close();

  await compare('Bytes of a 100 MB video that its upload reads, of 1 MB', bytesReadByUpload, () => 1 << 20, {
    atMost: 1,
    rounds: 1,
  });
}

/**
 * How many bytes of a video the client reads itself while uploading it. It should hand the file to the browser: reading it
 * takes as much memory as the file is large.
 */
async function bytesReadByUpload(): Promise<number> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const page = await browser.newPage({ baseURL: backend.addressOf('tolvarin') });
  try {
    await startServices(page, await backend.signIn('store@marigold.example'));
    return await page.evaluate(async () => {
      const { broker, network, firstValueFrom } = await window.services;
      // The file consists of 100 references to one block of 1 MB, so building it takes little
      // memory.
      const video = new File(new Array<Uint8Array<ArrayBuffer>>(100).fill(new Uint8Array(1 << 20)), 'film.mp4', {
        type: 'video/mp4',
      });
      // While offline, `upsert` can only keep the video on the device, which leaves the sending to
      // `uploadDatabase`.
      network.forceOffline(true);
      await firstValueFrom(broker.upsert('notes', { text: 'Film', video }));
      network.forceOffline(false);
      let bytes = 0;
      // The methods are replaced only after the record is stored, so reading that belongs to the
      // saving does not count.
      for (const { prototype } of [Blob, FileReader]) {
        for (const name of ['arrayBuffer', 'text', 'stream', 'readAsDataURL', 'readAsArrayBuffer', 'readAsText']) {
          const read: unknown = Reflect.get(prototype, name);
          if (typeof read !== 'function') continue;
          Reflect.set(prototype, name, function (this: unknown, ...args: unknown[]) {
            // A method of `Blob` reads `this`, while a `FileReader` gets the blob as its first
            // argument. The full size is added at the call: a slice of 5 MB adds 5 MB, however
            // much of it is used.
            bytes += (this instanceof Blob ? this : (args[0] as Blob)).size;
            return Reflect.apply(read, this, args) as unknown;
          });
        }
      }
      // If nothing was sent, no bytes would be read and the result would look perfect.
      if ((await broker.uploadDatabase()) !== 1) throw new Error('The video was not sent');
      return bytes;
    });
  } finally {
    // Runs after a failure too, so that no browser or backend is left running.
    await browser.close();
    await backend.stop();
  }
}
