/**
 * Room on the disk: nobody uses up what the database needs to write, or all that is left for his colleagues. Only what arrives counts, not what
 * somebody says of it, and what is on its way to the disk counts as if it were there.
 */
import { statfs } from 'node:fs/promises';
import type { Caller } from '../backend';
import { Refusal } from '../http/errors';
import type { Settings } from '../settings';
import { type Allowance, currentShare, type Share, shareOf } from './shares';

const [MEGABYTE, GIGABYTE] = [1024 ** 2, 1024 ** 3];
const DAY_MS = 24 * 60 * 60 * 1000;
/** Anything smaller is accepted from people as long as there is any room at all: ticks, answers, messages. */
const SMALL = 16 * 1024;
/** What the database needs, and pictures in other sizes: without a few of those nobody sees any. */
const KEPT_FREE = 1.3 * GIGABYTE;
/** The bytes that somebody may store in a day: the bearer of a link, who fills in one mission, and a signed-in user. */
const FILES_OF_LINKS: Allowance = { name: 'files', most: 2 * GIGABYTE, every: DAY_MS };
const FILES: Allowance = { name: 'files', most: 20 * GIGABYTE, every: DAY_MS };
/** The same for records, which lie in memory, too. */
const RECORDS: Allowance = { name: 'records', most: GIGABYTE / 2, every: DAY_MS };
/** What somebody may still write in small pieces when the disk is full. */
const WHEN_FULL: Allowance = { name: 'records on a full disk', most: 10 * MEGABYTE, every: DAY_MS };
/** So much of somebody’s files is taken as long as there is any room. */
const ALWAYS = GIGABYTE / 2;
/** Files take room in such steps while they arrive. */
const STEP = MEGABYTE;
/** In milliseconds: short requests are counted, and the disk is looked at again after so long. */
const LOOK_AFTER = 250;

type Sender = Pick<Caller, 'userId' | 'link'>;
type Place = Pick<Settings, 'dataDir'>;

/** The room on the whole disk when it was last looked at, without what was written at once since. */
let free = Infinity;
/** What others are writing now: nobody sees it on the disk yet. */
let underWay = 0;
let lookedAt = -Infinity;

async function look({ dataDir }: Place): Promise<void> {
  lookedAt = performance.now();
  const { bavail, bsize } = await statfs(dataDir);
  free = bavail * bsize;
}

/** Bearers of links write under no name. */
const sharedBy = (sender: Sender): Share => (sender.userId || sender.link ? shareOf(sender) : currentShare());

/** The bytes that may still be written beside the room that the database needs. */
export async function roomLeft(dataDir: string): Promise<number> {
  await look({ dataDir });
  return free - underWay - KEPT_FREE;
}

/** The room for one thing, such as a file or the records of a request, until all of it is written. */
class Taken {
  private bytes = 0;
  private readonly givingBack: (() => void)[] = [];

  constructor(
    private readonly place: Place,
    private readonly sender: Sender | undefined,
    private readonly isRecords: boolean,
  ) {}

  /** Takes room for the next part. What was taken for the one before is written by now. */
  async take(bytes: number): Promise<void> {
    const { sender } = this;
    const allowance = this.isRecords ? RECORDS : sender?.link ? FILES_OF_LINKS : FILES;
    if (sender) this.givingBack.push(sharedBy(sender).take(allowance, bytes));
    await look(this.place);
    const left = free - underWay + this.bytes - bytes - KEPT_FREE;
    // Nobody takes more in a day than he leaves to all others.
    const own = sender && !this.isRecords ? sharedBy(sender).usedOf(allowance) : 0;
    if (left < Math.max(0, own - ALWAYS)) throw full();
    underWay += bytes - this.bytes;
    this.bytes = bytes;
  }

  /** `isKept`: it has arrived, and stays on the disk. */
  end(isKept: boolean): void {
    underWay -= this.bytes;
    this.bytes = 0;
    if (!isKept) for (const giveBack of this.givingBack.splice(0)) giveBack();
  }
}

/**
 * Takes room for what somebody is about to store. Fails with an error that clients take for a passing one: what they have to send waits
 * with them. Answers a function that is told when all is written, or that it never will be.
 */
export async function takeRoom(
  place: Place,
  sender: Sender,
  bytes: number,
  isRecords = false,
): Promise<(isKept: boolean) => void> {
  const taken = new Taken(place, sender, isRecords);
  try {
    if (bytes >= SMALL) await taken.take(bytes);
  } catch (error) {
    taken.end(false);
    throw error;
  }
  return (isKept) => {
    taken.end(isKept);
  };
}

/** Takes room for so many bytes while they are written. */
export async function inRoom<Result>(place: Place, sender: Sender, bytes: number, write: () => Promise<Result>): Promise<Result> {
  const end = await takeRoom(place, sender, bytes);
  try {
    const result = await write();
    end(true);
    return result;
  } catch (error) {
    end(false);
    throw error;
  }
}

/** Takes room for a file while it arrives: before its end nobody knows how long it is. What the backend makes by itself has no sender. */
export async function* inRoomAsItArrives(
  place: Place,
  sender: Sender | undefined,
  content: AsyncIterable<Buffer>,
): AsyncGenerator<Buffer> {
  const taken = new Taken(place, sender, false);
  let left = 0;
  let isWhole = false;
  try {
    for await (const chunk of content) {
      if (chunk.length > left) {
        left = Math.max(STEP, chunk.length);
        await taken.take(left);
      }
      left -= chunk.length;
      yield chunk;
    }
    isWhole = true;
  } finally {
    taken.end(isWhole);
  }
}

/** The same without waiting, for short requests: the change of one field writes a long record anew, and keeps the former one. */
export function takeRoomAtOnce(place: Place, sender: Sender, bytes: number, isRecords = false): void {
  if (free - underWay - bytes < KEPT_FREE) {
    if (bytes >= SMALL || sharedBy(sender).usedOf(WHEN_FULL) + bytes > WHEN_FULL.most) throw full();
    sharedBy(sender).take(WHEN_FULL, bytes);
  }
  if (bytes >= SMALL) sharedBy(sender).take(isRecords ? RECORDS : FILES, bytes);
  free -= bytes;
  if (performance.now() - lookedAt > LOOK_AFTER) look(place).catch(() => undefined);
}

const full = (): Refusal => new Refusal(507, 'InsufficientStorage', 'There is no room for this at the moment');
