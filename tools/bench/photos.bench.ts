/** Thousands of photos: scrolling them in a list, and packing them into a ZIP file. */
import { randomBytes } from 'node:crypto';
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { PhotosZipProgress } from '../../src/contract/photos';
import { fileAddress } from '../../backend/media/addresses';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { Compare } from './compare';
import { openPage } from './page';

const PHOTOS = 1000;
/** The size of a photo that a phone has taken. */
const BYTES = 400_000;
const CHANNEL = 'photozip_bench';
const MB = 1024 * 1024;

/** The memory that is in use within this process. The whole process would not tell: it keeps free memory from earlier work. */
const inUse = (): number => {
  // Buffers keep their bytes outside the JavaScript heap and count as external, so the heap alone
  // would miss most of the photos' content.
  const { heapUsed, external } = process.memoryUsage();
  return heapUsed + external;
};

export default async function (compare: Compare): Promise<void> {
  const { timed, tab, close } = await openPage('photos');
  await tab.setViewportSize({ width: 1440, height: 900 });
  await compare('The longest gap while 10,000 photos are scrolled, of 100 ms', timed('longestGap'), () => 100, {
    atMost: 1,
    rounds: 3,
  });
  await close();

  const backend = await startTestBackend();
  const folder = mkdtempSync(join(tmpdir(), 'photos-'));
  const own = { _tenantRef: 'garden', _acl: acl(['all']) };
  // Each photo is written twice with the same bytes: into the backend's data folder, and into a
  // plain folder for the `zip` program. Both sides thus pack the same content.
  const photos = Array.from({ length: PHOTOS }, (_, at) => {
    const id = `photo${at}`;
    // Random bytes cannot be compressed, so a packer gains nothing by trying. A thousand photos
    // come to about 400 MB, twice the memory limit below: holding them all at once would break it.
    const content = Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe0]), randomBytes(BYTES)]);
    const kept = join(backend.settings.dataDir, 'files', 'garden', id);
    mkdirSync(kept, { recursive: true });
    writeFileSync(join(kept, 'original.jpg'), content);
    writeFileSync(join(folder, `${id}.jpg`), content);
    return { _id: id, title: 'Window', value: fileAddress('garden', `${id}.jpg`), ...own };
  });
  await backend.fill({ photos });

  let ended: (() => void) | undefined;
  // Stands in for the sending of messages and drops them all, except that a message with an
  // address on this channel ends the current round.
  backend.realtime.publish = (_tenant, channel, message) => {
    if (channel === CHANNEL && (message as PhotosZipProgress).url) ended?.();
  };
  // Keeps the peak over all rounds. The memory comparison only reads it, so it has to come after
  // the one that packs.
  let most = 0;
  const pack = async (): Promise<void> => {
    const before = inUse();
    const watch = setInterval(() => (most = Math.max(most, inUse() - before)), 20);
    // Set up before the call, because the final message may arrive before the call itself is
    // answered.
    const packed = new Promise<void>((resolve) => (ended = resolve));
    const params = { query: {}, fields: [['location.title']], options: {}, channel: CHANNEL };
    await backend.call('office', 'POST', '/api/businesslogic/downloadPhotosZip', { params });
    await packed;
    clearInterval(watch);
  };
  /** The yardstick: the system's `zip` program without compression. */
  const plain = () => {
    // `zip` updates an archive that it finds, so a file left from the last round would change the
    // work.
    rmSync(join(folder, 'plain.zip'), { force: true });
    execFileSync('zip', ['-0', '-q', '-r', 'plain.zip', '.'], { cwd: folder });
  };
  await compare('A ZIP of 1,000 photos, against `zip -0` on the same files', pack, plain, { atMost: 1.5, rounds: 3 });
  await compare(
    'The memory that it takes, of 200 MB',
    () => most / MB,
    () => 200,
    { atMost: 1, rounds: 1 },
  );
  await backend.stop();
  rmSync(folder, { recursive: true });
}
