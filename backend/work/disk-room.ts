/** Room on the disk: nobody uses up the room that the database needs to write, or all that is left for his colleagues. */
import { statfs } from 'node:fs/promises';
import type { Caller } from '../backend';
import { Refusal } from '../http/errors';
import type { Settings } from '../settings';

const GIGABYTE = 1024 ** 3;
const DAY_MS = 24 * 60 * 60 * 1000;
/** Anything smaller is accepted as long as there is any room at all. */
const SMALL = 16 * 1024;
const KEPT_FREE = GIGABYTE;
/** The most bytes that somebody may store in a day: the bearer of a link, who fills in one mission, and a signed-in user. */
const [MOST_OF_LINKS, MOST_OF_PEOPLE] = [2 * GIGABYTE, 20 * GIGABYTE];
/** The most bytes of records in a day. The limit is lower because records are kept in memory, too. */
const MOST_RECORDS = GIGABYTE / 2;

const shares = new Map<string, { since: number; bytes: number }>();

type Sender = Pick<Caller, 'userId' | 'link'>;
type Place = Pick<Settings, 'dataDir'>;

/** The room on the whole disk when it was last looked at. */
let free = Infinity;

async function look({ dataDir }: Place): Promise<void> {
  const { bavail, bsize } = await statfs(dataDir);
  free = bavail * bsize;
}

/** The bytes that may still be written beside the room that the database needs. */
export async function roomLeft(dataDir: string): Promise<number> {
  await look({ dataDir });
  return free - KEPT_FREE;
}

/**
 * Takes room for what somebody is about to store. Fails with an error that clients take for a passing one: what they have to send waits
 * with them. Answers a function that gives the room back, for what has never arrived.
 */
export async function takeRoom(place: Place, sender: Sender, bytes: number, isRecords = false): Promise<() => void> {
  if (bytes < SMALL) return () => undefined;
  const giveBack = takeShare(sender, bytes, isRecords);
  await look(place);
  if (free - bytes >= KEPT_FREE) return giveBack;
  giveBack();
  throw full();
}

/** The same without waiting, for short requests: the change of one field writes a long record anew, and keeps the former one. */
export function takeRoomAtOnce(place: Place, sender: Sender, bytes: number, isRecords = false): void {
  if (bytes < SMALL) return;
  if (free - bytes < KEPT_FREE) throw full();
  takeShare(sender, bytes, isRecords);
  look(place).catch(() => undefined);
}

function takeShare({ userId, link }: Sender, bytes: number, isRecords: boolean): () => void {
  const who = `${link ? `${link.collectionName} ${link.id}` : userId}${isRecords ? ' records' : ''}`;
  const most = isRecords ? MOST_RECORDS : link ? MOST_OF_LINKS : MOST_OF_PEOPLE;
  const known = shares.get(who);
  const share = known && Date.now() - known.since < DAY_MS ? known : { since: Date.now(), bytes: 0 };
  if (share.bytes + bytes > most) throw full();
  share.bytes += bytes;
  shares.set(who, share);
  return () => {
    share.bytes -= bytes;
  };
}

const full = (): Refusal => new Refusal(507, 'InsufficientStorage', 'There is no room for this at the moment');
