/** Room on the disk: nobody takes that in which the database writes, nor all that is left for his colleagues. */
import { statfs } from 'node:fs/promises';
import type { Caller } from './backend';
import { Refusal } from './errors';
import type { Settings } from './settings';

const GIGABYTE = 1024 ** 3;
const DAY_MS = 24 * 60 * 60 * 1000;
/** Whatever is smaller is taken as long as there is any room at all. */
const SMALL = 16 * 1024;
const KEPT_FREE = GIGABYTE;
/** In a day. Whoever has a link fills in one mission. */
const [MOST_OF_LINKS, MOST_OF_PEOPLE] = [2 * GIGABYTE, 20 * GIGABYTE];
/** They stay in the memory, too. */
const MOST_RECORDS = GIGABYTE / 2;

const shares = new Map<string, { since: number; bytes: number }>();

/**
 * Fails with what clients take for a passing trouble: what they have to send waits with them. What it answers gives the room
 * back, for what has never arrived.
 */
export async function takeRoom(
  { dataDir }: Pick<Settings, 'dataDir'>,
  { userId, link }: Caller,
  bytes: number,
  isRecords = false,
): Promise<() => void> {
  if (bytes < SMALL) return () => undefined;
  const who = `${link ? `${link.collectionName} ${link.id}` : userId}${isRecords ? ' records' : ''}`;
  const most = isRecords ? MOST_RECORDS : link ? MOST_OF_LINKS : MOST_OF_PEOPLE;
  const known = shares.get(who);
  const share = known && Date.now() - known.since < DAY_MS ? known : { since: Date.now(), bytes: 0 };
  if (share.bytes + bytes > most) throw full();
  share.bytes += bytes;
  shares.set(who, share);
  const giveBack = (): void => {
    share.bytes -= bytes;
  };
  const { bavail, bsize } = await statfs(dataDir);
  if (bavail * bsize - bytes < KEPT_FREE) {
    giveBack();
    throw full();
  }
  return giveBack;
}

const full = (): Refusal => new Refusal(507, 'InsufficientStorage', 'There is no room for this at the moment');
